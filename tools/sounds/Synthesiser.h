#pragma once

#include <array>
#include <vector>

#include "tools/sounds/Score.h"

/// Left and right, from -1 to 1.
using StereoSound = std::array<std::vector<float>, 2>;

constexpr int SampleRate = 44100;

/// Recorded instruments, of the package musescore-general-soundfont-small.
constexpr const char* SoundFont = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3";

/// Plays a score in the room that all our sounds share. Effects come out as loud as each other, and so does
/// music; the end of a loop leads into its beginning.
StereoSound Synthesise(const Score& score, const SourceFile& instruments);
