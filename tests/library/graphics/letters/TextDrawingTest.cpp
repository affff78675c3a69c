/*
 * Draws texts through a Graphics2D onto a recording renderer and checks the labels that arrive:
 * their place, size, colour, number and order. A test sets the drawing state, draws, then calls
 * TakeLabels, which hands over the labels recorded so far and begins a new frame, so the next
 * check sees only newer ones. The outline, line spacing and markup settings and the letter
 * percentage are static, shared by later tests, so the fixture's destructor or the test itself
 * puts them back. FittedText keeps letters at their full 12 units where a test isn't about the
 * smaller size a language asks for.
 */
#include <gtest/gtest.h>

#include <map>
#include <string>
#include <vector>

#include "engine/drawing/Font.h"
#include "engine/drawing/RecordingRenderer.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/letters/TextEffectLabel.h"
#include "library/graphics/letters/TextPlacementOverride.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/LetterScale.h"
#include "tests/AllocationCounter.h"

using namespace vorel;

namespace {

constexpr ColorArgb Red(255, 0, 0), Blue(0, 0, 255);

// The renderer is declared before the Graphics2D that draws to it, so it is built first and
// destroyed last.
class TextDrawingTest : public testing::Test {
protected:
    TextDrawingTest() {
        Graphics2D::SetMarkupFlag(true);
        g.SetColor(Red);
    }
    // These settings are static and outlive the fixture; without this a wide outline or a line
    // spacing would change the label counts of the next test.
    ~TextDrawingTest() override {
        Graphics2D::SetMarkupFlag(false);
        Graphics2D::SetOutlineWidth(1);
        Graphics2D::SetOutlineRings(0);
        Graphics2D::SetLineSpacing(0);
        TextBox::ReleaseCachedBoxes();
    }

    /// What was drawn since the last call.
    std::vector<engine::Label> TakeLabels() {
        std::vector<engine::Label> labels;
        for (const auto& call : renderer.Calls())
            if (call.action == engine::RecordingRenderer::Action::DrawLabel) labels.push_back(call.label);
        // Beginning a frame empties the recorded calls, which is why the labels are copied out
        // first.
        renderer.BeginFrame({400, 300});
        return labels;
    }

    engine::RecordingRenderer renderer{{400, 300}};
    Graphics2D g{renderer};
};

}  // namespace

TEST_F(TextDrawingTest, PutsTheAnchorAtThePlace) {
    const FittedText fitted;
    const float width = g.StringWidthFloat(u"Station");
    EXPECT_EQ(g.StringWidth(u"Station"), static_cast<int32_t>(width));
    EXPECT_GT(width, 30);
    // With letters 12 high, centring puts the top at 50 - 12 / 2 = 44 and anchoring at the bottom
    // at 50 - 12 = 38. An anchor of 0 acts like the upper left.
    const struct {
        int32_t anchor;
        float x, y;
    } cases[] = {
        {Anchor::LeftTop, 100, 50},
        {Anchor::Center, 100 - width / 2, 44},
        {Anchor::Right | Anchor::Bottom, 100 - width, 38},
        {0, 100, 50},
    };
    for (const Text& text : {Text(u"Station"), Text(u"<c=0>Station")}) {  // by itself and by a text box
        for (const auto& c : cases) {
            g.DrawString(text, 100, 50, c.anchor);
            const std::vector<engine::Label> labels = TakeLabels();
            ASSERT_EQ(labels.size(), 1u);
            EXPECT_EQ(labels[0].size, 12);
            EXPECT_NEAR(labels[0].x, c.x, 0.01f);
            EXPECT_NEAR(labels[0].y, c.y, 0.01f);
        }
    }
}

TEST_F(TextDrawingTest, ScalesLettersWithoutStretchingThem) {
    const FittedText fitted;
    // The smaller of the two scales sets the letter size, so 2 by 1 stays at 12. At 1 by 2 the
    // line is 24 high but its letters only 12, and they are centred in it: 50 + (24 - 12) / 2 =
    // 56.
    const struct {
        float scaleX, scaleY;
        int size;
        float y;
    } cases[] = {{2, 2, 24, 50}, {2, 1, 12, 50}, {1, 2, 12, 56}};
    for (const auto& c : cases) {
        const DrawingGuard scale = g.PushTransform(Matrix3x3::ScalingAbout(c.scaleX, c.scaleY));
        g.DrawString(u"A", 100, 50);
        const engine::Label label = TakeLabels().at(0);
        EXPECT_EQ(label.size, c.size);
        EXPECT_EQ(label.x, 100);
        EXPECT_EQ(label.y, c.y);
    }
}

