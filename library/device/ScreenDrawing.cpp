/*
 * Hands out drawing contexts whose use is bound to a `DeviceDrawing`: constructing one makes its
 * context current, and destroying it ends an open batch and brings back the context that was
 * current before. Nested drawings must therefore end in reverse order.
 */
#include <exception>
#include <utility>

#include "engine/Application.h"
#include "library/device/DeviceCanvas.h"
#include "library/foundation/DebugLog.h"
#include "library/graphics/Graphics2D.h"

namespace vorel {

DeviceDrawing DeviceCanvas::BeginScreenDraw() {
    engine::Application* application = engine::Application::Get();
    if (!application || screenBusy) return DeviceDrawing(*this, nullptr);
    if (!screenContext) screenContext = std::make_unique<Graphics2D>(application->GetWindow().GetRenderer());
    screenBusy = true;
    return BeginDraw(*screenContext);
}

DeviceDrawing DeviceCanvas::BeginDraw(Graphics2D& g, int32_t batch) {
    DeviceDrawing drawing(*this, &g);
    g.ResetState();
    g.SetTextStyle(defaultStyle);
    if (batch != -1) g.SelectMeshBatch(batch);
    return drawing;
}

DeviceDrawing::DeviceDrawing(DeviceCanvas& device, Graphics2D* g)
    : device(device), g(g), outer(Graphics2D::GetCurrent()) {
    if (g) Graphics2D::SetCurrent(g);
}

// The source is left without a context, so its destructor does nothing and `outer` is restored
// just once.
DeviceDrawing::DeviceDrawing(DeviceDrawing&& other) noexcept
    : device(other.device), g(std::exchange(other.g, nullptr)), outer(other.outer) {}

DeviceDrawing::~DeviceDrawing() {
    if (!g) return;
    // An exception leaving a destructor would end the program; caught here, it still lets the
    // context and the busy flag be restored.
    try {
        if (g->IsInBatch()) g->EndBatch();
    } catch (const std::exception& error) {
        DebugLog::Write(u"drawing ended with an error: " + Text::FromUtf8(error.what()));
    }
    Graphics2D::SetCurrent(outer);
    if (g == device.screenContext.get()) device.screenBusy = false;
}

}  // namespace vorel
