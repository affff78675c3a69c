#include "library/device/DisplayMetrics.h"

#include "library/services/PlatformFacade.h"

namespace vorel {

void DisplayMetrics::Refresh() {
    density = 1.6f;
    densityDpi = 240;
    const IntPair screen = PlatformFacade::GetScreenSize();
    widthPixels = screen.x;
    heightPixels = screen.y;
}

}  // namespace vorel
