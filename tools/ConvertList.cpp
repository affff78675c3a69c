#include <algorithm>
#include <filesystem>
#include <sstream>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "tools/Converters.h"
#include "tools/pictures/Drawing.h"

using engine::Files;
using std::filesystem::path;

namespace {

using Words = std::vector<std::string>;

/// What the game understands behind a name, with 0 for any number.
const Words ImageOptions = {"0x0",
                            "e0x0",
                            "g",
                            "g0",
                            "#0",
                            "#+0",
                            "@0",
                            "@+0",
                            "bytes",
                            "file",
                            "point",
                            "bilinear",
                            "trilinear",
                            "rgb24",
                            "rgb565",
                            "argb32",
                            "argb4444"};
const Words AnimationOptions = {"u", "v", "c0"};

Words Split(const std::string& text, char separator) {
    Words parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
    return parts;
}

bool IsAmong(const Words& known, const std::string& option) {
    std::string pattern;
    for (const char letter : option) {
        const bool isDigit = letter >= '0' && letter <= '9';
        if (!isDigit || !pattern.ends_with('0')) pattern += isDigit ? '0' : letter;
    }
    return std::ranges::count(known, option) + std::ranges::count(known, pattern) > 0;
}

/// The pack's own, else the one that all packs share.
path FindScore(const path& packFolder, const std::string& sound) {
    const path sounds = packFolder.parent_path().parent_path() / "sounds";
    const path score = path(sound).replace_extension(".txt");
    const path own = sounds / packFolder.filename() / score;
    return Files::IsFile(own) ? own : sounds / score;
}

}  // namespace

/// `images.txt`, `animations.txt` and `sounds.txt` number the entries of a pack. Each line is a number, a
/// tab, and a name with options behind commas.
void ConvertList(const SourceFile& source, PackWriter& pack) {
    const Words knownOptions = source.name == "images.txt"       ? ImageOptions
                               : source.name == "animations.txt" ? AnimationOptions
                                                                 : Words();
    int number = 0;
    for (const std::string& line : Split({source.bytes.begin(), source.bytes.end()}, '\n')) {
        const auto refuse = [&](const std::string& fault) { source.Refuse(number + 1, fault); };
        const Words parts = Split(line, '\t');
        if (parts.size() != 2) refuse("should be a number, a tab, and a name with its options");
        if (parts[0] != std::to_string(number)) refuse("number " + std::to_string(number) + " is missing");

        Words options = Split(parts[1], ',');
        path file = source.PackFolder() / options.at(0);
        if (source.name == "sounds.txt") file = FindScore(source.PackFolder(), options[0]);
        options.erase(options.begin());
        for (const std::string& option : options)
            if (!IsAmong(knownOptions, option)) refuse("the game has no option \"" + option + "\"");

        const path drawing = path(file).replace_extension(".svg");
        if (file.extension() == ".png" && Files::IsFile(drawing)) {
            const Drawing sizes({drawing, drawing.filename(), *Files::Read(drawing)});
            const std::string size = std::to_string(sizes.width) + "x" + std::to_string(sizes.height);
            if (std::ranges::count(options, size) == 0) refuse("the picture has the size " + size);
        } else if (!Files::IsFile(file)) {
            refuse("there is no " + file.string());
        }
        ++number;
    }
    ConvertText(source, pack);
}
