/*
 * Paints its strip black while the platform's banner is not showing, and asks for that banner from
 * the drawing code.
 */
#include "game/online/notices/RotatingBanner.h"

#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/BannerView.h"

using vorel::BannerView;
using vorel::SystemUtil;

namespace game {
namespace {

constexpr int64_t FirstRequestMs = 10'000;

}  // namespace

RotatingBanner::RotatingBanner() : creationTime(SystemUtil::CurrentTimeMillis()) {}

bool RotatingBanner::IsShown() const {
    return vorel::GameConfig::ButtonBarShown && GetOriginY() < vorel::Display::GetCanvasHeight() &&
           !(banner != 0 && BannerView::IsShown(banner));
}

void RotatingBanner::DrawContent(vorel::Graphics2D& g) {
    if (!IsShown()) return;
    // Ten seconds must have passed since creation. A hidden strip requests nothing, and a visible
    // one calls Request at each draw until the banner is loaded.
    const bool isDue = SystemUtil::CurrentTimeMillis() - creationTime >= FirstRequestMs;
    if (banner != 0 && isDue && !BannerView::IsLoaded(banner)) BannerView::Request(banner);
    g.SetColor({0, 0, 0});
    g.FillRectRaw(vorel::IntRect{GetOriginX(), GetOriginY(), GetWidth(), GetHeight()}.ToFloatRect());
}

}  // namespace game
