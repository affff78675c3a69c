/*
 * Builds filled arcs, arc lines and rounded rectangles as rows of vertices with a faded edge, so
 * that their rims look smooth. Ellipse carries the shape through the current transform, GetStep
 * picks the angle between corners from its size on the target, and ArcCorners walks those angles.
 * BuildArc joins one row per corner into a shape, while FillRoundRect does the same by hand across
 * four ellipses. All of them collect into the shared `shape`, where BeginPrimitive has to come
 * before the vertices and DrawShape after them.
 */
#include <algorithm>
#include <cmath>

#include "library/foundation/maths/DegreeMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

namespace {

/// An ellipse as it lies on the target.
class Ellipse {
public:
    // The center must be ready before the two half axes, which subtract it; the order of the
    // members ensures that.
    Ellipse(const Matrix3x3& matrix, const FloatRect& box)
        : center(matrix.TransformPoint(box.x + box.width * 0.5f, box.y + box.height * 0.5f)),
          right(matrix.TransformPoint(box.Right(), box.y + box.height * 0.5f) - center),
          up(matrix.TransformPoint(box.x + box.width * 0.5f, box.y) - center) {}

    FloatVector2 GetCenter() const { return center; }
    // The longer half axis in target pixels, so zooming in leads to more corners.
    float GetRadius() const { return std::max(std::hypot(right.x, right.y), std::hypot(up.x, up.y)); }
    /// `outside`: how many pixels beyond the rim.
    FloatVector2 GetPoint(float angle, float outside = 0) const {
        const float cos = DegreeMath::Cos(angle), sin = DegreeMath::Sin(angle);
        // Both axes are already transformed, so this also holds for turned or skewed ellipses. 0
        // degrees is the middle of the right side, 90 the middle of the top.
        const FloatVector2 place = {right.x * cos + up.x * sin, right.y * cos + up.y * sin};
        // The direction of the rim at this angle; the way outwards is at right angles to it.
        const FloatVector2 along = {up.x * cos - right.x * sin, up.y * cos - right.y * sin};
        const float length = std::hypot(along.x, along.y);
        // An ellipse without size has no direction here, and dividing by the length would fail.
        if (outside == 0 || !(length > 0)) return center + place;
        // The sign is chosen so that the way points away from the center, even if the transform
        // mirrors the ellipse.
        const float way = (along.y * place.x - along.x * place.y < 0 ? -outside : outside) / length;
        return {center.x + place.x + along.y * way, center.y + place.y - along.x * way};
    }

private:
    FloatVector2 center, right, up;
};

/// So many degrees that nobody sees the corners. A quarter is a whole number of steps.
float GetStep(float radius) {
    constexpr float Flatness = 0.1f;  // pixels between the rim and a straight line from corner to corner
    // A line over an angle a leaves a gap of about radius * a * a / 8. For a radius of 100 that
    // allows 0.089 radians, so a quarter takes 18 steps of 5 degrees.
    const float count = std::ceil(1.5707963f / std::sqrt(8 * Flatness / std::max(radius, 1.0f)));
    // Keeps the step between 0.25 and 22.5 degrees.
    return 90 / std::clamp(count, 4.0f, 360.0f);
}

/// The corners of an arc: its start, every multiple of the step, and its end.
class ArcCorners {
public:
    ArcCorners(float start, float arc, float step) : step(step), isWhole(std::abs(arc) >= 360) {
        arc = std::clamp(arc, -360.0f, 360.0f);
        angle = std::fmod(start, 360.0f);
        if (angle < 0) angle += 360;
        // A negative arc is walked forwards from its far end: start 30 and arc -90 become -60 to
        // 30.
        if (arc < 0) angle += arc;
        end = angle + std::abs(arc);
        // The first multiple beyond the start. With a step of 5, an arc from 12 to 32 has corners
        // at 12, 15, 20, 25, 30 and 32, so arcs of the same ellipse share their inner corners.
        next = step * std::floor(angle / step) + step;
    }

