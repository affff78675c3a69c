/*
 * Gives each speech a lasting number and lays all speeches out as a table indexed by it. The
 * constructor must first hand the fixed numbers to their characters and scripts; Add then takes a
 * speech at a time, and ToTable comes last, as only then is it known which speeches lack a number
 * and which numbers were left over. Add must meet the speeches of a record in their written order,
 * since those without a mark take the record's numbers in turn.
 */
#include "tools/tables/Dialogs.h"

#include <algorithm>

#include "game/data/ids/DialogId.h"
#include "tools/tables/Catalogue.h"

namespace tables {

namespace {

constexpr int LettersOfAPage = 120;

// Speeches that were there before new ones had to bring a number have theirs by this order: so many had each
// character, then each script, by their numbers. The signs go on behind 9 as in ASCII. Never change it.
constexpr std::string_view SpeechesOfCharacters =
    "00002222000222222222222112112112112112112112112112112112112112112112111111111111111222222222222"
    "221111111111112222222220";
constexpr std::string_view SpeechesOfScripts =
    "01110011111011110111111111111111000111101111100111101110000011111110001011111111001110110111111"
    "11110010001111110101010010011111011111111111111111111111110001111122122221121111111110111111112"
    "F1000000000011011100001101101101101101101110111011110111111111111111000000000111111111111111111"
    "11111111111111111111111111111111111111111111111111111111111111111111111111111111111111111111";
constexpr int FirstInOrder = 210;  // but a script before that gives its number to its first speech

// Script 7, if the order gives it no number, has 1007 for its first unmarked speech.
constexpr int FirstOfLaterScripts = 1000;  // whose first speech takes its number from the script

bool IsNamedByCode(int dialog) {
    return std::ranges::count(game::DialogId::All, dialog) > 0;
}

std::string JoinPages(Values& values) {
    std::string text;
    for (const std::string& page : values.NextLines()) {
        // The bar separates the pages in the joined text, so one within a page would split it.
        if (CountLetters(page) > LettersOfAPage || page.find('|') != std::string::npos)
            values.Refuse("a page holds " + std::to_string(LettersOfAPage) +
                          " letters; the next line is the next page");
        text += (text.empty() ? "" : "|") + page;
    }
    // Besides returning the joined text, this leaves it in the field, along with the room that a
    // page has.
    values.GetField().room = LettersOfAPage;
    return values.GetField().text = text;
}

}  // namespace

Dialogs::Dialogs(const Catalogue& catalogue) : firstFree(FirstInOrder) {
    // Takes the ids of the dialog records first, so that no speech can be given one of them.
    for (const Record& dialog : catalogue.All("dialog")) speeches[dialog.id] = {};
    // Both calls draw on firstFree, so swapping them would renumber the speeches.
    NumberInOrder(catalogue, "character", SpeechesOfCharacters);
    NumberInOrder(catalogue, "script", SpeechesOfScripts);
    for (const Record& script : catalogue.All("script"))
        if (std::vector<int>& numbers = ordered[&script].numbers; numbers.empty())
            numbers = {FirstOfLaterScripts + script.id};
}

void Dialogs::NumberInOrder(const Catalogue& catalogue, std::string_view kind, std::string_view counts) {
    for (int id = 0; id < std::ssize(counts); ++id) {
        std::vector<int> numbers;
        // An early script keeps its own id for its first speech unless the code uses that dialog
        // by name. With a count of 3 and firstFree at 300, script 5 gets 5, 300 and 301.
        if (counts[id] > '0' && kind == "script" && id < FirstInOrder && !IsNamedByCode(id))
            numbers.push_back(id);
        while (std::ssize(numbers) < counts[id] - '0') numbers.push_back(firstFree++);
        // The numbers are used up even if the record no longer exists; otherwise all that follow
        // would move down.
        if (const Record* teller = catalogue.Find(kind, id)) ordered[teller].numbers = numbers;
    }
}

int Dialogs::Add(const Record& teller, int speaker, Values& values) {
    std::optional<int> id = values.TakeMarkedNumber();
    if (!id) {
        Ordered& own = ordered[&teller];
        if (own.used == own.numbers.size()) {
            unnumbered.push_back(values);
            return 0;
        }
        id = own.numbers[own.used++];
    }
    // An existing entry is not overwritten: the insertion fails, and the speech is refused.
    if (!speeches.emplace(*id, Speech{speaker, JoinPages(values)}).second)
        values.Refuse("there is another speech #" + std::to_string(*id));
    return *id;
}

Table Dialogs::ToTable() const {
    int free = firstFree;
    while (speeches.contains(free)) ++free;
    if (!unnumbered.empty())
        unnumbered.front().Refuse("one of the speeches here is new: write #" + std::to_string(free) +
                                  " before its text");
    for (const auto& [teller, own] : ordered) {
        // With three numbers and two speeches left, nobody can tell which one went, and the later
        // ones may have taken the wrong numbers. If none or all are used, there is no such doubt.
        if (own.used == 0 || own.used == own.numbers.size()) continue;
        std::string numbers;
        for (const int id : own.numbers) numbers += " #" + std::to_string(id);
        teller->Refuse("a speech is gone: before those that are left, write their numbers out of" + numbers);
    }

    Table table;
    for (const auto& [id, speech] : speeches) {
        // Rows must stand at the index of their id, so gaps are filled with empty speeches: after
        // id 0, id 3 first adds rows 1 and 2 with speaker 0 and the text "-". This relies on the
        // map's rising order.
        while (static_cast<int>(table.size()) <= id) {
            const int line = static_cast<int>(table.size());
            const Speech& shown = line == id ? speech : Speech();
            table.emplace_back(line) << shown.speaker << std::vector{shown.text};
        }
    }
    return table;
}

}  // namespace tables
