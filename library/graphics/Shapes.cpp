/*
 * Turns rectangles, lines and triangles into vertices and indices in the shared `shape` builder.
 * Each drawing method gets its matrix, begins a primitive, adds the corners already transformed,
 * joins them and ends with DrawShape. Since the builder holds one primitive at a time, these steps
 * must not be mixed with those of another shape. Variants without a colour argument use the
 * current colour.
 */
#include <algorithm>
#include <cmath>

#include "library/graphics/Graphics2D.h"

namespace vorel {

// Goes round from the top left by way of the top right and bottom right. AddQuad and the index
// list in DrawRectColored rely on this order.
void Graphics2D::AddCorners(const Matrix3x3& matrix, ColorArgb cornerColor, const FloatRect& rect) {
    const engine::Colour colour = ToEngineColour(cornerColor);
    shape.AddVertex(matrix.TransformPoint(rect.x, rect.y), colour);
    shape.AddVertex(matrix.TransformPoint(rect.Right(), rect.y), colour);
    shape.AddVertex(matrix.TransformPoint(rect.Right(), rect.Bottom()), colour);
    shape.AddVertex(matrix.TransformPoint(rect.x, rect.Bottom()), colour);
}

void Graphics2D::FillRect(float x, float y, float width, float height) {
    FillRectColored(x, y, width, height, color);
}

void Graphics2D::FillRectColored(float x, float y, float width, float height, ColorArgb fill) {
    // GetTransformAt may set x and y to 0 and put the position into the matrix instead, so it must
    // run before they are used for the corners.
    const Matrix3x3 matrix = GetTransformAt(x, y);
    shape.BeginPrimitive();
    AddCorners(matrix, fill, {x, y, width, height});
    shape.AddQuad();
    DrawShape(u"filled rectangle");
}

void Graphics2D::DrawRect(float x, float y, float width, float height) {
    DrawRectColored(x, y, width, height, color);
}

void Graphics2D::DrawRectColored(float x, float y, float width, float height, ColorArgb stroke) {
    const Matrix3x3 matrix = GetTransformAt(x, y);
    shape.BeginPrimitive();
    AddCorners(matrix, stroke, {x, y, width, height});
    // One unit, in whole pixels: else two sides would be wider than the others
    const float line = std::max(std::round(zoom / 100), 1.0f) * 100 / zoom;
    // At zoom 250 a line is round(2.5) = 3 pixels, or 1.2 units; at zoom 25 it is held at 1 pixel,
    // or 4 units. The stroke grows inwards, so the outer size stays as given.
    AddCorners(matrix, stroke, {x + line, y + line, width - 2 * line, height - 2 * line});
    // Corners 0 to 3 are the outer ones and 4 to 7 the inner ones. Each side is two triangles
    // between them, beginning with the top: 0, 1, 5 and 0, 5, 4.
    shape.AddIndices({0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7});
    DrawShape(u"stroked rectangle");
}

void Graphics2D::StrokeRect(float x, float y, float width, float height) {
    // Includes the far edge: a width of 10 from x = 0 covers 0 to 10, which is 11 units.
    DrawRect(x, y, width + 1, height + 1);
}

void Graphics2D::DrawLine(float x1, float y1, float x2, float y2, float width) {
    DrawLineColored(x1, y1, x2, y2, width, color);
}

void Graphics2D::DrawLineColored(float x1, float y1, float x2, float y2, float width, ColorArgb stroke) {
    const float dx = x2 - x1, dy = y2 - y1;
    // A straight line from (5, 2) to (2, 2) becomes a rectangle at (2, 2), 4 wide and 1 high. If
    // both ends are the same, a single dot is drawn.
    if (width == 1 && (dx == 0 || dy == 0)) {
        // Includes both ends, whichever way it runs
        FillRectColored(std::min(x1, x2), std::min(y1, y2), std::abs(dx) + 1, std::abs(dy) + 1, stroke);
        return;
    }

    const float length = std::hypot(dx, dy);
    // Prevents a division by zero below; written as a negation, it also turns away a length that
    // is not a number.
    if (!(length > 0.00001f)) return;
    const float nx = dy / length,
                ny = -dx / length;  // to the left of the way from the first end to the second
    // An odd width puts the extra unit on the left: 3 gives 1 on the right and 2 on the left.
    const float right = std::trunc(width * 0.5f), left = width - right;

    const Matrix3x3 matrix = GetTransformAt(x1, y1);
    const engine::Colour colour = ToEngineColour(stroke);
    const auto addCorner = [&](float x, float y, float side) {
        shape.AddVertex(matrix.TransformPoint(x + nx * side, y + ny * side), colour);
    };
    shape.BeginPrimitive();
    addCorner(x1, y1, -right);
    // The far end is reckoned from x1 and y1, which GetTransformAt may have set to 0; x2 and y2
    // would then no longer fit.
    addCorner(x1 + dx, y1 + dy, -right);
    addCorner(x1 + dx, y1 + dy, left);
    addCorner(x1, y1, left);
    shape.AddQuad();
    DrawShape(u"line");
}

void Graphics2D::FillTriangle(float x1, float y1, float x2, float y2, float x3, float y3) {
    // Taken as offsets before GetTransformAt can change x1 and y1, so the triangle keeps its form.
    const FloatVector2 second = {x2 - x1, y2 - y1}, third = {x3 - x1, y3 - y1};
    const Matrix3x3 matrix = GetTransformAt(x1, y1);
    const engine::Colour colour = ToEngineColour(color);
    shape.BeginPrimitive();
    shape.AddVertex(matrix.TransformPoint(x1, y1), colour);
    shape.AddVertex(matrix.TransformPoint(x1 + second.x, y1 + second.y), colour);
    shape.AddVertex(matrix.TransformPoint(x1 + third.x, y1 + third.y), colour);
    shape.AddTriangle();
    DrawShape(u"triangle");
}

}  // namespace vorel
