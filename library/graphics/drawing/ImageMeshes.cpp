/*
 * Draws pictures and plain colours as triangle meshes, and builds two special meshes on that: a
 * rectangle with a repeating image and a sector cut from a picture. Both prepare corners that pair
 * a place with a point of the image, then hand them to the general mesh method. That one checks
 * the indices, fills the shared `shape` with transformed vertices and submits it as a picture, or
 * as a plain shape if there is no image.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/maths/Geometry2D.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/ProfileSampler.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"

namespace vorel {

// Adds up the triangles' areas in texture coordinates. Each is truncated by itself, so one of less
// than a texel counts as 0, while a square of 10 by 10 in two halves gives 50 + 50.
static int32_t CountTexels(const VertexBuilder& mesh) {
    const auto texel = [&](int32_t index) {
        const engine::Vertex& vertex = mesh.Vertices()[mesh.Indices()[index]];
        return FloatVector2{vertex.u, vertex.v};
    };
    int32_t count = 0;
    for (int32_t i = 0; i < 3 * mesh.TriangleCount(); i += 3)
        count += TruncateToInt(Geometry2D::TriangleArea(texel(i), texel(i + 1), texel(i + 2)));
    return count;
}

void Graphics2D::DrawTexturedMesh(const Ref<ImageTexture>& image, float x, float y,
                                  std::span<const MeshCorner> corners, std::span<const uint32_t> triangles,
                                  Rim rim) {
    const ProfileGuard sample(u"draw mesh");
    // Checked before `shape` is touched, so a bad index throws without leaving half a mesh behind.
    for (const uint32_t corner : triangles)
        if (corner >= corners.size()) throw IndexError("a mesh has no corner " + std::to_string(corner));
    if (image && !image->PrepareForDraw()) return;

    // Corners without a colour of their own get white with an image and the current colour without
    // one.
    const ColorArgb usualColor = image ? ColorArgb(255, 255, 255) : color;
    const FloatVector2 scale = image ? image->GetTexelsPerUnit() : FloatVector2();
    const engine::Box area = image ? image->GetArea() : engine::Box();
    const Matrix3x3 matrix = GetTransformAt(x, y);
    shape.BeginPrimitive();
    for (const MeshCorner& corner : corners)
        shape.AddVertex(matrix.TransformPoint(x + corner.place.x, y + corner.place.y),
                        ToEngineColour(corner.color.value_or(usualColor)),
                        {static_cast<float>(area.left) + corner.source.x * scale.x,
                         static_cast<float>(area.top) + corner.source.y * scale.y});
    // One or two indices left over at the end are dropped: of 8, the first 6 are used.
    shape.AddIndexRange(triangles.first(triangles.size() / 3 * 3));
    // Counted before the rim is faded, so on the triangles as they were given.
    if (image && GameConfig::CountDrawStatistics) GameConfig::PicturePixelsDrawn += CountTexels(shape);
    if (rim == Rim::Smooth) shape.FadeOutRim();
    if (image)
        DrawPicture(*image, {0, 0, area.Width(), area.Height()});
    else
        DrawShape(u"mesh");
}

void Graphics2D::DrawRegionMesh(const Ref<ImageTexture>& image, float x, float y, const IntRect& source) {
    if (!image) return DrawRegion(image, x, y, source);  // which tells
    // Inside a shared texture, repeating would run into the neighbouring images. Neither this nor
    // the repeat setting is undone here after drawing.
    TextureAtlas::Instance().TakeOutImage(*image);       // where nothing repeats
    image->PrepareForDraw();
    image->SetRepeat(true);

    const FloatRect from = source.ToFloatRect();
    const MeshCorner corners[] = {{{0, 0}, {from.x, from.y}},
                                  {{from.width, 0}, {from.Right(), from.y}},
                                  {{from.width, from.height}, {from.Right(), from.Bottom()}},
                                  {{0, from.height}, {from.x, from.Bottom()}}};
    constexpr uint32_t Triangles[] = {0, 1, 2, 0, 2, 3};
    DrawTexturedMesh(image, x, y, corners, Triangles);
}

void Graphics2D::DrawImageSector(const Ref<ImageTexture>& image, float x, float y, float start, float arc) {
    if (image) image->PrepareForDraw();
    DrawRegionSector(image,
                     x,
                     y,
                     image ? IntRect{0, 0, image->GetDisplayWidth(), image->GetDisplayHeight()} : IntRect(),
                     start,
                     arc);
}

// Angles are in degrees, from the right and against the clock. The picture keeps its place and
// size; the sector decides what is seen of it.
void Graphics2D::DrawRegionSector(const Ref<ImageTexture>& image, float x, float y, const IntRect& source,
                                  float start, float arc) {
    if (!image) return DrawRegion(image, x, y, source);  // which tells
    // A start of 90 with an arc of -30 becomes 60 with 30, the same sector run the other way.
    if (arc < 0) start += arc, arc = -arc;
    arc = std::min(arc, 360.0f);
    if (!(arc >= 0.1f) || !std::isfinite(start) || source.width <= 0 || source.height <= 0) return;

    const FloatRect from = source.ToFloatRect();
    const FloatVector2 half = {from.width * 0.5f, from.height * 0.5f};
    const auto cornerAt = [&](float dx, float dy) -> MeshCorner {
        return {{half.x + dx, half.y + dy}, {from.x + half.x + dx, from.y + half.y + dy}};
    };
    const auto rimAt = [&](float angle) {
        const float dx = DegreeMath::Cos(angle), dy = -DegreeMath::Sin(angle);
        // The ray ends at whichever edge it meets first. With halves of 50 and 30 at 45 degrees
        // that is the upper edge, at (30, -30). Along an axis one quotient is infinite and the
        // other wins.
        const float length = std::min(half.x / std::abs(dx), half.y / std::abs(dy));
        return cornerAt(dx * length, dy * length);
    };

    // The middle, then the rim against the clock: the first ray, the corners of the picture, the last ray
    std::array<MeshCorner, 7> corners = {cornerAt(0, 0), rimAt(start)};
    size_t count = 2;
    const float slope = std::atan2(half.y, half.x) * 180 / 3.14159265f;
    const struct {
        float angle, dx, dy;
    } pictureCorners[] = {{slope, half.x, -half.y},
                          {180 - slope, -half.x, -half.y},
                          {180 + slope, -half.x, half.y},
                          {360 - slope, half.x, half.y}};
    // fmod keeps the sign, so -90 stays -90 and becomes 270 below.
    start = std::fmod(start, 360.0f);
    if (start < 0) start += 360;
    // The arc may run past 360, hence the second turn. With halves of 50 and 30, a start of 300
    // and an arc of 100, it meets the corner at 329 and then the one at 31 + 360. Turns outside,
    // angles inside keep the corners in rising order, which the fan needs. A corner exactly on a
    // ray is left out, as that ray ends there.
    for (const float turn : {0.0f, 360.0f})
        for (const auto& [angle, dx, dy] : pictureCorners)
            if (angle + turn > start && angle + turn < start + arc) corners[count++] = cornerAt(dx, dy);
    // A full turn reuses the first point, so rounding can't leave a gap.
    corners[count++] = arc < 360 ? rimAt(start + arc) : corners[1];

    std::array<uint32_t, 15> triangles;
    size_t last = 0;
    // A fan around the middle: 0 1 2, then 0 2 3 and so on. Seven corners make five triangles,
    // which fill the 15 places.
    for (uint32_t i = 1; i + 1 < count; ++i)
        for (const uint32_t corner : {0u, i, i + 1}) triangles[last++] = corner;
    DrawTexturedMesh(image, x, y, std::span(corners).first(count), std::span(triangles).first(last));
}

}  // namespace vorel
