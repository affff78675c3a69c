/*
 * Shows a picture from the cache folder in place of the screens. `TakeOverlayFile` looks for the
 * file at each update while one is expected, and `DrawOverlay` paints the loaded picture.
 */
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/host/AppHost.h"

namespace vorel {

void AppHost::TakeOverlayFile() {
    if (!overlayFileExpected) return;
    const std::filesystem::path file = engine::Folders::Cache() / "overlay.png";
    const auto bytes = engine::Files::Read(file);
    if (!bytes) return;
    // The flag and the file go before the decoding, so a picture that can't be decoded isn't tried
    // again at every update.
    overlayFileExpected = false;
    engine::Files::DeleteFile(file);
    if (overlayOn) RunAndLogErrors([&] { overlayImage = ImageTexture::LoadFromBytes(Bytes::Of(*bytes)); });
}

/// Stretched over the canvas.
bool AppHost::DrawOverlay() {
    const DeviceDrawing g = device->BeginScreenDraw();
    if (!g) return false;
    const IntPair screen = g->GetTargetSize();
    const int32_t width = Display::GetCanvasWidth(), height = Display::GetCanvasHeight();
    // Centred in the target: 1920 wide with a canvas of 1280 starts at 960 - 640 = 320. The margin
    // stays black.
    const IntRect canvas = {screen.x / 2 - width / 2, screen.y / 2 - height / 2, width, height};
    g->ClearTarget(ColorArgb(0, 0, 0));
    g->DrawRegionScaled(
        overlayImage, canvas.ToFloatRect(), {0, 0, overlayImage->GetWidth(), overlayImage->GetHeight()});
    return true;
}

}  // namespace vorel
