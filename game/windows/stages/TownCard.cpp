#include "game/windows/stages/TownCard.h"

#include "game/data/ids/PanelPicture.h"
#include "game/data/station/StageDefinition.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

void DrawTownCard(vorel::Graphics2D& g, const StageDefinition& town, int alpha) {
    constexpr vorel::IntRect Card = {0, 0, TownCardWidth, TownCardHeight};
    FillView(g, Palette::Bottle, alpha);
    const vorel::DrawingGuard fade = SetAlpha(g, alpha);
    PlaceRegionAtBottom(g, {Card.width, Card.height});
    DrawLayeredFrame(g, Card, {Palette::Ink, Palette::Brass, Palette::Paper});
    DrawPanelPicture(g, 10, 10, PanelPicture::StageView, town.picture);
    DrawRectColor(g, {9, 9, 222, 87}, Palette::BrassShade);
    DrawTextColoured(g, town.name, Card.width / 2, 101, vorel::Anchor::HCenter, Palette::Ink);
}

}  // namespace game
