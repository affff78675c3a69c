/*
 * Hands out drawings as guards: while a DeviceDrawing lives, its Graphics2D is the current one,
 * and its end closes the batch, builds the meshes and brings back the one before. Drawing straight
 * to the screen uses a single context, made on first use, which screenBusy lends to one holder at
 * a time.
 */
#include <utility>

#include "engine/program/Application.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

DeviceDrawing DeviceCanvas::BeginScreenDraw() {
    engine::Application* application = engine::Application::Get();
    // The caller gets an empty drawing and has to test it before use.
    if (!application || screenBusy) return DeviceDrawing(*this, nullptr);
    if (!screenContext) screenContext = std::make_unique<Graphics2D>(application->GetWindow().GetRenderer());
    screenBusy = true;
    return BeginDraw(*screenContext);
}

DeviceDrawing DeviceCanvas::BeginDraw(Graphics2D& g, int32_t batch) {
    // Comes first because it selects the batch that is reset below.
    DeviceDrawing drawing = BeginViewDraw(g, batch);
    if (g.IsImmediate()) return drawing;
    if (batch != -1)
        g.GetCurrentMeshBatch().Reset();
    else
        for (const auto& existing : g.GetMeshBatches()) existing->Reset();
    return drawing;
}

DeviceDrawing DeviceCanvas::BeginViewDraw(Graphics2D& g, int32_t batch) {
    g.ResetState();
    g.SetTextStyle(defaultStyle);
    if (batch != -1) g.SelectMeshBatch(batch);
    return DeviceDrawing(*this, &g, batch);
}

DeviceDrawing::DeviceDrawing(DeviceCanvas& device, Graphics2D* g, int32_t batch)
    : device(device), g(g), batch(batch), outer(Graphics2D::GetCurrent()) {
    if (g) Graphics2D::SetCurrent(g);
}

// The source is left without graphics, so only one destructor finishes the drawing.
DeviceDrawing::DeviceDrawing(DeviceDrawing&& other) noexcept
    : device(other.device), g(std::exchange(other.g, nullptr)), batch(other.batch), outer(other.outer) {}

DeviceDrawing::~DeviceDrawing() {
    if (!g) return;
    // Errors are caught here so that the lines below still run; otherwise the screen would stay
    // busy.
    RunAndLogErrors(u"drawing ended with an error", [this] { Finish(); });
    Graphics2D::SetCurrent(outer);
    if (g == device.screenContext.get()) device.screenBusy = false;
}

void DeviceDrawing::Finish() {
    g->EndBatch(true);
    if (g->IsImmediate()) return;
    const auto batches = g->GetMeshBatches();
    if (batch != -1)
        batches[static_cast<size_t>(batch)]->BuildWithRemovals();
    else
        for (const auto& existing : batches) existing->BuildWithRemovals();
}

}  // namespace vorel
