/*
 * Sends primitives and labels to the renderer at once, or collects them in mesh batches.
 * `DrawPrimitive` adds the clip, the mask and the filter to the paint and draws one copy for each
 * colour pass, while a mask that is being written takes everything for itself. Batches nest by a
 * count; when the outermost ends, all of them are built, drawn and emptied. Depths go to the
 * current batch as whole numbers.
 */
#include <algorithm>
#include <string>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

void Graphics2D::DrawPrimitive(const VertexBuilder& primitive, engine::Paint paint,
                               const ImageTexture* image) {
    if (primitive.Indices().empty() || clipBox.Width() <= 0 || clipBox.Height() <= 0) return;

    // Set before the mask branch, so that shapes written into a mask are cut to the clip too.
    paint.clip = clipBox;
    if (mask.IsBeingWritten()) return mask.Write(primitive, paint);
    paint.mask = mask.GetPicture();
    const bool isPicture = paint.texture || paint.target;
    if (isPicture && filter.value.type == ColorFilter::Tint) paint.tint = ToEngineColour(filter.value.color);
    paint.isGrey = isPicture && filter.value.type == ColorFilter::Grey;
    // An effect takes the place of the blending, so the plan then starts from the default blend
    // state.
    for (const PrimitiveColorState& pass :
         DrawPassPlan(effect ? BlendState() : blend.value, filter.value, !isPicture)) {
        // Each pass needs a fresh copy, because the colours are overwritten below and the next
        // pass must start from the original ones.
        painted.assign(primitive.Vertices().begin(), primitive.Vertices().end());
        for (engine::Vertex& vertex : painted) vertex.colour = pass.ComputeColor(vertex.colour);
        if (std::all_of(painted.begin(), painted.end(), [](const engine::Vertex& vertex) {
                return vertex.colour == engine::Colour();
            }))
            continue;

        paint.blend = pass.blend;
        // Comes after the blend is set, so that the effect has the last word on the paint.
        if (effect) effect->ApplyTo(paint);
        if (IsImmediate())
            renderer.Draw(paint, painted, primitive.Indices());
        else
            GetCurrentMeshBatch().Add(paint,
                                      painted,
                                      primitive.Indices(),
                                      image,
                                      GetDrawTag() + (image ? image->drawTagOffset : 0));
    }
}

void Graphics2D::DrawLabel(engine::Label label) {
    if (mask.IsBeingWritten()) return mask.Write(label);
    label.mask = mask.GetPicture();
    // A label that rides on an image leaves here, and so is not counted as drawn.
    if (CanRide()) return QueueLabel(label);

    if (IsImmediate())
        renderer.DrawLabel(label);
    else
        GetCurrentMeshBatch().AddLabel(label);
    if (GameConfig::CountDrawStatistics) ++GameConfig::LabelsDrawn;
    if (DebugLog::IsCountingEvents()) DebugLog::CountEvent(u"label", 1);
}

void Graphics2D::QueueLabel(const engine::Label& label) {
    // Pixels of the image for each of its display units. With 200 pixels shown as 100 units this
    // is 2: a label at x 50 is queued at 25, and size 48 in a style of 24 pixels gets scale 1.
    const float unit =
        static_cast<float>(textCarrier->GetWidth()) / static_cast<float>(textCarrier->GetDisplayWidth());
    const auto size = static_cast<float>(textStyle.value.GetPixelSize());
    const auto [red, green, blue, alpha] = label.colour;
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
    if (GameConfig::CountDrawStatistics) ++GameConfig::ShapesDrawn;
    if (IsImmediate() && DebugLog::IsCountingEvents()) DebugLog::CountEvent(name, 1);
}

void Graphics2D::ClearTarget(ColorArgb clearColor) {
    // What still waits was to lie beneath
    if (!IsImmediate()) GetCurrentMeshBatch().Clear();
    if (layer)
        layer->Clear(clearColor);
    else
        renderer.Clear(ToEngineColour(clearColor));
    if (DebugLog::IsCountingEvents()) DebugLog::CountEvent(u"clear", 1);
}

bool Graphics2D::BeginBatch(bool stencil) {
    // No level is opened for a layer, so a matching `EndBatch` finds none and does nothing.
    if (layer) return false;
    if (IsInBatch())
        DrawBatches();
    else
        ResetBatches();  // an error can have left something in them
    ++openBatches;
    stencilClipping.Push(stencil);
    return true;
}

void Graphics2D::EndBatch(bool all) {
    if (!IsInBatch()) return;
    do {
        // Each level gives back the stencil setting that its `BeginBatch` pushed.
        PopStencilClipping();
        --openBatches;
    } while (all && IsInBatch());
    if (!IsInBatch()) DrawBatches();
}

void Graphics2D::FlushBatch() {
    if (IsInBatch()) DrawBatches();
}

void Graphics2D::DrawBatches() {
    // Batches are drawn by index, so a later one covers an earlier one whatever their depths.
    for (const auto& batch : batches) {
        batch->Build();
        batch->Draw(renderer);
    }
    ResetBatches();
}

void Graphics2D::ResetBatches() {
    for (const auto& batch : batches) batch->Reset();
}

void Graphics2D::ReleaseMeshes() {
    ResetBatches();
    for (const auto& batch : batches) batch->ReleaseAll();
}

void Graphics2D::SelectMeshBatch(int32_t index) {
    // Must come before the cast, which would turn -1 into a huge index. Asking for batch 3 when
    // only 0 exists makes 1 and 2 as well.
    if (index < 0) throw IndexError("There is no batch " + std::to_string(index));
    while (batches.size() <= static_cast<size_t>(index)) batches.push_back(std::make_unique<MeshBatch>());
    currentBatch = static_cast<size_t>(index);
}

void Graphics2D::ApplyDepth(float depth) {
    // At a scale of 100 a depth of 0.129 becomes 12, so depths less than 0.01 apart can fall
    // together.
    GetCurrentMeshBatch().SetDepth(TruncateToInt(depth * depthScale));
}

void Graphics2D::SetDepthOffset(float depth) {
    depthOffset.value = depth;
    SetExtraDepth(0);
}

void Graphics2D::SetExtraDepth(float depth) {
    extraDepth = depth;
    ApplyDepth(depthOffset.value + depth);
}

DrawingGuard Graphics2D::PushDepthOffset(float depth) {
    // Nested offsets add up: 2 and then 0.5 give 2.5.
    depthOffset.Push(depthOffset.value + depth);
    ApplyDepth(depthOffset.value);
    return {*this, &Graphics2D::PopDepthOffset};
}

}  // namespace vorel
