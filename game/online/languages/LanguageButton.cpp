/*
 * Draws a round button with a language marker and opens the language screen when it is released.
 * Drawing and event handling are tied together only by GlobeValue, which tells this button from
 * other round ones, so both must pass the same number.
 */
#include "game/online/languages/LanguageButton.h"

#include "game/drawing/Shapes.h"
#include "game/online/RoundButton.h"
#include "game/online/languages/LanguageScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/canvas/LanguageMarker.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/CommonPictures.h"

using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

constexpr int32_t GlobeValue = 20160614;  // of no group that a screen has
constexpr int32_t EdgeDistance = 20;

// Centring wins over the other flag, and with neither set the near edge is taken: a length of 240
// gives 120, 220 or 20.
int32_t PlaceAlong(int32_t length, bool isCentred, bool isAtEnd) {
    return isCentred ? length / 2 : isAtEnd ? length - EdgeDistance : EdgeDistance;
}

}  // namespace

void DrawLanguageButton(Graphics2D& g, int32_t anchor) {
    const IntPair view = GetViewSize();
    DrawLanguageButtonAt(g,
                         {PlaceAlong(view.x, anchor & Anchor::HCenter, anchor & Anchor::Right),
                          PlaceAlong(view.y, anchor & Anchor::VCenter, anchor & Anchor::Bottom)});
}

void DrawLanguageButtonAt(Graphics2D& g, IntPair middle) {
    if (!vorel::GameConfig::LanguageEnabled[0]) return;
    const DrawingGuard origin = g.PushOrigin(0, 0);
    const bool isOffered = DrawRoundButton(g, vorel::CommonPattern::Language, middle, GlobeValue);
    vorel::LanguageMarker::Draw(g, middle.x, middle.y, -1, 8);
    // A button that is not on offer is still drawn, but gets no pad prompt.
    if (!isOffered) return;
    // The scale is in percent: at 200, a middle.x of 220 puts the prompt at (220 + 14) * 2 = 468.
    const float scale = MainView::GetInstance().GetScale() / 100;
    vorel::DeviceCanvas::GetInstance()->prompts.PlaceButtonPrompt(PadButton::RightTrigger,
                                                                  static_cast<float>(middle.x + 14) * scale,
                                                                  static_cast<float>(middle.y - 14) * scale,
                                                                  2);
}

bool HandleLanguageButton(const vorel::InputEvent& event, const LanguageListener& onChanged) {
    // True leaves the event to the caller. On the button every kind is taken, though only the
    // release acts.
    if (!IsOnRoundButton(event, GlobeValue)) return true;
    if (event.kind == vorel::InputEvent::Kind::Release) OpenLanguageScreen(onChanged);
    return false;
}

void OpenLanguageScreen(const LanguageListener& onChanged) {
    GameScreenManager::GetInstance().PostOpen(vorel::MakeRef<LanguageScreen>(onChanged));
}

}  // namespace game
