#pragma once

namespace vorel {

class Graphics2D;

/// A short notice from the library's services, over all screens.
class HostRequestWait {
public:
    static void DrawOverlay(Graphics2D&) {}
};

}  // namespace vorel
