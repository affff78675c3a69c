#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>
#include <vector>

#include "tools/BuildCache.h"
#include "tools/PackWriter.h"
#include "tools/SourceFile.h"

/// Turns one source into the entries that the game reads, and refuses what the game would trip over. Each
/// converter has a file of its own, named after it; `ContentBuilder.cpp` lists which file goes where.
using Converter = void (*)(const SourceFile& source, PackWriter& pack);

void ConvertAnimation(const SourceFile& source, PackWriter& pack);
void ConvertList(const SourceFile& source, PackWriter& pack);
void ConvertText(const SourceFile& source, PackWriter& pack);

/// Paints an SVG as PNG, with the colours of a palette, if that exists. `svg` is the source with the
/// painter's pictures laid in. Any thread.
std::vector<uint8_t> PaintDrawing(const SourceFile& source, std::string_view svg,
                                  const std::filesystem::path& palette, const BuildCache& cache);

/// Plays a score and gives the sound in Ogg Vorbis. Any thread.
std::vector<uint8_t> ConvertSound(const SourceFile& instruments, const SourceFile& score);
