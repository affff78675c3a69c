/*
 * Fills the view with a plain colour and a line of text while it counts updates, then calls for
 * the boot screen.
 */
#include "game/screens/start/WaitScreen.h"

#include "game/drawing/Palette.h"
#include "game/drawing/Shapes.h"
#include "game/screens/GameScreenManager.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

constexpr int32_t WaitUpdates = 61;
constexpr vorel::Text WaitText = u"Please wait";

}  // namespace

bool WaitScreen::Start() {
    waitedUpdates = 0;
    return ScreenBase::Start();
}

bool WaitScreen::Update() {
    ScreenBase::Update();
    // Counted before the comparison, so the 61st update still waits and the 62nd goes on.
    if (++waitedUpdates > WaitUpdates) manager.PushBootScreen();
    return true;
}

void WaitScreen::Draw(vorel::Graphics2D& g) {
    ScreenBase::Draw(g);
    if (!IsTopScreen()) return;
    FillView(g, {255, 0, 255});
    const vorel::FloatVector2 size = GetViewSize().ToFloatVector2();
    g.DrawStringColored(WaitText, size.x / 2, size.y / 2, vorel::Anchor::Center, Palette::Black);
}

}  // namespace game
