#pragma once

#include <cstdint>

#include "library/foundation/program/HostBridge.h"

namespace vorel {

/// The strip at the edge of the screen that some platforms fill with notices of their own. A desktop has
/// none, and the layout leaves no room for it. Main thread only.
class BannerView {
public:
    static bool IsShown(int32_t banner) { return HostBridge::Get().IsBannerShown(banner); }
    static bool IsLoaded(int32_t banner) { return HostBridge::Get().IsBannerLoaded(banner); }
    static void Request(int32_t banner) { HostBridge::Get().RequestBanner(banner); }

    /// In pixels. The platform is asked once, or each time while `GameConfig::LayoutKind` is 4.
    static int32_t GetHeight();

    // Nothing asks for these now

    static void Release(int32_t banner) { HostBridge::Get().ReleaseBanner(banner); }
    static void ResetHeight() { height = NotAsked; }
    /// Keeps a value for the strip in the platform's own storage.
    static void StoreValue(int32_t value);

private:
    static constexpr int32_t NotAsked = -1;
    static inline int32_t height = NotAsked;  // as the platform tells it
};

}  // namespace vorel
