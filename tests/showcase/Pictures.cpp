#include "tests/showcase/Pictures.h"

#include <algorithm>
#include <cmath>

#include "library/foundation/maths/Anchor.h"

using namespace vorel;

namespace showcase {
namespace {

constexpr int32_t Side = 96;

/// How far the point lies inside the half plane to the right of the way from a to b.
float Inside(FloatVector2 point, FloatVector2 a, FloatVector2 b) {
    const FloatVector2 way = b - a, from = point - a;
    return (way.x * from.y - way.y * from.x) / std::hypot(way.x, way.y);
}

Ref<ImageTexture> PaintSign() {
    const auto image = ImageTexture::Create(Side, Side);
    Array<ColorArgb> colors(Side * Side);
    for (int32_t i = 0; i < Side * Side; ++i) {
        const FloatVector2 point = {static_cast<float>(i % Side) + 0.5f, static_cast<float>(i / Side) + 0.5f};
        const float disc = 46 - std::hypot(point.x - 48, point.y - 48);
        // Head and shaft of the arrow
        const float head = std::min({Inside(point, {34, 24}, {72, 24}),
                                     Inside(point, {72, 24}, {72, 62}),
                                     Inside(point, {72, 62}, {34, 24})});
        const float shaft = std::min({Inside(point, {26, 62}, {54, 34}),
                                      Inside(point, {54, 34}, {62, 42}),
                                      Inside(point, {62, 42}, {34, 70}),
                                      Inside(point, {34, 70}, {26, 62})});
        const auto cover = [](float inside) { return std::clamp(inside + 0.5f, 0.0f, 1.0f); };
        const float fill = cover(disc - 6), arrow = std::min(cover(head) + cover(shaft), 1.0f);
        const auto channel = [&](float outline, float ground) {
            const float colour = outline + (ground - outline) * fill;
            return static_cast<int32_t>(colour + (255 - colour) * arrow + 0.5f);
        };
        colors[i] = ColorArgb(
            channel(30, 34), channel(44, 128), channel(60, 140), static_cast<int32_t>(cover(disc) * 255));
    }
    image->SetPixels({0, 0, Side, Side}, colors);
    image->SetDisplaySize(24, 24);
    return image;
}

Ref<ImageTexture> PaintTiles() {
    const auto image = ImageTexture::Create(32, 32);
    image->FillRect({0, 0, 16, 16}, ColorArgb(214, 72, 60));
    image->FillRect({16, 0, 16, 16}, ColorArgb(70, 150, 84));
    image->FillRect({0, 16, 16, 16}, ColorArgb(52, 96, 170));
    image->FillRect({16, 16, 16, 16}, ColorArgb(238, 186, 60));
    return image;
}

Ref<ImageTexture> PaintMosaic() {
    const auto image = PaintTiles();
    constexpr int32_t Columns = 3, Rows = 2, Cell = 16;
    std::vector<uint8_t> bytes = {Cell, Cell, Columns, Rows};
    for (int32_t i = 0; i < Columns * Rows; ++i) {
        const auto u = static_cast<uint8_t>(i % 2 * Cell), v = static_cast<uint8_t>(i / 2 % 2 * Cell);
        // A whole tile of the image itself, and a small piece of the opposite one on it
        const std::vector<uint8_t> parts = {2,
                                            255,
                                            255,
                                            0,
                                            0,
                                            0,
                                            0,
                                            0,
                                            u,
                                            0,
                                            v,
                                            0,
                                            Cell,
                                            0,
                                            Cell,
                                            255,
                                            255,
                                            0,
                                            3,
                                            0,
                                            3,
                                            0,
                                            static_cast<uint8_t>(Cell - u),
                                            0,
                                            static_cast<uint8_t>(Cell - v),
                                            0,
                                            6,
                                            0,
                                            4};
        bytes.insert(bytes.end(), parts.begin(), parts.end());
    }
    Bytes cells(static_cast<int32_t>(bytes.size()));
    std::ranges::copy(bytes, cells.begin());
    image->LoadCells(cells);
    return image;
}

Ref<ImageTexture> PaintPlate() {
    const auto image = ImageTexture::Create(40, 20);
    image->Fill(ColorArgb(52, 96, 170));
    image->FillRect({1, 1, 38, 18}, ColorArgb(250, 246, 234));
    TextStyle style;
    style.SetPixelSize(10);
    image->queuedLabels.push_back({u"Plate", 20, 10, Anchor::Center, ColorArgb(30, 44, 60), style});
    return image;
}

}  // namespace

Ref<ImageTexture> GetSign() {
    static const Ref<ImageTexture> image = PaintSign();
    return image;
}

Ref<ImageTexture> GetSignOnAtlas() {
    static const Ref<ImageTexture> image = [] {
        Ref<ImageTexture> sign = PaintSign();
        sign->SetAtlasPage(0);
        return sign;
    }();
    return image;
}

Ref<ImageTexture> GetTiles() {
    static const Ref<ImageTexture> image = PaintTiles();
    return image;
}

Ref<ImageTexture> GetMosaic() {
    static const Ref<ImageTexture> image = PaintMosaic();
    return image;
}

Ref<ImageTexture> GetPlate() {
    static const Ref<ImageTexture> image = PaintPlate();
    return image;
}

}  // namespace showcase
