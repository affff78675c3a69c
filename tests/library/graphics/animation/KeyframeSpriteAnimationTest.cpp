/*
 * Tests sampling, playback and drawing of keyframe animations that MakeAnimation builds from short
 * descriptions. Sampling a track at a time gives a part with its place, size and mirroring, and
 * drawing sends parts through Graphics2D to a recording renderer. The fixture reads the recorded
 * calls back as rounded boxes and then drops them, so each comparison covers what was drawn since
 * the one before. Times from 10000 on mean the same frames mirrored across. Later tests divide
 * tracks into depth groups and build areas, frames and bars of any size from parts.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/AllocationCounter.h"
#include "tests/library/graphics/animation/TestAnimation.h"

using namespace vorel;

namespace {

constexpr AnimationTrack First(0), Second(1);

std::string Describe(const IntRect& box) {
    std::ostringstream text;
    text << box.x << ' ' << box.y << ' ' << box.width << ' ' << box.height;
    return text.str();
}

/// Its box, or "-" when the track shows nothing.
std::string Describe(const std::optional<AnimationPart>& part) {
    return part ? Describe(part->GetBox()) : "-";
}

class KeyframeDrawingTest : public testing::Test {
protected:
    /// What was drawn since the last call, each as its box, and for a picture the piece that it shows.
    /// Mirrored pieces have a negative size. Rounded, since pictures reach a little over their edges.
    std::vector<std::string> TakeDrawn() {
        std::vector<std::string> drawn;
        for (const auto& call : renderer.Calls()) {
            // Vertices 0 and 2 are opposite corners. They are put in order by position and take
            // their texture coordinates along, so mirroring shows in the piece of the picture and
            // not in the box.
            engine::Vertex from = call.vertices[0], to = call.vertices[2];
            if (to.x < from.x) std::swap(from.x, to.x), std::swap(from.u, to.u);
            if (to.y < from.y) std::swap(from.y, to.y), std::swap(from.v, to.v);
            drawn.push_back(DescribeRounded(from.x, from.y, to.x, to.y));
            if (call.paint.texture) drawn.back() += " < " + DescribeRounded(from.u, from.v, to.u, to.v);
        }
        // Starting a new frame drops the recorded calls; otherwise the next result would contain
        // these again.
        renderer.BeginFrame({400, 300});
        return drawn;
    }
    // Rounds the edges and takes the size from the rounded edges, so boxes that share an edge
    // still share it afterwards.
    static std::string DescribeRounded(float left, float top, float right, float bottom) {
        const int x = int(std::lround(left)), y = int(std::lround(top));
        return Describe(IntRect{x, y, int(std::lround(right)) - x, int(std::lround(bottom)) - y});
    }
    // Gives the animation two pictures, of 64 x 32 and 20 x 20 pixels. A whole wheel is therefore
    // expected as 20 x 20.
    Ref<KeyframeSpriteAnimation> MakeWithPictures(std::string_view description) {
        const auto animation = MakeAnimation(description);
        const auto images = MakeRef<ImageSet>();
        images->images = {ImageTexture::Create(64, 32), ImageTexture::Create(20, 20)};
        animation->SetPackImages(images);
        return animation;
    }

    using Boxes = std::vector<std::string>;
    // Must be declared before g, which is built from it.
    engine::RecordingRenderer renderer{{400, 300}};
    Graphics2D g{renderer};
};

}  // namespace

TEST(KeyframeSpriteAnimation, MovesInStraightLinesBetweenKeyframes) {
    const auto animation = MakeAnimation(
        "length 20\n"
        "2   box 4 6  at 10 0\n"
        "12  box 8 8  at 0 100\n"
        "15  nothing\n");
    // Between 2 and 12, x falls from 10 to 0 and y rises from 0 to 100. Time 5 is three tenths of
    // the way, so x is 10 - 3 = 7 and y is 30.
    const struct {
        int32_t time;
        const char* box;
    } cases[] = {
        {1, "-"},         // before the first keyframe
        {2, "10 0 4 6"},  //
        {5, "7 30 4 6"},  // steps are rounded towards zero
        {11, "1 90 4 6"},
        {12, "0 100 8 8"},  // the size changes at the keyframe
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.time);
        EXPECT_EQ(Describe(animation->SampleTrack(c.time, First)), c.box);
    }
    // Nothing is a part that shows nothing and lasts to the end of the animation; past the end, at
    // 20, there is no part.
    EXPECT_EQ(animation->SampleTrack(19, First)->kind, AnimationPart::Nothing);
    EXPECT_FALSE(animation->SampleTrack(20, First));
    EXPECT_TRUE(animation->IsBlankAt(0) && animation->IsBlankAt(15));
    EXPECT_FALSE(animation->IsBlankAt(14));
    EXPECT_THROW(animation->SampleTrack(0, Second), IndexError);
    // Sampling must not allocate. The counter covers this loop alone, as the descriptions further
    // down make strings.
    const AllocationCounter allocations;
    for (const auto& part : animation->SampleAllTracks(5)) EXPECT_TRUE(part);
    EXPECT_EQ(allocations.Count(), 0);

    EXPECT_EQ(Describe(animation->GetFrameBounds(5)), "7 30 4 6");
    EXPECT_EQ(Describe(animation->GetFrameBounds(1)), "0 0 0 0");
    // The union over all times: x reaches from 0 to 10 + 4 at time 2, y from 0 to 100 + 8 at time
    // 12.
    EXPECT_EQ(Describe(animation->GetBounds()), "0 0 14 108");
    EXPECT_THROW(animation->GetFrameBounds(20), IndexError);
}

TEST(KeyframeSpriteAnimation, Mirrors) {
    const auto animation = MakeAnimation(
        "length 9\n"
        "track\n picture sheet  cell 0 0 9 6  at 4 1\n"
        "track\n edge 1 2 3 4  at 5 6\n");
    const auto describeEdge = [](const AnimationPart& edge) {
        return Describe(edge.GetBox()) + ", " + std::to_string(edge.sourceX) + " " +
               std::to_string(edge.sourceY);
    };
    // Mirrored across, columns 4 to 12 go to -12 to -4, so x becomes 1 - x - width. Mirrored down,
    // y becomes -y - height, here -1 - 6 = -7. An edge just has the signs of its numbers turned.
    // Mirroring by the time and by SetMirror cancel each other out, so both together give the
    // plain pose.
    const struct {
        const char* name;
        bool x, y;
        int32_t time;
        const char *picture, *edge;
        bool flipX, flipY;
    } cases[] = {
        {"not at all", false, false, 5, "4 1 9 6", "5 6 3 4, 1 2", false, false},
        {"by the time", false, false, 10005, "-12 1 9 6", "-5 6 -3 4, -1 2", true, false},
        {"across", true, false, 5, "-12 1 9 6", "-5 6 -3 4, -1 2", true, false},
        {"across and back", true, false, 10005, "4 1 9 6", "5 6 3 4, 1 2", false, false},
        {"down", false, true, 5, "4 -7 9 6", "5 -6 3 -4, 1 -2", false, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        animation->SetMirror(c.x, c.y);
        const auto picture = animation->SampleTrack(c.time, First);
        EXPECT_EQ(Describe(picture), c.picture);
        EXPECT_EQ(picture->flipX, c.flipX);
        EXPECT_EQ(picture->flipY, c.flipY);
        EXPECT_EQ(describeEdge(*animation->SampleTrack(c.time, Second)), c.edge);
        // The edge adds nothing to the bounds, which equal the box of the picture in each case.
        EXPECT_EQ(Describe(animation->GetFrameBounds(c.time)), c.picture);
    }
}

TEST_F(KeyframeDrawingTest, CopiesRunByThemselves) {
    const auto animation = MakeAnimation("box 1 1\nat 5 0\nat 9 0\n");
    animation->SetMirror(true, false);
    // The three keyframes carry no times and make three frames. Tick returns true when a step
    // completes the period, here on the third call.
    EXPECT_FALSE(animation->Tick());
    // The copy takes over neither the time nor the mirroring: it stands at 0 and shows the box at
    // 5, where the original has it at -5.
    const auto copy = KeyframeSpriteAnimation::CreateCopy(*animation);
    EXPECT_FALSE(animation->Tick());
    EXPECT_TRUE(animation->Tick());
    EXPECT_EQ(copy->GetCurrentTime(), 0);
    EXPECT_EQ(Describe(copy->SampleTrack(1, First)), "5 0 1 1");
    // The time is wrapped within the mirrored range: 7 becomes 1 in a period of 3, and the 10000
    // stays.
    EXPECT_EQ(animation->WrapTime(10007), 10001);

    // A failed load leaves the animation empty instead of keeping its old frames, so ticking and
    // drawing must cope with a period of 0. The copy keeps its three frames.
    EXPECT_THROW(animation->LoadFromBytes({0xFF, 0, 1}), Error);
    EXPECT_EQ(animation->GetPeriod(), 0);
    EXPECT_FALSE(animation->Tick());
    animation->DrawAnchoredAtTime(g, 0, 0, 0, Anchor::Center, Second);  // nothing
    EXPECT_EQ(copy->GetPeriod(), 3);
}

TEST_F(KeyframeDrawingTest, CanGoOnWhenTheyAreDrawn) {
    const auto animation = MakeAnimation("box 1 1\nat 5 0\n");
    KeyframeSpriteAnimation::SetAutoAdvance(true);
    {
        // Drawn, and so registered, but destroyed before the advance, which therefore must not
        // reach for it any more.
        const auto gone = MakeAnimation("box 1 1\n");
        gone->Draw(g, 0, 0);
    }
    animation->Draw(g, 0, 0);
    animation->Draw(g, 0, 0);
    animation->Tick();
    KeyframeSpriteAnimation::AdvanceRegistered();
    KeyframeSpriteAnimation::ClearRegistrations();
    EXPECT_EQ(animation->GetCurrentTime(), 1);
    // With the registrations cleared, a further advance finds nobody to move and the time stays at
    // 1.
    KeyframeSpriteAnimation::AdvanceRegistered();
    EXPECT_EQ(animation->GetCurrentTime(), 1);
    // The setting is shared by all animations and would otherwise leak into the tests that follow.
    KeyframeSpriteAnimation::SetAutoAdvance(false);
    animation->Rewind();
    EXPECT_EQ(animation->GetCurrentTime(), 0);
}

TEST(KeyframeSpriteAnimation, IsCutIntoDepthGroups) {
    const auto animation = MakeAnimation(
        "track floor\n    box 10 10\n"
        "track\n          depth  at 7 40\n"
        "track\n          point -99\n"
        "track pillar\n   box 4 30  at 5 10\n"
        "track\n          nothing\n"
        "track capital\n  box 8 2  at 3 8\n"
        "track\n          edge 10 5 -3 2  at 20 30\n"
        "track wall\n     line 10 0\n");
    const auto describe = [&](int32_t scale) {
        std::ostringstream text;
        // A depth or edge track closes the group before it. The next group begins at the first
        // track that shows something, so the point in track 2 is passed over, while the empty
        // track 4 in the middle is spanned. The box is one larger than the union of its parts: x
        // from 3 to 11 and y from 8 to 40 give 3 8 9 33.
        for (const AnimationDepthGroup& group : animation->GetDepthGroups(0, scale)) {
            text << group.firstTrack << '-' << group.GetLastTrack() << " at " << group.depth;
            text << (group.usesDefaultDepth ? " by default" : "") << ", " << Describe(group.box) << '\n';
        }
        return text.str();
    };
    EXPECT_EQ(describe(1),
              "0-0 at 0 by default, 0 0 11 11\n"
              "3-5 at 40, 3 8 9 33\n"
              "7-7 at 17 by default, 0 0 11 1\n");
    // The scale applies to a depth that the animation sets, 40 becoming 80, but neither to default
    // depths nor to the boxes.
    EXPECT_EQ(describe(2),
              "0-0 at 0 by default, 0 0 11 11\n"
              "3-5 at 80, 3 8 9 33\n"
              "7-7 at 17 by default, 0 0 11 1\n");
    const auto groups = animation->GetDepthGroups(0, 1);
    EXPECT_EQ(groups[1].anchorX, 7);
    EXPECT_EQ(groups[1].anchorY, 40);
    // An edge gives two lines from one starting point: from 20 30 to 20 + 10, 30 + 5 and from 20
    // 30 to 20 - 3, 30 + 2.
    EXPECT_EQ(groups[2].edgePoints, (std::vector<int32_t>{20, 30, 30, 35, 20, 30, 17, 32}));
    // Mirrored both ways about the given position: 100 + 1 - 3 - 9 = 89 and 0 + 1 - 8 - 33 = -40.
    EXPECT_EQ(Describe(groups[1].GetBounds({.x = true, .y = true}, 100, 0)), "89 -40 9 33");
    EXPECT_TRUE(animation->GetDepthGroups(1, 1).empty());
}

TEST_F(KeyframeDrawingTest, DrawsWhereItIsAnchored) {
    const auto animation = MakeWithPictures(
        "length 10\n"
        "track\n point -99  at 90 90\n"
        "track\n picture sheet  cell 4 2 20 30  at -10 -30\n"
        "9 at 8 -30\n");
    // 10010 wraps to frame 0 in its mirrored pose. The picture reaches equally far to both sides
    // of 100, so it stays in place and just its piece is read backwards, from 24 to 4.
    animation->DrawAtTime(g, 100, 100, 10010);
    EXPECT_EQ(TakeDrawn(), Boxes{"90 70 20 30 < 24 2 -20 30"});

    const auto box = MakeAnimation("box 20 30  at -10 -30\n");
    // An anchor puts that side of the frame's box on the given point, and a direction it leaves
    // open keeps the animation's own offset. Right alone gives 100 - 20 = 80 across but still 100
    // - 30 = 70 down.
    const struct {
        int32_t anchor;
        const char* drawn;
    } cases[] = {
        {0, "90 70 20 30"},
        {Anchor::HCenter | Anchor::Bottom, "90 70 20 30"},
        {Anchor::LeftTop, "100 100 20 30"},
        {Anchor::Right, "80 70 20 30"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.anchor);
        box->DrawAnchored(g, 100, 100, c.anchor);
        EXPECT_EQ(TakeDrawn(), Boxes{c.drawn});
    }
    // Holds for the rest of the test, as long as the guard lives. The scaling works about the
    // drawing position: the left edge, 10 before 100, moves to 20 before it.
    const DrawingGuard twice = g.PushTransform(Matrix3x3::ScalingAbout(2, 2));
    box->Draw(g, 100, 100);
    EXPECT_EQ(TakeDrawn(), Boxes{"80 40 40 60"});

    // The offset is scaled too, so 80 40 becomes 80 + 6 and 40 + 8. Drawing with an anchor leaves
    // it out.
    box->SetDrawOffset(3, 4);
    box->Draw(g, 100, 100);
    box->DrawAnchored(g, 100, 100, Anchor::LeftTop);
    EXPECT_EQ(TakeDrawn(), (Boxes{"86 48 40 60", "100 100 40 60"}));
}

TEST_F(KeyframeDrawingTest, LeavesPicturesFlippedForACallerWhoFlipsThem) {
    const auto animation = MakeWithPictures("track\n picture wheel  mirror down\ntrack\n picture wheel\n");
    // The caller's transform turns a picture across. It applies to the second wheel, which has no
    // mirroring of its own; the first shows just its own mirroring down. Drawing may change the
    // field on the way but has to put the caller's value back.
    g.imageTransform = 1;
    animation->Draw(g, 0, 0);
    EXPECT_EQ(TakeDrawn(), (Boxes{"0 0 20 20 < 0 20 20 -20", "0 0 20 20 < 20 0 -20 20"}));
    EXPECT_EQ(g.imageTransform, 1);
}

TEST_F(KeyframeDrawingTest, BlendsByTheOpacityOfThePart) {
    const auto animation = MakeAnimation(
        "track\n box 1 1  color FF0000\n"
        "track\n box 1 1  color FF0000  opacity 50\n"
        "track\n box 1 1  color FF0000  opacity 50  blend add\n");
    animation->Draw(g, 0, 0);
    // The colours are already multiplied by the opacity: 50 percent of 255 is 128, for red as well
    // as for alpha. Adding keeps that red but sets alpha to 0.
    const auto colourOf = [&](size_t call) { return renderer.Calls()[call].vertices[0].colour; };
    // Ends the test on a mismatch, since the lines below index into the calls.
    ASSERT_EQ(renderer.Calls().size(), 3u);
    EXPECT_EQ(colourOf(0), (engine::Colour{255, 0, 0, 255}));
    EXPECT_EQ(colourOf(1), (engine::Colour{128, 0, 0, 128}));  // hides half of what lies beneath
    EXPECT_EQ(colourOf(2), (engine::Colour{128, 0, 0, 0}));    // hides nothing
}

TEST_F(KeyframeDrawingTest, DrawsWhatStandsFartherBackFirst) {
    const auto scene = MakeAnimation(
        "track\n depth  at 0 40\n"
        "track pillar\n box 1 40\n"
        "track\n depth  at 0 0\n"
        "track floor\n box 2 2\n");
    const auto passenger = MakeAnimation("box 3 3\n");
    // The batch has to hold back what is drawn until EndBatch, so that parts of both animations
    // can be sorted together. The floor has depth 100, the passenger 120 and the pillar 100 + 40,
    // so the passenger comes between two parts of the same scene. The third coordinate is a
    // height, which lifts the passenger from 120 to 110.
    g.BeginBatch();
    scene->DrawDepthSorted(g, {0, 100, 0}, 0);
    passenger->DrawDepthSorted(g, {0, 120, 10}, 0);
    g.EndBatch();
    EXPECT_EQ(TakeDrawn(), (Boxes{"0 100 2 2", "0 110 3 3", "0 100 1 40"}));
}

TEST_F(KeyframeDrawingTest, FillsAreasWithAPart) {
    const auto animation = MakeWithPictures(
        "track\n picture sheet  cell 8 4 16 16  at 1 2\n"
        "track\n box -5 3\n");
    // Tiles repeat the 16 x 16 piece and cut the last one: 40 is 16 + 16 + 8, and 20 is 16 + 4. A
    // size of -1 means the part's own. Stretch draws all 16 columns over 40, while Single shows
    // the first 10 rows and stops. In percent, 50 cuts the piece to 8 columns and 200 stretches
    // its 16 rows over 32. Extend repeats the last column, 8 + 15 = 23, and the last row, 4 + 15 =
    // 19.
    const struct {
        const char* name;
        int32_t width, height;
        Fit fitX, fitY;
        Boxes drawn;
    } cases[] = {
        {"tiles",
         40,
         20,
         Fit::Tile,
         Fit::Tile,
         {"1 2 16 16 < 8 4 16 16",
          "17 2 16 16 < 8 4 16 16",
          "33 2 8 16 < 8 4 8 16",
          "1 18 16 4 < 8 4 16 4",
          "17 18 16 4 < 8 4 16 4",
          "33 18 8 4 < 8 4 8 4"}},
        {"own size", -1, -1, Fit::Tile, Fit::Extend, {"1 2 16 16 < 8 4 16 16"}},
        {"stretched and cut", 40, 10, Fit::Stretch, Fit::Single, {"1 2 40 10 < 8 4 16 10"}},
        {"in percent", 50, 200, Fit::Percent, Fit::Percent, {"1 2 8 32 < 8 4 8 16"}},
        {"last pixels drawn out",
         40,
         20,
         Fit::Extend,
         Fit::Extend,
         {"1 2 16 16 < 8 4 16 16",
          "17 2 24 16 < 23 4 1 16",
          "1 18 16 4 < 8 19 16 1",
          "17 18 24 4 < 23 19 1 1"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        animation->DrawPartInRect(g, 0, 0, c.width, c.height, 0, First, c.fitX, c.fitY);
        EXPECT_EQ(TakeDrawn(), c.drawn);
    }
    // Steps of -5 would lead away from the far edge and never fill the area, so a part of negative
    // width has to draw nothing.
    animation->TileTrack(g, 0, 0, 40, 20, 0, Second);
    EXPECT_EQ(TakeDrawn(), Boxes());
    // The size is in percent here: 150 percent of 16 columns is 24, one whole tile and a half. The
    // second track again adds nothing.
    animation->TileAllTracks(g, 0, 0, 150, 100, 0);
    EXPECT_EQ(TakeDrawn(), (Boxes{"1 2 16 16 < 8 4 16 16", "17 2 8 16 < 8 4 8 16"}));
}

TEST_F(KeyframeDrawingTest, DrawsFramesOfAnySize) {
    // Nine consecutive tracks form the frame, row by row from the top left. The corners keep their
    // 4 x 4, and the sides and the middle, 99 long here, are fitted to the size asked for.
    const auto inside = MakeAnimation(
        "track\n box 4 4\n          track\n box 99 4  at 4 0\n    track\n box 4 4  at 103 0\n"
        "track\n box 4 99  at 0 4\n track\n box 99 99  at 4 4\n   track\n box 4 99  at 103 4\n"
        "track\n box 4 4  at 0 103\n track\n box 99 4  at 4 103\n track\n box 4 4  at 103 103\n");
    // These corners lie within the frame, so they take 4 from each side and leave a middle of 20 -
    // 8 = 12 by 16 - 8 = 8.
    inside->DrawBox(g, 10, 20, 20, 16, 0, First);
    EXPECT_EQ(TakeDrawn(),
              (Boxes{"10 24 4 8",
                     "14 24 12 8",
                     "26 24 4 8",  // left, middle, right
                     "14 20 12 4",
                     "10 20 4 4",
                     "26 20 4 4",  // top
                     "14 32 12 4",
                     "10 32 4 4",
                     "26 32 4 4"}));  // bottom

    // Here the border has negative places and lies outside the middle. The middle fills the whole
    // 20 x 16, and the border is added around it, beginning at 10 - 4 = 6 and 20 - 4 = 16.
    const auto outside = MakeAnimation(
        "track\n box 4 4  at -4 -4\n track\n box 99 4  at 0 -4\n track\n box 4 4  at 99 -4\n"
        "track\n box 4 99  at -4 0\n track\n box 99 99\n          track\n box 4 99  at 99 0\n"
        "track\n box 4 4  at -4 99\n track\n box 99 4  at 0 99\n track\n box 4 4  at 99 99\n");
    outside->DrawBox(g, 10, 20, 20, 16, 0, First);
    EXPECT_EQ(TakeDrawn(),
              (Boxes{"6 20 4 16",
                     "10 20 20 16",
                     "30 20 4 16",  //
                     "10 16 20 4",
                     "6 16 4 4",
                     "30 16 4 4",  //
                     "10 36 20 4",
                     "6 36 4 4",
                     "30 36 4 4"}));
}

TEST_F(KeyframeDrawingTest, DrawsBarsOfAnyLength) {
    // Once as tracks, once as frames
    const auto tracks =
        MakeAnimation("track\n box 4 4\n track\n box 99 4  at 4 0\n track\n box 4 4  at 103 0\n");
    const auto frames = MakeAnimation("box 4 4\n box 99 4  at 4 0\n box 4 4  at 103 0\n");
    // The middle comes first and gets what the caps leave over: 30 - 4 - 4 = 22. The caps follow
    // at both ends.
    const Boxes bar = {"14 20 22 4", "10 20 4 4", "36 20 4 4"},
                thickBar = {"14 20 22 8", "10 20 4 8", "36 20 4 8"};
    tracks->DrawBarX(g, 10, 20, 30, 0, First);
    EXPECT_EQ(TakeDrawn(), bar);
    // Takes the three pieces from successive frames of one track instead of neighbouring tracks;
    // the drawn bar has to be the same.
    frames->DrawFrameBarX(g, 10, 20, 30, 0);
    EXPECT_EQ(TakeDrawn(), bar);
    tracks->DrawBarXScaled(g, 10, 20, 30, 8, 0, First);
    EXPECT_EQ(TakeDrawn(), thickBar);
    frames->DrawFrameBarXScaled(g, 10, 20, 30, 8, 0);
    EXPECT_EQ(TakeDrawn(), thickBar);
    // A thickness of -1 stands for that of the parts themselves, so the result is the thin bar
    // again.
    tracks->DrawBarXScaled(g, 10, 20, 30, -1, 0, First);
    EXPECT_EQ(TakeDrawn(), bar);
    // A length of 5 is less than the 8 that both caps need. The middle is left out, and the caps
    // stand side by side beyond the length asked for.
    tracks->DrawBarX(g, 10, 20, 5, 0, First);  // as long as its caps
    EXPECT_EQ(TakeDrawn(), (Boxes{"10 20 4 4", "14 20 4 4"}));

    const auto upright =
        MakeAnimation("track\n box 6 4\n track\n box 6 99  at 0 4\n track\n box 6 4  at 0 103\n");
    // The same layout turned upright: the middle gets 30 - 4 - 4 = 22 and begins below the upper
    // cap, at 24.
    upright->DrawBarY(g, 10, 20, 30, 0, First);
    EXPECT_EQ(TakeDrawn(), (Boxes{"10 24 6 22", "10 20 6 4", "10 46 6 4"}));
    const DrawingGuard twice = g.PushTransform(Matrix3x3::ScalingAbout(2, 2));
    // The bar is laid out first and then doubled about 10 20: the width 12 becomes 24, each cap 8
    // and the middle 44. The lower cap therefore begins at 20 + 8 + 44 = 72.
    upright->DrawBarYScaled(g, 10, 20, 12, 30, 0, First);
    EXPECT_EQ(TakeDrawn(), (Boxes{"10 28 24 44", "10 20 24 8", "10 72 24 8"}));
}
