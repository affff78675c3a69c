/*
 * Sets the densities to fixed desktop values, replacing any set by hand, and copies the current
 * screen size.
 */
#include "library/device/DisplayMetrics.h"

#include "library/services/PlatformFacade.h"

namespace vorel {

void DisplayMetrics::Refresh() {
    density = scaledDensity = xDensity = yDensity = DesktopDensity;
    densityDpi = DesktopDpi;
    const IntPair screen = PlatformFacade::GetScreenSize();
    widthPixels = screen.x;
    heightPixels = screen.y;
}

}  // namespace vorel
