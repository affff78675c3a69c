/*
 * Keeps a list of rectangles that the mouse draws and reshapes, and shows them with their
 * measurements on top of a view. The first `Update` turns the state of the real mouse into units
 * of the view and passes it to the second, which changes the list. `edited` is the index of the
 * rectangle being dragged and must be dropped whenever an element is removed. Letting go of Shift
 * ends the drag and hides the corner marks, but the rectangles stay.
 */
#include "library/device/pointer/LayoutEditor.h"

#include <algorithm>
#include <array>

#include "library/device/keys/KeyBindings.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

constexpr int32_t Reach = 6;  // units from a corner within which it is taken

/// From the upper left one clockwise, just outside the rectangle.
std::array<IntPair, 4> CornersOf(const IntRect& r) {
    return {{{r.x - 1, r.y - 1}, {r.Right(), r.y - 1}, {r.Right(), r.Bottom()}, {r.x - 1, r.Bottom()}}};
}

void DrawLabel(Graphics2D& g, const Text& text, float x, float y) {
    const auto height = static_cast<float>(g.GetTextStyle().GetPixelSize());
    g.FillRectColored(x - 0.5f, y - 0.5f, g.StringWidthFloat(text) + 1, height + 1, ColorArgb(0, 0, 0, 150));
    g.DrawStringColored(text, x, y, Anchor::LeftTop, ColorArgb(255, 255, 255));
}

}  // namespace

// The two corners may lie either way round, so a drag can cross over the fixed one: fixed (50, 40)
// and moved (20, 60) give the place 20, 40 and the size 30 x 20.
IntRect LayoutEditor::Rectangle::Bounds() const {
    const int32_t x = std::min(fixed.x, moved.x), y = std::min(fixed.y, moved.y);
    return {x, y, std::max(fixed.x, moved.x) - x, std::max(fixed.y, moved.y) - y};
}

std::vector<IntRect> LayoutEditor::GetRectangles() const {
    std::vector<IntRect> bounds;
    for (const Rectangle& rectangle : rectangles) bounds.push_back(rectangle.Bounds());
    return bounds;
}

std::optional<LayoutEditor::Corner> LayoutEditor::FindNearestCorner(IntPair place) const {
    std::optional<Corner> nearest;
    // Squared distances save the root. The limit is inclusive: a corner 6 units away to the side
    // counts with 36, one that is 5 and 4 away doesn't with 41.
    int32_t least = Reach * Reach;
    for (size_t i = 0; i < rectangles.size(); ++i) {
        const std::array<IntPair, 4> corners = CornersOf(rectangles[i].Bounds());
        for (size_t k = 0; k < corners.size(); ++k) {
            const IntPair way = corners[k] - place;
            const int32_t distance = way.x * way.x + way.y * way.y;
            // An equal distance replaces the earlier find, so of corners in the same place the one
            // of the newest rectangle is taken.
            if (distance > least) continue;
            least = distance;
            nearest = Corner{i, static_cast<int32_t>(k)};
        }
    }
    return nearest;
}

bool LayoutEditor::HasMouse() {
    const bool shift = KeyPoll::IsHeld(engine::Key::LeftShift) || KeyPoll::IsHeld(engine::Key::RightShift);
    return shift && KeyBindings::ControlKeysAsButtons();
}

void LayoutEditor::Update(const InputEvents& view) {
    using engine::Input;
    if (!HasMouse()) {
        edited.reset();
        pointer.reset();
        return;
    }
    const Input& input = KeyPoll::GetInput();
    const engine::Point place = input.GetPointer();
    Update({.place = view.ScreenToLayout(static_cast<int32_t>(place.x), static_cast<int32_t>(place.y)),
            .leftWentDown = input.WentDown(Input::Button::Left),
            .leftHeld = input.IsHeld(Input::Button::Left),
            .rightWentDown = input.WentDown(Input::Button::Right)},
           {view.GetLogicalWidth(), view.GetLogicalHeight()});
}

