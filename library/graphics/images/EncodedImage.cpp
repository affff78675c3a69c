#include "library/graphics/images/EncodedImage.h"

#include <algorithm>
#include <array>

#include "engine/pictures/ImageFile.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {
namespace {

constexpr int32_t BytesPerColor = 3;

template <size_t Size>
bool StartsWith(const Bytes& file, const std::array<uint8_t, Size>& signature) {
    return file.Length() >= static_cast<int32_t>(Size) &&
           std::ranges::equal(file.Span().first(Size), signature);
}

int32_t ReadLittleEndian(const Bytes& file, int32_t offset) {
    return file[offset] | file[offset + 1] << 8;
}
int32_t ReadBigEndian(const Bytes& file, int32_t offset) {
    return file[offset] << 8 | file[offset + 1];
}

engine::Size ReadPngSize(const Bytes& file) {
    // Sides over 16 bits are refused by the decoder as well.
    if (ReadBigEndian(file, 16) != 0 || ReadBigEndian(file, 20) != 0) return {};
    return {ReadBigEndian(file, 18), ReadBigEndian(file, 22)};
}

engine::Size ReadJpegSize(const Bytes& file) {
    for (int32_t marker = 2; file[marker] == 0xFF; marker += 2 + ReadBigEndian(file, marker + 2))
        if (file[marker + 1] >= 0xC0 && file[marker + 1] <= 0xC2)  // baseline, extended, progressive
            return {ReadBigEndian(file, marker + 7), ReadBigEndian(file, marker + 5)};
    return {};
}

}  // namespace

Bytes EncodeAsPng(ImageTexture& image) {
    engine::Image encoded = {{image.GetWidth(), image.GetHeight()}, {}};
    for (const ColorArgb color : image.GetPixels({0, 0, image.GetWidth(), image.GetHeight()}))
        for (const int32_t channel : {color.R(), color.G(), color.B(), color.A()})
            encoded.pixels.push_back(static_cast<uint8_t>(channel));
    return Bytes::Of(engine::EncodePng(encoded));
}

std::optional<ImageEncoding> DetectEncoding(const Bytes& file) {
    if (StartsWith<3>(file, {'G', 'I', 'F'})) return ImageEncoding::Gif;
    if (StartsWith<8>(file, {137, 'P', 'N', 'G', 13, 10, 26, 10})) return ImageEncoding::Png;
    if (StartsWith<2>(file, {0xFF, 0xD8})) return ImageEncoding::Jpeg;
    return std::nullopt;
}

engine::Size ReadEncodedSize(const Bytes& file) {
    const std::optional<ImageEncoding> encoding = DetectEncoding(file);
    if (!encoding) return {};
    try {
        switch (*encoding) {
            case ImageEncoding::Gif:
                return {ReadLittleEndian(file, 6), ReadLittleEndian(file, 8)};
            case ImageEncoding::Png:
                return ReadPngSize(file);
            case ImageEncoding::Jpeg:
                return ReadJpegSize(file);
        }
    } catch (const IndexError&) {  // the file is cut off
    }
    return {};
}

std::span<uint8_t> FindGifPalette(const Bytes& file) {
    const std::optional<ImageEncoding> encoding = DetectEncoding(file);
    if (encoding == ImageEncoding::Png && GameConfig::DevelopmentMode)
        DebugLog::Log(u"the palette of a PNG file can't be replaced");
    if (encoding != ImageEncoding::Gif) return {};

    const auto table = [&](int32_t offset, uint8_t flags) -> std::span<uint8_t> {
        if (!(flags & 0x80)) return {};
        const int32_t size = BytesPerColor << ((flags & 7) + 1);
        return file.Range(offset, std::min(size, file.Length() - offset));
    };

    constexpr int32_t HeaderEnd = 13;
    if (file[10] & 0x80) return table(HeaderEnd, file[10]);

    int32_t block = HeaderEnd;
    while (file[block] == '!') {
        block += 2;
        while (file[block] != 0) block += file[block] + 1;
        ++block;
    }
    return file[block] == ',' ? table(block + 10, file[block + 9]) : std::span<uint8_t>();
}

void ReplacePalette(const Bytes& file, const Bytes& palette, PaletteRange range) {
    if (file.IsNull() || palette.IsNull()) return;
    const std::span<uint8_t> table = FindGifPalette(file);
    const auto colorsFrom = [](std::span<uint8_t> colors, int32_t first) {
        return static_cast<int32_t>(colors.size()) / BytesPerColor - first;
    };
    const int32_t count = std::min(
        {range.count, colorsFrom(palette.Span(), range.firstSource), colorsFrom(table, range.firstTarget)});
    if (count <= 0 || range.firstSource < 0 || range.firstTarget < 0) return;
    std::copy_n(palette.begin() + range.firstSource * BytesPerColor,
                count * BytesPerColor,
                table.begin() + range.firstTarget * BytesPerColor);
}

}  // namespace vorel
