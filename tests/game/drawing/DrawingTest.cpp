#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "game/data/ids/DigitFont.h"
#include "game/drawing/BarChart.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/library/graphics/MakePng.h"
#include "tests/library/graphics/animation/TestAnimation.h"

namespace game {
namespace {

using Box = std::array<int, 4>;  // x, y, width, height
using Boxes = std::vector<Box>;

class DrawingTest : public testing::Test {
protected:
    /// The box around each thing that is drawn, in their order.
    Boxes Record(const std::function<void()>& draw) {
        renderer.BeginFrame({640, 480});
        g.ResetState();
        draw();
        Boxes boxes;
        for (const auto& call : renderer.Calls()) {
            if (call.vertices.empty()) continue;
            const auto [left, right] = std::ranges::minmax(call.vertices, {}, &engine::Vertex::x);
            const auto [top, bottom] = std::ranges::minmax(call.vertices, {}, &engine::Vertex::y);
            boxes.push_back({Round(left.x), Round(top.y), Round(right.x - left.x), Round(bottom.y - top.y)});
        }
        return boxes;
    }
    static int Round(float value) { return static_cast<int>(std::lround(value)); }

    static vorel::Ref<vorel::KeyframeSpriteAnimation> MakeEntry(std::string_view description) {
        auto images = vorel::MakeRef<vorel::ImageSet>();
        images->images.push_back(vorel::ImageTexture::LoadFromBytes(MakePng(64, 32)));
        auto entry = MakeAnimation(description);
        entry->SetPackImages(images);
        return entry;
    }

