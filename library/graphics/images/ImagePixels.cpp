// What reads and changes the pixels of an image.

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "library/foundation/values/Error.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/graphics/images/TexturePixels.h"

namespace vorel {
namespace {

// At 4 bytes per pixel even 16384 x 16384 comes to 2^30 bytes, which still fits an int32_t.
constexpr int32_t MaxSide = 16384;

ColorArgb ReadColor(const uint8_t* pixel) {
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

// Writes the colours in the order in which ForEachPixel visits the area and doesn't check for
// room. Callers must provide it first: GetPixels by allocating, GetPixelsInto through CheckRoom.
void ReadColors(engine::Texture& pixels, const engine::Box& area, ColorArgb* colors) {
    ForEachPixel(pixels, area, [&](const uint8_t* pixel) { *colors++ = ReadColor(pixel); });
}

void WriteColor(uint8_t* pixel, ColorArgb color) {
    pixel[0] = static_cast<uint8_t>(color.R());
    pixel[1] = static_cast<uint8_t>(color.G());
    pixel[2] = static_cast<uint8_t>(color.B());
    pixel[3] = static_cast<uint8_t>(color.A());
}

/// What one pixel of a row or column is made of.
struct Blend {
    // Counted from the edge of the source area, not of the texture; Resample adds the area's left
    // or top.
    int32_t first;
    std::vector<float> weights;  // of the source's pixels from there on; 1 in all
};

/// Linear is smooth both ways: when it gets smaller, each pixel takes in all those that it stands for.
std::vector<Blend> BlendsFor(int32_t sourceSide, int32_t side, Filter filter) {
    // Source pixels per new pixel: 8 to 4 gives 2, 4 to 8 gives 0.5.
    const float step = static_cast<float>(sourceSide) / static_cast<float>(side);
    // Never below 1. When an image grows, a smaller reach could leave a new pixel with weights of
    // 0 alone, and dividing by their sum would fail.
    const float reach = std::max(step, 1.0f);
    std::vector<Blend> blends;
    for (int32_t i = 0; i < side; ++i) {
        if (filter == Filter::Point) {
            // Rounds down to one source pixel of weight 1: from 4 to 8, pixel 5 takes 5 * 4 / 8 =
            // 2. The product is 64-bit because two large sides could overflow 32.
            blends.push_back({static_cast<int32_t>(int64_t{i} * sourceSide / side), {1}});
            continue;
        }
        // Pixels are compared by their centres, hence the halves. From 8 to 4, pixel 0 has its
        // middle at 0.5 * 2 - 0.5 = 0.5. With a reach of 2 it covers source pixels -1 to 2, cut to
        // 0 to 2.
        const float middle = (static_cast<float>(i) + 0.5f) * step - 0.5f;
        const int32_t first = std::max(static_cast<int32_t>(std::ceil(middle - reach)), 0);
        const int32_t last = std::min(static_cast<int32_t>(std::floor(middle + reach)), sourceSide - 1);
        Blend blend = {first, {}};
        float sum = 0;
        for (int32_t source = first; source <= last; ++source) {
            // Falls evenly from 1 at the middle to 0 at the reach. In the example above the
            // weights are 0.75, 0.75 and 0.25.
            const float weight = 1 - std::abs(static_cast<float>(source) - middle) / reach;
            blend.weights.push_back(weight);
            sum += weight;
        }
        // Makes up for what was cut off at the borders, which would otherwise turn darker and more
        // transparent. 0.75 of 1.75 becomes about 0.43.
        for (float& weight : blend.weights) weight /= sum;
        blends.push_back(std::move(blend));
    }
    return blends;
}

/// Colours are multiplied with their alpha meanwhile, so that transparent pixels don't shine in.
using Sum = std::array<float, 4>;

void AddTo(Sum& sum, const Sum& color, float weight) {
    for (size_t channel = 0; channel < sum.size(); ++channel) sum[channel] += color[channel] * weight;
}

// An opaque red and a fully transparent green pixel, half each, give red 255 * 127.5, green 0 and
// alpha 127.5. ToColor divides by the alpha again and gets the full red 255 back.
void AddTo(Sum& sum, const uint8_t* pixel, float weight) {
    const float alpha = pixel[3];
    AddTo(sum, {pixel[0] * alpha, pixel[1] * alpha, pixel[2] * alpha, alpha}, weight);
}

// Where all alpha is 0 there is no colour to recover, so the result is transparent black instead
// of a division by zero. Adding 0.5 rounds to the nearest value, since the sums aren't negative.
ColorArgb ToColor(const Sum& sum) {
    const float alpha = sum[3];
    const auto channel = [&](size_t i) {
        return alpha > 0 ? static_cast<int32_t>(sum[i] / alpha + 0.5f) : 0;
    };
    return {channel(0), channel(1), channel(2), static_cast<int32_t>(alpha + 0.5f)};
}

// Works in two passes, first across and then down, so that a pixel costs the sum of both weight
// counts instead of their product. The new size is that of the texture to write to.
void Resample(engine::Texture& from, const engine::Box& source, engine::Texture& to, Filter filter) {
    const auto [width, height] = to.GetSize();
    const std::vector<Blend> across = BlendsFor(source.Width(), width, filter);
    std::vector<Sum> rows;  // of the source's height and the new width
    rows.reserve(static_cast<size_t>(source.Height()) * static_cast<size_t>(width));
    for (int32_t y = 0; y < source.Height(); ++y) {
        for (const Blend& blend : across) {
            Sum sum = {};
            const uint8_t* pixel = PixelAt(from, source.left + blend.first, source.top + y);
            for (const float weight : blend.weights) {
                AddTo(sum, pixel, weight);
                pixel += BytesPerPixel;
            }
            // Pushed row by row, so the sum for column x of source row y is at y * width + x. The
            // second pass relies on this order.
            rows.push_back(sum);
        }
    }

    uint8_t* pixel = to.Pixels().data();
    for (const Blend& blend : BlendsFor(source.Height(), height, filter)) {
        for (int32_t x = 0; x < width; ++x, pixel += BytesPerPixel) {
            Sum sum = {};
            size_t index =
                static_cast<size_t>(blend.first) * static_cast<size_t>(width) + static_cast<size_t>(x);
            for (const float weight : blend.weights) {
                AddTo(sum, rows[index], weight);
                // One row down in the same column.
                index += static_cast<size_t>(width);
            }
            WriteColor(pixel, ToColor(sum));
        }
    }
    to.MarkChanged();
}

}  // namespace

// The way to the pixels for the methods below. Work gets the texture and a box in that texture's
// coordinates. It isn't called, and the result is false, while the image has no pixels; the area
// is checked only after that, so a bad one goes unnoticed until then.
bool ImageTexture::WithPixels(const IntRect& area, const PixelWork& work) {
    if (target) throw Error("image " + name.ToUtf8() + ": only the renderer can reach its pixels");
    if (!HasPixels()) return false;
    const auto fits = [](int32_t start, int32_t length, int32_t side) {
        // Compares with side - length because start + length could overflow. With a side of 100
        // and a length of 2, the last start allowed is 98.
        return start >= 0 && length >= 0 && start <= side - length;
    };
    if (!fits(area.x, area.width, size.width) || !fits(area.y, area.height, size.height))
        throw IndexError("image " + name.ToUtf8() + ": an area beyond its " + std::to_string(size.width) +
                         " x " + std::to_string(size.height) + " pixels");

    Run([&] {
        const engine::Box whole = GetArea();
        // An image on an atlas page starts somewhere inside the page's texture. Placed at 64, 32,
        // its pixel 3, 5 is the page's 67, 37.
        const int left = whole.left + area.x, top = whole.top + area.y;
        work(*GetTexture(), {left, top, left + area.width, top + area.height});
    });
    return true;
}

void ImageTexture::CheckRoom(const IntRect& area, size_t colors) const {
    // Multiplied in 64 bits, as 65536 x 65536 would wrap to 0 in 32. Only the count is checked
    // here; WithPixels checks the position.
    if (int64_t{area.width} * area.height > static_cast<int64_t>(colors))
        throw IndexError("image " + name.ToUtf8() + ": too few colours for the area");
}

// Runs visit on each pixel of the area and then settles what depends on the pixels. The source is
// forgotten because loading from it again would undo the change, and the alpha class has to be
// found anew. Without pixels nothing happens, and the source stays.
template <typename Visit>
void ImageTexture::ChangePixels(const IntRect& area, Visit visit) {
    WithPixels(area, [&](engine::Texture& pixels, const engine::Box& box) {
        const bool opaque = options.format == ImageFormat::Opaque;
        ForEachPixel(pixels, box, [&](uint8_t* pixel) {
            visit(pixel);
            // After visit, so that no caller can make an opaque image transparent: ApplyAlpha(0)
            // leaves its pixels at 255.
            if (opaque) pixel[3] = 255;
        });
        pixels.MarkChanged(box);
        ForgetSource();
        alphaClass.reset();
    });
}

Array<ColorArgb> ImageTexture::GetPixels(const IntRect& area) {
    Array<ColorArgb> colors;
    WithPixels(area, [&](engine::Texture& pixels, const engine::Box& box) {
        // Allocated only here, where WithPixels has already refused negative sides and areas
        // beyond the image. Without pixels the array stays as it was default-made.
        colors = Array<ColorArgb>(area.width * area.height);
        ReadColors(pixels, box, colors.begin());
    });
    return colors;
}

// Leaves the colours untouched when the image has no pixels, but checks their number even then.
void ImageTexture::GetPixelsInto(const IntRect& area, std::span<ColorArgb> colors) {
    CheckRoom(area, colors.size());
    WithPixels(area, [&](engine::Texture& pixels, const engine::Box& box) {
        ReadColors(pixels, box, colors.data());
    });
}

// Takes the colours row by row from firstColor on and ignores any surplus. Of 10 colours from
// number 4 on, 6 are left, which is enough for 3 x 2 pixels.
void ImageTexture::SetPixels(const IntRect& area, const Array<ColorArgb>& colors, int32_t firstColor) {
    const std::span<const ColorArgb> rest = colors.Range(firstColor, colors.Length() - firstColor);
    CheckRoom(area, rest.size());
    const ColorArgb* color = rest.data();
    ChangePixels(area, [&](uint8_t* pixel) { WriteColor(pixel, *color++); });
}

// White stands for an image that has no pixels yet.
ColorArgb ImageTexture::GetPixelColor(int32_t x, int32_t y) {
    ColorArgb color(255, 255, 255);
    WithPixels({x, y, 1, 1}, [&](engine::Texture& pixels, const engine::Box& box) {
        color = ReadColor(PixelAt(pixels, box.left, box.top));
    });
    return color;
}

ColorArgb ImageTexture::GetPixelBilinear(float x, float y) {
    ColorArgb color(255, 255, 255);
    if (size.width == 0 || size.height == 0) return color;
    // Written so that NaN ends up at 0 as well, since it fails the comparison. In an image 10
    // wide, 12 becomes 9.
    x = x > 0 ? std::min(x, static_cast<float>(size.width - 1)) : 0;
    y = y > 0 ? std::min(y, static_cast<float>(size.height - 1)) : 0;
    const float across = x - std::floor(x), down = y - std::floor(y);
    // A second column or row is read only where there is a fraction. As x is at most width - 1, a
    // fraction means that the next column exists, so the area never leaves the image. At x 2.25,
    // columns 2 and 3 count 0.75 and 0.25.
    const IntRect around = {
        static_cast<int32_t>(x), static_cast<int32_t>(y), across > 0 ? 2 : 1, down > 0 ? 2 : 1};
    WithPixels(around, [&](engine::Texture& pixels, const engine::Box& box) {
        Sum sum = {};
        for (int row = 0; row < box.Height(); ++row)
            for (int column = 0; column < box.Width(); ++column)
                AddTo(sum,
                      PixelAt(pixels, box.left + column, box.top + row),
                      (column ? across : 1 - across) * (row ? down : 1 - down));
        color = ToColor(sum);
    });
    return color;
}

void ImageTexture::SetPixelColor(int32_t x, int32_t y, ColorArgb color) {
    FillRect({x, y, 1, 1}, color);
}

void ImageTexture::Fill(ColorArgb color) {
    FillRect(WholeArea(), color);
}

void ImageTexture::FillRect(const IntRect& area, ColorArgb color) {
    ChangePixels(area, [&](uint8_t* pixel) { WriteColor(pixel, color); });
}

// Replaces each pixel's alpha rather than scaling it. 300 counts as 255.
void ImageTexture::ApplyAlpha(int32_t newAlpha) {
    const auto opacity = static_cast<uint8_t>(std::clamp(newAlpha, 0, 255));
    ChangePixels(WholeArea(), [&](uint8_t* pixel) { pixel[3] = opacity; });
}

void ImageTexture::SetColorKeyTransparent(bool on, ColorArgb key) {
    // Set before ChangePixels, which reads it: an image still marked opaque would get its alpha of
    // 0 overwritten with 255.
    options.format = on ? ImageFormat::Translucent : ImageFormat::Opaque;
    // The empty visit is enough, as ChangePixels itself sets each alpha to 255 for the opaque
    // format.
    if (!on) return ChangePixels(WholeArea(), [](uint8_t*) {});
    ChangePixels(WholeArea(), [&](uint8_t* pixel) {
        if (pixel[0] == key.R() && pixel[1] == key.G() && pixel[2] == key.B()) pixel[3] = 0;
    });
}

// The answer is kept until the pixels change. Those given early for a target or an image not yet
// loaded aren't kept, because they may be different later.
AlphaClass ImageTexture::GetAlphaClass() {
    if (alphaClass) return *alphaClass;
    if (target) return AlphaClass::Mixed;  // it can change with every frame
    if (options.format == ImageFormat::Opaque) return AlphaClass::Opaque;

    bool hasTransparent = false, hasPartial = false, hasOpaque = false;
    const bool isKnown = WithPixels(WholeArea(), [&](engine::Texture& pixels, const engine::Box& box) {
        ForEachPixel(pixels, box, [&](const uint8_t* pixel) {
            // An alpha of 1 or 2 counts as transparent, so faint remains at the edges don't turn a
            // cut-out image into a mixed one.
            constexpr uint8_t HardlyVisible = 2;
            hasTransparent |= pixel[3] <= HardlyVisible;
            hasPartial |= pixel[3] > HardlyVisible && pixel[3] < 255;
            hasOpaque |= pixel[3] == 255;
        });
    });
    if (!isKnown) return AlphaClass::Opaque;  // until it is loaded
    if (hasPartial)
        alphaClass = hasOpaque ? AlphaClass::Mixed : AlphaClass::Translucent;
    else
        alphaClass = hasTransparent ? AlphaClass::CutOut : AlphaClass::Opaque;
    return *alphaClass;
}

void ImageTexture::ReplacePixels(const std::shared_ptr<engine::Texture>& newTexture) {
    Run([&] {
        // Has to come first: SetTexture changes the size, and the image should go on being drawn
        // as large as before.
        SetDisplaySize(GetDisplayWidth(), GetDisplayHeight());
        TextureAtlas::Instance().RemoveImage(*this);
        ReleaseTarget();
        SetTexture(newTexture);
        ForgetSource();
        cells.reset();
        alphaClass.reset();
    });
}

void ImageTexture::SetFilterMode(Filter filter) {
    Run([&] {
        // Kept in the options too, since a texture decoded later takes its filter from there.
        options.filter = filter;
        if (texture) texture->filter = filter;
    });
}

void ImageTexture::SetRepeat(bool repeat) {
    Run([&] {
        if (texture) texture->wrap = repeat ? engine::Wrap::Repeat : engine::Wrap::Clamp;
    });
}

void ImageTexture::Resize(int32_t width, int32_t height, Filter filter) {
    ResizeRegion(width, height, WholeArea(), filter);
}

// Cuts off fractions: 50 percent of 101 is 50. A side that ends up at 0 is refused by
// ResizeRegion.
void ImageTexture::ResizePercent(float percent) {
    const auto scaled = [&](int32_t side) { return TruncateToInt(static_cast<float>(side) * percent / 100); };
    Resize(scaled(size.width), scaled(size.height));
}

void ImageTexture::ResizeRegion(int32_t width, int32_t height, const IntRect& source, Filter filter) {
    const auto refuse = [&](const std::string& why) { throw Error("image " + name.ToUtf8() + ": " + why); };
    // The pixels there belong to the page's image, so this one has no texture of its own to
    // exchange.
    if (atlasEntry) refuse("can't be resized on an atlas page");
    if (width < 1 || height < 1 || width > MaxSide || height > MaxSide)
        refuse("can't be resized to " + std::to_string(width) + " x " + std::to_string(height) + " pixels");
    if (source.width < 1 || source.height < 1) refuse("can't be resized from nothing");

    WithPixels(source, [&](engine::Texture& pixels, const engine::Box& box) {
        // Keeps the filter and wrap that the texture is drawn with; the filter argument only
        // decides how the pixels are computed.
        const auto resized =
            std::make_shared<engine::Texture>(engine::Size{width, height}, pixels.filter, pixels.wrap);
        Resample(pixels, box, *resized, filter);
        // This may free the old texture that pixels refers to, so nothing may read it from here
        // on. The image is now just the resized region, and its size follows from the new texture.
        SetTexture(resized);
        ForgetSource();
        alphaClass.reset();
    });
}

}  // namespace vorel
