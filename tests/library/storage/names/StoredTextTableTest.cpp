/*
 * Sends texts through the two kinds of streams and checks which are replaced from the table and
 * which are added to the file in the data folder as missing. The fixture writes a table into a
 * temporary content folder, refreshes the resources and loads the table, in that order. The file
 * in the data folder is both the output of collecting and an input of the next load, so the tests
 * read it, write it and load again.
 */
#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/names/StoredTextTable.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/DataInputStream.h"
#include "library/storage/records/DataOutputStream.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

class StoredTextTableTest : public testing::Test {
protected:
    StoredTextTableTest() {
        // Two pairs, the second with escaped line breaks, and a last line without a tab, which
        // loading has to tolerate.
        const std::string_view table = "Platform\tGleis\nTwo\\nlines\tZwei\\nZeilen\nno pair";
        engine::Files::Write(content / "stored-texts.txt",
                             {reinterpret_cast<const uint8_t*>(table.data()), table.size()});
        engine::Resources::Refresh();
        StoredTextTable::LoadStoredTextTable();
        GameConfig::MapStreamText = true;
    }
    // The collected file lies outside the temporary folder, so it has to be removed here, or the
    // next test would load it.
    ~StoredTextTableTest() override { engine::Files::DeleteFile(File()); }

    static engine::Files::Path File() { return engine::Folders::Data() / "stored-texts.txt"; }
    static std::string Collected() {
        const auto bytes = engine::Files::Read(File());
        return bytes ? std::string(bytes->begin(), bytes->end()) : "none";
    }

    /// Through both kinds of streams.
    static Text ThereAndBack(const Text& text) {
        ByteArrayOutputStream output;
        BinarySerializer::WriteString(output, text);
        DataOutputStream(output).WriteUtf(text);
        ByteArrayInputStream input(output.ToByteArray());
        // The two reads continue on one stream in the order of the writes; both forms must give
        // the same text.
        const Text result = BinarySerializer::ReadString(input);
        EXPECT_EQ(DataInputStream(input).ReadUtf(), result);
        return result;
    }

    // This has to stand before the guard, whose initialiser uses its path. Both are ready before
    // the constructor body writes the table.
    const TemporaryFolder content;
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
};

TEST_F(StoredTextTableTest, TranslatesWhatItHasAndCollectsTheRest) {
    EXPECT_EQ(ThereAndBack(u"Platform"), u"Gleis");
    EXPECT_EQ(ThereAndBack(u"Two\nlines"), u"Zwei\nZeilen");
    // Gleis is known only as a translation, yet it counts as present and is not collected.
    EXPECT_EQ(ThereAndBack(u"Gleis"), u"Gleis");
    // None of these is worth a translation: an empty text, one without letters, a web address and
    // one of 128 characters.
    for (const Text& text : {Text(u""), Text(u"12:30"), Text(u"http://a"), Text(std::u16string(128, u'a'))})
        EXPECT_EQ(ThereAndBack(text), text);
    EXPECT_EQ(Collected(), "none") << "nothing is missing in the table";

    GameConfig::DesktopMode = false;
    ThereAndBack(u"Lift");
    EXPECT_EQ(Collected(), "none");
    GameConfig::DesktopMode = true;
    {
        // While this scope lives, nothing is translated or collected: Platform stays as it is, and
        // Stairs is absent from the expected file below.
        const PlainTextScope plain;
        EXPECT_EQ(ThereAndBack(u"Platform"), u"Platform");
        ThereAndBack(u"Stairs");
    }
    EXPECT_EQ(ThereAndBack(u"Lift\r\nA"), u"Lift\r\nA");
    ThereAndBack(u"Kiosk");
    // The file starts with the loaded pairs, then has each new text paired with itself. A text
    // passes two streams but gets one line, and the break "\r\n" is stored as "\\n", although the
    // caller gets it back unchanged.
    const std::string expected =
        "Platform\tGleis\nTwo\\nlines\tZwei\\nZeilen\nLift\\nA\tLift\\nA\nKiosk\tKiosk";
    EXPECT_EQ(Collected(), expected);

    StoredTextTable::LoadStoredTextTable();  // as the next start does
    ThereAndBack(u"Stairs");
    // Only Stairs is added; the lines collected before the reload are kept and not repeated.
    EXPECT_EQ(Collected(), expected + "\nStairs\tStairs");
}

TEST_F(StoredTextTableTest, KeepsTheSpacesAroundTexts) {
    // The file in the data folder is loaded too. The carriage return at the end of a line is
    // dropped, but spaces belong to the text.
    engine::Files::Write(File(), ToBytes(" Exit \t Ausgang \r\nLift\tAufzug\r\n").Span());
    StoredTextTable::LoadStoredTextTable();
    EXPECT_EQ(ThereAndBack(u" Exit "), u" Ausgang ");
    EXPECT_EQ(ThereAndBack(u"Lift"), u"Aufzug");
}

}  // namespace
}  // namespace vorel
