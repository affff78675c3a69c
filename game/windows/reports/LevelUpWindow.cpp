#include "game/windows/reports/LevelUpWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Levels.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/windows/SlideIn.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text PointsReached = u"{0} points reached";
constexpr Text NewLevel = u"The station is now level {0}!";
constexpr Text MoreToBuild = u"More to build: {0}";
constexpr Text Bonus = u"Bonus: {0} tokens";

constexpr vorel::IntRect Card = {0, 0, 240, 139};
constexpr int DeafUpdates = 5;

void DrawRewardLine(Graphics2D& g, const Text& text, int y) {
    DrawFramedCentredText(g, text, Palette::White, {5, y, 229, 22}, Palette::Notice);
}

}  // namespace

LevelUpWindow::LevelUpWindow(int stage, int levelIndex, int unlockedCount)
    : GameWindow(WindowKind::LevelUp), stage(stage), levelIndex(levelIndex), unlockedCount(unlockedCount) {}

void LevelUpWindow::StartKind() {
    pendingSound = Sound::Fanfare;
}

void LevelUpWindow::UpdateKind() {
    if (frameCount <= DeafUpdates) return;
    TickPicture(InterfacePicture::NewMark);
    if (!ConfirmPressed()) return;
    context.levels.GrantLevelUpBonus();
    CloseWindow();
}

void LevelUpWindow::DrawKind(Graphics2D& g) {
    const vorel::DrawingGuard fade = SlideInPanel(g, {Card.width, Card.height}, frameCount);
    DrawCard(g);

    int y = Card.Bottom() + 3;
    if (unlockedCount > 0) {
        DrawRewardLine(g, FormatLocalizedNumber(MoreToBuild, unlockedCount), y);
        DrawInterfacePicture(g, 12, y + 6, InterfacePicture::NewMark);
        y += 24;
    }
    DrawRewardLine(g, FormatLocalizedNumber(Bonus, Levels::LevelUpTokens), y);
    DrawInterfacePicture(g, 25, y + 11, InterfacePicture::LargeToken);
    ConfirmByAnyTap();
}

void LevelUpWindow::DrawCard(Graphics2D& g) const {
    DrawLayeredFrame(
        g, Card, {Palette::Ink, Palette::Bottle, Palette::Bottle, Palette::Brass, Palette::Paper});
    DrawPanelPicture(g, 10, 6, PanelPicture::StageView, stage);
    DrawRectColor(g, {9, 5, 222, 87}, Palette::BrassShade);
    DrawImageTile(g, 32, 86, PanelPicture::Applaud, frameCount, PanelImage::Porter);
    DrawImageTile(g, 209, 86, PanelPicture::Applaud, frameCount, PanelImage::Narrator);

    const int32_t points = context.tables.levels[levelIndex].pointsToNext.at(stage);
    g.SetColor(Palette::Ink);
    g.DrawString(context.FirstMap().GetStageDefinition().name, 120, 94, Anchor::HCenter);
    g.DrawString(FormatLocalized(PointsReached, FormatGrouped(points)), 120, 107, Anchor::HCenter);
    g.DrawString(FormatLocalizedNumber(NewLevel, context.levels.GetLevel()), 120, 120, Anchor::HCenter);
    DrawPackEntryAnchored(g, 120, -13, Sheet::Panels, PanelPicture::LevelUpBanner, Anchor::HCenter);
}

vorel::Ref<LevelUpWindow> CreateLevelUpWindow(int stage, int levelIndex, int unlockedCount) {
    return vorel::MakeRef<LevelUpWindow>(stage, levelIndex, unlockedCount);
}

}  // namespace game