// Only one branch runs per call, a left press before a right one. A press on a corner moves
// nothing yet; the corner follows from the next call with the button held.
void LayoutEditor::Update(const Mouse& mouse, IntPair viewSize) {
    pointer = mouse.place;
    // The far edge is included, so that a rectangle can span the whole view. The inner `max` keeps
    // the limits in order, as `clamp` requires, should a size be negative.
    const IntPair inside = {std::clamp(mouse.place.x, 0, std::max(viewSize.x, 0)),
                            std::clamp(mouse.place.y, 0, std::max(viewSize.y, 0))};
    if (mouse.leftWentDown) {
        // Searches with the unclamped place, because the corners lie outside their rectangle and
        // can be just beyond the edge of the view.
        if (const std::optional<Corner> corner = FindNearestCorner(mouse.place)) {
            const IntRect r = rectangles[corner->rectangle].Bounds();
            const bool right = corner->number == 1 || corner->number == 2, lower = corner->number >= 2;
            // Makes the taken corner the moved one and its opposite the fixed one. For corner 2,
            // the lower right, `fixed` becomes the upper left; for corner 0 the two are swapped.
            rectangles[corner->rectangle] = {{right ? r.x : r.Right(), lower ? r.y : r.Bottom()},
                                             {right ? r.Right() : r.x, lower ? r.Bottom() : r.y}};
            edited = corner->rectangle;
        } else {
            edited = rectangles.size();
            rectangles.push_back({inside, inside});
        }
    } else if (mouse.rightWentDown) {
        if (!rectangles.empty())
            rectangles.erase(rectangles.begin() +
                             static_cast<ptrdiff_t>(edited.value_or(rectangles.size() - 1)));
        // The removal shifts later indices, so the old one must not survive. If the left button is
        // still held, nothing more is dragged until its next press.
        edited.reset();
    } else if (mouse.leftHeld && edited) {
        rectangles[*edited].moved = inside;
    } else {
        edited.reset();
    }
}

void LayoutEditor::Draw(Graphics2D& g, const InputEvents& view) const {
    if (rectangles.empty() || !KeyBindings::ControlKeysAsButtons()) return;
    g.SetViewport(view.GetOriginX(), view.GetOriginY(), view.GetWidth(), view.GetHeight());
    g.SetZoom(view.GetScale());
    const std::optional<Corner> nearest = pointer && !edited ? FindNearestCorner(*pointer) : std::nullopt;
    for (size_t i = 0; i < rectangles.size(); ++i) {
        const IntRect rectangle = rectangles[i].Bounds();
        const FloatRect r = rectangle.ToFloatRect();
        g.DrawRectColored(r.x - 1, r.y - 1, r.width + 2, r.height + 2, ColorArgb(255, 0, 0));
        const std::array<IntPair, 4> corners = CornersOf(rectangle);
        // An empty `edited` is unequal to every index, so all rectangles show their corners while
        // none is dragged; during a drag only the dragged one goes without.
        for (size_t k = 0; k < corners.size() && pointer && edited != i; ++k) {
            const bool isNearest =
                nearest && nearest->rectangle == i && nearest->number == static_cast<int32_t>(k);
            const FloatVector2 corner = corners[k].ToFloatVector2();
            g.FillRectColored(corner.x - 0.5f,
                              corner.y - 0.5f,
                              2,
                              2,
                              isNearest ? ColorArgb(255, 255, 255) : ColorArgb(255, 150, 255));
        }
        DrawLabels(g, rectangle, static_cast<float>(view.GetLogicalHeight()));
    }
    g.SetZoom(100);
    g.ResetView();
}

/// The place above the rectangle, the size beneath it.
void LayoutEditor::DrawLabels(Graphics2D& g, const IntRect& rectangle, float viewHeight) const {
    const DrawingGuard font = g.PushFontSize(6);
    const auto height = static_cast<float>(g.GetTextStyle().GetPixelSize());
    const FloatRect r = rectangle.ToFloatRect();
    const auto pair = [](int32_t a, const Text& between, int32_t b) {
        return BoxedInt::ToText(a) + between + BoxedInt::ToText(b);
    };
    // Too close to the upper edge the label moves to 0, inside the view. With a height of 6, a
    // rectangle at y = 20 has it at 13, one at y = 5 has it at 0.
    DrawLabel(g, pair(rectangle.x, u", ", rectangle.y), r.x, r.y > height ? r.y - height - 1 : 0);
    const Text size = pair(rectangle.width, u" x ", rectangle.height);
    // Ends flush with the right side of the rectangle, and is kept from sliding out at the bottom
    // of the view.
    DrawLabel(g, size, r.Right() - g.StringWidthFloat(size), std::min(r.Bottom() + 1, viewHeight - height));
}

}  // namespace vorel
