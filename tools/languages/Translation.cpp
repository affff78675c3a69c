/*
 * Turns PO files into tables of translated texts, checks those texts against the English ones, and
 * writes the template from which a new PO file begins. A file goes through ReadEntries, which
 * knows only the syntax; the constructor then takes the language's name from the header entry and
 * keeps the finished texts by English text and context. Find and ListFaults share the test in
 * FindFault, so a text that is reported for its placeholders or pages is also one that the game
 * shows in English. WriteTemplate goes the other way, and its output can be read back once the
 * name is filled in.
 */
#include "tools/languages/Translation.h"

#include <algorithm>
#include <set>
#include <string_view>
#include <utility>

#include "engine/files/Files.h"
#include "library/foundation/text/Lines.h"
#include "tools/SourceFile.h"

namespace languages {

namespace {

constexpr std::string_view NameHeader = "X-Language-Name:";
// The name is left blank, and the constructor refuses a file in which it still is.
constexpr std::string_view TemplateHeader = R"(msgid ""
msgstr ""
"Content-Type: text/plain; charset=UTF-8\n"
"X-Language-Name: \n"
)";

struct Entry {
    std::string context, english, translated;
    bool isFuzzy = false;
};

// Undoes Quote: a backslash and n become a line break, and any other letter after a backslash
// stands for itself. The ends are checked first, so the loop can leave out the first and the last
// letter.
std::string Unquote(std::string_view quoted, const SourceFile& source, int line) {
    if (quoted.size() < 2 || !quoted.starts_with('"') || !quoted.ends_with('"'))
        source.Refuse(line, "expected msgid, msgstr or a text in quotation marks");
    std::string text;
    for (size_t i = 1; i + 1 < quoted.size(); ++i) {
        const bool isEscape = quoted[i] == '\\';
        if (isEscape) ++i;
        text += isEscape && quoted[i] == 'n' ? '\n' : quoted[i];
    }
    return text;
}

std::string Quote(std::string_view text) {
    std::string quoted = "\"";
    for (const char letter : text) {
        if (letter == '"' || letter == '\\' || letter == '\n') quoted += '\\';
        quoted += letter == '\n' ? 'n' : letter;
    }
    return quoted + '"';
}

// Works line by line, with `open` pointing to the string that the next quoted text is added to. A
// text may therefore be spread over several lines: msgid "" followed by "Two " and "words" gives
// "Two words".
std::vector<Entry> ReadEntries(const SourceFile& source) {
    std::vector<Entry> entries;
    std::string* open = nullptr;  // what a further line of text goes on with
    std::string context;          // of the next entry
    bool isFuzzy = false;
    std::string_view rest = source.AsText();
    for (int number = 1; !rest.empty(); ++number) {
        std::string_view line = vorel::TrimBlanks(vorel::TakeLine(rest));
        // The mark stands ahead of its entry, so it is held until msgid copies it. A blank line
        // drops it, or it would pass to the next entry.
        if (line.starts_with("#,")) isFuzzy = line.find("fuzzy") != line.npos;
        if (line.empty()) isFuzzy = false;
        if (line.empty() || line.starts_with('#')) continue;

        const bool beginsText = line.starts_with("msg");
        if (line.starts_with("msgctxt ")) open = &context;
        // Growing the list may move the older entries, but `open` is set to the new one at once,
        // so no pointer to an old place is used. The exchange empties the context, which would
        // otherwise stick to the entries after this one.
        if (line.starts_with("msgid "))
            open = &entries.emplace_back(Entry{std::exchange(context, {}), "", "", isFuzzy}).english;
        if (!open) source.Refuse(number, "expected msgid");
        if (line.starts_with("msgstr ") && !entries.empty()) open = &entries.back().translated;
        // Takes the keyword off, which leaves the quoted text. A line that goes on with a text has
        // no keyword and is quoted as a whole.
        if (beginsText) vorel::TakeWord(line);
        *open += Unquote(vorel::TrimBlanks(line), source, number);
    }
    return entries;
}

/// What the game fills in or draws: "{0}", "{station}", "<i=coin>".
std::multiset<std::string_view> FindPlaceholders(std::string_view text) {
    std::multiset<std::string_view> found;
    for (size_t i = 0; i < text.size(); ++i) {
        const std::string_view rest = text.substr(i);
        // Without a closing sign, find_first_of gives npos, and adding 1 makes that 0: the
        // placeholder is then stored as an empty view, but still counts.
        if (rest.starts_with('{') || rest.starts_with("<i="))
            found.insert(rest.substr(0, rest.find_first_of("}>") + 1));
    }
    return found;
}

/// Null when there is none.
const char* FindFault(const std::string& english, const std::string& translated) {
    // Order doesn't matter, as languages differ in it, but number does: "{0} of {1}" fits "{1}:
    // {0}", but not "{0}: {0}".
    if (FindPlaceholders(english) != FindPlaceholders(translated)) return "other placeholders";
    if (std::ranges::count(english, '|') != std::ranges::count(translated, '|')) return "other pages";
    return nullptr;
}

void AddOnce(std::vector<std::string>& list, const std::string& item) {
    if (!item.empty() && std::ranges::count(list, item) == 0) list.push_back(item);
}

}  // namespace

