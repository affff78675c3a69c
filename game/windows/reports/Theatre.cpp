#include "game/windows/reports/Theatre.h"

#include "game/data/ids/ScenePicture.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/MainView.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace game {

namespace Anchor = vorel::Anchor;

namespace {

constexpr vorel::ColorArgb TownSky(98, 178, 228);

}  // namespace

void DrawTheatre(vorel::Graphics2D& g, const vorel::ImagePack& scenes) {
    constexpr int SquareBehindBoards = 30;
    const vorel::UnfittedGuard plain(MainView::GetInstance(), g);
    const vorel::DrawingGuard origin = g.PushOrigin(0, 0);
    const vorel::IntPair view = GetViewSize();
    const auto draw = [&](int32_t picture, int x, int y, int32_t anchor, int time = 0) {
        scenes.DrawAnimationAtTimeAnchored(
            g, static_cast<float>(x), static_cast<float>(y), picture, time, anchor);
    };
    FillView(g, TownSky);
    draw(ScenePicture::FestivalGround,
         view.x / 2,
         view.y - SquareBehindBoards,
         Anchor::HCenter | Anchor::Bottom);
    draw(ScenePicture::TheatreBoards, view.x / 2, view.y, Anchor::HCenter | Anchor::Bottom);
    draw(ScenePicture::TheatreCurtain, 0, view.y - 20, Anchor::Left | Anchor::Bottom);
    draw(ScenePicture::TheatreCurtain, view.x, view.y - 20, Anchor::Right | Anchor::Bottom, 1);
    draw(ScenePicture::TheatreValance, view.x / 2, 0, Anchor::HCenter);
}

void DrawReportTitle(vorel::Graphics2D& g, const vorel::Text& title) {
    g.SetOrigin((GetViewSize().x - ReportWidth) / 2, 0);
    DrawFramedCentredText(g, title, Palette::White, {9, 7, 222, 30}, Palette::Notice);
}

}  // namespace game
