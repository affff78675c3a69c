#include "tools/ContentBuilder.h"

#include <algorithm>
#include <functional>
#include <future>
#include <map>
#include <set>
#include <span>
#include <string>
#include <utility>

#include "engine/Files.h"
#include "library/foundation/Error.h"
#include "tools/Converters.h"
#include "tools/PackWriter.h"
#include "tools/SourceFile.h"

namespace {

using engine::Files;
using std::filesystem::path;

void CopyAsItIs(const SourceFile& source, PackWriter& pack) {
    pack.Add(source, source.name, source.bytes);
}

/// By the name of the file, or else by its extension.
constexpr std::pair<const char*, Converter> Converters[] = {
    {"animations.txt", ConvertList},
    {"images.txt", ConvertList},
    {"sounds.txt", ConvertList},
    {".animation", ConvertAnimation},
    {".svg", ConvertDrawing},
    {".txt", ConvertText},
};

Converter FindConverter(const path& file) {
    for (const auto& [name, converter] : Converters)
        if (file.filename() == name || file.extension() == name) return converter;
    return CopyAsItIs;
}

constexpr std::pair<const char*, const char*> SystemFiles[] = {
    {"fonts/main.ttf", "/usr/share/fonts/truetype/migmix/migmix-1p-regular.ttf"},
    {"fonts/main-bold.ttf", "/usr/share/fonts/truetype/migmix/migmix-1p-bold.ttf"},
    {"fonts/license.txt", "/usr/share/doc/fonts-migmix/copyright"},
};

class Build {
public:
    Build(path sources, path target) : sources(std::move(sources)), target(std::move(target)) {}

    std::vector<path> Run() {
        ClaimTarget();
        AddFolder(sources);
        const path palette = sources / "palette.css", icon = sources / "icon.svg";
        if (Files::IsFile(palette)) dependencies.push_back(palette);
        if (Files::IsFile(icon)) {
            const SourceFile source = Read(icon, "icon.svg");
            Ship(source, "icon.png", PaintDrawing(source, palette));
        }
        BuildPacks();
        BuildSounds();
        for (const path& file : List("files")) {
            const SourceFile source = Read(sources / "files" / file, file.generic_string());
            Ship(source, source.name, source.bytes);
        }
        for (const auto& [name, file] : SystemFiles) {
            const SourceFile source = Read(file, name);
            Ship(source, name, source.bytes);
        }
        DeleteLeftovers();
        return std::move(dependencies);
    }

private:
    /// Everything there that has no source gets deleted, so nobody else's files may be there.
    void ClaimTarget() {
        if (!Files::IsFile(target / Mark)) {
            if (!Files::List(target).empty())
                throw vorel::Error(target.string() + ": holds files that the content builder didn't write");
            Files::Write(target / Mark, {});
        }
        shipped.insert(Mark);
    }

    void BuildPacks() {
        std::map<path, PackWriter> packs;
        for (const path& file : List("packs")) {
            const path name = *file.begin();
            const SourceFile source =
                Read(sources / "packs" / file, file.lexically_relative(name).generic_string());
            if (name == file) source.Refuse(0, "lies in no pack: packs are folders");
            FindConverter(file)(source, packs[name]);
        }
        for (const auto& [name, pack] : packs) {
            const SourceFile source{sources / "packs" / name, name, {}};
            Ship(source, source.name + ".pack", pack.ToBytes().Span());
        }
    }

    void BuildSounds() {
        const path folder = sources / "sounds", instrumentFile = "instruments.txt";
        std::vector<path> files = List("sounds");
        if (files.empty()) return;
        std::erase(files, instrumentFile);
        const SourceFile instruments = Read(folder / instrumentFile, instrumentFile);

        std::vector<SourceFile> scores;
        for (const path& file : files)
            scores.push_back(
                Read(folder / file, "sounds/" + path(file).replace_extension(".ogg").generic_string()));
        std::vector<std::future<std::vector<uint8_t>>> sounds;  // music takes long: all processors help
        for (const SourceFile& score : scores)
            sounds.push_back(
                std::async(std::launch::async, ConvertSound, std::cref(instruments), std::cref(score)));
        for (size_t i = 0; i < scores.size(); ++i) Ship(scores[i], scores[i].name, sounds[i].get());
    }

    std::vector<path> List(const path& folder) const {
        std::vector<path> files = Files::List(sources / folder);
        std::erase_if(files, [](const path& file) { return file.filename().string().starts_with('.'); });
        return files;
    }

    SourceFile Read(const path& file, const std::string& name) {
        dependencies.push_back(file);
        auto bytes = Files::Read(file);
        if (!bytes) throw vorel::IoError(file.string() + ": missing");
        return {file, name, std::move(*bytes)};
    }

    void Ship(const SourceFile& source, const std::string& name, std::span<const uint8_t> bytes) {
        CheckName(source, name);
        if (!shipped.insert(name).second) source.Refuse(0, "there is another source for " + name);
        const auto present = Files::Read(target / name);
        if (!present || !std::ranges::equal(*present, bytes)) Files::Write(target / name, bytes);
    }

    void DeleteLeftovers() const {
        for (const path& file : Files::List(target))
            if (!shipped.contains(file.generic_string())) Files::DeleteFile(target / file);
    }

    /// A file that comes or goes changes its folder.
    void AddFolder(const path& folder) {
        dependencies.push_back(folder);
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            if (entry.is_directory()) AddFolder(entry.path());
    }

    static constexpr const char* Mark = ".built";

    const path sources, target;
    std::vector<path> dependencies;
    std::set<std::string> shipped;
};

}  // namespace

std::vector<path> BuildContent(const path& sources, const path& target) {
    return Build(sources, target).Run();
}
