/*
 * Checks how a list of named settings becomes the static fields of GameConfig, and what has a say
 * besides the list: development mode, the kind of title, the player's fixed language and the
 * clock. The fields outlive each test, so a test applies the settings it depends on first. The
 * last tests cover name substitution, which follows BuildKind, and the player's own settings file.
 */
#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "engine/program/Clock.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

class GameConfigTest : public testing::Test {
protected:
    // A language left in the preferences would override LanguageIndex in later tests that run in
    // desktop mode.
    void TearDown() override { engine::Preferences::Shared().DeleteKey("fixed-language"); }

    static void Apply(std::vector<Setting> settings) {
        // A list without a title code is refused with a FormatError, so the helper adds one to its
        // own copy.
        settings.push_back({"TitleCode", Text(u"station")});
        GameConfig::ApplySettings(settings);
    }
};

TEST_F(GameConfigTest, CopiesSettingsOfTheSameName) {
    // The number at the end of LanguageEnabled13 picks the element of the array. A name without a
    // field is passed over in silence.
    Apply({{"LanguageIndex", 1}, {"DevelopmentMode", false}, {"LanguageEnabled13", false}, {"Unknown", 5}});
    EXPECT_EQ(GameConfig::LanguageIndex, 1);
    EXPECT_FALSE(GameConfig::DevelopmentMode);
    EXPECT_FALSE(GameConfig::LanguageEnabled[13]);
    EXPECT_EQ(GameConfig::TitleCode, u"station");

    Apply({{"DevelopmentMode", true}, {"LanguageEnabled3", false}});
    EXPECT_TRUE(GameConfig::LanguageEnabled[3]) << "developers see every language";
}

TEST_F(GameConfigTest, EverySettingForPlayersNamesAField) {
    // Since ApplySettings ignores unknown names, a misspelt player setting would simply have no
    // effect; this loop brings it to light.
    for (const Setting& setting : GameConfig::GetPlayerSettings())
        EXPECT_TRUE(GameConfig::HasField(setting.name)) << setting.name;
    EXPECT_FALSE(GameConfig::HasField("DebugMode"));
}

TEST_F(GameConfigTest, GoesBackToItsDefaults) {
    Apply({{"DevelopmentMode", false},
           {"LanguageEnabled7", false},
           {"RankingAddress", Text(u"a")},
           {"FrameCounter", 9}});
    // Shows that the setting arrived, as the 0 below would otherwise prove nothing.
    ASSERT_EQ(GameConfig::FrameCounter, 9);
    GameConfig::SetDefaults();
    EXPECT_TRUE(GameConfig::DevelopmentMode);
    EXPECT_TRUE(GameConfig::LanguageEnabled[7]);
    // The two texts differ in their defaults: the address is null, the build date empty.
    EXPECT_TRUE(GameConfig::RankingAddress.IsNull());
    EXPECT_EQ(GameConfig::BuildDateText, u"");
    EXPECT_EQ(GameConfig::FrameCounter, 0);
}

TEST_F(GameConfigTest, LeavesAGuestNoSayInTheBuild) {
    const Setting settings[] = {{"BuildKind", 2}, {"TitleNumber", 7}, {"TitleCode", Text(u"guest")}};
    GameConfig::ApplySettings(settings, GameConfig::Title::Guest);
    // The list asks for 2 but a guest title doesn't get it, while its TitleNumber goes through.
    EXPECT_EQ(GameConfig::BuildKind, 4);
    EXPECT_EQ(GameConfig::TitleNumber, 7);
}

TEST_F(GameConfigTest, RefusesBadSettings) {
    try {
        // Types must match: the text "4" isn't converted, and the error names the setting at
        // fault.
        Apply({{"BuildKind", Text(u"4")}});
        ADD_FAILURE() << "took a text for a number";
    } catch (const FormatError& error) {
        EXPECT_NE(std::string_view(error.what()).find("BuildKind"), std::string_view::npos);
    }
    const Setting nameless[] = {{"LanguageIndex", 1}};
    EXPECT_THROW(GameConfig::ApplySettings(nameless), FormatError);
}

TEST_F(GameConfigTest, LetsThePlayerFixTheLanguageOnDesktops) {
    engine::Preferences::Shared().SetString("fixed-language", "0");
    Apply({{"DesktopMode", false}, {"LanguageIndex", 1}});
    // Outside desktop mode the stored "0" doesn't count. The title code ends up as "concourse"
    // here, although Apply passes "station".
    EXPECT_EQ(GameConfig::LanguageIndex, 1);
    EXPECT_EQ(GameConfig::TitleCode, u"concourse");
    Apply({{"DesktopMode", true}, {"LanguageIndex", 1}});
    EXPECT_EQ(GameConfig::LanguageIndex, 0);
}

TEST_F(GameConfigTest, DatesABuildThatDoesNotSayItsDate) {
    // Midnight UTC at the start of 3 January 2024. Further west it's still the 2nd, so the check
    // below leaves the last digit open.
    const engine::ManualClock clock(1'704'240'000'000);
    Apply({{"BuildDateText", Text(u"today")}});
    EXPECT_EQ(GameConfig::BuildDateText, u"today");
    // An empty date counts as none and is filled in from the clock.
    Apply({{"BuildDateText", Text(u"")}});
    EXPECT_TRUE(GameConfig::BuildDateText.StartsWith(u"2024-01-0")) << GameConfig::BuildDateText;
}

TEST_F(GameConfigTest, SubstitutesNamesOnlyOnce) {
    const Text once = GameConfig::SubstituteForBuildKind(u"help@phone/tap@touch@touch.png");
    EXPECT_EQ(once, u"help@desktop/tap@pointer@pointer.png");
    // The replacements contain nothing that would be replaced again, so a second pass changes
    // nothing.
    EXPECT_EQ(GameConfig::SubstituteForBuildKind(once), once);
    GameConfig::BuildKind = 1;
    EXPECT_EQ(GameConfig::SubstituteForBuildKind(u"help@phone"), u"help@phone");
}

TEST_F(GameConfigTest, ReadsThePlayersSettingsFile) {
    const auto file = engine::Folders::Config() / "settings.txt";
    EXPECT_TRUE(GameConfig::ReadSettingFromFile(u"server").IsNull());
    // The name must match in full, so "my.server" doesn't answer for "server". Blanks and carriage
    // returns around name and value are dropped, and only the first equals sign divides them,
    // which leaves "a=b".
    const std::string_view content = "my.server=no\r\n server = a=b \r\n\nempty=\nlast=1";
    engine::Files::Write(file, std::span(reinterpret_cast<const uint8_t*>(content.data()), content.size()));
    EXPECT_EQ(GameConfig::ReadSettingFromFile(u"server"), u"a=b");
    EXPECT_EQ(GameConfig::ReadSettingFromFile(u"empty"), u"");
    EXPECT_EQ(GameConfig::ReadSettingFromFile(u"last"), u"1");
    // The name is taken literally; as a pattern it would match some line. Null means no such name,
    // whereas "empty" above gives an empty text.
    EXPECT_TRUE(GameConfig::ReadSettingFromFile(u".*").IsNull());
    // A file left behind would break the first check of this test on the next run.
    engine::Files::DeleteFile(file);
}

}  // namespace
}  // namespace vorel
