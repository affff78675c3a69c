/*
 * Turns rectangles, lines and triangles into the triangles of one primitive and has them drawn.
 * The variants without a colour pass on `color`; the others take a matrix from GetTransformAt,
 * send their corners through it to pixels of the target, collect them in `shape` and call
 * DrawShape. `shape` is shared, so each primitive begins it anew. GetTransformAt may set the
 * coordinates it is given to 0, so differences between points have to be taken before that call.
 */
#include <algorithm>
#include <array>
#include <cmath>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

using Corners = std::array<FloatVector2, 4>;

/// `corners`: the first two lie at the ends of one side.
static void BuildLine(VertexBuilder& shape, Corners corners, engine::Colour colour) {
    const FloatVector2 along = corners[1] - corners[0], across = corners[3] - corners[0];
    const float length = std::hypot(along.x, along.y), width = std::hypot(across.x, across.y);
    // An upright line keeps its corners and its sharp edges. The test also guards the divisions
    // below: a slanted side is longer than 0, and a width of 0 is left alone.
    const bool fades = !IsUpright(along) && width > 0;
    if (fades) {
        // What is thinner than a pixel is fainter instead. The ends fade outside the line, so that the next
        // one joins without a gap
        const float longer = 0.5f / length, wider = std::max(1 - width, 0.0f) / 2 / width;
        colour.alpha = static_cast<uint8_t>(static_cast<float>(colour.alpha) * std::min(width, 1.0f));
        for (size_t i = 0; i < 4; ++i) {
            // Corners 1 and 2 lie at the far end, 0 and 1 on the side that `across` points away
            // from, so each corner moves outwards.
            const float end = i == 1 || i == 2 ? longer : -longer, side = i < 2 ? -wider : wider;
            corners[i].x += along.x * end + across.x * side;
            corners[i].y += along.y * end + across.y * side;
        }
    }
    shape.BeginPrimitive();
    // From -0.5 on, the colour begins to fade half a pixel inside the edges and is gone half a
    // pixel outside. The ends were moved out by that same half pixel, so the fade there begins at
    // the true ends.
    shape.AddConvex(corners, colour, fades ? -0.5f : 0);
}

void Graphics2D::FillRect(float x, float y, float width, float height) {
    FillRectColored(x, y, width, height, color);
}

void Graphics2D::FillRectColored(float x, float y, float width, float height, ColorArgb fill) {
    // Has to come before the corners are named: it may move x and y into the matrix and leave 0 in
    // them.
    const Matrix3x3 matrix = GetTransformAt(x, y);
    shape.BeginPrimitive();
    shape.AddConvex(matrix.TransformCorners({x, y, width, height}), ToEngineColour(fill));
    DrawShape(u"filled rectangle");
}

void Graphics2D::FillRectBetween(float x1, float y1, float x2, float y2) {
    FillRectBetweenColored(x1, y1, x2, y2, color);
}

void Graphics2D::FillRectBetweenColored(float x1, float y1, float x2, float y2, ColorArgb fill) {
    // The second point is the far corner, so its own column and row stay free: from 2 to 5 is a
    // width of 3.
    FillRectColored(x1, y1, x2 - x1, y2 - y1, fill);
}

// Takes pixels of the target as they are, without any transform, and counts its event itself.
void Graphics2D::FillRectRaw(const FloatRect& pixels) {
    shape.BeginPrimitive();
    shape.AddConvex(GetCorners(pixels), ToEngineColour(color));
    DrawPrimitive(shape);
    if (DebugLog::IsCountingEvents()) DebugLog::CountEvent(u"raw rectangle", 1);
}

void Graphics2D::FillBackground(float x, float y, float width, float height) {
    // Without a device there is no background colour to take, and nothing is drawn.
    if (const DeviceCanvas* device = DeviceCanvas::GetInstance())
        FillRectColored(x, y, width, height, device->backgroundColor);
}

void Graphics2D::DrawRect(float x, float y, float width, float height) {
    DrawRectColored(x, y, width, height, color);
}

void Graphics2D::DrawRectColored(float x, float y, float width, float height, ColorArgb stroke) {
    const Matrix3x3 matrix = GetTransformAt(x, y);
    const engine::Colour colour = ToEngineColour(stroke);
    // One unit, in whole pixels: else two sides would be wider than the others
    const float line = std::max(std::round(zoom / 100), 1.0f) * 100 / zoom;
    const Corners outer = matrix.TransformCorners({x, y, width, height});
    // At a zoom of 150, `line` is 2 * 100 / 150 = 1.33 units, which that zoom makes 2 pixels; at
    // 50 it is 2 units, or 1 pixel.
    const Corners inner = matrix.TransformCorners({x + line, y + line, width - 2 * line, height - 2 * line});
    shape.BeginPrimitive();
    // Each corner adds a row of four vertices from the outside in: faded, full, full, faded.
    // MoveCorner leaves upright corners where they are, so there both fades have no width and the
    // frame stays sharp.
    for (uint32_t i = 0; i < 4; ++i) {
        const uint32_t before = (i + 3) % 4, after = (i + 1) % 4;
        shape.AddFadedVertex(MoveCorner(outer[before], outer[i], outer[after], 1), colour);
        shape.AddVertex(outer[i], colour);
        shape.AddVertex(MoveCorner(inner[before], inner[i], inner[after], 1), colour);
        shape.AddFadedVertex(inner[i], colour);
        // The next row may not exist yet, but an index can name a vertex that comes later. The
        // last corner joins row 12 to row 0 and closes the frame.
        shape.JoinRows(4 * i, 4 * after, 4);
    }
    DrawShape(u"stroked rectangle");
}

