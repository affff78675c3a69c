/*
 * Runs rsvg-convert on an SVG and hands back the bytes that the command gives. The size is read
 * from the source file through Drawing, while the text that gets drawn is the separate svg
 * argument, written to a scratch file for as long as the command needs it. A failure of the
 * command is reported as a refusal of the source.
 */
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "engine/files/Files.h"
#include "library/foundation/values/Error.h"
#include "tools/Command.h"
#include "tools/Converters.h"
#include "tools/pictures/Drawing.h"

namespace {

/// For each unit on the screen. There are 1.5 to 4.5, depending on the size of the window.
constexpr double Pixels = 4;

// Rounds up, so that a fraction of a pixel still gets a whole one: 100.3 units make 401.2 and so
// "402". Going through lround keeps decimals out of the text.
std::string ToPixels(double units) {
    return std::to_string(std::lround(std::ceil(units * Pixels)));
}

/// A file that is there for as long as this is.
struct ScratchFile {
    ScratchFile(std::filesystem::path path, std::string_view text) : path(std::move(path)) {
        // Uses the member, since the parameter of the same name has already been moved from.
        engine::Files::Write(this->path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    }
    ~ScratchFile() {
        // With an error code, remove reports a failure without throwing, which would end the
        // program from within a destructor.
        std::error_code ignored;
        std::filesystem::remove(path, ignored);
    }
    ScratchFile(const ScratchFile&) = delete;
    ScratchFile& operator=(const ScratchFile&) = delete;

    const std::filesystem::path path;
};

}  // namespace

std::vector<uint8_t> PaintDrawing(const SourceFile& source, std::string_view svg,
                                  const std::filesystem::path& palette, const BuildCache& cache) {
    const Drawing drawing(source);
    std::vector<std::string> command = {"rsvg-convert",
                                        "--unlimited",
                                        "--width",
                                        ToPixels(drawing.seenWidth),
                                        "--height",
                                        ToPixels(drawing.seenHeight)};
    if (engine::Files::IsFile(palette)) command.insert(command.end(), {"--stylesheet", palette.string()});
    // Lives to the end of the function, so the file is there while the command runs and goes away
    // on an exception too.
    const ScratchFile input(cache.ScratchFile(source.path.string()), svg);
    // Behind "--" a path that starts with a dash is still read as a file.
    command.insert(command.end(), {"--", input.path.string()});
    try {
        return RunCommand(std::move(command));
    } catch (const vorel::Error& error) {
        source.Refuse(0, error.what());
    }
}
