/*
 * Sets up a drawing context and keeps its view. Viewport, zoom and origin all end in `PlaceView`,
 * which rebuilds the base matrix and then the final transform from it. A new viewport also clears
 * the origin and opens the clip to the whole view.
 */
#include "library/graphics/drawing/Graphics2D.h"

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {

static constexpr float UsualLineOffset = 0.24f, DesktopLineOffset = 0.2f;

// Not owned; a context that is destroyed while current takes itself out.
static Graphics2D* currentGraphics = nullptr;

Graphics2D::Graphics2D(engine::Renderer& renderer) : renderer(renderer) {
    // Makes batch 0, which has to exist before anything is collected; `ResetState` only goes back
    // to its index.
    SelectMeshBatch(0);
    ResetState();
}

Graphics2D::Graphics2D(engine::Renderer& renderer, RenderLayer& layer) : renderer(renderer), layer(&layer) {
    SelectMeshBatch(0);
    ResetState();
}

Graphics2D::~Graphics2D() {
    if (currentGraphics == this) currentGraphics = nullptr;
}

Graphics2D* Graphics2D::GetCurrent() {
    return currentGraphics;
}

void Graphics2D::SetCurrent(Graphics2D* g) {
    currentGraphics = g;
}

void Graphics2D::ResetState() {
    // Saved values are dropped along with the present ones, so a guard that outlives the reset
    // finds nothing to restore.
    openBatches = 0;
    currentBatch = 0;
    depthOffset.Reset();
    extraDepth = 0;

    zoom = 100;
    origin.Reset();
    transforms.Reset();
    clip.Reset();
    // Follows the resets of zoom and transforms, since the matrices are built from them, and gives
    // the clip the size of the target.
    ResetView();
    stencilClipping.Reset(IsScreenLayer());
    mask.Reset();
    drawArea.Reset(FloatRect::Null);
    region.Reset(FloatRect::Null);
    lineOffset.Reset();
    SetLineOffset(UsualLineOffset);
    drawTag.Reset();
    imageTransform = 0;
    quality = Quality::Exact;

    color = ColorArgb(0, 0, 0);
    blend.Reset();
    filter.Reset();
    effect = nullptr;
    textStyle.Reset();
    textImageMode.Reset(textImageDefault);
    TextBox::SetInlineAnimationsEnabled(true);
    if (!currentGraphics) ClearMarkupFlags();  // else whoever draws meanwhile still needs them
}

void Graphics2D::SetLineOffset(float units) {
    // On the desktop the usual 0.24 becomes 0.2; any other value is taken as it is.
    lineOffset.value = GameConfig::DesktopMode && units == UsualLineOffset ? DesktopLineOffset : units;
}

DrawingGuard Graphics2D::PushLineOffset(float units) {
    lineOffset.Push(units);
    return {*this, &Graphics2D::PopLineOffset};
}

DrawingGuard Graphics2D::PushDrawTag(int32_t tag) {
    drawTag.Push(tag);
    return {*this, &Graphics2D::PopDrawTag};
}

IntPair Graphics2D::GetTargetSize() const {
    // A layer that has no image yet falls back to the renderer's present target.
    if (layer && layer->GetImage()) return {layer->GetTargetWidth(), layer->GetTargetHeight()};
    const engine::Size size = renderer.GetTargetSize();
    return {size.width, size.height};
}

void Graphics2D::SetViewport(int32_t x, int32_t y, int32_t width, int32_t height) {
    // A little more than the product, for those just below a whole pixel
    const auto toPixels = [this](int32_t value) { return TruncateToInt(value * zoom / 100 + 0.01f); };
    // The view is scaled by the zoom of this moment: x 10 at 150 percent is pixel 15. A later
    // `SetZoom` leaves it where it is, so the zoom has to be set first.
    view = {toPixels(x), toPixels(y), toPixels(width), toPixels(height)};
    origin.value = {};
    PlaceView();
    ResetClip();
}

void Graphics2D::ResetView() {
    const IntPair size = GetTargetSize();
    view = {0, 0, size.x, size.y};
    origin.value = {};
    PlaceView();
    ResetClip();
}

void Graphics2D::SetLetterboxViewport(int32_t width, int32_t height) {
    const IntPair size = GetTargetSize();
    // The whole target must be in view before it is darkened. The colour stays black afterwards,
    // and the blending is back at its default.
    ResetView();
    SetColor(ColorArgb(0, 0, 0));
    SetBlendMode(1, 128);
    FillRectRaw(view.ToFloatRect());
    ResetBlend();
    SetViewport((size.x - width) / 2, (size.y - height) / 2, width, height);
}

void Graphics2D::SetZoom(float percent) {
    zoom = percent;
    PlaceView();
}

float Graphics2D::GetZoom() const {
    return zoom;
}

void Graphics2D::SetOrigin(float x, float y) {
    origin.value = {x, y};
    PlaceView();
}

FloatVector2 Graphics2D::GetOrigin() const {
    return origin.value;
}

DrawingGuard Graphics2D::PushOrigin(float x, float y) {
    origin.Save();
    SetOrigin(x, y);
    return {*this, &Graphics2D::PopOrigin};
}

DrawingGuard Graphics2D::PushOriginBy(float dx, float dy) {
    return PushOrigin(origin.value.x + dx, origin.value.y + dy);
}

void Graphics2D::PopOrigin() {
    // The matrices contain the origin, so they must be rebuilt after it is restored.
    if (origin.Restore()) PlaceView();
}

/// A place reaches the target at (place + origin) x zoom + view.
void Graphics2D::PlaceView() {
    const float scale = zoom / 100;
    // With origin 10, zoom 200 and view x 30 the shift is 10 x 2 + 30 = 50, so place 5 lands on
    // pixel 5 x 2 + 50 = 60.
    base = Matrix3x3({scale,
                      0,
                      0,
                      0,
                      scale,
                      0,
                      origin.value.x * scale + static_cast<float>(view.x),
                      origin.value.y * scale + static_cast<float>(view.y),
                      1});
    UpdateFinalTransform();
}

}  // namespace vorel
