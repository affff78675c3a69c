#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/Files.h"
#include "engine/Resources.h"
#include "library/foundation/Error.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/StringCodec.h"
#include "library/storage/PrefsStore.h"
#include "library/storage/ResourcePack.h"
#include "library/text/LanguageCatalog.h"
#include "library/text/TextResources.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

const Text& English = BaseLanguages[1].selector;
const Text German = u"de.csv";

Bytes ToBytes(std::string_view text) {
    return Bytes::Of({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

/// A small program with texts in English and German.
class TextResourcesTest : public testing::Test {
protected:
    using Entries = std::vector<std::pair<std::string, std::string>>;

    void SetUp() override {
        GameConfig::LanguageIndex = 1;
        GameConfig::LoggingEnabled = false;
        Ship("texts.csv",
             ToBytes("1,pairs,0-1,Station\n2,pairs,1-1,Train\n3,interface,0-0,Back\n"
                     "4,trains,1-1,Night train\n5,trains,0-0,Name"));
        Ship("separators.csv", ToBytes("pairs,10,9\ntrains,10,59"));
        Ship("texts.pack", MakePack({{"pairs.txt", "Station\tStation\nTrain\tTrain"}}));
        Ship("languages.pack",
             MakePack({{"languages.txt", "[defaults]\nflags=choice"},
                       {"de.csv",
                        "@display,Deutsch\n@code,de-de\n#1,Bahnhof\n#2,Zug\n#3,Zurück\n"
                        "#4,Nacht;zug"},
                       {"broken.csv", "@display,Broken\n@code,xx\n#9999,x"}}));
        TextResources::Reset();
    }
    void TearDown() override {
        engine::Resources::Refresh();
        GameConfig::LanguageIndex = -1;
        GameConfig::LoggingEnabled = true;
        TextResources::Reset();
        PrefsStore::DeleteAll();
    }

    /// In English, whatever locale the tests run in.
    static void Start() {
        TextResources::Initialize();
        ASSERT_TRUE(TextResources::SetLanguage(English, nullptr, Persist::No));
    }

    static Bytes MakePack(const Entries& entries) {
        PackWriter writer;
        for (const auto& [name, text] : entries) writer.Add({}, name, ToBytes(text).Span());
        return writer.ToBytes();
    }
    void Ship(const std::string& name, const Bytes& bytes) {
        engine::Files::Write(content / name, bytes.Span());
        engine::Resources::Refresh();
    }

    const TemporaryFolder content;
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
};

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
    EXPECT_EQ(TextResources::TranslateWithArgs(u"{0}: {1}", u"Train\t3"), u"Train: 3");
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::Yes));

    EXPECT_EQ(TextResources::CurrentLanguageCode(), u"de-DE");
    EXPECT_EQ(TextResources::GetFallbackCodes().Length(), 2);
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");
    EXPECT_EQ(TextResources::Translate(u"Back"), u"Zurück");
    EXPECT_EQ(TextResources::TranslateWithArgs(u"{0}: {1}", u"Train\t3"), u"Zug: 3");

    // Tables of the game keep their shape, whatever translators write.
    const Bytes table = ToBytes("Name;Speed\nN1;Night train;80");
    EXPECT_EQ(StringCodec::DecodeUtf8(TextResources::SubstituteEntryTexts(u"data/Trains.txt", table)),
              u"Name;Speed\nN1;Nacht zug;80");
    EXPECT_EQ(TextResources::SubstituteEntryTexts(u"trains.png", table), table);

    // The choice outlasts the program.
    TextResources::Reset();
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Station");
    TextResources::Initialize();
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");

    ASSERT_TRUE(TextResources::SetLanguage(English, nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Station");
    EXPECT_EQ(TextResources::Translate(u"Back"), u"Back");
}

TEST_F(TextResourcesTest, AFailedSwitchChangesNothing) {
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(German, nullptr, Persist::Yes));
    EXPECT_FALSE(TextResources::SetLanguage(u"broken.csv", nullptr, Persist::Yes));
    EXPECT_FALSE(TextResources::SetLanguage(u"fr", nullptr, Persist::Yes)) << "was never downloaded";
    EXPECT_FALSE(TextResources::SetLanguage(u"fr", ToBytes("#9999,x"), Persist::Yes));
    std::filesystem::remove(content / "texts.pack");
    engine::Resources::Refresh();
    EXPECT_THROW(TextResources::SetLanguage(BaseLanguages[0].selector, nullptr, Persist::Yes), IoError);

    EXPECT_EQ(TextResources::GetLanguageIndex(), 1);
    EXPECT_EQ(TextResources::CurrentLanguageCode(), u"de-DE");
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Bahnhof");
    EXPECT_EQ(PrefsStore::GetString(u"language"), German);
    EXPECT_TRUE(TextResources::GetStoredPreference().IsNull());
}

TEST_F(TextResourcesTest, KeepsADownloadedLanguage) {
    TextResources::Initialize();
    ASSERT_TRUE(TextResources::SetLanguage(u"fr", ToBytes("@code,fr\n#1,Gare"), Persist::Yes));
    EXPECT_EQ(TextResources::GetStoredPreference(), u"fr");
    ASSERT_TRUE(TextResources::SetLanguage(English, nullptr, Persist::No));
    ASSERT_TRUE(TextResources::SetLanguage(u"fr", nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station"), u"Gare");
}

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
        EXPECT_TRUE(TextResources::SetLanguage(isGerman ? German : English, nullptr, Persist::No));
        EXPECT_EQ(TextResources::Translate(u"Station"), isGerman ? Text(u"Bahnhof") : Text(u"Station"));
        TextResources::PurgeCache();
    }
    done = true;
    for (std::thread& worker : workers) worker.join();
    EXPECT_EQ(mixed, 0);
}

TEST_F(TextResourcesTest, ListsLanguagesInTheirOrder) {
    Ship("languages.pack",
         MakePack({{"languages.txt", "[languages]\ncode=de\norder=9\ncode=fr!"},
                   {"de-2.csv", "@display,Deutsch\n@code,de\n#2,Bahn"},
                   {"fr.csv", "@display,Français\n@code,fr"},
                   {"de.csv", "@display,Deutsch\n@code,de\n#1,Bahnhof"}}));
    TextResources::Initialize();
    std::vector<Text> selectors;
    for (const LanguageRow& row : TextResources::GetLanguageList()) selectors.push_back(row.selector);
    EXPECT_EQ(selectors, (std::vector<Text>{u"de.csv,de-2.csv", English, BaseLanguages[0].selector}));

    ASSERT_TRUE(TextResources::SetLanguage(selectors[0], nullptr, Persist::No));
    EXPECT_EQ(TextResources::Translate(u"Station\tTrain"), u"Bahnhof\tBahn");
}

}  // namespace
}  // namespace vorel
