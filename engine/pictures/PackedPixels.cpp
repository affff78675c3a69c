/*
 * Cuts a picture into square tiles, packs them one by one with LZ4 and puts them one after the
 * other into `bytes`. `tileEnds` has one entry a tile, row by row, and a tile begins where the one
 * before it ends. Reading unpacks just the tiles that an area touches and copies the shared part
 * of each. Packing and reading both take a tile's measures from `GetTile`, so its rows are laid
 * out alike on both sides.
 */
#include "engine/pictures/PackedPixels.h"

#include <lz4.h>

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/pictures/ImageFile.h"

namespace engine {

namespace {

constexpr int TileSide = PackedPixels::TileSide;
using TilePixels = std::array<uint8_t, TileSide * TileSide * BytesPerPixel>;

/// Both areas lie in the picture, and their pixels row by row in memory. Without a source they are clear.
void CopyCommon(const Box& from, const uint8_t* source, const Box& to, uint8_t* target) {
    const Box common = from.Common(to);
    const auto find = [&](const Box& area, int y) {
        // The offset of the common part's row `y` within an area, whose rows are as long as that
        // area is wide.
        return (size_t(y - area.top) * area.Width() + size_t(common.left - area.left)) * BytesPerPixel;
    };
    const size_t rowBytes = size_t(common.Width()) * BytesPerPixel;
    for (int y = common.top; y < common.bottom; ++y) {
        if (source)
            std::memcpy(target + find(to, y), source + find(from, y), rowBytes);
        else
            std::memset(target + find(to, y), 0, rowBytes);
    }
}

int CountTiles(int length) {
    // Rounds up, so 128 pixels need 2 tiles and 130 need 3.
    return (length + TileSide - 1) / TileSide;
}

}  // namespace

PackedPixels::PackedPixels(std::span<const uint8_t> pixels, Size size) : size(size) {
    TilePixels tile;
    // Room for the worst case, in which LZ4 makes a tile longer, so packing can't fail for want of
    // space.
    std::array<uint8_t, LZ4_COMPRESSBOUND(sizeof(TilePixels))> packed;
    const size_t tiles = size_t(CountTiles(size.width)) * CountTiles(size.height);
    while (tileEnds.size() < tiles) {
        // The number of ends so far is the number of the next tile.
        const Box area = GetTile(tileEnds.size());
        CopyCommon({0, 0, size.width, size.height}, pixels.data(), area, tile.data());
        const auto all = std::span(tile).first(size_t(area.Width()) * area.Height() * BytesPerPixel);
        // Compares the tile with itself moved by one byte: if every byte equals the next and the
        // first is 0, all are 0.
        const bool isClear = all[0] == 0 && std::memcmp(&all[0], &all[1], all.size() - 1) == 0;
        if (!isClear) {
            const int length = LZ4_compress_default(reinterpret_cast<const char*>(all.data()),
                                                    reinterpret_cast<char*>(packed.data()),
                                                    static_cast<int>(all.size()),
                                                    static_cast<int>(packed.size()));
            bytes.insert(bytes.end(), packed.begin(), packed.begin() + length);
        }
        // Clear tiles add an end but no bytes. Tiles of 500 bytes, clear and 300 bytes give 500,
        // 500, 800.
        tileEnds.push_back(bytes.size());
    }
    bytes.shrink_to_fit();
}

// Tiles at the right and bottom edges are cut to the picture. At 130 x 70 pixels, tile 5 is {128,
// 64, 130, 70}, just 2 x 6 pixels.
Box PackedPixels::GetTile(size_t number) const {
    const auto across = static_cast<size_t>(CountTiles(size.width));
    const int left = static_cast<int>(number % across) * TileSide;
    const int top = static_cast<int>(number / across) * TileSide;
    return {left, top, std::min(left + TileSide, size.width), std::min(top + TileSide, size.height)};
}

void PackedPixels::Read(const Box& area, uint8_t* pixels) const {
    TilePixels tile;
    // An area from 60 to 70 touches columns 0 and 1, as 60 / 64 is 0 and column 2 would begin at
    // 128.
    for (int row = area.top / TileSide; row * TileSide < area.bottom; ++row) {
        for (int column = area.left / TileSide; column * TileSide < area.right; ++column) {
            const size_t number = size_t(row) * CountTiles(size.width) + column;
            const size_t begin = number == 0 ? 0 : tileEnds[number - 1];
            const bool isClear = tileEnds[number] == begin;
            if (!isClear)
                LZ4_decompress_safe(reinterpret_cast<const char*>(&bytes[begin]),
                                    reinterpret_cast<char*>(tile.data()),
                                    static_cast<int>(tileEnds[number] - begin),
                                    static_cast<int>(tile.size()));
            CopyCommon(GetTile(number), isClear ? nullptr : tile.data(), area, pixels);
        }
    }
}

}  // namespace engine
