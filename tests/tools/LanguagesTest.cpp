#include <gtest/gtest.h>

#include "engine/Font.h"
#include "engine/Resources.h"
#include "library/storage/files/StoragePaths.h"
#include "library/text/TranslationFiles.h"
#include "tests/SourceFile.h"
#include "tools/SourceFile.h"
#include "tools/languages/CodeTexts.h"
#include "tools/languages/Translation.h"

namespace languages {
namespace {

using Strings = std::vector<std::string>;

Translation ReadPo(const std::string& entries) {
    const std::string text = "msgid \"\"\nmsgstr \"X-Language-Name: Test\\n\"\n\n" + entries;
    return Translation({"xx.po", "xx.po", {text.begin(), text.end()}});
}

/// As the content was last built.
Strings ListEnglishTexts() {
    engine::Resources::Refresh();
    const auto table = vorel::StoragePaths::ReadAllBytes(vorel::DataKind::Shipped, vorel::MasterTableName);
    Strings texts;
    for (const auto& record : vorel::ReadTextTable(table).records)
        if (record) texts.push_back(record->sourceTexts[0].Replace(u"\\n", u"\n").ToUtf8());
    return texts;
}

TEST(CodeTexts, AreThoseThatPlayersRead) {
    const struct {
        const char* code;
        Strings expected;
    } cases[] = {
        {R"(Text A = u"Build", B = u"{0} points", C = u"images.txt", D = u"{0}<br>";)",
         {"Build", "{0} points"}},
        {"Text A = u\"One \"\n   u\"\\\"two\\\"; Caf\\u00E9\";", {"One \"two\"; Café"}},
        {R"(DebugLog::Log(u"A sprite is dropped"); Show(u"Hello");)", {"Hello"}},
        {"// Say u\"Never\"\nchar quote = '\"'; int many = 1'000; Show(u\"Hello\");", {"Hello"}},
        {"Text A = u\"Debug\";  // Not translated\nText B = u\"Help\";", {"Help"}},
        {"// Translators: a unit\nText A = u\"points\";\nText B = u\"key\";", {"points"}},
    };
    for (const auto& c : cases) {
        Strings found;
        for (const GameText& text : FindTextsInCode(c.code, "game/File.cpp")) found.push_back(text.text);
        EXPECT_EQ(found, c.expected) << c.code;
    }
}

TEST(Translation, NamesItsFaultsAndLeavesThoseTextsInEnglish) {
    const Translation translation = ReadPo(R"(msgid "{0} of {1}"
msgstr ""
"{1}: "
"\"{0}\""

#, fuzzy
msgid "Changed"
msgstr "Alt"

msgid "Pay {0}"
msgstr "Zahlen"

msgid "One|Two"
msgstr "Eins"

msgid "Gone"
msgstr "Fort"
)");
    EXPECT_EQ(*translation.Find("{0} of {1}"), "{1}: \"{0}\"");
    for (const char* english : {"Changed", "Pay {0}", "One|Two"})
        EXPECT_EQ(translation.Find(english), nullptr);
    EXPECT_EQ(translation.ListFaults({"{0} of {1}", "Changed", "Pay {0}", "One|Two"}),
              (Strings{R"(xx.po: not translated: "Changed")",
                       R"(xx.po: no longer in the game: "Gone")",
                       R"(xx.po: other pages: "One|Two")",
                       R"(xx.po: other placeholders: "Pay {0}")"}));
    EXPECT_THROW(ReadPo("msgid \"Open\nmsgstr \"\""), vorel::Error);
}

// `tools/update-translations` prepares the files for what this finds.
TEST(Translations, HaveEveryTextOfTheGameInLettersOfTheFont) {
    const Strings english = ListEnglishTexts();
    const auto font = engine::Font::Load("main", engine::FontStyle::Normal);
    const auto translations = Translation::ReadAll(GetSourceFolder() / "content/languages");
    ASSERT_GE(translations.size(), 2u);
    for (const Translation& translation : translations) {
        for (const std::string& fault : translation.ListFaults(english)) ADD_FAILURE() << fault;
        for (const std::string& text : english) {
            const std::string* translated = translation.Find(text);
            if (!translated) continue;
            const vorel::Text letters = vorel::Text::FromUtf8(*translated);
            for (const char16_t letter : letters.View())
                EXPECT_TRUE(letter == u'\n' || font->HasGlyph(letter))
                    << "a letter is missing: " << *translated;
        }
    }
}

}  // namespace
}  // namespace languages
