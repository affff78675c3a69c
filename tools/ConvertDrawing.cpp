#include <cmath>
#include <cstdint>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "engine/Files.h"
#include "library/foundation/Error.h"
#include "tools/Command.h"
#include "tools/Converters.h"
#include "tools/Drawing.h"

namespace {

/// For each unit on the screen. There are 1.5 to 4.5, depending on the size of the window.
constexpr double Pixels = 4;

std::string ToPixels(double units) {
    return std::to_string(std::lround(std::ceil(units * Pixels)));
}

}  // namespace

std::vector<uint8_t> PaintDrawing(const SourceFile& source, const std::filesystem::path& palette) {
    const Drawing drawing(source);
    std::vector<std::string> command = {
        "rsvg-convert", "--width", ToPixels(drawing.seenWidth), "--height", ToPixels(drawing.seenHeight)};
    if (engine::Files::IsFile(palette)) command.insert(command.end(), {"--stylesheet", palette.string()});
    command.insert(command.end(), {"--", source.path.string()});
    try {
        return RunCommand(std::move(command));
    } catch (const vorel::Error& error) {
        source.Refuse(0, error.what());
    }
}

/// An SVG becomes a PNG of the same name. All share the colours of `palette.css`.
void ConvertDrawing(const SourceFile& source, PackWriter& pack) {
    const std::filesystem::path sources = source.PackFolder().parent_path().parent_path();
    pack.Add(source,
             std::filesystem::path(source.name).replace_extension(".png").generic_string(),
             PaintDrawing(source, sources / "palette.css"));
}
