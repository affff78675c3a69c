/*
 * Tests the reading of text tables and translation files from bytes. A table gives numbered
 * records with source texts and places, and a translation file then fills the translations of
 * these records. Formulas stay as written until ExpandFormulas runs, after the whole file has been
 * read. Malformed tables and numbers out of range end in exceptions, while odd lines in a
 * translation file are passed over.
 */
#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "library/foundation/values/Error.h"
#include "library/text/translation/TranslationFiles.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

// The result refers into a record of the table, which has to outlive it. The number must have a
// record, as the pointer isn't checked.
const std::vector<Text>& TranslationsOf(const TextTable& table, size_t id) {
    return *table.records.at(id)->translations;
}

TEST(TextTable, GathersTextsByNumberAndTable) {
    // The text is all that follows the third comma, so it may hold commas itself. A line with
    // three empty fields adds another text to the record before it.
    const TextTable table =
        ReadTextTable(ToBytes("12,Menu,3-0&7-2,Start, now\r\n,,,Begin\r\n512,menu,4-1,Stop"));
    // Number 512 needs at least 513 places; the table has more than that.
    ASSERT_EQ(table.records.size(), 1024u);
    const TranslationRecord& record = *table.records[12];
    EXPECT_EQ(record.entryKey, u"menu");
    EXPECT_EQ(record.sourceTexts, (std::vector<Text>{u"Start, now", u"Begin"}));
    ASSERT_EQ(record.placements.size(), 2u);
    EXPECT_EQ(record.placements[1].line, 7);
    EXPECT_EQ(record.placements[1].cell, 2);
    EXPECT_EQ(table.entries.at(u"menu").size(), 2u);
}

// The later cases lack a number, a place, a cell or a text, or end in an empty line.
TEST(TextTable, RefusesWhatItCannotHold) {
    for (const char* text : {"2000000000,menu,0-0,x",  // would take gigabytes
                             "-1,menu,0-0,x",
                             "x,menu,0-0,x",
                             "1,menu,,x",
                             "1,menu,3,x",
                             "1,menu,0-0",
                             "1,menu,0-0,x\n\n"}) {
        SCOPED_TRACE(text);
        EXPECT_THROW(ReadTextTable(ToBytes(text)), Error);
    }
}

// A continuation goes to the last valid number: #x is skipped, so auch zwei still belongs to #2.
// The line without a mark swallows the one after it, which leaves #3 empty. As the source of #2 is
// coloured as a whole, its translations get the same colour.
TEST(TranslationFile, FillsTheRecords) {
    const TextTable table =
        ParseTextTable(u"1,t,0-0,One\n2,t,1-0,<c=ff0000>Two</c>\n3,t,2-0,Three\n4,t,3-0,Four\n5,t,4-0,Five");
    LanguageProperties german;
    ReadTranslationFile(ToBytes("\xEF\xBB\xBF@code,de_DE!\n"
                                "@display,\"Deutsch\"\n"
                                "@scale,90%\n"
                                "#1,Eins, zwei\n"
                                ",\"sagt \"\"ja\"\"\"\r\n"
                                "#2,Zwei\n"
                                "#x,nothing\n"
                                ",auch zwei\n"
                                "comment\n"
                                "#3,hidden by the line before\n"
                                "\"#4\",Vier"),
                        table.records,
                        german);
    EXPECT_EQ(german.code, u"deDE");
    EXPECT_EQ(german.displayName, u"Deutsch");
    EXPECT_EQ(german.scalePercent, 90);
    EXPECT_EQ(TranslationsOf(table, 1), (std::vector<Text>{u"Eins, zwei", u"sagt \"ja\""}));
    EXPECT_EQ(TranslationsOf(table, 2),
              (std::vector<Text>{u"<c=ff0000>Zwei</c>", u"<c=ff0000>auch zwei</c>"}));
    EXPECT_TRUE(TranslationsOf(table, 3).empty());
    EXPECT_EQ(TranslationsOf(table, 4), std::vector<Text>{u"Vier"});
    EXPECT_THROW(ReadTranslationFile(ToBytes("#512,x"), table.records, german), IndexError);
}

// MID counts from 1. Of Bahnhof, 2,3 gives ahn, a lone -3 the last three letters hof, and 1,-3 all
// but the last three, Bahn. What refers to no record or is no formula stays as written.
TEST(TranslationFile, PutsTranslationsTogetherFromOthers) {
    const struct {
        const char* formula;
        Text result;
    } cases[] = {
        {"='New 'MID(#5,2,3)", u"New ahn"},
        {"= 'x' mid(#5,-3)", u"xhof"},
        {"=MID(#5,1,-3)", u"Bahn"},
        {"=MID(word,2)", u"ord"},
        {"=#5", u"Bahnhof"},
        {"=#600", u"=#600"},
        {"= 3 coins", u"= 3 coins"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.formula);
        const TextTable table = ParseTextTable(u"5,t,0-0,Station\n6,t,1-0,Text");
        LanguageProperties german;
        ReadTranslationFile(ToBytes("#5,Bahnhof\n#6," + std::string(c.formula)), table.records, german);
        ExpandFormulas(table.records);
        EXPECT_EQ(TranslationsOf(table, 6).front(), c.result);
    }
}

// Two million marks surround the code. The underscore, the accented letter and the surrogate pair
// are dropped as well.
TEST(TranslationFile, NoCodeIsTooLongToBeCleaned) {
    const std::u16string marks(1'000'000, u'!');
    EXPECT_EQ(CleanLanguageCode(Text(marks + u"pt_-BR\u00E9\xD83D\xDE83" + marks)), u"pt-BR");
}

// The records are made from the numbers found, so the highest, 2, gives three places. A repeated
// number adds to its record. Doubled quotes stay doubled here, unlike in ReadTranslationFile.
TEST(TranslationFile, CanBeReadWithoutATextTable) {
    const RecordTable records = ParseTranslationRecords(u"@code,de\n#2,Zwei\r\n,\"a\"\"b\"\n#2,drei");
    ASSERT_EQ(records.size(), 3u);
    EXPECT_EQ(records[1], nullptr);
    EXPECT_EQ(*records[2]->translations, (std::vector<Text>{u"Zwei", u"a\"\"b", u"drei"}));
    EXPECT_THROW(ParseTranslationRecords(u"#1999999999,x"), IndexError);
}

}  // namespace
}  // namespace vorel
