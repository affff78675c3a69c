/*
 * Plays the game through simulated clicks, keys and frames to check what a change of language does
 * to texts, number formats, pictures and saves. Nearly every test first goes to the title, where
 * the helpers pick a language from the list behind the Globe button, and then compares what the
 * game draws or holds with the expected words. Drawn text is caught by listeners that have to
 * exist before the frame they watch. Two tests start a second game on the same temporary folder to
 * see what the first one left there.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "game/context/accounts/Wallet.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/screens/views/MainView.h"
#include "game/screens/views/RegionType.h"
#include "game/windows/GameWindow.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextListener.h"
#include "library/storage/files/StoragePaths.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/TranslationFiles.h"
#include "tests/FaultyDisk.h"
#include "tests/TextBytes.h"
#include "tests/gallery/TextInspector.h"
#include "tests/game/PlayedGame.h"

namespace game {
namespace {

using vorel::Text;
using vorel::TextResources;

constexpr int32_t Globe = 20160614, BunTrolley = 126;

// Nothing registers it by hand: constructing one before a frame is enough to hear that frame's
// texts. Each view is copied into a Text, so the lines can still be read once the frame is over.
struct ShownTexts : vorel::TextListener {
    void OnLetters(std::u16string_view letters, const vorel::FloatRect&) override {
        lines.emplace_back(letters);
    }
    void OnCut(const Text&) override {}
    void OnShrunk(const Text&, int32_t) override {}

    std::vector<Text> lines;
};

// Runs one frame itself, so the game moves on a little with each call. The whole drawn string has
// to equal the line, and it may be drawn more than once.
bool ShowsLine(PlayedGame& game, const Text& line) {
    ShownTexts shown;
    game.Frame();
    return std::ranges::count(shown.lines, line) > 0;
}

/// By the title's button, as a player does. The downloaded language stands below the others.
void ChooseListed(PlayedGame& game, const Text& code) {
    // Gives the index in the list. A code that isn't listed gives the size of the list, one past
    // the last row.
    const auto rowOf = [](const Text& wanted) {
        const auto& rows = TextResources::GetLanguageList();
        return std::ranges::find(rows, wanted, &vorel::LanguageRow::code) - rows.begin();
    };
    // Signed steps from the current language, measured before the list opens: from row 0 to row 2
    // it is 2 and Down is tapped twice, from row 2 to row 0 it is -2 and Up is tapped twice. For
    // the current language it is 0, and Return confirms the row as it stands. This relies on the
    // list opening with its cursor on the current language.
    const auto down = rowOf(code) - rowOf(TextResources::CurrentLanguageCode());
    game.Click(game.PlaceOf(RegionType::Choice, Globe));
    game.Frame(15);
    for (int i = 0; i < std::abs(down); ++i) game.Tap(down > 0 ? SDLK_DOWN : SDLK_UP);
    game.Tap(SDLK_RETURN);
    game.Frame(15);
}

// For a language that is expected to stay. A failed ASSERT leaves just this helper, and the
// calling test goes on after it.
void ChooseLanguage(PlayedGame& game, const Text& code) {
    ChooseListed(game, code);
    ASSERT_EQ(TextResources::CurrentLanguageCode(), code);
}

/// The picture that says "NEW" in English.
std::vector<vorel::ColorArgb> PaintNewMark(const PlayedGame& game) {
    const vorel::Ref<vorel::ImageTexture> mark = SampleAnimationImage(
        game.GetContext().sheets.GetAnimation(Sheet::Interface, InterfacePicture::NewMark), 0);
    // Comes before the size and the pixels are read, as both are taken from the loaded picture.
    mark->EnsureLoaded();
    const vorel::IntPair size = mark->GetPixelSize();
    const vorel::Array<vorel::ColorArgb> pixels = mark->GetPixels({0, 0, size.x, size.y});
    return {pixels.begin(), pixels.end()};
}

TEST(Language, ChangesTextsNumbersAndPicturesWithoutARestart) {
    // German stands here twice, so that going back to an earlier language is tested too and
    // nothing of the Japanese may remain. The column isWide holds what IsBaseLanguage() has to
    // return, which is true for Japanese alone.
    const struct {
        Text code, start, facility, number, price;
        bool isWide;
    } languages[] = {{u"de", u"Starten", u"Krapfenwagen", u"-12.345", u"168 Pf", false},
                     {u"ja", u"はじめる", u"パンのワゴン", u"-12,345", u"168p", true},
                     {u"de", u"Starten", u"Krapfenwagen", u"-12.345", u"168 Pf", false},
                     {u"en", u"Start", u"Bun Trolley", u"-12,345", u"168p", false}};
    std::map<Text, std::vector<vorel::ColorArgb>> marks;
    PlayedGame game;
    game.GoToTitle();
    ASSERT_EQ(TextResources::GetLanguageList().size(), 3u);
    for (const auto& language : languages) {
        ChooseLanguage(game, language.code);
        EXPECT_TRUE(ShowsLine(game, language.start));
        EXPECT_EQ(game.GetContext().tables.objects[BunTrolley].name, language.facility);
        EXPECT_EQ(FormatGrouped(-12'345), language.number);
        EXPECT_EQ(FormatRating(Rating::Price, 168), language.price);
        EXPECT_EQ(IsBaseLanguage(), language.isWide);
        const std::vector<vorel::ColorArgb> mark = PaintNewMark(game);
        // Pictures must be equal exactly when the codes are. In the first round the map is empty
        // and nothing is compared; in the third, German has to match its own earlier pixels and
        // differ from the Japanese ones.
        for (const auto& [code, other] : marks) EXPECT_EQ(mark == other, code == language.code) << code;
        marks[language.code] = mark;
    }
}

TEST(Language, IsKeptAndASaveLoadsInAnother) {
    constexpr int64_t Fortune = 4321;
    const TemporaryFolder home;
    {
        // Lives in a block of its own, so that it is gone before the second game opens the same
        // folder.
        PlayedGame game({.home = home.Path()});
        game.GoToTitle();
        ChooseLanguage(game, u"ja");
        game.EnterStage(0);
        game.ConfirmAll();
        // Written straight into the profile before saving, so that the second game can recognise
        // the save by its money.
        game.GetContext().profile[ProfileLong::Money] = Fortune;
        ASSERT_TRUE(game.GetContext().saves.SaveGameWithRetry());
    }
    PlayedGame game({.home = home.Path()});
    game.GoToTitle();
    // Checked before any choice is made: a Japanese line at this point shows that the language
    // came from the folder.
    EXPECT_TRUE(ShowsLine(game, u"つづきから"));
    ChooseLanguage(game, u"en");
    game.Tap(SDLK_RETURN);
    ASSERT_TRUE(game.GetContext().game.IsRunning());
    EXPECT_EQ(game.GetContext().wallet.GetMoney(), Fortune);
}

TEST(Language, CanBeChosenWithAFullDisk) {
    PlayedGame game;
    game.GoToTitle();
    // Set up once the title is reached, so that the start of the game still has a working disk.
    // From here on each access fails, beginning with the first.
    const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
    for (const Text& code : {Text(u"ja"), Text(u"de"), Text(u"en")}) ChooseLanguage(game, code);
    // Without a failure the game would never have touched the disk, and the test would prove
    // nothing.
    EXPECT_TRUE(disk.HasFailed());
}

/// A translation with a line too many: it moves the cells behind the name of a facility.
vorel::Bytes MakeShiftingTranslation() {
    // The id is taken from the shipped table, so that the translation is sure to meet an existing
    // row. With an id of 7 its last two lines would be "#7,A" and ",B".
    const vorel::TextTable table = vorel::ReadTextTable(
        vorel::StoragePaths::ReadAllBytes(vorel::DataKind::Shipped, vorel::MasterTableName));
    const int32_t id = table.entries.at(u"objects").front()->id;
    return ToBytes("@display,Test\n@code,xx\n#" + std::to_string(id) + ",A\n,B\n");
}

TEST(Language, OneThatBreaksTheTablesGivesWayToEnglish) {
    const TemporaryFolder home;
    {
        PlayedGame game({.home = home.Path()});
        game.GoToTitle();
        // The language itself is accepted and stored; the trouble shows up when the next game
        // starts with it.
        ASSERT_TRUE(TextResources::SetLanguage(
            u"https://example.org/xx.csv", MakeShiftingTranslation(), vorel::Persist::Yes));
    }
    PlayedGame game({.home = home.Path()});
    // Used after the start and again after a choice from the list. The message has to be confirmed
    // before the title can be reached.
    const auto expectEnglish = [&] {
        ASSERT_TRUE(game.ShowsMessage());
        game.Frame(5);
        game.Tap(SDLK_RETURN);
        game.GoToTitle();
        EXPECT_EQ(TextResources::CurrentLanguageCode(), u"en");
        EXPECT_TRUE(ShowsLine(game, u"Start"));
        EXPECT_EQ(game.GetContext().tables.objects[BunTrolley].name, u"Bun Trolley");
    };
    game.AwaitBoot();
    expectEnglish();

    // Not ChooseLanguage, which would demand that "xx" is still the current code afterwards. The
    // broken language stays in the list even after the game has fallen back to English.
    ChooseListed(game, u"xx");
    expectEnglish();
}

TEST(Language, AnEmptyTranslationIsAnEmptyPage) {
    PlayedGame game;
    game.GoToTitle();
    // An empty text still has to open a window, and a single Return has to close it.
    game.Open(CreateTextWindow(0, u""));
    ASSERT_TRUE(game.Shows(WindowKind::DialogText));
    game.Tap(SDLK_RETURN);
    game.Frame(15);
    EXPECT_TRUE(game.Shows(ScreenId::Title));
}

TEST(Language, ATextTooLongForItsBoxIsFound) {
    PlayedGame game;
    game.GoToTitle();
    const struct {
        Text code;
        const char* fault;
    } cases[] = {{u"ja", "cut"}, {u"en", "too small"}};
    for (const auto& [code, fault] : cases) {
        ChooseLanguage(game, code);
        // Long enough to overflow the box in both languages, which is reported as cut in Japanese
        // and as too small in English. Return is tapped below until no window is left.
        game.Open(CreateTextWindow(0, Text(std::u16string(1500, u'0'))));
        TextInspector inspector(English::IsFault);
        game.Frame();
        // Refers to the inspector's own collection, so it is checked before any further key or
        // frame.
        const auto& faults = inspector.GetFaults();
        EXPECT_TRUE(faults.size() == 1 && faults.begin()->starts_with(fault)) << fault;
        while (game.Shows(ScreenId::Window)) game.Tap(SDLK_RETURN);
        game.Frame(15);
    }
}

/// Its words meet a button and another word.
struct CrowdedWindow : GameWindow {
    CrowdedWindow() : GameWindow(WindowKind::Message) {}

    void DrawKind(vorel::Graphics2D& g) override {
        g.SetOrigin(0, 0);
        // Starts 40 to the left of "Another" on the same height and is wide enough to run into it.
        g.DrawString(u"Meets a word", 20, 20);
        g.DrawString(u"Another", 60, 20);
        g.DrawString(u"Meets a button", 20, 60);
        // The button reaches from 60 to 140 across and from 55 to 77 down. "Meets a button" starts
        // outside and runs over its left edge, while "In it" begins at 100 and stays inside.
        MainView::DrawWidget(g,
                             RegionType::Button,
                             {60, 55, 80, 22},
                             0,
                             vorel::LayoutOptionPool::Get()->SetPadding(0, 0, 0, 0));
        g.DrawString(u"In it", 100, 60);
        g.DrawString(u"Free", 20, 100);
    }
};

TEST(Language, WordsThatMeetAreFound) {
    PlayedGame game;
    game.GoToTitle();
    game.Open(vorel::MakeRef<CrowdedWindow>());
    TextInspector inspector(English::Allowed);
    game.Frame();
    inspector.InspectPlaces();
    // The sets must be equal, so "In it" and "Free" may not be reported. The two words that meet
    // are named in alphabetical order, not in the order of drawing.
    EXPECT_EQ(inspector.GetFaults(),
              (std::set<std::string>{"over each other: Another, Meets a word",
                                     "partly on a button: Meets a button"}));
}

}  // namespace
}  // namespace game
