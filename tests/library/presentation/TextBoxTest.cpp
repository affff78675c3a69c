#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Clock.h"
#include "engine/Font.h"
#include "engine/RecordingRenderer.h"
#include "library/graphics/Graphics2D.h"
#include "library/presentation/TextBox.h"
#include "library/presentation/TextBoxCache.h"
#include "tests/AllocationCounter.h"

using namespace vorel;

namespace {

class TextBoxTest : public testing::Test {
protected:
    ~TextBoxTest() override { TextBox::ReleaseCachedBoxes(); }

    std::vector<engine::Label> GetLabels() {
        std::vector<engine::Label> labels;
        for (const auto& call : renderer.Calls())
            if (call.action == engine::RecordingRenderer::Action::DrawLabel) labels.push_back(call.label);
        return labels;
    }
    /// What a box shows at present.
    std::string Show(TextBox& box) {
        renderer.BeginFrame({400, 300});
        box.Draw(g, 0, 0);
        std::u16string shown;
        for (const engine::Label& label : GetLabels()) shown += label.text;
        return Text(shown).ToUtf8();
    }

    engine::RecordingRenderer renderer{{400, 300}};
    Graphics2D g{renderer};
};

}  // namespace

TEST_F(TextBoxTest, ShrinksUntilTheTextFits) {
    const Text text = u"The express to the coast leaves from platform nine";

    TextBox::DrawTextInBox(g, text, 10, 0, 100, 12, {}, 0, Anchor::LeftTop);
    ASSERT_EQ(GetLabels().size(), 1u) << "without line spacing it's one line";
    const engine::Label line = GetLabels()[0];
    EXPECT_LT(line.size, 10);
    EXPECT_LE(line.font->Width(line.text, line.size), 100);

    TextBox box(true, false);
    box.SetBoxSize(100, 40);
    box.SetText(text);
    EXPECT_LE(box.GetContentHeight(), 41);
    EXPECT_LT(box.GetLineHeight(), 12);
    EXPECT_GT(box.GetRuns().size(), 2u);
    box.SetBoxSize(100, 400);
    box.SetText(text);
    EXPECT_EQ(box.GetLineHeight(), 12) << "the next text begins with the full size";
}

TEST_F(TextBoxTest, RevealsLetterByLetter) {
    engine::ManualClock clock(1'000'000);
    TextBox box(false, false);
    box.SetText(u"a<c=ff0000>bc</c>defghijklmnop");
    EXPECT_EQ(Show(box), "");

    int32_t frame = 1;
    box.UpdateReveal(frame);
    EXPECT_EQ(Show(box), "a") << "the first letter at once";
    clock.Advance(100);
    box.UpdateReveal(++frame);
    EXPECT_EQ(Show(box), "abc");
    box.UpdateReveal(frame);
    EXPECT_EQ(Show(box), "abcd") << "a second step in one frame hurries";
    EXPECT_FALSE(box.IsRevealComplete());

    box.FinishReveal();
    box.UpdateReveal(++frame);
    EXPECT_TRUE(box.IsRevealComplete());
    EXPECT_EQ(Show(box), "abcdefghijklmnop");

    box.ResetReveal();
    box.UpdateReveal(++frame);
    clock.Advance(int64_t{60} * 24 * 3600 * 1000);
    EXPECT_EQ(box.GetRevealedHeight(), 12) << "two months later";

    box.SetText(u"\U0001F600\U0001F600");
    box.UpdateReveal(++frame);
    EXPECT_EQ(Show(box), "\U0001F600") << "pairs are never cut";
}

TEST_F(TextBoxTest, StaysCompleteInTheMillisecondItWasFinished) {
    engine::ManualClock clock(1'000'000);
    TextBox box(false, false);
    box.SetRevealSpeed(1500);  // ten letters take no whole number of milliseconds
    box.SetText(u"abcdefghij");
    box.FinishReveal();
    box.UpdateReveal(1);
    EXPECT_TRUE(box.IsRevealComplete());
    EXPECT_EQ(Show(box), "abcdefghij");
}

TEST_F(TextBoxTest, Blinks) {
    TextBox box(false, false);
    box.SetText(u"now <b=2>boarding");
    std::string seen;
    for (int32_t frame = 0; frame < 8; ++frame) {
        box.UpdateReveal(frame);
        box.FinishReveal();
        seen += Show(box) == "now boarding" ? 'x' : '-';
    }
    EXPECT_EQ(seen, "x--xx--x");
}

TEST_F(TextBoxTest, ClipsWhatIsTooLargeForTheBox) {
    TextBox box(false, false);
    box.SetBoxSize(50, 20);
    box.SetText(u"one two three four five");
    box.FinishReveal();
    box.DrawLines(g, 10, 10, 12);  // scrolled by a line
    const std::vector<engine::Label> labels = GetLabels();
    ASSERT_FALSE(labels.empty());
    EXPECT_EQ(labels[0].y, 10 - 12);
    for (const engine::Label& label : labels) {
        EXPECT_EQ(label.clip.left, 10);
        EXPECT_EQ(label.clip.top, 10);
        EXPECT_EQ(label.clip.right, 60);
        EXPECT_LE(label.y, 30) << "lines below the box aren't drawn";
    }
    EXPECT_EQ(g.GetClipRect().width, 400);
}

TEST_F(TextBoxTest, DrawsRepeatedTextsWithoutLayingThemOutAgain) {
    const auto draw = [&] {
        renderer.BeginFrame({400, 300});
        TextBox::DrawTextInBox(g, u"Trains <c=ff0000>stop</c> here", 0, 0, 60, 100, {}, 2, Anchor::Center);
        TextBox::DrawTextAtWithOverride(g, u"Platform <s=16>9", 0, 50, {}, Anchor::LeftTop, nullptr);
    };
    draw();
    draw();
    const AllocationCounter allocations;
    draw();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(TextBoxCache, DropsTheBoxUnusedForLongest) {
    TextBoxCache cache;
    const auto key = [](int32_t number) {
        TextBoxCache::Key result = {};
        result.text = u"text";
        result.anchor = number;
        return result;
    };
    const auto box = MakeRef<TextBox>();
    for (int32_t i = 0; i < 25; ++i) cache.Add(key(i), box, 1);
    EXPECT_EQ(cache.Size(), 25u) << "none of this frame is dropped";
    for (int32_t i = 0; i < 25; ++i)
        if (i != 7) cache.Find(key(i), 3);

    cache.Add(key(100), box, 3);
    EXPECT_EQ(cache.Size(), 25u);
    EXPECT_EQ(cache.Find(key(7), 3), nullptr);
    EXPECT_EQ(cache.Find(key(100), 3), box);
}

TEST(TextBox, StripsMarkup) {
    const struct {
        Text text, stripped;
    } cases[] = {
        {u"<c=ff0000>An</c>na<br>", u"Anna"},
        {u"<c</c>=ff0000>Anna", u"Anna"},  // a new tag comes together
        {u"Anna <3 <f=9>", u"Anna <3 <f=9>"},
        {nullptr, nullptr},
    };
    for (const auto& c : cases) EXPECT_EQ(TextBox::StripMarkup(c.text), c.stripped);
}
