#include <gtest/gtest.h>

#include <algorithm>

#include "engine/pictures/Texture.h"

namespace engine {
namespace {

TEST(Texture, KeepsItsPixelsWhilePacked) {
    constexpr int Width = 150, Height = 70;  // some of it clear
    Texture texture({Width, Height});
    const std::span<uint8_t> pixels = texture.Pixels();
    for (int y = 0; y < Height; ++y)
        for (int x = 0; x < Width; ++x)
            for (int i = 0; i < 4; ++i)
                pixels[(y * Width + x) * 4 + i] = static_cast<uint8_t>(x / 50 == 1 ? 0 : x * (i + 1) ^ y);
    const std::vector<uint8_t> before(pixels.begin(), pixels.end());

    for (int round = 0; round < 2; ++round) {
        texture.Pack();
        for (const Box& area : {Box{0, 0, Width, Height},
                                Box{63, 63, 65, 65},
                                Box{1, 5, 140, 6},
                                Box{64, 0, 96, 64},
                                Box{149, 69, 150, 70}}) {
            std::vector<uint8_t> expected;
            for (int y = area.top; y < area.bottom; ++y)
                expected.insert(expected.end(),
                                &before[(y * Width + area.left) * 4],
                                &before[(y * Width + area.left) * 4] + area.Width() * 4);
            EXPECT_EQ(texture.ReadPixels(area), expected);
        }
        EXPECT_TRUE(std::ranges::equal(texture.Pixels(), before));
    }
}

}  // namespace
}  // namespace engine
