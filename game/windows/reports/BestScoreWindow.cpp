#include "game/windows/reports/BestScoreWindow.h"

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text BestScoreTitle = u"Best score";
constexpr Text Heading = u"Your best year so far";
constexpr Text CloseLabel = u"Back to work";

void DrawScore(Graphics2D& g, int64_t score) {
    DrawLayeredFrame(g, {21, 49, 194, 48}, {{170, 170, 170, 192}, {255, 255, 255, 192}});
    DrawTextColoured(g, Heading, 118, 54, Anchor::HCenter, Palette::Bottle);
    const vorel::DrawingGuard font = g.PushFontSize(16);
    DrawTextColoured(g, FormatGrouped(score), 118, 74, Anchor::HCenter, Palette::Ink);
}

void DrawLabelTile(Graphics2D& g, const Text& text, int x, int y, int index) {
    const vorel::IntRect tile = {x, y, 74, 66};
    DrawLayeredFrame(g, tile, {Palette::Ink, Palette::Brass, Palette::BrassLight});
    DrawTextInBoxColoured(g, text, {x + 6, y + 5, 62, 20}, Anchor::Center, Palette::Ink, 2);
    DrawSpriteFrame(g, GetPack(Sheet::Interface), x + 21, y + 28, InterfacePicture::MenuIcon, 0, 50);
    Touch::Choice(index).AddTo(g, tile);
}

}  // namespace

void BestScoreWindow::UpdateKind() {
    if (ConfirmPressed() || BackPressed()) CloseWindow();
}

void BestScoreWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, BestScoreTitle);
    DrawPanelPicture(g, 3, 29, PanelPicture::BestScoreScene);
    DrawScore(g, context.stages.GetBestScore());
    DrawImageTile(g, 27, 144, PanelPicture::StandRight, frameCount, PanelImage::Porter);
    DrawImageTile(g, 49, 144, PanelPicture::StandRight, frameCount, PanelImage::Porter);
    DrawImageTile(g, 185, 144, PanelPicture::CheerLeft, frameCount, PanelImage::Driver);
    DrawImageTile(g, 207, 144, PanelPicture::CheerLeft, frameCount, PanelImage::Engineer);
    DrawLabelTile(g, CloseLabel, 81, 165, 0);
    DrawCursorOnTop(g, 81, 198);
}

}  // namespace game
