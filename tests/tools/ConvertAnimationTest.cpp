#include <gtest/gtest.h>

#include <string>

#include "library/foundation/values/Error.h"
#include "tests/library/graphics/animation/TestAnimation.h"

using namespace vorel;

namespace {

/// All that a track shows, frame by frame.
std::string Describe(const KeyframeSpriteAnimation& animation, int32_t track) {
    std::string text;
    for (int32_t time = 0; time < animation.GetPeriod(); ++time) {
        const auto part = animation.SampleTrack(time, AnimationTrack(track));
        if (!text.empty()) text += ", ";
        text += part ? std::to_string(part->kind) + " " + std::to_string(part->sourceX) + " at " +
                           std::to_string(part->x) + " " + std::to_string(part->y)
                     : "-";
    }
    return text;
}

}  // namespace

TEST(ConvertAnimation, FollowsTheDescription) {
    const struct {
        const char* name;
        const char* description;
        const char* firstTrack;
    } cases[] = {
        {"one still picture", "picture wheel", "1 0 at 0 0"},
        {"frame by frame",
         "picture 0\n picture wheel center 0 0\n picture sheet # its middle stays",
         "0 0 at 0 0, 1 0 at -10 -10, 0 0 at -32 -16"},
        {"a foot", "picture pictures/wheel.png  foot 5 7", "1 0 at -5 -13"},
        {"a strip of cells",
         "picture sheet  cell 0 0 16 32  strip 3 2",
         "0 0 at 0 0, 0 0 at 0 0, 0 16 at 0 0, 0 16 at 0 0, 0 32 at 0 0, 0 32 at 0 0"},
        {"there and back",
         "length 4\n box 1 1\n 2 at 2 0\n 4 at 0 0",
         "-2 0 at 0 0, -2 0 at 1 0, -2 0 at 2 0, -2 0 at 1 0"},
        {"a larger picture around the same place",
         "picture wheel  center 9 0\n 3 picture sheet  center 9 0",
         "1 0 at -1 -10, 1 0 at -1 -10, 1 0 at -1 -10, 0 0 at -23 -16"},
        {"a jump", "box 1 1\n 3 jump at 9 0", "-2 0 at 0 0, -2 0 at 0 0, -2 0 at 0 0, -2 0 at 9 0"},
        {"stays to the end", "length 3\n box 1 1", "-2 0 at 0 0, -2 0 at 0 0, -2 0 at 0 0"},
        {"points with and without a value",
         "picture sheet cell 7 0 1 1\n point -99 at 1 2\n point -99 value 5 at 1 2\n point -99 at 1 2",
         "0 7 at 0 0, -99 0 at 1 2, -99 5 at 1 2, -99 0 at 1 2"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Describe(*MakeAnimation(c.description), 0), c.firstTrack);
    }

    const auto animation = MakeAnimation(
        "bounds 1 2 3 4\n"
        "track lamp\n"
        "picture sheet  mirror both  opacity 40  blend add\n"
        "track\n"
        "frame 5 6  color 102030\n");
    const AnimationPart lamp = *animation->SampleTrack(0, AnimationTrack(0));
    EXPECT_TRUE(lamp.flipX && lamp.flipY);
    EXPECT_EQ(lamp.blend, 2);
    EXPECT_EQ(lamp.color.A(), 102);
    EXPECT_EQ(animation->SampleTrack(0, AnimationTrack(1))->color, ColorArgb(0x10, 0x20, 0x30));
    EXPECT_EQ(animation->GetFrameBoundsPreferExplicit(0).height, 4);
}

TEST(ConvertAnimation, NamesTheLineThatIsWrong) {
    const struct {
        const char* description;
        const char* complaint;
    } cases[] = {
        {"# nothing yet\n", ": shows nothing"},
        {"\n picture weel", ":2: there is no picture \"weel\" in images.txt"},
        {"picture sheet cell 60 0 16 16", ":1: the cell lies outside of sheet.png"},
        {"picture sheet cell 0 0 16 32 strip 5 1", ":1: the cell lies outside of sheet.png"},
        {"at 3 4", ":1: say first what it shows"},
        {"box 3", ":1: something is missing at the end"},
        {"box 3 4.5", ":1: \"4.5\" should be a whole number"},
        {"box 3 4 color red", ":1: \"red\" should be a colour"},
        {"box 3 4 spin 5", ":1: unknown word \"spin\""},
        {"5 box 3 4\n 5 at 1 1", ":2: comes at 5, but the line before at 5"},
        {"length 5\n box 3 4\n 6 at 1 1", ":3: comes at 6, after the end"},
        {"point -8", ":1: the game looks for points by another number"},
        {"length 5 frames", ":1: too much: \"frames\""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.complaint);
        try {
            BuildAnimation(c.description);
            ADD_FAILURE() << "accepted";
        } catch (const Error& error) {
            EXPECT_NE(std::string(error.what()).find(std::string("test.animation") + c.complaint),
                      std::string::npos)
                << error.what();
        }
    }
}
