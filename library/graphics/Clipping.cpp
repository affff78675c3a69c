/*
 * Manages the clip rectangle and the other areas that nest in the drawing state. Each push saves
 * the present value and returns a guard that restores it. The clip is kept in target pixels, and
 * `SetClipRaw` updates it together with `clipBox`, the whole-pixel form that drawing uses.
 */
#include <algorithm>

#include "library/foundation/Numbers.h"
#include "library/graphics/Graphics2D.h"

namespace vorel {

DrawingGuard Graphics2D::PushClip() {
    clip.Save();
    return {*this, &Graphics2D::PopClip};
}

void Graphics2D::PopClip() {
    // Goes through `SetClipRaw` because restoring `clip.value` alone would leave `clipBox` at the
    // inner clip.
    if (clip.Restore()) SetClipRaw(clip.value);
}

DrawingGuard Graphics2D::SetClip(float x, float y, float width, float height) {
    DrawingGuard guard = PushClip();
    SetClipRaw(PlaceClip(x, y, width, height));
    return guard;
}

DrawingGuard Graphics2D::ClipRect(float x, float y, float width, float height) {
    DrawingGuard guard = PushClip();
    const FloatRect& old = clip.value;
    FloatRect rect = PlaceClip(x, y, width, height);
    // Both far edges are taken before x and y move, since they depend on them. Where the
    // rectangles don't meet, the size becomes 0 and `DrawPrimitive` draws nothing.
    const float right = std::min(rect.Right(), old.Right()), bottom = std::min(rect.Bottom(), old.Bottom());
    rect.x = std::max(rect.x, old.x);
    rect.y = std::max(rect.y, old.y);
    rect.width = std::max(right - rect.x, 0.0f);
    rect.height = std::max(bottom - rect.y, 0.0f);
    SetClipRaw(rect);
    return guard;
}

void Graphics2D::ResetClip() {
    SetClipRaw(view.ToFloatRect());
}

FloatRect Graphics2D::GetClipRect() const {
    return clip.value;
}

FloatRect Graphics2D::PlaceClip(float x, float y, float width, float height) const {
    const Matrix3x3 matrix = GetTransformAt(x, y);
    return matrix.TransformRect(x, y, width, height);
}

void Graphics2D::SetClipRaw(const FloatRect& rect) {
    // Keeps an edge that a transform left just below a whole pixel from losing that pixel: 9.995
    // becomes 10.
    const auto toPixel = [](float value) { return TruncateToInt(value + 0.01f); };
    clip.value = rect;
    clipBox = {toPixel(rect.x), toPixel(rect.y), toPixel(rect.Right()), toPixel(rect.Bottom())};
}

DrawingGuard Graphics2D::PushDrawArea(const FloatRect& area) {
    drawArea.Save();
    drawArea.value = area;
    return {*this, &Graphics2D::PopDrawArea};
}

DrawingGuard Graphics2D::PushRegion(const FloatRect& area) {
    region.Save();
    region.value = area;
    return {*this, &Graphics2D::PopRegion};
}

DrawingGuard Graphics2D::PushLineOffset(float units) {
    lineOffset.Save();
    lineOffset.value = units;
    return {*this, &Graphics2D::PopLineOffset};
}

}  // namespace vorel
