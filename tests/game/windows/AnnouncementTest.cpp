#include <gtest/gtest.h>

#include "game/context/Presenter.h"
#include "game/data/ids/Achievement.h"
#include "game/data/ids/DialogId.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "game/windows/messages/TemplateWindow.h"
#include "library/services/notices/AchievementManager.h"
#include "tests/game/RichStation.h"

namespace game {
namespace {

using vorel::AchievementManager;

TEST(Announcement, GrantsAnAchievementForWhatItIsNotForWhatItSays) {
    PlayedGame game;
    game.EnterStage(0);
    Table<MessageTemplate>& templates = game.GetContext().tables.templates;
    templates[TemplateId::TrainIsIn].body = templates[TemplateId::FirstPlace].body;

    const auto isGrantedBy = [&](int32_t entry) {
        AchievementManager::ClearAchievement(Achievement::FirstPlace);
        game.Open(CreateFromMessageTemplate(entry));
        return AchievementManager::IsAchieved(Achievement::FirstPlace);
    };
    EXPECT_FALSE(isGrantedBy(TemplateId::TrainIsIn));
    EXPECT_TRUE(isGrantedBy(TemplateId::FirstPlace));
}

TEST(Announcement, IsLeftByEscapeButNotByTheKeyForTheMenu) {
    PlayedGame game;
    game.EnterStage(0);
    CloseWindows(game);
    game.Open(CreateFromMessageTemplate(TemplateId::NewResident, u"", {CharacterId::DefaultTraveller}));
    game.Tap(SDLK_m);
    EXPECT_TRUE(game.Shows(WindowKind::Template));
    game.Tap(SDLK_ESCAPE);
    EXPECT_FALSE(game.Shows(WindowKind::Template));
}

TEST(Announcement, OfTheStorysEndClosesWhenAllHaveSpokenInIt) {
    PlayedGame game;
    game.EnterStage(0);
    CloseWindows(game);
    Table<DialogTextTemplate>& dialogs = game.GetContext().tables.dialogs;
    dialogs[DialogId::Thanks].text = u"One page.|Another.";
    game.Open(CreateFromMessageTemplate(TemplateId::TrainIsIn, u"", {DialogId::FastSpeed, DialogId::Thanks}));
    for (int spoken = 0; spoken < 3; ++spoken) {
        game.Tap(SDLK_RETURN);
        ASSERT_TRUE(game.Shows(WindowKind::Template)) << spoken;
    }
    game.Tap(SDLK_RETURN);
    EXPECT_FALSE(game.Shows(WindowKind::Template));
}

TEST(Speech, ThatComesUnaskedIsNotClosedByAClickAsItsTextEnds) {
    PlayedGame game;
    game.EnterStage(0);
    CloseWindows(game);
    const vorel::IntPair besideIt = {40, 680};
    game.GetContext().presenter.ShowText(DialogId::FastSpeed, {}, u"");
    ASSERT_TRUE(game.FrameUntil([&] { return game.Shows(WindowKind::DialogText); }, 3));
    const auto speech = std::static_pointer_cast<DialogTextWindow>(game.GetManager().GetTopWindow());
    ASSERT_TRUE(game.FrameUntil([&] { return speech->IsPageShown(); }, 100));
    game.Click(besideIt);
    EXPECT_TRUE(game.Shows(WindowKind::DialogText));
    game.Frame(10);
    game.Click(besideIt);
    EXPECT_FALSE(game.Shows(WindowKind::DialogText));
}

}  // namespace
}  // namespace game
