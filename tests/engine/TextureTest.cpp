/*
 * Packs a texture twice and checks that its bytes come back unchanged, both in parts and as a
 * whole.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>

#include "engine/Texture.h"

namespace engine {
namespace {

TEST(Texture, KeepsItsPixelsWhilePacked) {
    Texture texture({5, 3});
    const std::span<uint8_t> pixels = texture.Pixels();
    // Bytes 1 to 60, so that a shifted read shows; the zeros below add a clear run within a row
    // and a whole clear row.
    std::iota(pixels.begin(), pixels.end(), uint8_t(1));
    std::fill_n(&pixels[4], 8, uint8_t(0));    // the second and the third of the first row
    std::fill_n(&pixels[20], 20, uint8_t(0));  // the second row
    const std::vector<uint8_t> before(pixels.begin(), pixels.end());

    for (int round = 0; round < 2; ++round) {
        texture.Pack();
        for (const Box& area : {Box{0, 0, 5, 3}, Box{1, 0, 4, 1}, Box{3, 0, 5, 3}, Box{2, 2, 3, 3}}) {
            std::vector<uint8_t> expected;
            // The right and bottom of a box are exclusive: Box{2, 2, 3, 3} is one pixel, at byte
            // (2 * 5 + 2) * 4 = 48, holding 49 to 52.
            for (int y = area.top; y < area.bottom; ++y)
                expected.insert(expected.end(),
                                &before[(y * 5 + area.left) * 4],
                                &before[(y * 5 + area.left) * 4] + area.Width() * 4);
            EXPECT_EQ(texture.ReadPixels(area), expected);
        }
        EXPECT_TRUE(std::ranges::equal(texture.Pixels(), before));
    }
}

}  // namespace
}  // namespace engine