    engine::RecordingRenderer renderer{{640, 480}};
    vorel::Graphics2D g{renderer};
};

TEST_F(DrawingTest, DigitsAreAnchoredWithTheirCommas) {
    const auto font = MakeEntry("length 28\npicture sheet cell 0 0 7 10");
    const struct {
        const char* name;
        std::u16string_view text;
        Minus minus;
        int width;
        std::vector<int> lefts;
    } cases[] = {
        {"plain", u"12", Minus::Shown, 14, {85, 92}},
        {"a comma between its neighbours", u"1,234", Minus::Shown, 31, {68, 74, 78, 85, 92}},
        {"a sign before a full group", u"+100,000", Minus::Shown, 52, {47, 54, 61, 68, 74, 78, 85, 92}},
        {"a minus", u"-5", Minus::Shown, 14, {85, 92}},
        {"a minus dropped", u"-5", Minus::Dropped, 7, {92}},
        {"a letter that the font lacks", u"1?2", Minus::Shown, 21, {78, 92}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        int width = 0;
        const GlyphStyle style = {*font, DigitFont::Normal, 100, c.minus};
        std::vector<int> lefts;
        for (const Box& box :
             Record([&] { width = DrawTextBox(g, c.text, style, 100, 50, vorel::Anchor::Right); }))
            lefts.push_back(box[0]);
        EXPECT_EQ(width, c.width);
        EXPECT_EQ(lefts, c.lefts);
    }
}

TEST_F(DrawingTest, APartsOffsetGrowsAsMuchAsItsSize) {
    const auto entry = MakeEntry("picture sheet cell 0 0 7 10 at 10 20");
    const auto drawAt = [&](int percent) {
        return Record([&] { DrawImagePartsAt(g, 100, 100, *entry, 0, percent); });
    };
    EXPECT_EQ(drawAt(200), (Boxes{{120, 140, 14, 20}}));
    EXPECT_EQ(drawAt(50), (Boxes{{104, 110, 3, 5}}));
}

TEST_F(DrawingTest, AThreeSliceBarCutsItsLastPiece) {
    const auto bar = MakeEntry(
        "track left\npicture sheet cell 0 0 2 8\ntrack middle\npicture sheet cell 2 0 10 8\n"
        "track right\npicture sheet cell 12 0 3 8");
    EXPECT_EQ(Record([&] { DrawThreeSliceBar(g, *bar, 100, 0, 20, vorel::Anchor::HCenter); }),
              (Boxes{{90, 0, 2, 8}, {92, 0, 10, 8}, {102, 0, 5, 8}, {107, 0, 3, 8}}));
}

TEST_F(DrawingTest, GradientsCoverTheirBoxExactly) {
    EXPECT_EQ(Record([&] {
                  FillVerticalGradient(g, {0, 0, 9, 5}, {Palette::Black, Palette::White});
              }),
              (Boxes{{0, 0, 9, 2}, {0, 2, 9, 2}, {0, 4, 9, 1}}));
    EXPECT_EQ(Record([&] {
                  FrameDraw::Gradient(g, {0, 0, 9, 7}, Palette::Black, Palette::White, 1);
              }),
              (Boxes{{0, 0, 9, 1}, {0, 1, 9, 4}, {0, 5, 9, 2}}));
}

TEST_F(DrawingTest, FadesUntilNothingIsSeen) {
    for (const auto& [alpha, expected] : {std::pair(300, 255), {51, 51}, {0, 0}, {-1, 0}}) {
        SCOPED_TRACE(alpha);
        Record([&] {
            const vorel::DrawingGuard fade = SetAlpha(g, alpha);
            FillRectColor(g, {0, 0, 9, 9}, Palette::White);
        });
        for (const auto& call : renderer.Calls())
            for (const engine::Vertex& corner : call.vertices) EXPECT_EQ(corner.colour.alpha, expected);
    }
}

TEST_F(DrawingTest, AScrollBarsThumbStaysInItsTrack) {
    const auto draw = [&](ScrollRange range) {
        return Record([&] { DrawVerticalScrollBar(g, {0, 0, 6, 102}, range, 255); });
    };
    const size_t withoutThumb = draw({3, 3, 0}).size();
    EXPECT_EQ(draw({0, 3, 0}).size(), withoutThumb);

    for (const int position : {0, 4, 8}) {
        const Boxes boxes = draw({10, 2, position});
        ASSERT_GT(boxes.size(), withoutThumb);
        const auto inside =
            std::ranges::find_if(boxes, [](const Box& box) { return box[0] == 2 && box[2] == 2; });
        ASSERT_NE(inside, boxes.end());
        EXPECT_EQ((*inside)[1], 2 + 10 * position);
        EXPECT_LE((*inside)[1] + (*inside)[3], 100);
    }
}

TEST(Shapes, AnyProgressShowsAndNoneOverflows) {
    EXPECT_EQ(FilledLength(50, 0), 0);
    EXPECT_EQ(FilledLength(50, 1), 1);
    EXPECT_EQ(FilledLength(50, INT32_MAX), 50);
}

TEST(BarChart, ScalesBarsToTheGreatestValue) {
    const struct {
        const char* name;
        std::vector<int32_t> values;
        int firstLength;
    } cases[] = {
        {"the scale is at least 10", {5}, 13},
        {"a loss is cut off", {-500}, 13},
        {"a little is still seen", {1, 1000}, 1},
        {"nothing is not", {0, 1000}, 0},
        {"a fortune", {2'000'000'000}, 27},
        {"the greatest debt", {INT32_MIN}, 13},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(BarChart(c.values).BarLength(c.values[0]), c.firstLength);
    }
}

TEST(BarChart, TheChosenBarGrowsLast) {
    BarChart chart(std::vector<int32_t>(12, 50));
    chart.SetSelected(2);
    for (int tick = 0; tick < 19; ++tick) chart.Tick();
    EXPECT_EQ(chart.GrowPercent(3), 100);
    EXPECT_EQ(chart.GrowPercent(2), 0);

    chart.SetSelected(11).Finish();
    EXPECT_EQ(chart.GrowPercent(11), 100);
    EXPECT_EQ(chart.Restart().GrowPercent(0), 0);
}

}  // namespace
}  // namespace game
