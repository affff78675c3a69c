/*
 * Holds the colour, blending and filter that later drawing reads; what was already drawn or
 * batched is not touched.
 */
#include "library/foundation/values/Error.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

void Graphics2D::SetColor(ColorArgb newColor) {
    color = newColor;
}

ColorArgb Graphics2D::GetColor() const {
    return color;
}

void Graphics2D::SetBlend(int32_t mode, int32_t alpha, int32_t extra) {
    // Two halves are meant to be ordinary opacity
    if (mode == 1 && alpha + extra == 256) --extra;
    // Alpha 128 with extra 128 is stored as 128 and 127, the same pair that `PushOpacity(128)`
    // gives.
    blend.value = {mode, alpha, extra};
}

void Graphics2D::SetBlendMode(int32_t mode, int32_t alpha) {
    SetBlend(mode, alpha, mode == 1 ? 255 - alpha : 255);
}

void Graphics2D::ResetBlend() {
    blend.value = {};
}

DrawingGuard Graphics2D::PushBlend(int32_t mode, int32_t alpha, int32_t extra) {
    blend.Save();
    SetBlend(mode, alpha, extra);
    return {*this, &Graphics2D::PopBlend};
}

void Graphics2D::SetColorFilter(int32_t type, ColorArgb filterColor) {
    if (type < ColorFilter::None || type > ColorFilter::Grey)
        throw Error("There is no colour filter of type " + std::to_string(type));
    filter.value = {type, filterColor};
}

DrawingGuard Graphics2D::PushColorFilter(int32_t type, ColorArgb filterColor) {
    const ColorFilter old = filter.value;
    SetColorFilter(type, filterColor);
    // Saved only once the new filter is accepted. If the type is refused, no guard exists to take
    // an entry off again, and an outer guard would then restore the wrong filter.
    filter.saved.push_back(old);
    return {*this, &Graphics2D::PopColorFilter};
}

}  // namespace vorel
