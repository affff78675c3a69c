#include "library/graphics/images/TextureAtlas.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "engine/pictures/ImageFile.h"

using namespace vorel;

namespace {

constexpr int Images = 2'000;

/// Discs on transparent ground, most of them small, with sides from 8 to 256 pixels.
std::vector<Bytes> MakePictures() {
    std::mt19937 random(1);
    const auto side = [&] { return static_cast<int>(8u << random() % 5) + static_cast<int>(random() % 128); };
    std::vector<Bytes> pictures;
    for (int i = 0; i < Images; ++i) {
        engine::Image picture = {{side(), side()}, {}};
        const auto [width, height] = picture.size;
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                const int dx = 2 * x - width, dy = 2 * y - height;
                const bool inside =
                    dx * dx * height * height + dy * dy * width * width < width * width * height * height;
                const auto shade = static_cast<uint8_t>(x + y);
                picture.pixels.insert(picture.pixels.end(),
                                      {shade, 128, 64, static_cast<uint8_t>(inside ? 255 : 0)});
            }
        }
        pictures.push_back(Bytes::Of(engine::EncodePng(picture)));
    }
    return pictures;
}

// Decoding and placing 2,000 images should take at most a second, and cover at least 85 % of every page but
// the last.
void AddImages(benchmark::State& state) {
    const std::vector<Bytes> pictures = MakePictures();
    TextureAtlas& atlas = TextureAtlas::Instance();
    double leastCovered = 1;
    for (auto _ : state) {
        std::vector<Ref<ImageTexture>> images;
        for (const Bytes& picture : pictures) images.push_back(ImageTexture::FromEncodedBytes(picture));
        atlas.AddImages(0, 100, -1, images);

        state.PauseTiming();
        for (int32_t i = 0; i + 1 < atlas.PageCount(); ++i) {
            const TextureAtlasPage::Usage usage = atlas.GetPage(i)->GetUsage();
            leastCovered =
                std::min(leastCovered, static_cast<double>(usage.used) / static_cast<double>(usage.total));
        }
        state.counters["pages"] = atlas.PageCount();
        images.clear();
        atlas.Clear();
        state.ResumeTiming();
    }
    state.counters["covered"] = leastCovered;
}
BENCHMARK(AddImages)->Unit(benchmark::kMillisecond);

}  // namespace
