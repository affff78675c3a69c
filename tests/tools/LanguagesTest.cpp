#include <gtest/gtest.h>

#include "engine/drawing/Font.h"
#include "library/storage/files/StoragePaths.h"
#include "library/text/translation/TranslationFiles.h"
#include "tests/SourceFile.h"
#include "tools/SourceFile.h"
#include "tools/languages/CodeTexts.h"
#include "tools/languages/PictureWords.h"
#include "tools/languages/Translation.h"

namespace languages {
namespace {

using Strings = std::vector<std::string>;

Translation ReadPo(const std::string& entries) {
    const std::string text = "msgid \"\"\nmsgstr \"X-Language-Name: Test\\n\"\n\n" + entries;
    return Translation({"xx.po", "xx.po", {text.begin(), text.end()}});
}

/// As the content was last built, and the words of its pictures.
GameTexts ListEnglishTexts() {
    const auto table = vorel::StoragePaths::ReadAllBytes(vorel::DataKind::Shipped, vorel::MasterTableName);
    GameTexts texts = GatherPictureWords(GetSourceFolder() / "content");
    for (const auto& record : vorel::ReadTextTable(table).records)
        if (record) texts.push_back({record->sourceTexts[0].Replace(u"\\n", u"\n").ToUtf8(), "", ""});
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

msgctxt "picture"
msgid "Changed"
msgstr "NEU"
)");
    EXPECT_EQ(*translation.Find("{0} of {1}"), "{1}: \"{0}\"");
    for (const char* english : {"Changed", "Pay {0}", "One|Two"})
        EXPECT_EQ(translation.Find(english), nullptr);
    EXPECT_EQ(*translation.Find("Changed", "picture"), "NEU");
    GameTexts game;
    for (const char* english : {"{0} of {1}", "Changed", "Pay {0}", "One|Two"})
        game.push_back({english, "", ""});
    EXPECT_EQ(translation.ListFaults(game),
              (Strings{R"(xx.po: not translated: "Changed")",
                       R"(xx.po: no longer in the game: "Changed" (picture))",
                       R"(xx.po: no longer in the game: "Gone")",
                       R"(xx.po: other pages: "One|Two")",
                       R"(xx.po: other placeholders: "Pay {0}")"}));
    EXPECT_THROW(ReadPo("msgid \"Open\nmsgstr \"\""), vorel::Error);
}

TEST(PictureWords, AreSetAnewInTheirPlace) {
    const Translation translation = ReadPo(R"(msgctxt "picture"
msgid "OPEN"
msgstr "OPENOPEN"

msgctxt "picture"
msgid "SALE"
msgstr "SA"

msgid "12"
msgstr "never"
)");
    const std::string english =
        R"(<svg><path id="dot"/><path id="dot-xx"/><use href="#dot"/><text x="3" y="10" font-size="8">OPEN</text>)"
        R"(<text y="9" font-size="8">SALE</text><text>12</text></svg>)";
    EXPECT_EQ(TranslateDrawing(english, translation),
              R"(<svg><path id="dot"/><path id="dot-xx"/><use href="#dot-xx"/>)"
              R"(<text x="3" y="8.52" font-size="4.00">OPENOPEN</text>)"
              R"(<text y="9" font-size="8">SA</text><text>12</text></svg>)");
    EXPECT_EQ(TranslateDrawing("<svg><text>NEW</text></svg>", translation), std::nullopt);

    Strings words;
    for (const GameText& word : FindWordsInDrawing(english, "a.svg")) words.push_back(word.text);
    EXPECT_EQ(words, (Strings{"OPEN", "SALE"}));
}

// `tools/update-translations` prepares the files for what this finds.
TEST(Translations, HaveEveryTextOfTheGameInLettersOfTheFont) {
    const GameTexts english = ListEnglishTexts();
    const auto font = engine::Font::Load("main", engine::FontStyle::Normal);
    const auto translations = Translation::ReadAll(GetSourceFolder() / "content/languages");
    ASSERT_GE(translations.size(), 2u);
    for (const Translation& translation : translations) {
        for (const std::string& fault : translation.ListFaults(english)) ADD_FAILURE() << fault;
        for (const GameText& text : english) {
            const std::string* translated = translation.Find(text.text, text.context);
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
