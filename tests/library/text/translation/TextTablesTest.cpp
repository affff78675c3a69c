/*
 * Tests how one set of tables turns a text into its translation, without files or program state.
 * GermanTables fills several kinds of table at once, and the tests take parts away or add some to
 * see which one answers. A text is looked up first, and the tags are then applied to what came
 * out, which is why two of the tests remove them. The last test covers the closing of open markup
 * tags on its own.
 */
#include <gtest/gtest.h>

#include "library/text/translation/TextTables.h"

namespace vorel {
namespace {

TextTables GermanTables() {
    TextTables tables;
    tables.lengthIndexedPairs = LengthIndex::FromMarkup({
        {u"Platform", u"Gleis"},
        {u"<c=FF0000>Delayed</c>", u"<c=FF0000>Verspätet</c>"},
        {u"All <c=0,255,16>aboard</c>", u"Alles <c=0,255,16>einsteigen</c>"},
        {u"Mind<br>the gap", u"Vorsicht<br>Spalte"},
        {u"Name<tab>Price", u"Name<tab>Preis"},
    });
    // Includes a row with a single cell, which must do no harm, and a key given twice, of which
    // the first counts.
    tables.pairTable = LengthIndex::FromPairs({{u"Ticket", u"Fahrkarte"}, {u""}, {u"Ticket", u"Karte"}});
    tables.builtInPairs = LengthIndex::FromMarkup({{u"Back", u"Back", u"Zurück"}});
    tables.terms = MakeRef<TextMap>(TextMap{{Text(u"Conductor"), Text(u"Schaffner")}});
    tables.tags = MakeRef<TextMap>(TextMap{{Text(u"Gleis"), Text(u"GLEIS")}});
    return tables;
}

TEST(TextTables, FindTextsByTheirStages) {
    TextTables tables = GermanTables();
    // The tags would turn Gleis into GLEIS and hide what the lookup gave.
    tables.tags = nullptr;
    // Colours match by value, not by spelling: 00FF10 is 0,255,16. A number at the end or a colour
    // at the head is set aside for the lookup and put back afterwards. A text with a tab is tried
    // as a whole before its parts.
    const struct {
        const char* name;
        Text text, translation;
    } cases[] = {
        {"unknown", u"Lamp", u"Lamp"},
        {"pair", u"Platform", u"Gleis"},
        {"number at the end", u"Platform 12", u"Gleis 12"},
        {"nothing but a number", u"12", u"12"},
        {"colour at the head", u"<c=00ff00>Platform", u"<c=00ff00>Gleis"},
        {"colour at the head of the key", u"<c=FF0000>Delayed</c>", u"<c=ff0000>Verspätet</c>"},
        {"colour written in hexadecimal", u"All <c=00FF10>aboard</c>", u"Alles <c=0,255,16>einsteigen</c>"},
        {"colour written in decimals", u"All <c=0,255,16>aboard</c>", u"Alles <c=0,255,16>einsteigen</c>"},
        {"line feed for the line break", u"Mind\nthe gap", u"Vorsicht<br>Spalte"},
        {"whole text with a tab", u"Name\tPrice", u"Name\tPreis"},
        {"parts between tabs", u"Platform\tTicket\tLamp", u"Gleis\tFahrkarte\tLamp"},
        {"first of two rows", u"Ticket", u"Fahrkarte"},
        {"library's own text", u"Back", u"Back"},
        {"term", u"Conductor", u"Schaffner"},
        {"marked as no text to translate", u"\bPlatform", u"Platform"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(tables.Translate(c.text, TabbedText::ByParts), c.translation);
    }
    // As a whole this is no known pair, and its parts may not be tried.
    EXPECT_EQ(tables.Translate(u"Platform\tTicket", TabbedText::Whole), u"Platform\tTicket");
    // Even empty, these two make Back give its German text from the built-in pairs.
    tables.records = MakeRef<RecordTable>();
    tables.fileTranslatedTexts = MakeRef<std::unordered_set<Text>>();
    EXPECT_EQ(tables.Translate(u"Back", TabbedText::ByParts), u"Zurück");
}

// Switching translation off leaves the tags at work, so Gleis still becomes GLEIS.
TEST(TextTables, ShowTextsAsWrittenWhenSwitchedOff) {
    TextTables tables = GermanTables();
    EXPECT_EQ(tables.Translate(u"<c=00ff00>Platform", TabbedText::ByParts), u"<c=00ff00>GLEIS");
    tables.translates = false;
    EXPECT_EQ(tables.Translate(u"Platform", TabbedText::ByParts), u"Platform");
    EXPECT_EQ(tables.Translate(u"Gleis", TabbedText::ByParts), u"GLEIS");
}

TEST(TextTables, KeepReplacementRulesAwayFromWhatTheyPutIn) {
    TextTables tables = GermanTables();
    tables.tags = nullptr;
    tables.replacementRules = MakeRef<std::vector<TextTables::ReplacementRule>>(
        std::vector<TextTables::ReplacementRule>{{Pattern(u"(\\w+) line"), u"Linie $1"}});
    EXPECT_EQ(tables.Translate(u"Green line", TabbedText::ByParts), u"Linie Green");
    // A different text, so the result can't be a repeat of the first.
    EXPECT_EQ(tables.Translate(u"Red line", TabbedText::ByParts), u"Linie Red") << "rules stay on";
}

// Closing tags are added in the order of opening, not nested. A lone bracket or a closing tag that
// was never opened adds nothing.
TEST(TextMarkup, ClosesWhatIsOpen) {
    EXPECT_EQ(TextMarkup::CloseOpenTags(u"<c=ff0000>a<s=2>b"), u"<c=ff0000>a<s=2>b</c></s>");
    EXPECT_EQ(TextMarkup::CloseOpenTags(u"<c=ff0000>a</c> < </s>"), u"<c=ff0000>a</c> < </s>");
}

}  // namespace
}  // namespace vorel
