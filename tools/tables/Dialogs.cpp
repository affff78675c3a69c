#include "tools/tables/Dialogs.h"

#include "tools/tables/Catalogue.h"

namespace tables {

namespace {

constexpr int LettersOfAPage = 120;

std::string JoinPages(Values& values) {
    std::string text;
    for (const std::string& page : values.NextLines()) {
        if (CountLetters(page) > LettersOfAPage || page.find('|') != std::string::npos)
            values.Refuse("a page holds " + std::to_string(LettersOfAPage) +
                          " letters; the next line is the next page");
        text += (text.empty() ? "" : "|") + page;
    }
    values.GetField().room = LettersOfAPage;
    return values.GetField().text = text;
}

}  // namespace

Dialogs::Dialogs(const Catalogue& catalogue) {
    for (const Record& dialog : catalogue.All("dialog")) speeches[dialog.id] = {};
}

int Dialogs::Add(int speaker, Values& values, int wishedId) {
    int id = wishedId;
    if (id >= FirstUnnamed || speeches.contains(id))
        for (id = FirstUnnamed; speeches.contains(id);) ++id;
    speeches[id] = {speaker, JoinPages(values)};
    return id;
}

Table Dialogs::ToTable() const {
    Table table;
    for (const auto& [id, speech] : speeches) {
        while (static_cast<int>(table.size()) <= id) {
            const int line = static_cast<int>(table.size());
            const Speech& shown = line == id ? speech : Speech();
            table.emplace_back(line) << shown.speaker << std::vector{shown.text};
        }
    }
    return table;
}

}  // namespace tables
