/*
 * Writes the scripts, templates, hints, help pages, notices and letters. What is said in a script
 * goes to the dialogs, and the command keeps only the number it gets there. Commands stay in the
 * order in which they are written, which matters because `says-there` extends the one above it.
 * Templates and hints are padded until a row's place equals its id. Scripts and notices read their
 * named fields first and take what remains as commands, so a new field must be read before that
 * point.
 */
#include <algorithm>

#include "game/data/ids/DialogId.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/HintDefinition.h"
#include "game/data/scripts/EventScript.h"
#include "tools/tables/Catalogue.h"
#include "tools/tables/Dialogs.h"
#include "tools/tables/Statements.h"
#include "tools/tables/TableSet.h"
#include "tools/tables/Words.h"

namespace tables {

namespace {

constexpr int HintLetters = 42;
constexpr int UnshownHelpPages = 3;  // the game drops the last three
const std::string BuiltIn = "-";     // the game's code has the text, or nothing shows it

// WriteScript spreads these over two columns. EveryTime sets the first number to 1, OncePerProfile
// sets InProfile::Yes, and OncePerGame is what remains when neither is set.
enum class Frequency { OncePerProfile, OncePerGame, EveryTime };
constexpr Word<Frequency> Frequencies[] = {{"once", Frequency::OncePerProfile},
                                           {"once-a-town", Frequency::OncePerGame},
                                           {"always", Frequency::EveryTime}};
constexpr Word<ScriptFlag> ScriptFlags[] = {{"not-in-trial", ScriptFlag::SkippedInBuildKind3}};
constexpr Word<NoticeFlag> NoticeFlags[] = {{"removed-when-granted", NoticeFlag::RemovedWhenGranted}};
constexpr Word<HintPointer> Pointers[] = {
    {"menu", HintPointer::Menu}, {"meter", HintPointer::Meter}, {"floor-buttons", HintPointer::FloorButtons}};

/// `say TEXT` is the narrator's, `says KEY TEXT` another's. `note` and `notes` do the same in passing.
CommandRow ReadScriptCommand(const Record& script, Values& values, Dialogs& dialogs) {
    const std::string& name = values.GetField().name;
    // ReadCommand also serves ReadGifts, where this command is allowed, so scripts have to turn it
    // away themselves.
    if (name == "show-letter") values.Refuse("only a notice shows a letter");
    const bool isNarrators = name == "say" || name == "note", isNote = name == "note" || name == "notes";
    // Any other name is an ordinary command, with no text for the dialogs.
    if (!isNarrators && !isNote && name != "says") return ReadCommand(values);
    // The speaker's key stands before the text, so it must be taken before the values go to the
    // dialogs.
    const int speaker = isNarrators ? CharacterId::Narrator : values.NextRecord("character").id;
    CommandRow speech = {Command::Say, {dialogs.Add(script, speaker, values)}};
    if (isNote) speech.operands.push_back(InPassing);
    return speech;
}

/// `says-there KEY TEXT` is spoken in the picture of the announcement above it.
void AddToAnnouncement(const Record& script, CommandList& commands, Values& values, Dialogs& dialogs) {
    // The test for an empty list comes first, since back() needs an element. Several of these
    // lines may follow one announcement: each adds an operand to it and no command to the list, so
    // the announcement stays the last command.
    if (commands.empty() || commands.back().code != Command::Announce ||
        commands.back().operands.front() != TemplateId::TrainIsIn)
        values.Refuse("write it below: announce train-is-in");
    const int speaker = values.NextRecord("character").id;
    commands.back().operands.push_back(dialogs.Add(script, speaker, values));
}

// Follows each `run` downwards, with the path so far in callers. The list is passed by value, so
// branches don't see each other and two scripts may run the same third one. If A runs B and B runs
// A, the third call finds A in {A, B}. The check has to come before the loop, which would
// otherwise go round such a circle without end.
void RefuseCircles(const Record& script, std::vector<const Record*> callers = {}) {
    script.Require(std::ranges::count(callers, &script) == 0, "it runs itself, in the end");
    callers.push_back(&script);
    for (Values& values : script.ReadAll("run")) RefuseCircles(values.NextRecord("script"), callers);
}

Row WriteScript(const Record& script, Dialogs& dialogs) {
    const Frequency frequency = script.GetCode("runs", Frequencies, Frequency::OncePerProfile);
    const ConditionList conditions = ReadConditions(script, "when");
    script.Require(frequency != Frequency::EveryTime || conditions.empty(),
                   "with conditions it would run in every step");
    const int flags = script.GetFlags(ScriptFlags);
    CommandList commands;
    // The fields for frequency, conditions and flags have been read by now; each one left is taken
    // as a command.
    for (Values& values : script.ReadRemaining()) {
        if (values.GetField().name == "says-there")
            AddToAnnouncement(script, commands, values, dialogs);
        else
            commands.push_back(ReadScriptCommand(script, values, dialogs));
    }
    return Row(script.id) << int{frequency == Frequency::EveryTime} << conditions << commands << flags
                          << (frequency == Frequency::OncePerProfile ? InProfile::Yes : InProfile::No);
}

// Without a limit from the caller, the length is bounded only by the default range's upper end.
std::string GetTextOrBuiltIn(const Record& record, std::string_view name, int mostLetters = Range{}.most) {
    return record.Has(name) ? record.GetText(name, mostLetters) : BuiltIn;
}

Row WriteTemplate(const Record& message) {
    const TemplateLayout layout = message.GetCode("layout", TemplateLayouts);
    // Only a celebration has no frame. The rows that fill gaps write 1 in this column too.
    const bool isFramed = layout != TemplateLayout::Celebration;
    return Row(message.id) << layout << message.GetText("title") << GetTextOrBuiltIn(message, "text")
                           << int{isFramed};
}

Row WriteHint(const Record& hint) {
    hint.Require(hint.Has("from"), "add from: when it is shown");
    HintPointer pointer = HintPointer::None;
    // Stays None unless the hint points at the menu, the one pointer that takes a second word to
    // name the entry. For the others, End comes straight after the first word.
    int entry = None;
    if (hint.Has("points-at")) {
        Values values = hint.Read("points-at");
        pointer = values.NextCode(Pointers);
        if (pointer == HintPointer::Menu) entry = ToIndex(values.NextCode(MenuEntries));
        values.End();
    }
    return Row(hint.id) << GetTextOrBuiltIn(hint, "text", HintLetters) << ReadConditions(hint, "from")
                        << ReadConditions(hint, "until") << pointer << entry;
}

/// The game finds these by their line, so a number without a record gets a line that shows nothing.
Table WriteWithGaps(std::span<const Record> records, Row (*write)(const Record&), Row (*fill)(int id)) {
    Table table;
    for (const Record& record : records) {
        // With records 0, 1 and 4, the rows 2 and 3 are filled in before 4 is written. This relies
        // on ids that rise from record to record. Nothing is added after the last one.
        while (static_cast<int>(table.size()) < record.id)
            table.push_back(fill(static_cast<int>(table.size())));
        table.push_back(write(record));
    }
    return table;
}

Table WriteHelp(const Catalogue& catalogue) {
    Table table;
    for (const Record& page : catalogue.All("help"))
        table.emplace_back(page.id) << std::vector{page.GetText("title"), page.GetText("text")};
    // These rows are numbered on from the table's size, so 20 pages are followed by 20, 21 and 22.
    // The pages' own ids must therefore run from 0 without gaps.
    for (int i = 0; i < UnshownHelpPages; ++i)
        table.emplace_back(static_cast<int>(table.size())) << std::vector{BuiltIn, BuiltIn};
    return table;
}

// Checks each command as soon as it is added, so gifts.size() already counts the current one: a
// size above 1 means that another stands before it.
CommandList ReadGifts(const Record& notice, NoticeAction action) {
    using enum Command;
    constexpr Command Allowed[] = {GiveGoods, GiveTokens, GiveGoodwill, ShowLetter, GiveMoney};
    CommandList gifts;
    for (Values& values : notice.ReadRemaining()) {
        const CommandRow& gift = gifts.emplace_back(ReadCommand(values));
        if (std::ranges::count(Allowed, gift.code) == 0 || gift.operands.size() != 1)
            values.Refuse("a notice shows a letter, and gives goods, tokens, goodwill or coins");
        if (action == NoticeAction::ProjectDone && (gift.code != GiveGoods || gifts.size() > 1))
            values.Refuse("a finished project gives one of the goods at most");
        // A letter can't follow another gift, but gifts may follow the letter.
        if (gift.code == ShowLetter && (gifts.size() > 1 || action != NoticeAction::Gift))
            values.Refuse("a letter comes first, in a notice with the action gift");
    }
    return gifts;
}

Row WriteNotice(const Record& notice) {
    const NoticeAction action = notice.GetCode("action", NoticeActions);
    const bool isOfProject = action == NoticeAction::ProjectDelayed || action == NoticeAction::ProjectDone;
    const std::string name = notice.GetText("name"), message = notice.GetText("message");
    std::string detail = notice.Has("text") ? notice.GetText("text") : NoText;
    if (isOfProject) detail += ' ';  // the name of what was made follows
    // The larger id wins, so whatever lies below the narrator's id becomes the narrator. Notices
    // of projects carry no sender.
    const int sender =
        isOfProject ? None
                    : std::max(IdOf(notice.FindRecord("sender", "character")), int{CharacterId::Narrator});
    const int flags = notice.GetFlags(NoticeFlags);
    // Must come after the name, message, text, sender and flags are read, because it takes each
    // remaining field as a gift.
    const CommandList gifts = ReadGifts(notice, action);
    // The project test goes first. The test for a letter can't clash with it, as ReadGifts accepts
    // a letter only with the action gift.
    const NoticeGroup group = isOfProject                 ? NoticeGroup::Projects
                              : notice.Has("show-letter") ? NoticeGroup::Letters
                                                          : NoticeGroup::Station;
    return Row(notice.id) << name << group << action << sender << gifts << detail << message << flags
                          << (group == NoticeGroup::Letters ? InProfile::Yes : InProfile::No);
}

}  // namespace

void ConvertStory(const Catalogue& catalogue, Dialogs& dialogs, TableSet& set) {
    for (const Record& script : catalogue.All("script")) set.scripts.push_back(WriteScript(script, dialogs));
    // A second pass that starts from each script in turn, so a circle is found wherever it lies.
    for (const Record& script : catalogue.All("script")) RefuseCircles(script);
    // The filler must have the same columns as WriteTemplate: layout, title, text and frame.
    set.templates = WriteWithGaps(catalogue.All("template"), WriteTemplate, [](int id) -> Row {
        return Row(id) << TemplateLayout::Cheer << BuiltIn << BuiltIn << 1;
    });
    // Same columns as WriteHint, with empty grids in the place of both lists of conditions.
    set.hints = WriteWithGaps(catalogue.All("hint"), WriteHint, [](int id) -> Row {
        return Row(id) << BuiltIn << Grid{} << Grid{} << HintPointer::None << None;
    });
    set.help = WriteHelp(catalogue);
    for (const Record& notice : catalogue.All("notice")) set.notices.push_back(WriteNotice(notice));
    for (const Record& letter : catalogue.All("letter"))
        set.letters.emplace_back(letter.id)
            << Unused << letter.GetText("subject") << letter.GetText("text") << InProfile::No;
}

}  // namespace tables
