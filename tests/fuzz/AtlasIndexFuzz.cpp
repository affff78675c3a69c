#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/TextureAtlas.h"

using namespace vorel;

/// A page small enough for a thousand runs a second; its first line tells its width.
constexpr int32_t Side = 16;

/// Images keep their pixels, wherever the index sends them.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    GameConfig::LoggingEnabled = false;
    static TextureAtlasPage page(0, {}, Filter::Linear);
    const Text index = Text::FromUtf8({reinterpret_cast<const char*>(data), size});
    try {
        page.SetPrebuilt(ImageTexture::Create(Side, Side), index);
    } catch (const Error&) {
        return 0;
    }

    std::vector<Ref<ImageTexture>> images;
    for (int32_t i = 0; i < 4; ++i) {
        const auto image = ImageTexture::Create(3 + i % 2, 3);
        image->SetName(Text(static_cast<char16_t>(u'a' + i)));
        image->Fill(ColorArgb(i, i, i));
        page.Add(*image);
        images.push_back(image);
    }
    for (int32_t i = 0; i < 4; ++i)
        for (const ColorArgb pixel : images[static_cast<size_t>(i)]->GetPixels({0, 0, 3, 3}))
            if (pixel != ColorArgb(i, i, i)) std::abort();
    page.LoadIndex(page.BuildIndexLines());
    return 0;
}
