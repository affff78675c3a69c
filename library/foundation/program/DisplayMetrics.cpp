/*
 * Resets the densities to the desktop constants and takes the pixel size afresh from `Display`,
 * overwriting anything set since.
 */
#include "library/foundation/program/DisplayMetrics.h"

#include "library/foundation/program/Display.h"

namespace vorel {

void DisplayMetrics::Refresh() {
    density = scaledDensity = xDensity = yDensity = DesktopDensity;
    densityDpi = DesktopDpi;
    const IntPair screen = Display::GetScreenSize();
    widthPixels = screen.x;
    heightPixels = screen.y;
}

}  // namespace vorel
