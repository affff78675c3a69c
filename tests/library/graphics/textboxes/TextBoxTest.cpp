/*
 * Checks text boxes from layout to drawing: shrinking, revealing letter by letter, blinking,
 * clipping, animations between letters, the cache of laid out boxes and the stripping of markup. A
 * box is given its size and text, its reveal is advanced with a frame number or finished at once,
 * and then it draws labels that the recording renderer keeps. The static drawing methods reuse
 * cached boxes, and inline animations are registered for every box, so the fixture's destructor
 * clears both.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "engine/drawing/Font.h"
#include "engine/drawing/RecordingRenderer.h"
#include "engine/program/Clock.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/graphics/textboxes/TextBoxCache.h"
#include "library/text/languages/LetterScale.h"
#include "library/text/languages/TextResources.h"
#include "tests/AllocationCounter.h"
#include "tests/library/graphics/animation/TestAnimation.h"

using namespace vorel;

namespace {

class TextBoxTest : public testing::Test {
protected:
    ~TextBoxTest() override {
        TextBox::ReleaseCachedBoxes();
        TextBox::ClearInlineAnimations();
    }

    // Unlike Show this begins no new frame, so it returns everything drawn since the last one
    // began.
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
    // The text needs several lines at a width of 100, and their height decides how far the letters
    // shrink. The base line height stays at 12, from which the next text starts again.
    box.SetBoxSize(100, 40);
    box.SetText(text);
    EXPECT_LE(box.GetContentHeight(), 41);
    EXPECT_LT(box.GetLineHeight(), 12);
    EXPECT_EQ(box.GetFirstRunSize(), box.GetLineHeight());
    EXPECT_EQ(box.GetBaseLineHeight(), 12);
    EXPECT_GT(box.GetRuns().size(), 2u);
    box.SetBoxSize(100, 400);
    box.SetText(text);
    EXPECT_EQ(box.GetLineHeight(), 12) << "the next text begins with the full size";
}

TEST_F(TextBoxTest, RevealsLetterByLetter) {
    // The clock moves only when the test advances it, so the number of letters doesn't depend on
    // how fast the test runs.
    engine::ManualClock clock(1'000'000);
    TextBox box(false, false);
    box.SetText(u"a<c=ff0000>bc</c>defghijklmnop");
    EXPECT_EQ(Show(box), "");

    int32_t frame = 1;
    box.UpdateReveal(frame);
    EXPECT_EQ(Show(box), "a") << "the first letter at once";
    // After 100 milliseconds two more letters are due. The colour tag around them takes no time,
    // since only letters are counted.
    clock.Advance(100);
    box.UpdateReveal(++frame);
    EXPECT_EQ(Show(box), "abc");
    // The clock hasn't moved; the extra letter comes solely from the repeated frame number.
    box.UpdateReveal(frame);
    EXPECT_EQ(Show(box), "abcd") << "a second step in one frame hurries";
    EXPECT_FALSE(box.IsRevealComplete());

    box.FinishReveal();
    box.UpdateReveal(++frame);
    EXPECT_TRUE(box.IsRevealComplete());
    EXPECT_EQ(Show(box), "abcdefghijklmnop");

    box.ResetReveal();
    box.UpdateReveal(++frame);
    // Sixty days are 5,184,000,000 milliseconds, more than 32 bits hold. The product has to start
    // as a 64-bit number, and the box must count elapsed time that way too.
    clock.Advance(int64_t{60} * 24 * 3600 * 1000);
    EXPECT_EQ(box.GetRevealedHeight(), 12) << "two months later";

    // Each emoji is two UTF-16 units, so revealing by units would show half a pair.
    box.SetText(u"\U0001F600\U0001F600");
    box.UpdateReveal(++frame);
    EXPECT_EQ(Show(box), "\U0001F600") << "pairs are never cut";
}

TEST_F(TextBoxTest, StaysCompleteInTheMillisecondItWasFinished) {
    engine::ManualClock clock(1'000'000);
    TextBox box(false, false);
    box.SetRevealSpeed(1500);  // ten letters take no whole number of milliseconds
    box.SetText(u"abcdefghij");
    // No time passes between finishing and updating. If the time for ten letters were cut to whole
    // milliseconds, the last letter would be missing again.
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
        // Finishing the reveal in each frame leaves blinking as the one reason for letters to be
        // missing.
        box.FinishReveal();
        seen += Show(box) == "now boarding" ? 'x' : '-';
    }
    // The word is on in frame 0, off in 1 and 2, on in 3 and 4, and so on: two frames each, with
    // the first phase beginning halfway.
    EXPECT_EQ(seen, "x--xx--x");
}

TEST_F(TextBoxTest, ClipsWhatIsTooLargeForTheBox) {
    TextBox box(false, false);
    box.SetBoxSize(50, 20);
    box.SetText(u"one two three four five");
    box.FinishReveal();
    // Scrolling moves the lines but not the clip: the first line starts at 10 - 12 = -2, while the
    // clip stays at 10 to 60 across and begins at 10 down. Afterwards the clip of the Graphics2D
    // is whole again.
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

TEST_F(TextBoxTest, ShowsAnimationsBetweenTheLetters) {
    TextBox::RegisterInlineAnimation(
        u"lamp", MakeAnimation("box 6 6\nbox 4 6\n"), -1, 2, 0, 0, 2, 100, false);
    TextBox box(false, false);
    box.SetFontSize(24);
    box.SetText(u"<i=lamp>a");
    box.FinishReveal();
    // The box is 6 wide with 2 more beside it, and letters of 24 rather than 12 double that: (6 +
    // 2) * 2 = 16.
    EXPECT_EQ(box.GetRuns()[1].x, 16) << "twice the size for twice the letters";

    std::vector<long> widths;
    for (int i = 0; i < 5; ++i) {
        Show(box);
        // The lamp stands before the letter, so it is the first call. Corners 0 and 2 lie opposite
        // each other and give its width.
        const auto& corners = renderer.Calls()[0].vertices;
        widths.push_back(std::lround(corners[2].x - corners[0].x));
    }
    // The pictures are 6 and 4 wide, doubled to 12 and 8. Each stays for two drawings and then the
    // sequence starts over.
    EXPECT_EQ(widths, (std::vector<long>{12, 12, 8, 8, 12}));

    // Switched off, the lamp is left out and only the letter is drawn. Resetting the drawing state
    // switches animations on again.
    TextBox::SetInlineAnimationsEnabled(false);
    Show(box);
    EXPECT_EQ(renderer.Calls().size(), 1u);
    g.ResetState();
    Show(box);
    EXPECT_EQ(renderer.Calls().size(), 2u);
}

TEST_F(TextBoxTest, FollowsWhatChangesForAllTexts) {
    const auto draw = [&] {
        renderer.BeginFrame({400, 300});
        TextBox::DrawTextInBox(g, u"%station", 0, 0, 300, 100, {}, 0, 0);
        return Text(GetLabels().at(0).text);
    };
    EXPECT_EQ(draw(), u"%station");
    // The same text was just drawn and may be cached, so a new substitution must not leave the old
    // layout in use.
    TextBox::AddSubstitution(u"%station", u"Harbour");
    EXPECT_EQ(draw(), u"Harbour");
    // Arguments are separated by a tab, and substitutions reach into them as well.
    EXPECT_EQ(TextBox::PrepareText(u"{0} to {1}", u"3\t%station"), u"3 to Harbour");

    TextBox box(false, false);
    box.wrap = false;
    LetterScale::SetDefaultPercent(50);
    box.SetText(u"a");
    LetterScale::SetDefaultPercent(100);
    // The percentage is taken when the text is set: 12 * 50 / 100 = 6. Changing it later leaves
    // the text as it was laid out.
    EXPECT_EQ(box.GetLineHeight(), 6) << "the language changed after the box was made";
}

TEST_F(TextBoxTest, IsPlacedOnWholeUnitsByAPlacement) {
    GameConfig::LanguageIndex = 1;
    TextResources::Reset();
    const auto placement = TextPlacementOverride::FromSpec(u"12, +2.5, *1.5");
    TextBox::DrawTextInBox(g, u"a", 10, 5, 100, 20, {}, 0, 0, &placement);
    GameConfig::LanguageIndex = -1;
    TextResources::Reset();
    // The placement gives 10 + 2.5 = 12.5 and 5 * 1.5 = 7.5; both lose their fraction.
    EXPECT_EQ(GetLabels().at(0).x, 12);
    EXPECT_EQ(GetLabels().at(0).y, 7);
}

TEST_F(TextBoxTest, DrawsRepeatedTextsWithoutLayingThemOutAgain) {
    TextBox::RegisterInlineAnimation(u"lamp", MakeAnimation("box 6 6\n"), 0, 1, 0, 0, 0, 100, false);
    const auto draw = [&] {
        renderer.BeginFrame({400, 300});
        TextBox::DrawTextInBox(
            g, u"Trains <c=ff0000>stop</c> <i=lamp>", 0, 0, 60, 100, {}, 2, Anchor::Center);
        TextBox::DrawTextAtWithOverride(g, u"Platform <s=16>9", 0, 50, {}, Anchor::LeftTop, nullptr);
    };
    // The first two frames may allocate for layouts and buffers. The third draws the same texts
    // with the same arguments and must find everything in place.
    draw();
    draw();
    const AllocationCounter allocations;
    draw();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST(TextBoxCache, DropsTheBoxUnusedForLongest) {
    TextBoxCache cache;
    // The keys differ in the anchor alone, so it has to be part of the comparison. The other
    // fields are zeroed to be equal.
    const auto key = [](int32_t number) {
        TextBoxCache::Key result = {};
        result.text = u"text";
        result.anchor = number;
        return result;
    };
    const auto box = MakeRef<TextBox>();
    for (int32_t i = 0; i < 25; ++i) cache.Add(key(i), box, 1);
    EXPECT_EQ(cache.Size(), 25u) << "none of this frame is dropped";
    // Finding a box in frame 3 marks it as used then. Number 7 is left at frame 1, which makes it
    // the one to go when another is added.
    for (int32_t i = 0; i < 25; ++i)
        if (i != 7) cache.Find(key(i), 3);

    cache.Add(key(100), box, 3);
    EXPECT_EQ(cache.Size(), 25u);
    EXPECT_EQ(cache.Find(key(7), 3), nullptr);
    EXPECT_EQ(cache.Find(key(100), 3), box);

    // The frames are now 10 apart, so earlier boxes no longer count as in use and the smaller
    // limit can be kept.
    cache.Resize(2);
    for (int32_t i = 0; i < 5; ++i) cache.Add(key(i), box, 10 * i);
    EXPECT_EQ(cache.Size(), 2u);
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

    const Text text = u"<c=ff0000><f=1>{0}</f></c> <o=0>{coins}</o>";
    // The first pattern drops the numbered placeholder and the tags around it but keeps the named
    // one. The second leaves the f tags and the number in place and drops the c and o tags.
    EXPECT_EQ(TextBox::StripResourcePattern(text), u" {coins}");
    EXPECT_EQ(TextBox::StripSecondPattern(text), u"<f=1>{0}</f> {coins}");
}
