#include "game/windows/station/LandDrawing.h"

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

void DrawLandFooter(vorel::Graphics2D& g, int y, const vorel::Text& price, bool isTooDear,
                    const vorel::Text& description) {
    DrawLayeredFrame(g, {6, y, 224, 71}, {Palette::Sand, Palette::Linen, Palette::White});
    DrawTextInBoxColoured(
        g, price, {36, y + 3, 164, 29}, vorel::Anchor::Center, isTooDear ? Palette::Red : Palette::Ink, 2);

    const vorel::IntRect strip = {9, y + 33, 218, 35};
    FillWithAnimationImage(g, GetPackEntry(Sheet::Interface, InterfacePicture::DescriptionGround), strip);
    DrawTextInBoxColoured(g, description, Inset(strip, 2), vorel::Anchor::Center, Palette::White, 4);
}

}  // namespace game