Translation::Translation(const SourceFile& source) : code(source.path.stem()) {
    for (const Entry& entry : ReadEntries(source)) {
        if (entry.english.empty()) {
            // The entry with an empty msgid is the header. Its translation is a list of lines,
            // already split by the line breaks that Unquote has restored.
            for (std::string_view header = entry.translated; !header.empty();)
                if (const std::string_view line = vorel::TakeLine(header); line.starts_with(NameHeader))
                    name = vorel::TrimBlanks(line.substr(NameHeader.size()));
        } else if (!entry.isFuzzy && !entry.translated.empty()) {
            // Fuzzy and empty entries don't get here, so to Find and ListFaults they are the same
            // as missing ones.
            texts[{entry.english, entry.context}] = entry.translated;
        }
    }
    if (name.empty()) source.Refuse(0, "add what the language calls itself after " + std::string(NameHeader));
}

std::vector<Translation> Translation::ReadAll(const std::filesystem::path& folder) {
    std::vector<Translation> all;
    for (const std::filesystem::path& file : engine::Files::List(folder))
        if (file.extension() == ".po")
            all.emplace_back(SourceFile{folder / file, file, engine::Files::Read(folder / file).value()});
    return all;
}

const std::string* Translation::Find(const std::string& english, std::string_view context) const {
    // The context has to match exactly: a text that is there only without a context isn't taken
    // for a picture. The pointer that is returned leads into `texts` and lives no longer than this
    // object.
    const auto found = texts.find({english, std::string(context)});
    return found == texts.end() || FindFault(english, found->second) ? nullptr : &found->second;
}

std::vector<std::string> Translation::ListFaults(const GameTexts& allEnglish) const {
    std::set<Key> known;
    // The set joins texts that the game uses in several places, so each is reported once.
    for (const GameText& text : allEnglish) known.insert({text.text, text.context});
    std::vector<std::string> faults;
    const auto add = [&](const char* fault, const Key& key) {
        const std::string context = key.context.empty() ? "" : " (" + key.context + ')';
        faults.push_back(code + ".po: " + fault + ": " + Quote(key.english) + context);
    };
    // All that is drawn is looked up, also what has been translated before.
    const auto changesAgain = [&](const std::string& translated) {
        // If "A" is translated as "B", and "B" is an English text that becomes "C", drawing the
        // first result would show "C". This looks without a context, so the caller asks only for
        // keys that have none.
        const std::string* again = Find(translated);
        return again && *again != translated;
    };
    for (const Key& key : known)
        if (!texts.contains(key)) add("not translated", key);
    for (const auto& [key, translated] : texts) {
        // The first test that fits wins, so an entry gets one line at most. Texts that have gone
        // come first, since their other faults no longer matter.
        if (!known.contains(key))
            add("no longer in the game", key);
        else if (const char* fault = FindFault(key.english, translated))
            add(fault, key);
        else if (key.context.empty() && changesAgain(translated))
            add("reads like another English text, and would be translated twice", key);
    }
    return faults;
}

std::string WriteTemplate(const GameTexts& texts) {
    constexpr size_t MostRemarks = 3;
    struct Uses {
        std::vector<std::string> remarks, files;
    };
    using Key = std::pair<std::string, std::string>;  // context and text
    std::map<Key, Uses> uses;
    std::vector<Key> order;
    for (const GameText& text : texts) {
        const Key key(text.context, text.text);
        // Must come before the next line, which creates the entry. `order` keeps the texts as they
        // first appeared, while the map is sorted by context and text.
        if (!uses.contains(key)) order.push_back(key);
        Uses& known = uses[key];
        // Remarks stop at three different ones, but files are all listed, each once.
        if (known.remarks.size() < MostRemarks) AddOnce(known.remarks, text.remark);
        AddOnce(known.files, text.file);
    }

    std::string written(TemplateHeader);
    for (const Key& key : order) {
        const auto& [context, english] = key;
        written += '\n';
        for (const std::string& remark : uses[key].remarks) written += "#. " + remark + '\n';
        for (const std::string& file : uses[key].files) written += "#: " + file + '\n';
        if (!context.empty()) written += "msgctxt " + Quote(context) + '\n';
        written += "msgid " + Quote(english) + "\nmsgstr \"\"\n";
    }
    return written;
}

}  // namespace languages
