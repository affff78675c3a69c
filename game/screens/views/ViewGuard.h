#pragma once

#include "library/device/pointer/InputEvents.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

/// As long as it lives, what is drawn lies in a view and counts its units.
class [[nodiscard]] ViewGuard {
public:
    ViewGuard(vorel::Graphics2D& g, const vorel::InputEvents& view) : g(g) {
        g.SetViewport(view.GetOriginX(), view.GetOriginY(), view.GetWidth(), view.GetHeight());
        g.SetZoom(view.GetScale());
        g.SetOrigin(0, 0);
    }
    ~ViewGuard() {
        g.SetOrigin(0, 0);
        g.SetZoom(100);
        g.ResetView();
    }
    ViewGuard(const ViewGuard&) = delete;
    ViewGuard& operator=(const ViewGuard&) = delete;

private:
    vorel::Graphics2D& g;
};

}  // namespace game
