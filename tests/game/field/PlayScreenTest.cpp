#include <gtest/gtest.h>

#include "game/context/Sheets.h"
#include "game/data/ids/ObjectId.h"
#include "game/drawing/DigitText.h"
#include "game/field/Camera.h"
#include "game/field/Editor.h"
#include "game/field/FieldScreen.h"
#include "game/map/GridMap.h"
#include "game/simulation/RatedMapObject.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/game/BusyView.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

void AimAt(PlayedGame& game, const MapCell& cell) {
    GetField().camera.CenterOn(
        {cell.GetScreenX() + HalfCellWidth, cell.GetScreenY() + HalfCellHeight - Editor::AimHeight});
    game.Frame();
}

TEST(PlayScreen, PlacesAndRemovesAtTheCursor) {
    PlayedGame game;
    game.EnterStage(FirstStage);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    Editor& editor = GetField().editor;
    const MapCell& cell = *FindFreeCell(game.GetContext(), BunTrolley);

    editor.BeginPlacement(BunTrolley);
    AimAt(game, cell);
    game.Tap(SDLK_RETURN);
    ASSERT_EQ(cell.GetTileId(), BunTrolley);

    CloseWindows(game);
    editor.BeginRemove();
    AimAt(game, cell);
    game.Tap(SDLK_RETURN);
    EXPECT_FALSE(cell.GetOccupant());

    CloseWindows(game);
    game.Tap(SDLK_ESCAPE);
    EXPECT_EQ(editor.GetMode(), EditMode::Play);
}

TEST(PlayScreen, KeepsThePicturesThatASeasonDoesNotChange) {
    PlayedGame game;
    game.EnterStage(FirstStage);
    Sheets& sheets = game.GetContext().sheets;
    const auto pictureOf = [&](int object) {
        return SampleAnimationImage(sheets.GetAnimation(Sheet::Objects, object), 0);
    };
    sheets.LoadBackground(Season::Spring);
    const auto stall = pictureOf(BunTrolley), grass = pictureOf(ObjectId::Grass);

    const vorel::ImagePack* prepared = nullptr;
    ASSERT_TRUE(
        game.FrameUntil([&] { return prepared = sheets.PrepareBackground(Season::Autumn); }, 1'000'000));
    EXPECT_EQ(pictureOf(ObjectId::Grass), grass);

    sheets.LoadBackground(Season::Autumn);
    EXPECT_EQ(&sheets.Get(Sheet::Objects), prepared);
    EXPECT_EQ(pictureOf(BunTrolley), stall);
    EXPECT_NE(pictureOf(ObjectId::Grass), grass);
    EXPECT_TRUE(stall->PrepareForDraw());
}

TEST(DigitText, GroupsAndPads) {
    EXPECT_EQ(DigitText::Grouped(999).View(), u"999");
    EXPECT_EQ(DigitText::Grouped(-100'000, u"G").View(), u"-100,000G");
    EXPECT_EQ(DigitText::Grouped(INT64_MIN, u"G").View(), u"-9,223,372,036,854,775,808G");
    EXPECT_EQ(DigitText::TimeOfDay(7, 5).View(), u"7:05");
}

}  // namespace
}  // namespace game
