/*
 * Checks the translation service from end to end: small tables and packs are written into a
 * temporary content folder, the service reads them, and its answers are compared. The fixture
 * ships the files first and resets the static state of TextResources last, so a test gets its
 * languages only after Initialize, which Start calls too. From there a test switches with
 * SetLanguage and looks at translations, stored choice, letter size or exports. Files that a test
 * ships over those of the fixture have to be in place before the call that reads them. The
 * FindLanguage tests need no fixture, as they work on plain rows and on environment variables.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "engine/program/PreferredLocale.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/StoragePaths.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TranslationFiles.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/TextBytes.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

const Text& english = BaseLanguages[1].selector;
// The selector of a packed language is the name of its file in languages.pack.
const Text German = u"de.csv";

/// A small program with texts in English and German.
class TextResourcesTest : public testing::Test {
protected:
    using Entries = std::vector<std::pair<std::string, std::string>>;

    // Reset comes last, so that nothing read from an earlier test's files survives into the next
    // Initialize.
    void SetUp() override {
        GameConfig::LanguageIndex = 1;
        GameConfig::LoggingEnabled = false;
        // The content folder is replaced by an empty temporary one, so the fonts have to be linked
        // into it.
        std::filesystem::create_directory_symlink(fonts, content / "fonts");
        Ship("texts.csv",
             ToBytes("1,pairs,0-1,Station\n2,pairs,1-1,Train\n3,interface,0-0,Back\n"
                     "4,trains,1-1,Night train\n5,trains,0-0,Name"));
        // Character codes of the line and cell separators: the pairs are split at tabs (9), the
        // trains at semicolons (59).
        Ship("separators.csv", ToBytes("pairs,10,9\ntrains,10,59"));
        // The places 0-1 and 1-1 are the second cells of these lines. German therefore turns the
        // first line into Station and Bahnhof, the pair by which Station is found.
        Ship("texts.pack", MakePack({{"pairs.txt", "Station\tStation\nTrain\tTrain"}}));
        // Translations refer to the rows of texts.csv by number. Nacht;zug holds the cell
        // separator of its table on purpose, and #9999 in broken.csv lies far beyond the rows
        // there are, which makes that language fail to load.
        Ship("languages.pack",
             MakePack({{"languages.txt", "[defaults]\nflags=choice"},
                       {"de.csv",
                        "@display,Deutsch\n@code,de-de\n#1,Bahnhof\n#2,Zug\n#3,Zurück\n"
                        "#4,Nacht;zug"},
                       {"broken.csv", "@display,Broken\n@code,xx\n#9999,x"}}));
        TextResources::Reset();
    }
    // Choices made with Persist::Yes reach the preferences and the file of the downloaded
    // language, so both are removed, or the next Initialize would start with them.
    void TearDown() override {
        GameConfig::SetDefaults();  // the texts start over with them
        TextResources::Reset();
        PrefsStore::DeleteAll();
        StoragePaths::DeleteFile(DataKind::UserFiles, TextResources::DownloadedFileName);
    }

    /// In English, whatever locale the tests run in.
    static void Start() {
        TextResources::Initialize();
        // A failed assertion leaves only this helper; the calling test goes on.
        ASSERT_TRUE(TextResources::SetLanguage(english, nullptr, Persist::No));
    }

    static Bytes MakePack(const Entries& entries) {
        PackWriter writer;
        for (const auto& [name, text] : entries) writer.Add({}, name, ToBytes(text).Span());
        return writer.ToBytes();
    }
    // Replaces a file of the same name, which is how tests change what SetUp shipped. The refresh
    // is needed for the resources to notice the new content.
    void Ship(const std::string& name, const Bytes& bytes) {
        engine::Files::Write(content / name, bytes.Span());
        engine::Resources::Refresh();
    }

    // The members are initialised in this order: the path of the real fonts is asked for while
    // CONCOURSE_CONTENT still has its outer value, and the folder exists before the guard takes
    // its path. On destruction the variable is restored before the folder goes.
    const std::filesystem::path fonts = engine::Folders::Shipped() / "fonts";
    const TemporaryFolder content;
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
};

// English is the language the source texts are written in, so markup, tabs, line feeds and the
// empty text have to pass unchanged, and null stays null rather than becoming empty.
TEST_F(TextResourcesTest, EnglishComesBackAsWritten) {
    Start();
    EXPECT_EQ(TextResources::CurrentLanguageCode(), u"en");
    EXPECT_TRUE(TextResources::IsSecondLanguage());
    EXPECT_TRUE(TextResources::GetFallbackCodes().IsNull());
    for (const Text& text :
         {Text(u"Station"), Text(u"Back"), Text(u"“Curly”\n<c=ff0000>Text</c>\t3"), Text(u"")})
        EXPECT_EQ(TextResources::Translate(text), text);
    EXPECT_TRUE(TextResources::Translate(nullptr).IsNull());
    EXPECT_EQ(TextResources::TranslateWithNumber(u"{0} coins", -5), u"-5 coins");
}

TEST_F(TextResourcesTest, TranslatesIntoALoadedLanguage) {
    Start();
    // The arguments are one text split at tabs: Train fills {0} and 3 fills {1}. They are
    // translated too, which shows below, where German gives Zug: 3.
    EXPECT_EQ(TextResources::TranslateWithArgs(u"{0}: {1}", u"Train\t3"), u"Train: 3");
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::Yes));

    // The file says de-de; the region comes back in capitals.
    EXPECT_EQ(TextResources::CurrentLanguageCode(), u"de-DE");
    EXPECT_EQ(TextResources::GetFallbackCodes().Length(), 2);
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");
    EXPECT_EQ(TextResources::Translate(u"Back"), u"Zurück");
    EXPECT_EQ(TextResources::TranslateWithArgs(u"{0}: {1}", u"Train\t3"), u"Zug: 3");

    // Tables of the game keep their shape, whatever translators write.
    const Bytes table = ToBytes("Name;Speed\nN1;Night train;80");
    EXPECT_EQ(StringCodec::DecodeUtf8(TextResources::SubstituteEntryTexts(u"data/Trains.txt", table)),
              u"Name;Speed\nN1;Nacht zug;80");
    // The name matches the same key, but an image is no table, so its bytes come back untouched.
    EXPECT_EQ(TextResources::SubstituteEntryTexts(u"trains.png", table), table);

    // The choice outlasts the program.
    TextResources::Reset();
    // Between Reset and Initialize no language is loaded, and texts come back as written.
    // Initialize then takes German from the preferences.
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Station");
    TextResources::Initialize();
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");

    ASSERT_TRUE(TextResources::SetLanguage(english, nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Station");
    EXPECT_EQ(TextResources::Translate(u"Back"), u"Back");
}

// The drawing code is handed the source text both times; the translation happens while drawing, so
// a switch shows in the next frame without the caller doing anything.
TEST_F(TextResourcesTest, WhatIsDrawnFollowsTheLanguage) {
    engine::RecordingRenderer renderer({400, 300});
    Graphics2D g(renderer);
    const auto draw = [&] {
        renderer.BeginFrame({400, 300});
        TextBox::DrawTextInBox(g, u"Station", 0, 0, 300, 100, {}, 2, Anchor::LeftTop);
        return Text(renderer.Calls().back().label.text);
    };
    Start();
    EXPECT_EQ(draw(), u"Station");
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::No));
    EXPECT_EQ(draw(), u"Bahnhof");
}

// The switch itself still succeeds; only the translating is off.
TEST_F(TextResourcesTest, TranslatesNothingWhereLanguagesAreOff) {
    TextResources::Initialize();
    TextResources::SetSegmentMode(false);
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Station");
}

// SetLanguage has to load everything before it replaces anything. The attempts fail at different
// points, and afterwards the index, the code, the texts and the stored choice must all be those of
// the German switch.
TEST_F(TextResourcesTest, AFailedSwitchChangesNothing) {
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::Yes));
    EXPECT_FALSE(TextResources::SetLanguage(u"broken.csv", nullptr, Persist::Yes));
    EXPECT_FALSE(TextResources::SetLanguage(u"fr", nullptr, Persist::Yes)) << "was never downloaded";
    // The bytes are given this time, but their number is beyond the table. They must not be kept
    // as a downloaded language either, which the last expectation checks.
    EXPECT_FALSE(TextResources::SetLanguage(u"fr", ToBytes("#9999,x"), Persist::Yes));
    std::filesystem::remove(content / "texts.pack");
    engine::Resources::Refresh();
    // A shipped file that is missing is reported by an exception here, not by false.
    EXPECT_THROW(TextResources::SetLanguage(BaseLanguages[0].selector, nullptr, Persist::Yes), IoError);

    EXPECT_EQ(TextResources::GetLanguageIndex(), 1);
    EXPECT_EQ(TextResources::CurrentLanguageCode(), u"de-DE");
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");
    EXPECT_EQ(PrefsStore::GetString(u"language"), German);
    // Null, although German was stored: KeepsADownloadedLanguage gets the source of a download
    // from this method, and none has succeeded here.
    EXPECT_TRUE(TextResources::GetStoredPreference().IsNull());
}

// A downloaded language may be named by a code or by a web address. Its bytes are handed in once;
// with Persist::Yes they are kept, so that the later call with null for the bytes finds them
// again.
TEST_F(TextResourcesTest, KeepsADownloadedLanguage) {
    TextResources::Initialize();
    for (const Text& source : {Text(u"fr"), Text(u"https://example.org/fr.csv")}) {
        ASSERT_TRUE(TextResources::SetLanguage(source, ToBytes("@code,fr\n#1,Gare"), Persist::Yes));
        EXPECT_EQ(TextResources::GetStoredPreference(), source);
        ASSERT_TRUE(TextResources::SetLanguage(english, nullptr, Persist::No));
        ASSERT_TRUE(TextResources::SetLanguage(source, nullptr, Persist::No));
        EXPECT_EQ(TextResources::Translate(u"Station"), u"Gare");
    }
}

// Follows a player over several program starts. Without the own language the first of the list is
// taken, then a base language by choice. When an update adds the own language it replaces that
// choice, but a choice made while the own language was on offer stands.
TEST_F(TextResourcesTest, AnUpdateBringsTheOwnLanguageToWhoMadeDo) {
    const Text own = Locale::GetPreferred().front().GetLanguage();
    // Must differ from the player's own language, or the expectations could not tell a kept choice
    // from a new one.
    const Text base = BaseLanguages[own == BaseLanguages[0].code ? 1 : 0].selector;
    const auto start = [&](bool hasOwn) {
        // The exclamation mark after a code keeps that language from being offered, although its
        // file is in the pack. This is how the same pack plays the program before and after the
        // update.
        const std::string table = "[languages]\ncode=xx\norder=9\ncode=" + own.ToUtf8() + (hasOwn ? "" : "!");
        Ship("languages.pack",
             MakePack(
                 {{"languages.txt", table}, {"xx.csv", "@code,xx"}, {"own.csv", "@code," + own.ToUtf8()}}));
        // Together these two calls act as a new start of the program; the preferences stay.
        TextResources::Reset();
        TextResources::Initialize();
        return TextResources::GetRequestedLanguageCode();
    };
    EXPECT_EQ(start(false), u"xx.csv") << "the first of the list";
    ASSERT_TRUE(TextResources::SetLanguage(base, nullptr, Persist::Yes));
    EXPECT_EQ(start(false), base) << "the player's choice stays while there is no better one";
    EXPECT_EQ(start(true), u"own.csv");
    ASSERT_TRUE(TextResources::SetLanguage(base, nullptr, Persist::Yes));
    EXPECT_EQ(start(true), base) << "chosen although the own language is there";
}

// The shipped table now says Go back under number 1, while the text asked for is Back. The table
// texts-first.csv has Back under the same number, so #1 is found through it. Quit is missing there
// and is found by the newer table, and Yes has no translation and stays.
TEST_F(TextResourcesTest, FindsTheLibrarysTextsByTheirNumbers) {
    Ship("texts.csv", ToBytes("1,interface,0-0,Go back\n2,interface,1-0,Quit\n3,interface,2-0,Yes"));
    Ship("texts-first.csv", ToBytes("1,interface,0-0,Back\n3,interface,2-0,Yes"));
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(u"de", ToBytes("@code,de\n#1,Zurück\n#2,Ende"), Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Back\tQuit\tYes"), u"Zurück\tEnde\tYes");
}

// The letter size follows from the lengths of source and translation. With 60 letters against 75
// it is 60 / 75, so 80 percent; colour tags around the same 60 letters add nothing, so it stays at
// 100.
TEST_F(TextResourcesTest, MeasuresALanguageByItsLettersAlone) {
    const std::string letters(60, 'x');
    Ship("texts.csv", ToBytes("1,dialogs,0-0," + letters));
    TextResources::Initialize();
    const auto percentOf = [](const std::string& translation) {
        // Not an assertion that returns, because those can't be used in a function with a result.
        EXPECT_TRUE(TextResources::SetLanguage(u"de", ToBytes("@code,de\n#1," + translation), Persist::No));
        return TextStyle().GetPercent();
    };
    EXPECT_NEAR(percentOf(letters + std::string(15, 'x')), 80, 1);
    EXPECT_EQ(percentOf("<c=ff0000>" + letters + "</c>"), 100);
}

// The French text is as long as the source and would measure 100 percent. If the size were set
// before the loading has succeeded, it would no longer be the German one at the end.
TEST_F(TextResourcesTest, KeepsItsLettersWhenAnotherLanguageCannotBeLoaded) {
    const std::string letters(60, 'x');
    Ship("texts.csv", ToBytes("1,dialogs,0-0," + letters));
    TextResources::Initialize();
    const Bytes german = ToBytes("@code,de\n#1," + letters + std::string(15, 'x'));
    ASSERT_TRUE(TextResources::SetLanguage(u"de", german, Persist::No));
    const int32_t percent = TextStyle().GetPercent();
    // At 100 percent the test would prove nothing, as a wrongly reset size would look the same.
    ASSERT_LT(percent, 100);

    std::filesystem::remove(content / "texts.pack");
    EXPECT_FALSE(TextResources::SetLanguage(u"fr", ToBytes("@code,fr\n#1," + letters), Persist::No));
    EXPECT_EQ(TextStyle().GetPercent(), percent);
}

// The language loaded before sets its size by @scale, once 25 and once 100. Neither may leak into
// the measuring of the next language.
TEST_F(TextResourcesTest, MeasuresALanguageAlikeWhateverCameBefore) {
    Ship("texts.csv", ToBytes("1,dialogs,0-0," + std::string(60, 'x')));
    TextResources::Initialize();
    const auto percentAfter = [](const std::string& scale, size_t length) {
        EXPECT_TRUE(TextResources::SetLanguage(u"fr", ToBytes("@code,fr\n@scale," + scale), Persist::No));
        const Bytes german = ToBytes("@code,de\n#1," + std::string(length, 'x'));
        EXPECT_TRUE(TextResources::SetLanguage(u"de", german, Persist::No));
        return TextStyle().GetPercent();
    };
    // Goes through many lengths, from 60 / 64 to 60 / 79, as a difference from rounding need not
    // show at a single one.
    for (size_t length = 64; length < 80; ++length)
        EXPECT_EQ(percentAfter("25", length), percentAfter("100", length)) << length;
}

// With the code hi the text stays as it is; with hi-XG joined letters are replaced by single code
// points from U+0100 on, and some signs change place. In the first case the vowel sign moves
// before its consonant, in the third before the whole cluster. The ra above moves the other way,
// behind the consonant that follows it and behind that one's vowel. A cluster without a half form
// stays unchanged.
TEST_F(TextResourcesTest, JoinsLettersOnlyForAFontThatCannot) {
    const struct {
        const char* name;
        Text text, converted;
    } cases[] = {
        {"vowel that is shown first", u"कि", u"\u013Eक"},
        {"half form", u"क्त", u"\u0100त"},
        {"vowel before all that is joined", u"क्ति", u"\u013E\u0100त"},
        {"ra below", u"क्र", u"\u011F"},
        {"ra below, without a form of its own", u"घ्र", u"\u0103र"},
        {"ra above", u"कर्म", u"कम\u013F"},
        {"ra above a vowel", u"कर्मों", u"कमो\u013Fं"},
        {"no half form", u"ट्ट", u"ट्ट"},
    };
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(u"hi", ToBytes("@code,hi"), Persist::No));
    EXPECT_EQ(TextResources::ConvertText(cases[0].text), cases[0].text);
    ASSERT_TRUE(TextResources::SetLanguage(u"hi-XG", ToBytes("@code,hi-XG"), Persist::No));
    for (const auto& c : cases) EXPECT_EQ(TextResources::ConvertText(c.text), c.converted) << c.name;
}

TEST_F(TextResourcesTest, TheTagFileComesAfterTheExtraPairs) {
    GameConfig::BuildKind = 2;
    // A static member, so it is put back when the test body ends, before TearDown resets the
    // texts.
    const ScopedValue pairs(TextResources::extraTagPairs,
                            {{Text(u"Gate"), Text(u"G")}, {Text(u"Lift"), Text(u"L")}});
    // The file has keys and values on alternating lines. Lift is in both sources and the file
    // wins; Gate is only among the extra pairs and keeps G.
    Ship("tags-" + LanguageCatalog::CodeOfFamily(1).ToUtf8() + ".txt", ToBytes("Lift\nElevator"));
    Start();
    EXPECT_EQ(TextResources::LookupKeepingTagPrefix(u"Gate"), u"G");
    EXPECT_EQ(TextResources::LookupKeepingTagPrefix(u"Lift"), u"Elevator");
}

// Terms need neither separators.csv nor a call of SetLanguage. The two files of the pack are
// joined by number: 1 is Colour in the one and Color in the other.
TEST_F(TextResourcesTest, KnowsItsTermsWithoutLoadingALanguage) {
    std::filesystem::remove(content / "separators.csv");
    Ship("terms.pack", MakePack({{"texts.csv", "1,Colour"}, {"en.csv", "1,Color"}}));
    TextResources::Initialize();
    EXPECT_EQ(TextResources::Translate(u"Colour"), u"Color");
}

// Workers translate without pause while the main thread switches 100 times. A result has to come
// from one language as a whole: Station with Zug would mean that a worker saw the tables of two
// languages in one call.
TEST_F(TextResourcesTest, WorkersTranslateWhileTheLanguageChanges) {
    TextResources::Initialize();
    std::atomic<bool> done = false;
    std::atomic<int> mixed = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < 3; ++i) {
        workers.emplace_back([&] {
            while (!done) {
                const Text station = TextResources::Translate(u"Station");
                if (station != u"Station" && station != u"Bahnhof") ++mixed;
                const Text both = TextResources::Translate(u"Station\tTrain");
                if (both != u"Station\tTrain" && both != u"Bahnhof\tZug") ++mixed;
            }
        });
    }
    for (int i = 0; i < 100; ++i) {
        const bool isGerman = i % 2 == 0;
        // Expectations rather than assertions, because returning early would destroy threads that
        // are still joinable, which ends the program.
        EXPECT_TRUE(TextResources::SetLanguage(isGerman ? German : english, nullptr, Persist::No));
        // The thread that switched has to see the new language at once, even if a worker is just
        // finishing a result in the old one.
        EXPECT_EQ(TextResources::Translate(u"Station"), isGerman ? Text(u"Bahnhof") : Text(u"Station"));
        TextResources::PurgeCache();
    }
    // The workers loop until this is set, so it has to come before the join.
    done = true;
    for (std::thread& worker : workers) worker.join();
    EXPECT_EQ(mixed, 0);
}

// Two files with the same code make one row, whose selector names both, de.csv first although the
// pack has it last. French is marked with an exclamation mark and left out, which anyMarked still
// reports. The base languages follow, English before the other.
TEST_F(TextResourcesTest, ListsLanguagesInTheirOrder) {
    Ship("languages.pack",
         MakePack({{"languages.txt", "[languages]\ncode=de\norder=9\ncode=fr!"},
                   {"de-2.csv", "@display,Deutsch\n@code,de\n#2,Bahn"},
                   {"fr.csv", "@display,Français\n@code,fr"},
                   {"de.csv", "@display,Deutsch\n@code,de\n#1,Bahnhof"}}));
    TextResources::Initialize();
    std::vector<Text> selectors;
    for (const LanguageRow& row : TextResources::GetLanguageList()) selectors.push_back(row.selector);
    EXPECT_EQ(selectors, (std::vector<Text>{u"de.csv,de-2.csv", english, BaseLanguages[0].selector}));

    EXPECT_TRUE(TextResources::GetLanguageRecordTable().anyMarked);

    // Choosing the joined selector loads both files: Bahnhof comes from the one and Bahn from the
    // other.
    ASSERT_TRUE(TextResources::SetLanguage(selectors[0], nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station\tTrain"), u"Bahnhof\tBahn");
}

// The player's wishes are tried in their order, and a row with the same language but another
// region is good enough: pt-PT takes pt-BR before en is looked at. For Chinese the region decides,
// and zh-HK goes to zh-TW. The wish p must not match pt by its first letter.
TEST(FindLanguage, TakesTheFirstThatThePlayerSpeaks) {
    const std::vector<LanguageRow> rows = {
        {u"", u"en", u"en"}, {u"", u"pt-BR", u"pt-BR"}, {u"", u"zh-TW", u"zh-TW"}, {u"", u"zh-CN", u"zh-CN"}};
    const struct {
        const char* name;
        std::vector<Locale> wanted;
        Text expected;  // null: none
    } cases[] = {
        {"the second, as there is no first", {{u"nb", u"NO"}, {u"pt", u"PT"}, {u"en", u"GB"}}, u"pt-BR"},
        {"a near one before a later exact one", {{u"pt"}, {u"en"}}, u"pt-BR"},
        {"the region counts", {{u"zh", u"TW"}}, u"zh-TW"},
        {"a region that shares its script", {{u"zh", u"HK"}}, u"zh-TW"},
        {"none", {{u"nb"}, {u"p"}}, nullptr},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const LanguageRow* const row = FindLanguage(rows, c.wanted);
        EXPECT_EQ(row ? row->selector : Text(nullptr), c.expected);
    }
}

// LC_ALL goes before LC_MESSAGES and that before LANG; an empty variable counts as unset. The list
// in LANGUAGE comes before the language found this way. A plain C switches the list off too,
// whereas C.UTF-8 adds no language but leaves the list in force. Encoding and modifier are cut
// off, so de_AT@euro gives de-AT.
TEST(FindLanguage, HearsAllLanguagesOfTheSystem) {
    const struct {
        const char *all, *messages, *usual, *list;
        std::vector<std::string> expected;
    } cases[] = {
        {nullptr, nullptr, "nb_NO.UTF-8", nullptr, {"nb-NO"}},
        {nullptr, nullptr, "en_GB.UTF-8", "de:fr_CA", {"de", "fr-CA", "en-GB"}},
        {nullptr, "de_AT@euro", "en_GB.UTF-8", "", {"de-AT"}},
        {"de_DE.UTF-8", "fr_FR", nullptr, nullptr, {"de-DE"}},
        {"", "", "", "ja", {"ja"}},
        {"C", nullptr, "de_DE.UTF-8", "de", {}},
        {nullptr, nullptr, "C.UTF-8", "de", {"de"}},
    };
    for (const auto& c : cases) {
        // All four are set or cleared for each case, because main sets LC_ALL to C, which would
        // hide the others.
        const EnvironmentGuard all("LC_ALL", c.all), messages("LC_MESSAGES", c.messages),
            usual("LANG", c.usual), list("LANGUAGE", c.list);
        EXPECT_EQ(engine::PreferredLocales(), c.expected);
    }
}

// Exports the loaded language and reads the result back. The texts include quotes, an empty line
// within a translation, a formula and an empty translation, which could get lost on the way.
TEST_F(TextResourcesTest, AnExportedLanguageReadsAsBefore) {
    const std::string file =
        "@display,Deutsch\n@code,de-DE\n@scale,90\n#1,\"\"\"Offen\"\", sagt "
        "er\"\n#2,Offen\n#3,Öffnen\n#4,Offen!\n"
        "#5,Niveau 3 :\n#6,Niveau\n#7,a\n,\n,c\n#8,Zurück\n#9,=#2\n#10,\"\"";
    const Bytes table = ToBytes(
        "1,t,0-0,He says: open\n2,t,1-0,Open\n3,t,2-0,Open\n4,t,3-0,Open!\n5,t,4-0,Level 3:\n6,t,5-0,Level \n"
        "7,t,6-0,A\n,,,B\n,,,C\n8,interface,0-0,Back\n9,t,7-0,Unlocked\n10,t,8-0,Nothing");
    // Expands formulas before comparing, so a text that the export writes as a formula equals the
    // same text written out. Numbers without a row have null records and are skipped.
    const auto read = [&](const Bytes& translation) {
        const TextTable texts = ReadTextTable(table);
        LanguageProperties language;
        ReadTranslationFile(translation, texts.records, language);
        ExpandFormulas(texts.records);
        std::vector<std::vector<Text>> translations;
        for (const Ref<TranslationRecord>& record : texts.records)
            if (record) translations.push_back(*record->translations);
        translations.push_back({language.code, language.displayName});
        return translations;
    };
    Ship("texts.csv", table);
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(u"de-DE", ToBytes(file), Persist::No));

    const TranslationExport exported = TextResources::ResolveLanguageStrings(false, 152);
    EXPECT_EQ(exported.fileName, u"translations_de_DE.csv");
    EXPECT_TRUE(exported.secondText.IsNull());
    // The version 152 is written as 1.52.
    EXPECT_TRUE(exported.mainText.Contains(u"\n\"@version\",\"1.52\"\n")) << exported.mainText;
    // Offen! is #2 with an exclamation mark added. The -0 cuts nothing off the end of #2, so the
    // formula takes all of it.
    EXPECT_TRUE(exported.mainText.Contains(u"\"#00004\",\"=MID(#00002,1,-0)'!'\"")) << exported.mainText;

    EXPECT_EQ(read(StringUtil::ToUtf8Bytes(exported.mainText)), read(ToBytes(file)));
}

// The numbers differ between the old table and the new one, so old translations are found by their
// source texts. Open gate is now #2 and takes GATE, which the old file had as a reference to #1.
TEST_F(TextResourcesTest, AnExportTakesOverOlderTranslations) {
    // The old file has to bear the current locale to be taken; other.csv with the code xx is
    // ignored.
    const std::string locale = Locale::GetCurrent().ToText().ToUtf8();
    Ship("translations.pack",
         MakePack({{"2024/texts.csv", "1,t,0-0,Gate\n2,t,0-1,Way\n3,t,0-2,Open gate\n4,t,0-3,Shop"},
                   {"2024/other.csv", "@display,Other\n@code,xx\n#1,wrong"},
                   {"2024/game_own.csv",
                    "@display,Own\r\n@code," + locale + "\r\n#1,GATE\r\n#2,WAY\r\n#3,=#1\r\n#4,\bShop"}}));
    const Text table =
        u"1,t,0-0,Path\n2,t,0-1,Open "
        u"gate\n3,t,0-2,Gate\n4,other,0-2,Way\n5,t,0-4,Shop\n6,t,0-5,Path\n7,t,0-6,Gate";
    const Text header = u"\"@display\",\"English\"\n\"@code\",\"en\"";
    const Text lines =
        u"\n\"#00001\",\"Path\"\n\"#00002\",\"Open gate\"\n\"#00003\",\"Gate\"\n\"#00004\",\"Way\""
        u"\n\"#00005\",\"Shop\"\n\"#00006\",\"Path\"\n\"#00007\",\"New gate\"";

    const MergedTranslations merged =
        TextResources::MergeTranslations(header + lines, table, ReusedTexts::Apart);
    const Text newHeader = u"\"@display\",\"Own\"\n\"@code\",\"" + Text::FromUtf8(locale) + u"\"";
    EXPECT_EQ(merged.suffix, u"own");
    // What was not taken over. Way now stands in another table, Shop was marked with \b, and the
    // English for #7 is New gate and no longer the Gate of the table. The second Path refers to
    // the first.
    EXPECT_EQ(merged.firstText,
              newHeader +
                  u"\n\"#00001\",\"Path\"\n\"#00004\",\"Way\"\n\"#00005\",\"Shop\"\n\"#00006\",\"=#"
                  u"00001\"\n\"#00007\",\"New gate\"");
    EXPECT_EQ(merged.secondText, newHeader + u"\n\"#00002\",\"GATE\"\n\"#00003\",\"GATE\"");
    // A header without a single translation is refused.
    EXPECT_THROW(TextResources::MergeTranslations(header, table, ReusedTexts::Apart), FormatError);
}

// Files of the same name in the two folders are matched line by line and cell by cell. The later
// b.txt wins, so 電車 becomes Tram and not Train. The line with 切符 gives no pair, its other cell
// being plain on one side and other on the other. A file without a partner does no harm.
TEST_F(TextResourcesTest, LoadsTheTablesOfDevelopers) {
    Ship("versions.pack",
         MakePack({{"first/a.txt", "駅\t電車\tsame\t5\n切符\tplain"},
                   {"second/a.txt", "Station\tTrain\tsame\t5\nTicket\tother"},
                   {"first/b.txt", "電車"},
                   {"second/b.txt", "Tram"},
                   {"first/alone.txt", "橋"}}));
    // The first cell is the pattern and the last one the replacement, so 5 coins becomes 5 ¥. The
    // comment, the empty line and the line without a replacement must not spoil the loading.
    Ship("rules.txt", ToBytes("# comment\tx\n(\\d+) coins\tunused\t$1 ¥\n\nno replacement\n"));
    PrefsStore::SetString(u"language.test.tables", u"on");
    TextResources::Initialize();
    const struct {
        Text text, translation;
    } cases[] = {{u"駅", u"Station"},
                 {u"電車", u"Tram"},
                 {u"切符", u"切符"},
                 {u"plain", u"plain"},
                 {u"5 coins", u"5 ¥"}};
    for (const auto& [text, translation] : cases) EXPECT_EQ(TextResources::Translate(text), translation);
}

}  // namespace
}  // namespace vorel