    float GetAngle() const { return angle; }
    /// Moves on to the next corner. False at the end, and for an arc that no numbers describe.
    bool Advance() {
        if (!(angle < end)) return false;
        constexpr float Rounding = 0.01f;  // else it could leave a last step that is none
        // Takes over `end` itself, which makes the exact comparison in IsClosed reliable.
        angle = next < end - Rounding ? next : end;
        next += step;
        return true;
    }
    /// Whether it has come back to its start.
    bool IsClosed() const { return isWhole && angle == end; }

private:
    // `angle` is the current corner and `next` the multiple of the step to try after it.
    float step, angle, end, next;
    bool isWhole;
};

/// Fills an arc between rows of vertices, one for each of its corners, which `addRow` adds from the inside to
/// the outside.
template <typename AddRow>
void BuildArc(VertexBuilder& shape, ArcCorners corners, uint32_t rowSize, const AddRow& addRow) {
    // Rows are counted from the start of this primitive, and addRow has to add exactly rowSize
    // vertices, or the joins would hit the wrong ones.
    shape.BeginPrimitive();
    addRow(corners.GetAngle());
    uint32_t last = 0;
    while (corners.Advance()) {
        // A whole turn joins its last row to the first instead of adding the same corner twice. It
        // has no ends to fade.
        if (corners.IsClosed()) return shape.JoinRows(last, 0, rowSize);
        addRow(corners.GetAngle());
        shape.JoinRows(last, last + rowSize, rowSize);
        last += rowSize;
    }
    // An empty arc has only one row and no neighbour to fade against.
    if (last == 0) return;
    shape.FadeOutRow(0, rowSize, rowSize);
    shape.FadeOutRow(last, last - rowSize, rowSize);
}

/// Moves an upright box to the whole pixels that it covers.
Matrix3x3 FitToPixels(const Matrix3x3& matrix, const FloatRect& box) {
    const FloatRect old = matrix.TransformRect(box.x, box.y, box.width, box.height);
    const auto fit = [](float start, float size) {
        // Takes the pixels whose centers lie inside: 10.3 with a size of 20.4 becomes 10 to 31.
        // The scale and move then send both ends exactly there.
        const float from = std::ceil(start - 0.5f), to = std::ceil(start + size - 0.5f);
        const float scale = (to - from) / size;
        return std::pair(scale, from - start * scale);
    };
    const auto [scaleX, moveX] = fit(old.x, old.width);
    const auto [scaleY, moveY] = fit(old.y, old.height);
    // The fit was measured on the target, so it has to act after the matrix.
    return matrix * Matrix3x3({scaleX, 0, 0, 0, scaleY, 0, moveX, moveY, 1});
}

}  // namespace

void Graphics2D::FillArc(float x, float y, float width, float height, float start, float arc) {
    FillArcColored(x, y, width, height, start, arc, color);
}

void Graphics2D::FillArcColored(float x, float y, float width, float height, float start, float arc,
                                ColorArgb fill) {
    const Matrix3x3 matrix = GetTransformAt(x, y);
    const Ellipse ellipse(matrix, {x, y, width, height});
    const engine::Colour colour = ToEngineColour(fill);
    BuildArc(shape, ArcCorners(start, arc, GetStep(ellipse.GetRadius())), 3, [&](float angle) {
        // The first vertex of each row is the center, so the rows form a fan. The other two
        // straddle the rim, and the colour fades out between them.
        shape.AddVertex(ellipse.GetCenter(), colour);
        shape.AddVertex(ellipse.GetPoint(angle, -HalfPixel), colour);
        shape.AddFadedVertex(ellipse.GetPoint(angle, HalfPixel), colour);
    });
    DrawShape(u"filled arc");
}