void Graphics2D::StrokeRect(float x, float y, float width, float height) {
    StrokeRectColored(x, y, width, height, color);
}

void Graphics2D::StrokeRectColored(float x, float y, float width, float height, ColorArgb stroke) {
    // At x = 10 with a width of 5 the frame ends at 16 instead of 15, so a right side of one unit
    // begins at 15.
    DrawRectColored(x, y, width + 1, height + 1, stroke);
}

void Graphics2D::DrawRectBetween(float x1, float y1, float x2, float y2) {
    DrawRectBetweenColored(x1, y1, x2, y2, color);
}

void Graphics2D::DrawRectBetweenColored(float x1, float y1, float x2, float y2, ColorArgb stroke) {
    DrawRectColored(x1, y1, x2 - x1, y2 - y1, stroke);
}

void Graphics2D::DrawLine(float x1, float y1, float x2, float y2, float width) {
    DrawLineColored(x1, y1, x2, y2, width, color);
}

void Graphics2D::DrawLineColored(float x1, float y1, float x2, float y2, float width, ColorArgb stroke) {
    const float dx = x2 - x1, dy = y2 - y1;
    if (width == 1 && (dx == 0 || dy == 0)) {
        // Includes both ends, whichever way it runs
        float x = std::min(x1, x2), y = std::min(y1, y2);
        const Matrix3x3 matrix = GetTransformAt(x, y);
        // From x = 3 to 7 the width is 5. Two equal points give a dot of one unit, where the way
        // below draws nothing.
        const auto [a, b, c, d] = matrix.TransformCorners({x, y, std::abs(dx) + 1, std::abs(dy) + 1});
        // BuildLine needs the first two corners along the line. That is a to b when it is
        // horizontal and b to c when it is vertical, so the corners go round by one.
        BuildLine(shape, dy == 0 ? Corners{a, b, c, d} : Corners{b, c, d, a}, ToEngineColour(stroke));
        DrawShape(u"line");
        return;
    }

    const float length = std::hypot(dx, dy);
    // Without a direction there is no side to widen to. Written this way round, the test also
    // stops a length that is not a number.
    if (!(length > 0.00001f)) return;
    const float nx = dy / length,
                ny = -dx / length;  // to the left of the way from the first end to the second
    // The left side gets what can't be halved in whole units: a width of 3 gives 1 on the right
    // and 2 on the left.
    const float right = std::trunc(width * 0.5f), left = width - right;

    const Matrix3x3 matrix = GetTransformAt(x1, y1);
    const auto cornerAt = [&](float x, float y, float side) {
        return matrix.TransformPoint(x + nx * side, y + ny * side);
    };
    // The second end is x1 + dx, not x2, since x1 may be 0 by now. From 10 to 14 the ends become 0
    // and 4, and the matrix adds the 10.
    const Corners corners = {cornerAt(x1, y1, -right),
                             cornerAt(x1 + dx, y1 + dy, -right),
                             cornerAt(x1 + dx, y1 + dy, left),
                             cornerAt(x1, y1, left)};
    BuildLine(shape, corners, ToEngineColour(stroke));
    DrawShape(u"line");
}

void Graphics2D::FillTriangle(float x1, float y1, float x2, float y2, float x3, float y3) {
    FillTriangleColored(x1, y1, x2, y2, x3, y3, color);
}

void Graphics2D::FillTriangleColored(float x1, float y1, float x2, float y2, float x3, float y3,
                                     ColorArgb fill) {
    // Offsets from the first corner stay true when GetTransformAt sets x1 and y1 to 0.
    const FloatVector2 second = {x2 - x1, y2 - y1}, third = {x3 - x1, y3 - y1};
    const Matrix3x3 matrix = GetTransformAt(x1, y1);
    const FloatVector2 corners[] = {matrix.TransformPoint(x1, y1),
                                    matrix.TransformPoint(x1 + second.x, y1 + second.y),
                                    matrix.TransformPoint(x1 + third.x, y1 + third.y)};
    shape.BeginPrimitive();
    shape.AddConvex(corners, ToEngineColour(fill));
    DrawShape(u"triangle");
}

}  // namespace vorel