TEST_F(TextDrawingTest, MakesRoomForTheLanguage) {
    // Without FittedText the 12 units become 10, and half of the difference moves the text down:
    // 50 + (12 - 10) / 2 = 51.
    g.DrawString(u"A", 100, 50);
    engine::Label label = TakeLabels().at(0);
    EXPECT_EQ(label.size, 10);
    EXPECT_EQ(label.y, 51) << "smaller letters keep their middle";

    // The override gives the size 20, which isn't reduced for the language, moves x to 100 + 3 and
    // halves y to 25. Its 64 anchors the text at the bottom, so the label begins at 25 - 20 = 5.
    const auto placement = TextPlacementOverride::FromSpec(u"20, +3, /2, 64");
    g.DrawString(u"A", 100, 50, Anchor::LeftTop, &placement);
    label = TakeLabels().at(0);
    EXPECT_EQ(label.size, 20);
    EXPECT_EQ(label.x, 103);
    EXPECT_EQ(label.y, 25 - 20);
    // The override's size holds for that one call; the style of the Graphics2D keeps its own.
    EXPECT_EQ(g.GetTextStyle().GetPixelSize(), 12);
}

TEST_F(TextDrawingTest, OldStylesTakeTheSizeOfANewLanguage) {
    const FittedText fitted;
    const TextStyle old;
    // The style was made at 100 percent and takes the new percentage when it is set: 12 * 75 / 100
    // = 9. The label keeps that size although the percentage is put back before the check.
    LetterScale::SetDefaultPercent(75);
    g.SetTextStyle(old);
    g.DrawString(u"Station", 0, 0);
    LetterScale::SetDefaultPercent(100);
    EXPECT_EQ(TakeLabels().at(0).size, 9);
}

TEST_F(TextDrawingTest, FadesWithTheBlending) {
    // Blend mode 1 turns the 128 into the label's alpha. Mode 0 leaves the label opaque and
    // darkens its colour instead, from 255 to 128.
    const DrawingGuard blend = g.PushBlend(1, 128, 127);
    g.DrawString(u"A", 0, 0);
    g.SetBlend(0, 128, 0);
    g.DrawString(u"A", 0, 0);
    const std::vector<engine::Label> labels = TakeLabels();
    EXPECT_EQ(labels.at(0).colour, (engine::Colour{255, 0, 0, 128}));
    EXPECT_EQ(labels.at(1).colour, (engine::Colour{128, 0, 0, 255}));
}

TEST_F(TextDrawingTest, OutlinesAreCopiesAroundTheText) {
    const FittedText fitted;
    for (const Text& text : {Text(u"A"), Text(u"<c=00ff00>A</c>")}) {
        SCOPED_TRACE(text);
        g.DrawStringOutlined(text, 100, 50, Blue);
        const std::vector<engine::Label> labels = TakeLabels();
        ASSERT_EQ(labels.size(), 9u);
        // Eight copies come first and the text last, so it lies on top. Their offsets cancel out,
        // which makes the sums 8 * 100 and 8 * 50. With markup the copies still take the outline
        // colour, not that of the tag.
        float x = 0, y = 0;
        for (size_t i = 0; i < 8; ++i) {
            EXPECT_EQ(labels[i].colour, (engine::Colour{0, 0, 255, 255}));
            x += labels[i].x;
            y += labels[i].y;
        }
        EXPECT_EQ(x, 800);
        EXPECT_EQ(y, 400);
        EXPECT_EQ(labels[0].x, 99);
        EXPECT_EQ(labels[8].x, 100);
        EXPECT_NE(labels[8].colour, (engine::Colour{0, 0, 255, 255}));
    }
    // A shadow is three copies and then the text. The colour set before the call is back
    // afterwards.
    g.DrawStringShadowed(u"A", 100, 50, Blue);
    EXPECT_EQ(TakeLabels().size(), 4u);
    EXPECT_EQ(g.GetColor(), Red);
}

TEST_F(TextDrawingTest, FineOutlinesOfPlainTextsLoseARing) {
    // A plain text gets one ring more than the setting at a width of 1.5 but just the setting at
    // 0.5, and at least one. Markup keeps the extra ring even at 0.5. With 3 rings that makes 8 *
    // 3 + 1 = 25 labels.
    const struct {
        const char* name;
        Text text;
        float width;
        int32_t rings;
        size_t ringsDrawn;
    } cases[] = {
        {"wide", u"A", 1.5f, 2, 3},
        {"fine", u"A", 0.5f, 2, 2},
        {"never none", u"A", 0.5f, 0, 1},
        {"markup", u"<c=0>A", 0.5f, 2, 3},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Graphics2D::SetOutlineWidth(c.width);
        Graphics2D::SetOutlineRings(c.rings);
        g.DrawStringOutlined(c.text, 100, 50, Blue);
        const std::vector<engine::Label> labels = TakeLabels();
        ASSERT_EQ(labels.size(), 8 * c.ringsDrawn + 1);
        // The label before the last is the final copy of the outline, and it lies the full width
        // to the right.
        EXPECT_EQ(labels[labels.size() - 2].x, 100 + c.width);
    }
}

