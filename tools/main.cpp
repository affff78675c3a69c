/*
 * The command line of the content builder: picks a command by its first word and the number of
 * words, and hands the work to the builder, the showroom or the gatherer of texts. The two
 * commands that a build system runs, the plain build and code-texts, also write a rule with what
 * they have read, so that it knows when to run them again. Errors come up as exceptions and end in
 * main as a message and exit code 1.
 */
#include <malloc.h>

#include <climits>
#include <cstdio>
#include <exception>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/Usage.h"
#include "tools/ContentBuilder.h"
#include "tools/languages/CodeTexts.h"
#include "tools/languages/Translation.h"
#include "tools/showroom/Showroom.h"

namespace {

constexpr const char* Usage = R"(build-content SOURCES TARGET STAMP
    Builds the content. Writes STAMP when all is done, and what it depends on into STAMP.d.
build-content look SOURCES PICTURE MODEL...
    Paints models as the game gets them: turned all ways, by day and night, with passengers on their places.
build-content sheet SOURCES PICTURE objects|people|cars|goods
    Paints all records of a kind side by side.
build-content texts SOURCES FILE
    Writes all texts of the game into a template for translators.
build-content code-texts PROJECT FILE
    The same for the code alone, and only when one has changed. Writes what it has read into FILE.d.
)";

/// As build systems read it.
std::string Escape(const std::string& path) {
    std::string result;
    for (const char letter : path) {
        if (letter == ' ' || letter == '#') result += '\\';
        if (letter == '$') result += '$';
        result += letter;
    }
    return result;
}

void WriteText(const std::string& file, const std::string& text) {
    engine::Files::Write(file, std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

/// Pictures and packs come and go by the megabyte, and fresh pages from the system cost more than filling
/// them.
void KeepFreedMemory() {
    // With one arena, threads can reuse what others have freed. Without mmap, big blocks come from
    // the heap too, instead of going back to the system when freed. The high threshold keeps the
    // free end of the heap from being returned. It runs first in main, before the big allocations.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, INT_MAX);
}

std::filesystem::path CacheFolder() {
    return engine::Folders::Cache() / "content";
}

/// All paths begin at the folder where this runs: the name of the project's own may have signs, such as an
/// apostrophe, that Ninja can't read here in any form.
void WriteDependencies(const std::string& file, const std::vector<std::filesystem::path>& dependencies) {
    std::string rule = Escape(std::filesystem::proximate(file)) + ":";
    // Each path gets a line of its own, and the backslash at the end of the line before joins them
    // into one rule.
    for (const auto& path : dependencies) rule += " \\\n  " + Escape(std::filesystem::proximate(path));
    WriteText(file + ".d", rule + "\n");
}

void Build(const std::string& sources, const std::string& target, const std::string& stamp) {
    // The stamp comes last: if building throws, it isn't renewed, and the build system sees the
    // work as not done.
    WriteDependencies(stamp, BuildContent(sources, target, CacheFolder()));
    WriteText(stamp, "");
}

void NoteCodeTexts(const std::filesystem::path& project, const std::string& file) {
    std::set<std::filesystem::path> read;  // with the folders, which a new file changes
    // Many files share a folder; the set holds it once and puts the paths in a steady order.
    for (const auto& code : languages::ListCodeFiles(project))
        read.insert({project / code, project / code.parent_path()});
    WriteDependencies(file, {read.begin(), read.end()});

    const std::string texts = languages::WriteTemplate(languages::GatherCodeTexts(project));
    // An unchanged template isn't written, so its time stays and what depends on it needn't be
    // built again. The dependencies above are written in either case.
    if (engine::Files::Read(file) != std::vector<uint8_t>(texts.begin(), texts.end())) WriteText(file, texts);
}

/// False when the words are no command.
bool Obey(const std::vector<std::string>& words) {
    if (words.size() >= 4 && words[0] == "look")
        Showroom(words[1], CacheFolder()).ShowModels({words.begin() + 3, words.end()}, words[2]);
    else if (words.size() == 4 && words[0] == "sheet")
        Showroom(words[1], CacheFolder()).ShowSheet(words[3], words[2]);
    else if (words.size() == 3 && words[0] == "texts")
        WriteText(words[2], MakeTranslationTemplate(words[1], CacheFolder()));
    else if (words.size() == 3 && words[0] == "code-texts")
        NoteCodeTexts(words[1], words[2]);
    else if (words.size() == 3 && words[0] != "look" && words[0] != "sheet")
        Build(words[0], words[1], words[2]);
    else
        return false;
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    KeepFreedMemory();
    try {
        if (Obey({arguments + 1, arguments + count})) return 0;
        return engine::ShowUsage(Usage, count, arguments);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
