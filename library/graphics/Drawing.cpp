/*
 * Sends finished primitives and labels to their destination: straight to the renderer, or into the
 * current mesh batch while drawing is not immediate. Blending and colour filter are resolved on
 * the way in, so what waits in a batch is unaffected by later state changes. Batches nest by a
 * counter, and their contents are drawn when the outermost one ends, on a flush, or when another
 * begins inside.
 */
#include <algorithm>

#include "library/foundation/DebugLog.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/Numbers.h"
#include "library/graphics/Graphics2D.h"
#include "library/graphics/ImageTexture.h"
#include "library/graphics/RenderLayer.h"

namespace vorel {

void Graphics2D::DrawPrimitive(const VertexBuilder& primitive, engine::Paint paint) {
    if (primitive.Indices().empty() || clipBox.Width() <= 0 || clipBox.Height() <= 0) return;

    paint.clip = clipBox;
    const bool isPicture = paint.texture || paint.target;
    // Only pictures take their tint through the paint; for shapes the pass plan is told to deal
    // with the filter.
    if (isPicture && filter.value.type == ColorFilter::Tint) paint.tint = ToEngineColour(filter.value.color);
    paint.isGrey = isPicture && filter.value.type == ColorFilter::Grey;
    for (const PrimitiveColorState& pass : DrawPassPlan(blend.value, filter.value, !isPicture)) {
        // Every pass starts again from the primitive's own colours, as the loop below overwrites
        // them.
        painted.assign(primitive.Vertices().begin(), primitive.Vertices().end());
        for (engine::Vertex& vertex : painted) vertex.colour = pass.ComputeColor(vertex.colour);
        // A pass that leaves every vertex at the default colour is skipped.
        if (std::all_of(painted.begin(), painted.end(), [](const engine::Vertex& vertex) {
                return vertex.colour == engine::Colour();
            }))
            continue;

        paint.blend = pass.blend;
        if (IsImmediate())
            renderer.Draw(paint, painted, primitive.Indices());
        else
            GetCurrentMeshBatch().Add(paint, painted, primitive.Indices());
    }
}

void Graphics2D::DrawLabel(const engine::Label& label) {
    if (textCarrier)
        QueueLabel(label);
    else if (IsImmediate())
        renderer.DrawLabel(label);
    else
        GetCurrentMeshBatch().AddLabel(label);
}

void Graphics2D::QueueLabel(const engine::Label& label) {
    // Pixels per display unit of the carrier. At 200 pixels for 100 units it is 2, so a label at x
    // = 30 is queued at 15.
    const float unit =
        static_cast<float>(textCarrier->GetWidth()) / static_cast<float>(textCarrier->GetDisplayWidth());
    const auto size = static_cast<float>(textStyle.value.GetPixelSize());
    const auto [red, green, blue, alpha] = label.colour;
    // The scale is relative to the style's pixel size: a label of size 24 with unit 2 and style
    // size 12 gets 24 / 2 / 12 = 1.
    textCarrier->queuedLabels.push_back({.text = Text(label.text),
                                         .x = label.x / unit,
                                         .y = label.y / unit,
                                         .anchor = Anchor::LeftTop,
                                         .color = ColorArgb(red, green, blue, alpha),
                                         .style = textStyle.value,
                                         .scale = static_cast<float>(label.size) / unit / size});
}

void Graphics2D::DrawShape(const Text& name) {
    DrawPrimitive(shape);
    if (GameConfig::CountDrawStatistics) ++GameConfig::DrawCountA;
    if (DebugLog::IsCountingEvents()) DebugLog::CountEvent(name, 1);
}

void Graphics2D::ClearTarget(ColorArgb clearColor) {
    // What still waits was to lie beneath
    if (!IsImmediate()) GetCurrentMeshBatch().Clear();
    if (layer)
        layer->Clear(clearColor);
    else
        renderer.Clear(ToEngineColour(clearColor));
}

// A batch opened inside another first draws what waits, so that its own contents can't be sorted
// beneath that. On false nothing was opened, and no `EndBatch` should be paired with it.
bool Graphics2D::BeginBatch() {
    if (layer) return false;
    if (IsInBatch())
        DrawBatches();
    else
        ResetBatches();  // an error can have left something in them
    ++openBatches;
    return true;
}

void Graphics2D::EndBatch(bool all) {
    // Without an open batch this does nothing, which keeps the counter from going below 0.
    if (!IsInBatch()) return;
    openBatches = all ? 0 : openBatches - 1;
    if (!IsInBatch()) DrawBatches();
}

void Graphics2D::FlushBatch() {
    if (IsInBatch()) DrawBatches();
}

void Graphics2D::DrawBatches() {
    // Batches are drawn in the order of their index, so a higher one lies on top whatever the
    // depths within.
    for (const auto& batch : batches) {
        batch->Build();
        batch->Draw(renderer);
    }
    ResetBatches();
}

void Graphics2D::ResetBatches() {
    for (const auto& batch : batches) batch->Reset();
}

void Graphics2D::SelectMeshBatch(int32_t index) {
    while (batches.size() <= static_cast<size_t>(index)) batches.push_back(std::make_unique<MeshBatch>());
    // The index must not be negative: as size_t it would become huge. Batches are held by pointer,
    // so they keep their address as the list grows.
    currentBatch = static_cast<size_t>(index);
}

// Depths are stored as whole numbers, so two decimals count: 1.25 becomes 125.
static constexpr float DepthScale = 100;

void Graphics2D::SetDepthOffset(float depth) {
    depthOffset.value = depth;
    SetExtraDepth(0);
}

// Replaces the previous extra depth instead of adding to it; the base in `depthOffset` stays.
void Graphics2D::SetExtraDepth(float depth) {
    GetCurrentMeshBatch().SetDepth(TruncateToInt((depthOffset.value + depth) * DepthScale));
}

DrawingGuard Graphics2D::PushDepthOffset(float depth) {
    depthOffset.Save();
    // Relative to the present offset: 2 pushed on 3 gives 5. Any extra depth is dropped.
    SetDepthOffset(depthOffset.value + depth);
    return {*this, &Graphics2D::PopDepthOffset};
}

}  // namespace vorel