TEST_F(TextDrawingTest, MarkupCanBeAskedForWhileItIsOff) {
    // With the flag off the tags are drawn as letters, while the markup methods read them
    // regardless. Index 3 is the text after its three shadow copies, index 8 the text after its
    // eight outline copies.
    const DrawingGuard plain = g.PushMarkupFlag(false);
    g.DrawStringShadowed(u"<c=00ff00>A", 0, 0, Blue);
    EXPECT_EQ(TakeLabels().at(3).text, u"<c=00ff00>A");
    g.DrawMarkupStringShadowed(u"<c=00ff00>A", 0, 0, Blue);
    EXPECT_EQ(TakeLabels().at(3).colour, (engine::Colour{0, 255, 0, 255}));
    g.DrawMarkupStringOutlined(u"<c=00ff00>A", 0, 0, Blue);
    EXPECT_EQ(TakeLabels().at(8).text, u"A");
}

TEST_F(TextDrawingTest, LinesAreOneLabelUnlessTheyAreSpaced) {
    const FittedText fitted;
    g.DrawString(u"Up\nDown", 100, 50);
    EXPECT_EQ(TakeLabels().size(), 1u);

    // With a spacing each line becomes a label of its own, and a new TextBox starts with the same
    // spacing.
    Graphics2D::SetLineSpacing(5);
    g.DrawString(u"Up\nDown", 100, 50);
    EXPECT_EQ(TakeLabels().at(1).y, 50 + 12 + 5);
    EXPECT_EQ(TextBox().lineSpacing, 5);
}

TEST_F(TextDrawingTest, CountsForDevelopers) {
    DebugLog::BeginEventCount();
    g.ClearTarget();
    g.DrawStringShadowed(u"A", 0, 0, Blue);
    g.FillRect(0, 0, 1, 1);
    // The shadowed letter counts as four labels, since each copy is drawn separately.
    const std::map<Text, int32_t> expected = {
        {Text(u"clear"), 1}, {Text(u"label"), 4}, {Text(u"filled rectangle"), 1}};
    EXPECT_EQ(DebugLog::EndEventCount(), expected);
}

TEST_F(TextDrawingTest, FitsOneLineIntoAWidth) {
    // The width of 80 ends at 180, where the right anchor puts the end of the text. No height is
    // given, so centring puts the middle of the letters at y itself.
    g.DrawStringInBox(u"A long way to the next station", 100, 50, 80, Anchor::Right | Anchor::VCenter);
    const engine::Label label = TakeLabels().at(0);
    const float width = label.font->Width(label.text, label.size);
    EXPECT_LT(label.size, 10);
    EXPECT_LE(width, 80);
    EXPECT_NEAR(label.x + width, 180, 1);
    EXPECT_NEAR(label.y + label.size / 2.0f, 50, 1);
}

TEST_F(TextDrawingTest, FillsTheArgumentIn) {
    g.DrawStringFormat(u"Floor {0}", u"3", 0, 0);
    EXPECT_EQ(TakeLabels().at(0).text, u"Floor 3");
}

TEST_F(TextDrawingTest, LabelsShrinkToTheirWidth) {
    const FittedText fitted;
    TextEffectLabel label(u"Central station");
    label.size = 20;
    label.effect = TextEffectLabel::Effect::Shadow;
    label.maxWidth = 80;
    Graphics2D::SetOutlineWidth(0.5f);
    label.Draw(g, 100, 50);
    const std::vector<engine::Label> labels = TakeLabels();
    ASSERT_EQ(labels.size(), 4u);
    EXPECT_LE(labels[3].font->Width(labels[3].text, labels[3].size), 80);
    // At its full size of 20 the middle would be 50 + 20 / 2 = 60, and shrinking doesn't move it.
    EXPECT_NEAR(labels[3].y + labels[3].size / 2.0f, 60, 0.01f) << "it keeps its middle";
    EXPECT_EQ(labels[0].x, 101) << "its shadow is no outline";

    // Half of 40 is the 20 from before, so the fitted size must come out the same. The style is
    // set again after each change of the percentage so that the Graphics2D takes it over.
    LetterScale::SetDefaultPercent(50);
    g.SetTextStyle({});
    label.size = 40;
    label.Draw(g, 100, 50);
    LetterScale::SetDefaultPercent(100);
    g.SetTextStyle({});
    EXPECT_EQ(TakeLabels().at(0).size, labels[0].size) << "no more than it must, in any language";

    label.maxWidth = 1;  // there's an end to it
    label.Draw(g, 100, 50);
    EXPECT_EQ(TakeLabels().at(0).size, 5);
}

TEST_F(TextDrawingTest, NeedsNoNewMemoryForLabelsOfTheLastFrame) {
    std::vector<Text> labels;
    // The texts are made beforehand, so that building strings isn't counted as part of drawing.
    for (int i = 0; i < 500; ++i) labels.push_back(Text::FromUtf8("Platform " + std::to_string(i)));
    const auto drawFrame = [&] {
        renderer.BeginFrame({400, 300});
        g.ResetState();
        for (const Text& label : labels) {
            g.DrawString(label, 10, 10, Anchor::Center);
            g.DrawStringOutlined(label, 10, 30, Blue);
        }
    };
    // The first frame may allocate while it fills the caches. The counter starts after it, and the
    // second frame draws the same 500 texts, plain and outlined.
    drawFrame();
    const AllocationCounter allocations;
    drawFrame();
    EXPECT_EQ(allocations.Count(), 0);
}
