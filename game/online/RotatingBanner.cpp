/*
 * Holds the banner's place with a black area until the banner itself is shown, and asks for the
 * banner while drawing, no sooner than ten seconds after this object was created.
 */
#include "game/online/RotatingBanner.h"

#include "library/foundation/GameConfig.h"
#include "library/foundation/SystemUtil.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/AppHost.h"
#include "library/services/BannerView.h"

using vorel::BannerView;
using vorel::SystemUtil;

namespace game {
namespace {

constexpr int64_t FirstRequestMs = 10'000;

}  // namespace

RotatingBanner::RotatingBanner() : creationTime(SystemUtil::CurrentTimeMillis()) {}

bool RotatingBanner::IsShown() const {
    // Nothing is drawn, and so nothing requested, once the area lies at or below the canvas's
    // lower edge.
    return vorel::GameConfig::LayoutOptionA && GetOriginY() < vorel::AppHost::GetCanvasHeight() &&
           !(banner != 0 && BannerView::IsShown(banner));
}

void RotatingBanner::DrawContent(vorel::Graphics2D& g) {
    if (!IsShown()) return;
    const bool isDue = SystemUtil::CurrentTimeMillis() - creationTime >= FirstRequestMs;
    // A banner of 0 stands for none: the area is filled all the same, but nothing is requested.
    if (banner != 0 && isDue && !BannerView::IsLoaded(banner)) BannerView::Request(banner);
    g.SetColor({0, 0, 0});
    g.FillRectRaw(vorel::IntRect{GetOriginX(), GetOriginY(), GetWidth(), GetHeight()}.ToFloatRect());
}

}  // namespace game
