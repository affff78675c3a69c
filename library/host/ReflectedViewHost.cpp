/*
 * Passes an address to the device and keeps whether it was opened; without a device the attempt
 * counts as failed.
 */
#include "library/host/ReflectedViewHost.h"

#include "library/device/DeviceCanvas.h"

namespace vorel {

void ReflectedViewHost::Open(const Text& url) {
    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    loadState = device && device->OpenUrl(url) ? LoadState::Loaded : LoadState::Failed;
    // Runs inside `Open`, with the new state already set.
    if (loadState == LoadState::Failed && onError) onError(u"The page could not be opened.");
}

}  // namespace vorel
