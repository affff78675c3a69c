/*
 * Turns a text into a picture by way of a sheet that holds one coverage byte for each pixel.
 * Letters are stamped on the sheet by the calling thread, and then colouring it and creating the
 * texture are handed to the main thread. Plain and outlined texts share this path and differ only
 * in their margin and in the places where the letters are stamped. The sheet is sized by the same
 * measuring that callers can use, so both must turn points into pixels alike. Decoding goes its
 * own way, from finished pixels straight to a texture.
 */
#include "library/graphics/letters/TextRasterizer.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "engine/drawing/Font.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

// Rounds up: 9 points make 12 pixels, and 10 points, which are 13.3, make 14.
int32_t PointsToPixels(int32_t points) {
    return (points * 4 + 2) / 3;
}

/// How much of each pixel the letters of a text cover.
class InkSheet {
public:
    explicit InkSheet(IntPair size) : size(size), ink(static_cast<size_t>(size.x) * size.y) {}

    /// Once at each of the places, which take the upper left corner of its first line.
    void Write(const engine::Font& font, const Text& text, int32_t letterSize,
               std::span<const IntPair> places) {
        const auto scale = static_cast<float>(letterSize);
        const auto layout = font.Layout(text.View());
        for (const auto& [letters, index, line, x] : layout->glyphs) {
            // Pen positions are kept in quarters of a pixel. At 5.3 pixels this is 21: the glyph
            // is drawn for the remainder 1 and stamped 5 whole pixels along. The shift and the
            // mask also agree left of zero, where -1 becomes pixel -1 and remainder 3.
            const auto quarters = static_cast<int32_t>(std::lround(x * scale * 4));
            const auto baseline = static_cast<int32_t>(
                std::lround((static_cast<float>(line) + engine::Font::Baseline) * scale));
            // Drawn once and then stamped at each place, so an outline with many places costs no
            // more glyph drawing than a plain text.
            const engine::GlyphImage glyph = letters->DrawGlyph(index, letterSize, quarters & 3);
            for (const IntPair& place : places)
                Stamp(glyph, place.x + (quarters >> 2) + glyph.left, place.y + baseline + glyph.top);
        }
    }

    Ref<ImageTexture> ToImage(ColorArgb color) const {
        const Array<ColorArgb> pixels(size.x * size.y);
        // Coverage goes into alpha alone: half covered, at 128, a colour with alpha 128 gets 128 *
        // 128 / 255 = 64. Red, green and blue stay whole even where nothing is covered.
        std::ranges::transform(ink, pixels.begin(), [color](uint8_t cover) {
            return ColorArgb(color.R(), color.G(), color.B(), color.A() * cover / 255);
        });
        const Ref<ImageTexture> image = ImageTexture::Create(size.x, size.y);
        image->SetPixels({0, 0, size.x, size.y}, pixels);
        return image;
    }

private:
    // Parts beyond the sheet are cut off. The larger coverage wins instead of a sum, so
    // overlapping stamps do not darken soft edges, and repeating a place changes nothing.
    void Stamp(const engine::GlyphImage& glyph, int32_t left, int32_t top) {
        for (int32_t y = std::max(top, 0); y < std::min(top + glyph.size.height, size.y); ++y) {
            for (int32_t x = std::max(left, 0); x < std::min(left + glyph.size.width, size.x); ++x) {
                uint8_t& cover = ink[static_cast<size_t>(y) * size.x + x];
                cover = std::max(cover, glyph.coverage[(y - top) * glyph.size.width + x - left]);
            }
        }
    }

    IntPair size;
    std::vector<uint8_t> ink;
};

/// The picture has the margin, in pixels, on every side of the text.
Ref<ImageTexture> PaintTextAt(std::span<const IntPair> places, int32_t margin, const Text& text,
                              ColorArgb color, int32_t points) {
    // The font is checked before measuring because `Measure` throws where this must return null.
    const engine::Font* const font = TextStyle().GetFont();
    if (!GameConfig::DesktopMode || !font) return nullptr;
    const FloatVector2 room = TextRasterizer::Measure(text, points);
    if (!(room.x > 0 && room.y > 0)) return nullptr;

    const int32_t letterSize = PointsToPixels(points);
    const int32_t overhang = letterSize / 4;  // of tails below the last line, and beyond the last letter
    // One line at 12 points with a margin of 2 is 16 + 4 + 2 * 2 = 24 pixels high.
    InkSheet sheet({static_cast<int32_t>(std::ceil(room.x)) + overhang + 2 * margin,
                    static_cast<int32_t>(room.y) + overhang + 2 * margin});
    sheet.Write(*font, text, letterSize, places);
    return MainThreadInvoker::RunWithResult([&] { return sheet.ToImage(color); });
}

}  // namespace

Ref<ImageTexture> TextRasterizer::Render(const Text& text, ColorArgb color, int32_t size) {
    const IntPair corner[] = {{0, 0}};
    return PaintTextAt(corner, 0, text, color, size);
}

Ref<ImageTexture> TextRasterizer::RenderOutlined(const Text& text, ColorArgb color, int32_t size,
                                                 int32_t thickness, int32_t innerRings) {
    // One ring is the outermost, so no inner rings still leave one. A negative thickness counts as
    // 0, and then all places coincide and the result is that of `Render`.
    const int32_t margin = std::max(thickness, 0), rings = std::max(innerRings, 0) + 1;
    std::vector<IntPair> places;
    for (int32_t ring = 1; ring <= rings; ++ring) {
        // Thickness 4 with one inner ring gives the distances 2 and 4. The last ring lies exactly
        // at the margin, so no place is negative.
        const int32_t distance = margin * ring / rings;
        for (const int32_t down : {-distance, 0, distance})
            for (const int32_t right : {-distance, 0, distance})
                places.push_back({margin + right, margin + down});
    }
    return PaintTextAt(places, margin, text, color, size);
}

FloatVector2 TextRasterizer::Measure(const Text& text, int32_t size) {
    const engine::Font* const font = TextStyle().GetFont();
    if (!GameConfig::DesktopMode || !font) throw NullError("text image: nothing paints texts here");
    const std::u16string_view letters = text.ViewOrEmpty();
    const int32_t letterSize = PointsToPixels(size);
    // A line break at the very end counts as one more line.
    const auto lines = static_cast<int32_t>(std::ranges::count(letters, u'\n')) + 1;
    return {font->Width(letters, letterSize), static_cast<float>(lines * letterSize)};
}

Ref<ImageTexture> TextRasterizer::Decode(const Bytes& bytes) {
    if (bytes.IsNull() || bytes.Length() == 0) return nullptr;
    ByteArrayInputStream input(bytes);
    const int32_t width = BinarySerializer::ReadInt32(input);
    const int32_t height = BinarySerializer::ReadInt32(input);
    if (width <= 0 || height <= 0) throw FormatError("text image: it has no size");
    // Checked before the pixels are allocated, and in 64 bits, so that a huge size cannot
    // overflow. A size of 2 by 3 needs 24 bytes after the header; with 23 there is room for 5
    // pixels and it throws. Passing also means that the product below fits 32 bits.
    if (int64_t{width} * height > input.Available() / 4)
        throw EndOfStreamError("text image: it has fewer pixels than its size needs");
    const Array<ColorArgb> pixels(width * height);
    for (ColorArgb& pixel : pixels) pixel.Read(input);
    const Ref<ImageTexture> image = ImageTexture::Create(width, height);
    image->SetPixels({0, 0, width, height}, pixels);
    return image;
}

}  // namespace vorel
