#pragma once

#include <cstdint>

namespace vorel {

/// The strip at the edge of the screen that some platforms fill with notices of their own. A desktop has
/// none, and the layout leaves no room for it.
class BannerView {
public:
    static bool IsShown(int32_t /*banner*/) { return false; }
    static bool IsLoaded(int32_t /*banner*/) { return false; }
    static void Request(int32_t /*banner*/) {}
    static void Release(int32_t /*banner*/) {}
    static int32_t GetHeight() { return 0; }
};

}  // namespace vorel
