#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "engine/pictures/ImageFile.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "tests/CommonPack.h"
#include "tests/SourceFile.h"
#include "tests/engine/drawing/HiddenCanvas.h"
#include "tests/showcase/Pages.h"

namespace {

constexpr engine::Size Size = {240, 180};

/// How many pixels a person would see to be different. Drivers may round a channel or an edge their own way.
int CountDifferences(const engine::Image& drawn, const engine::Image& expected) {
    int count = 0;
    for (size_t pixel = 0; pixel < drawn.pixels.size(); pixel += 4) {
        int largest = 0;
        for (size_t i = pixel; i < pixel + 4; ++i)
            largest = std::max(largest, std::abs(drawn.pixels[i] - expected.pixels[i]));
        count += largest > 24;
    }
    return count;
}

}  // namespace

/// Compares the upper left quarter of some pages of the showcase. Where a change is wanted, look at the new
/// picture and copy it over the old one.
TEST(Pictures, LookAsTheyDid) {
    constexpr int Allowed = 40;
    HiddenCanvas canvas(Size);
    vorel::Graphics2D g(canvas.Renderer());
    const CommonPack pack;
    for (const showcase::Page& page : showcase::GetPages()) {
        SCOPED_TRACE(page.name);
        canvas.BeginFrame();
        g.ResetState();
        g.SetZoom(150);
        page.Draw(g);

        const engine::Image drawn = {Size, canvas.Read()};
        const std::filesystem::path name = "tests/pictures/" + page.name + ".png";
        const engine::Image expected = engine::DecodeImage(ReadSourceFile(name));
        ASSERT_EQ(drawn.size, expected.size);
        const int differences = CountDifferences(drawn, expected);
        if (differences <= Allowed) continue;
        const auto kept = std::filesystem::temp_directory_path() / ("concourse-" + page.name + ".png");
        engine::Files::Write(kept, engine::EncodePng(drawn));
        ADD_FAILURE() << differences << " pixels differ from " << name << "; what was drawn: " << kept;
    }
}