void Graphics2D::DrawArc(float x, float y, float width, float height, float start, float arc,
                         float lineWidth) {
    if (lineWidth == 0) lineWidth = 100 / zoom;  // one pixel
    // The hole would have no size left, as with a line of 5 in a box of 10.
    if (2 * lineWidth >= std::min(std::abs(width), std::abs(height)))
        return FillArc(x, y, width, height, start, arc);

    const Matrix3x3 matrix = GetTransformAt(x, y);
    const Ellipse outer(matrix, {x, y, width, height});
    const Ellipse inner(matrix,
                        {x + lineWidth, y + lineWidth, width - 2 * lineWidth, height - 2 * lineWidth});
    const engine::Colour colour = ToEngineColour(color);
    // The step comes from the outer rim, the larger one, and serves both so that their corners
    // share angles.
    BuildArc(shape, ArcCorners(start, arc, GetStep(outer.GetRadius())), 4, [&](float angle) {
        const FloatVector2 from = inner.GetPoint(angle), across = outer.GetPoint(angle) - from;
        const float pixels = std::hypot(across.x, across.y);
        // Measures in pixels from the inner rim towards the outer one.
        const auto at = [&](float place) -> FloatVector2 {
            const float part = pixels > 0 ? place / pixels : 0;
            return {from.x + across.x * part, from.y + across.y * part};
        };
        // What is thinner than a pixel is fainter instead
        engine::Colour line = colour;
        line.alpha = static_cast<uint8_t>(static_cast<float>(colour.alpha) * std::min(pixels, 1.0f));
        // Zero from one pixel upwards. For 0.4 pixels it is 0.3, which widens the strip evenly on
        // both sides while the alpha drops to 0.4 of its value.
        const float thin = std::max(1 - pixels, 0.0f) / 2;
        shape.AddFadedVertex(at(-HalfPixel - thin), line);
        shape.AddVertex(at(HalfPixel - thin), line);
        shape.AddVertex(at(pixels - HalfPixel + thin), line);
        shape.AddFadedVertex(at(pixels + HalfPixel + thin), line);
    });
    DrawShape(u"arc");
}

void Graphics2D::DrawArcOutline(float x, float y, float width, float height, float start, float arc) {
    // The line lies inside the smaller box: with a width of 20 its outer rim reaches from x to x +
    // 19.
    DrawArc(x, y, width - 1, height - 1, start, arc, 1);
}

void Graphics2D::FillRoundRect(float x, float y, float width, float height, float radius) {
    FillRoundRect(x, y, width, height, radius, color);
}

void Graphics2D::FillRoundRect(float x, float y, float width, float height, float radius, ColorArgb fill) {
    // More than half a side would make the corner ellipses overlap.
    radius = std::min({radius, width / 2, height / 2});
    if (!(radius > 0)) return FillRectColored(x, y, width, height, fill);

    Matrix3x3 matrix = GetTransformAt(x, y);
    const FloatRect box = {x, y, width, height};
    const FloatVector2 corner = matrix.TransformPoint(x, y);
    // Else the straight sides would be blurred
    if (IsUpright(matrix.TransformPoint(x + width, y) - corner) &&
        IsUpright(matrix.TransformPoint(x, y + height) - corner))
        matrix = FitToPixels(matrix, box);

    const engine::Colour colour = ToEngineColour(fill);
    const float size = 2 * radius, right = x + width - size, bottom = y + height - size;
    const FloatVector2 places[] = {{right, y}, {x, y}, {x, bottom}, {right, bottom}};
    shape.BeginPrimitive();
    uint32_t rows = 0;
    for (int quarter = 0; quarter < 4; ++quarter) {
        const Ellipse ellipse(matrix, {places[quarter].x, places[quarter].y, size, size});
        const auto start = static_cast<float>(quarter * 90);
        ArcCorners corners(start, 90, GetStep(ellipse.GetRadius()));
        do {
            shape.AddVertex(matrix.TransformPoint(x + width / 2, y + height / 2), colour);
            shape.AddVertex(ellipse.GetPoint(corners.GetAngle(), -HalfPixel), colour);
            shape.AddFadedVertex(ellipse.GetPoint(corners.GetAngle(), HalfPixel), colour);
            if (rows++ > 0) shape.JoinRows(3 * rows - 6, 3 * rows - 3, 3);
        } while (corners.Advance());
    }
    shape.JoinRows(3 * rows - 3, 0, 3);
    DrawShape(u"rounded rectangle");
}

}  // namespace vorel
