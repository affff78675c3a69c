#include "tools/languages/LanguageFiles.h"

#include <algorithm>
#include <set>
#include <utility>

#include "library/text/languages/LanguageCatalog.h"
#include "library/text/translation/TranslationFiles.h"
#include "tools/languages/Translation.h"

namespace languages {

namespace {

using std::to_string;

/// The table that the library looks texts up in as they are drawn: each beside what stands for it.
const std::string PhraseTable = "phrases";

/// A text of one table, with all the cells that hold it.
struct NumberedText {
    std::string table, text, places;
};
using NumberedTexts = std::map<int, NumberedText>;

std::string Replace(std::string text, char letter, std::string_view replacement) {
    for (size_t i = text.find(letter); i != text.npos; i = text.find(letter, i + replacement.size()))
        text.replace(i, 1, replacement);
    return text;
}

std::string OnOneLine(const std::string& text) {
    return Replace(text, '\n', "\\n");
}

/// Answers the table, and gives the texts of the code their places in it.
std::string PlacePhrases(GameTexts& texts) {
    std::map<std::string, int> lines;
    std::string table;
    for (GameText& text : texts) {
        if (!text.table.empty()) continue;
        const auto [line, isNew] = lines.try_emplace(text.text, lines.size());
        if (isNew) table += OnOneLine(text.text) + '\t' + OnOneLine(text.text) + '\n';
        text.table = PhraseTable;
        text.line = line->second;
        text.cell = 1;
    }
    return table;
}

/// A number follows from its text, so that the files of players who translate outlast a new version.
NumberedTexts Number(const GameTexts& texts) {
    constexpr uint32_t Numbers = 100'000;
    std::map<std::pair<std::string, std::string>, std::set<std::pair<int, int>>> places;
    for (const GameText& text : texts) places[{text.table, text.text}].emplace(text.line, text.cell);

    NumberedTexts numbered;
    for (const auto& [key, cells] : places) {
        NumberedText text{key.first, key.second, ""};
        for (const auto& [line, cell] : cells)
            text.places += (text.places.empty() ? "" : "&") + to_string(line) + '-' + to_string(cell);
        uint32_t hash = 0;
        for (const unsigned char byte : text.table + text.text) hash = hash * 131 + byte;
        while (numbered.contains(hash % Numbers)) ++hash;
        numbered[hash % Numbers] = std::move(text);
    }
    return numbered;
}

/// Without a translation, in English.
std::string WriteTextTable(const NumberedTexts& texts, const Translation* translation) {
    std::string written;
    for (const auto& [number, text] : texts) {
        const std::string* translated = translation ? translation->Find(text.text) : nullptr;
        written += to_string(number) + ',' + text.table + ',' + text.places + ',' +
                   OnOneLine(translated ? *translated : text.text) + '\n';
    }
    return written;
}

std::string WriteSeparators(const GameTexts& texts) {
    std::set<std::string> tables;
    for (const GameText& text : texts) tables.insert(text.table);
    std::string written;
    for (const std::string& table : tables)
        written += (written.empty() ? "" : "\n") + table + ',' + to_string('\n') + ',' + to_string('\t');
    return written;
}

std::string WriteLanguage(const NumberedTexts& texts, const Translation& translation) {
    std::string written =
        "@display," + translation.GetName() + "\n@code," + translation.GetCode() + "\n@scale,100\n";
    for (const auto& [number, text] : texts)
        if (const std::string* translated = translation.Find(text.text))
            written +=
                '#' + to_string(number) + ",\"" + Replace(OnOneLine(*translated), '"', "\"\"") + "\"\n";
    return written;
}

void AddEntry(PackWriter& pack, const std::string& name, std::string_view text) {
    pack.Add({"languages", name, {}}, name, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

}  // namespace

LanguageFiles MakeLanguageFiles(GameTexts texts, std::span<const Translation> translations) {
    LanguageFiles made;
    AddEntry(made.packs["texts"], PhraseTable + ".txt", PlacePhrases(texts));
    const NumberedTexts numbered = Number(texts);
    made.files[vorel::MasterTableName.ToUtf8()] = WriteTextTable(numbered, nullptr);
    made.files["separators.csv"] = WriteSeparators(texts);

    // The library knows the language of wide letters by itself, and would offer it even without its texts.
    const std::string wideCode = vorel::BaseLanguages[0].code.ToUtf8();
    PackWriter& pack = made.packs["languages"];
    if (std::ranges::count(translations, wideCode, &Translation::GetCode) == 0)
        AddEntry(pack, "languages.txt", "[languages]\ncode = " + wideCode + '!');

    for (const Translation& translation : translations) {
        const bool isWide = translation.GetCode() == wideCode;
        const std::string entry = isWide ? vorel::FirstBaseEntry.ToUtf8() : translation.GetCode() + ".csv";
        AddEntry(pack, entry, WriteLanguage(numbered, translation));
        if (isWide) made.files[vorel::FirstBaseTableName.ToUtf8()] = WriteTextTable(numbered, &translation);
    }
    return made;
}

}  // namespace languages
