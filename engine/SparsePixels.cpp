/*
 * Keeps a picture as runs of pixels that are not wholly zero, and writes an area of it back with
 * zeros in between. The constructor fills three lists in one pass over the rows, and Read finds a
 * row's runs through them.
 */
#include "engine/SparsePixels.h"

#include <algorithm>
#include <cstring>

namespace engine {

SparsePixels::SparsePixels(std::span<const uint8_t> pixels, Size size) {
    std::vector<uint32_t> row(static_cast<size_t>(size.width));
    for (int y = 0; y < size.height; ++y) {
        std::memcpy(row.data(), &pixels[row.size() * 4 * y], row.size() * 4);
        const auto isClear = [](uint32_t colour) { return colour == 0; };
        // A row 0 0 A B 0 C gives the runs 2 to 4 and 5 to 6; a row of zeros gives none.
        for (auto begin = row.begin();;) {
            begin = std::find_if_not(begin, row.end(), isClear);
            if (begin == row.end()) break;
            const auto end = std::find_if(begin, row.end(), isClear);
            runs.push_back({static_cast<int>(begin - row.begin()),
                            static_cast<int>(end - row.begin()),
                            static_cast<uint32_t>(colours.size())});
            colours.insert(colours.end(), begin, end);
            begin = end;
        }
        // Counted over all rows so far, so an empty row repeats the number before it.
        rowEnds.push_back(static_cast<uint32_t>(runs.size()));
    }
    colours.shrink_to_fit();
    runs.shrink_to_fit();
}

void SparsePixels::Read(const Box& area, uint8_t* pixels) const {
    const size_t rowBytes = size_t(area.Width()) * 4;
    std::fill_n(pixels, rowBytes * area.Height(), uint8_t(0));
    for (int y = area.top; y < area.bottom; ++y, pixels += rowBytes) {
        // The end of the row above is this row's start; row 0 has none above it.
        for (size_t i = y == 0 ? 0 : rowEnds[y - 1]; i < rowEnds[y]; ++i) {
            const Run& run = runs[i];
            const int left = std::max(run.left, area.left), right = std::min(run.right, area.right);
            if (left < right)
                std::memcpy(pixels + size_t(left - area.left) * 4,
                            &colours[run.first + (left - run.left)],
                            size_t(right - left) * 4);
        }
    }
}

}  // namespace engine
