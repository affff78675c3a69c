#include "game/windows/reports/PatternBackground.h"

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/views/MainView.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

void DrawPatternBackground(vorel::Graphics2D& g, int frames) {
    constexpr int Tile = 32;
    const vorel::UnfittedGuard plain(MainView::GetInstance(), g);
    const vorel::DrawingGuard origin = g.PushOrigin(0, 0);
    const vorel::IntPair view = GetViewSize();
    const int drift = frames % Tile;
    for (int y = drift - Tile; y <= view.y; y += Tile)
        for (int x = -drift; x <= view.x; x += Tile)
            DrawInterfacePicture(g, x, y, InterfacePicture::Wallpaper);
}

void DrawReportTitle(vorel::Graphics2D& g, const vorel::Text& title) {
    g.SetOrigin((GetViewSize().x - ReportWidth) / 2, 0);
    DrawFramedCentredText(g, title, Palette::White, {9, 7, 222, 30}, Palette::Notice);
}

}  // namespace game
