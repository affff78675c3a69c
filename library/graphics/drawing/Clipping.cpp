/*
 * Keeps the limits of drawing: the upright clip, the mask, and the two areas for pictures. The
 * clip is held twice, as exact floats for nesting and as the whole-pixel `clipBox` that drawing
 * uses, and `SetClipRaw` sets both together. Each push saves the old value and hands out a guard
 * that restores it.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

DrawingGuard Graphics2D::PushClip() {
    clip.Save();
    return {*this, &Graphics2D::PopClip};
}

void Graphics2D::PopClip() {
    // Restoring brings back only the floats, so `clipBox` has to be worked out again. After a
    // reset nothing is saved, and the clip stays.
    if (clip.Restore()) SetClipRaw(clip.value);
}

DrawingGuard Graphics2D::SetClip(float x, float y, float width, float height) {
    DrawingGuard guard = PushClip();
    SetClipRect(x, y, width, height);
    return guard;
}

void Graphics2D::SetClipRect(float x, float y, float width, float height) {
    SetClipRaw(PlaceClip(x, y, width, height));
}

DrawingGuard Graphics2D::ClipRect(float x, float y, float width, float height) {
    DrawingGuard guard = PushClip();
    const FloatRect& old = clip.value;
    FloatRect rect = PlaceClip(x, y, width, height);
    // Right and bottom are taken before x and y move. An old clip from 0 to 100 and a new one from
    // 120 to 150 give a right edge of 100 and x 120, so the width of -20 becomes 0.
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
    // This call may set x and y to 0, so it must come before they are used below.
    const Matrix3x3 matrix = GetTransformAt(x, y);
    if (width > 0 && height > 0) return matrix.GetBounds({x, y, width, height});
    const FloatVector2 corner = matrix.TransformPoint(x, y);
    return {corner.x, corner.y, 0, 0};
}

void Graphics2D::SetClipRaw(const FloatRect& pixels) {
    // The small addition keeps rounding losses from costing a pixel: 99.995 becomes 100, not 99.
    const auto toPixel = [](float value) { return TruncateToInt(value + 0.01f); };
    clip.value = pixels;
    clipBox = {toPixel(pixels.x), toPixel(pixels.y), toPixel(pixels.Right()), toPixel(pixels.Bottom())};
}

DrawingGuard Graphics2D::PushStencilClipping(bool on) {
    stencilClipping.Push(on);
    return {*this, &Graphics2D::PopStencilClipping};
}

bool Graphics2D::CheckStencil() const {
    static bool hasTold = false;
    // The exchange runs only while clipping is off, so the message appears once for all contexts
    // together.
    if (!IsStencilClipping() && !std::exchange(hasTold, true))
        DebugLog::Log(u"a mask is used while stencil clipping is off", *this);
    return IsStencilClipping();
}

DrawingGuard Graphics2D::BeginStencilMask(bool skipClip) {
    if (!CheckStencil()) return {};
    FlushBatch();  // frees the picture of the last mask for this one
    mask.BeginWriting();
    if (!skipClip) {
        // The clip is drawn as the first shape of the mask, and the guard puts the caller's colour
        // back before anything else is drawn.
        const ColorGuard oldColor(*this);
        SetColor(ColorArgb(0, 0, 0));
        FillRectRaw(IntRect{clipBox.left, clipBox.top, clipBox.Width(), clipBox.Height()}.ToFloatRect());
    }
    return {*this, &Graphics2D::EndStencilTest};
}

void Graphics2D::SetStencilWriteMode(bool normal) {
    if (CheckStencil()) mask.erases = !normal;
}

void Graphics2D::EndStencilMask() {
    const IntPair size = GetTargetSize();
    if (CheckStencil()) mask.EndWriting(renderer, {size.x, size.y});
}

DrawingGuard Graphics2D::PushDrawArea(const FloatRect& area) {
    drawArea.Push(area);
    return {*this, &Graphics2D::PopDrawArea};
}

DrawingGuard Graphics2D::PushRegion(const FloatRect& area) {
    region.Push(area);
    return {*this, &Graphics2D::PopRegion};
}

}  // namespace vorel
