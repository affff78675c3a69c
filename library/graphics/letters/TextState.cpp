/*
 * Keeps the text state of a drawing context: the current style, the text image mode and the markup
 * flag. Changes for a while are made by a push, whose guard carries the matching pop, so guards
 * must end in the reverse order of their pushes. Measuring uses whatever style is current.
 */
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

void Graphics2D::SetTextStyle(const TextStyle& style) {
    // The copy is synchronised, not the caller's style, which may have been made under another
    // size percentage.
    textStyle.value = style;
    textStyle.value.SyncPercent();
}

const TextStyle& Graphics2D::GetTextStyle() const {
    return textStyle.value;
}

DrawingGuard Graphics2D::PushFont() {
    textStyle.Save();
    return {*this, &Graphics2D::PopFont};
}

void Graphics2D::PopFont() {
    textStyle.Restore();
}

DrawingGuard Graphics2D::PushTextStyle(const TextStyle& style) {
    // Saved before the change, so that the pop brings back the earlier style.
    DrawingGuard guard = PushFont();
    SetTextStyle(style);
    return guard;
}

DrawingGuard Graphics2D::PushFontSize(int32_t size) {
    DrawingGuard guard = PushFont();
    textStyle.value.SetFontSize(size);
    return guard;
}

DrawingGuard Graphics2D::PushTextImageMode(bool on) {
    textImageMode.Push(on);
    return {*this, &Graphics2D::PopTextImageMode};
}

int32_t Graphics2D::StringWidth(const Text& text, const TextPlacementOverride* placement) const {
    return textStyle.value.MeasureWidthInt(text, placement);
}

float Graphics2D::StringWidthFloat(const Text& text, const TextPlacementOverride* placement) const {
    return textStyle.value.MeasureWidth(text, placement);
}

// Centre wins if both bits of an axis are set, and with neither the position stays. Half a size is
// cut to whole units, also for floats: a width of 15 shifts by 7 when centred, by 15 when anchored
// right.
template <typename T>
static Vector2<T> PlaceAnchored(T x, T y, T width, T height, int32_t anchor) {
    const auto shift = [anchor](T size, int32_t center, int32_t far) {
        if (anchor & center) return static_cast<T>(TruncateToInt(size / T(2)));
        return anchor & far ? size : T(0);
    };
    return {x - shift(width, Anchor::HCenter, Anchor::Right),
            y - shift(height, Anchor::VCenter, Anchor::Bottom)};
}

FloatVector2 Graphics2D::AnchorOffset(float x, float y, float width, float height, int32_t anchor) {
    return PlaceAnchored(x, y, width, height, anchor);
}

IntPair Graphics2D::AnchorOffsetInt(int32_t x, int32_t y, int32_t width, int32_t height, int32_t anchor) {
    return PlaceAnchored(x, y, width, height, anchor);
}

static bool markupFlag = false;
// Pushed flags belong to one thread, while the plain flag is shared by all. A pushed flag hides
// the plain one from `PeekMarkupFlag` but not from `GetMarkupFlag`.
static thread_local std::vector<bool> pushedMarkupFlags;

void Graphics2D::SetMarkupFlag(bool on) {
    markupFlag = on;
}

bool Graphics2D::GetMarkupFlag() {
    return markupFlag;
}

bool Graphics2D::PeekMarkupFlag() {
    return pushedMarkupFlags.empty() ? markupFlag : pushedMarkupFlags.back();
}

DrawingGuard Graphics2D::PushMarkupFlag(bool on) {
    pushedMarkupFlags.push_back(on);
    return {*this, &Graphics2D::PopMarkupFlag};
}

void Graphics2D::PopMarkupFlag() {
    // The stack may already be empty, if it was cleared while a guard was alive.
    if (!pushedMarkupFlags.empty()) pushedMarkupFlags.pop_back();
}

void Graphics2D::ClearMarkupFlags() {
    pushedMarkupFlags.clear();
}

}  // namespace vorel
