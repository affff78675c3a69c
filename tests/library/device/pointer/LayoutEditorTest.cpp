/*
 * Plays mouse drags into a LayoutEditor in a view of 240 by 240 and compares the last rectangle in
 * its list after each.
 */
#include <gtest/gtest.h>

#include "library/device/pointer/LayoutEditor.h"

namespace vorel {
namespace {

TEST(LayoutEditor, DrawsMovesAndRemovesRectangles) {
    LayoutEditor editor;
    const auto drag = [&](IntPair from, IntPair to) {
        editor.Update({.place = from, .leftWentDown = true, .leftHeld = true}, {240, 240});
        editor.Update({.place = to, .leftHeld = true}, {240, 240});
        editor.Update({.place = to}, {240, 240});
        return editor.GetRectangles().back().ToString();
    };
    const auto text = [](IntRect rectangle) { return rectangle.ToString(); };

    // The corners are put in order and 300 is cut to 240, so the height is 240 - 50 = 190.
    EXPECT_EQ(drag({50, 50}, {10, 300}), text({10, 50, 40, 190})) << "not beyond the view";
    // The press misses the corner at 50, 50 slightly and still grabs it.
    EXPECT_EQ(drag({52, 47}, {60, 60}), text({10, 60, 50, 180})) << "by its upper right corner";
    EXPECT_EQ(drag({8, 242}, {0, 100}), text({0, 60, 60, 40})) << "by its lower left one";
    EXPECT_EQ(drag({30, 80}, {31, 81}), text({30, 80, 1, 1})) << "a second one";

    editor.Update({.rightWentDown = true}, {240, 240});
    EXPECT_EQ(editor.GetRectangles().size(), 1u);
    editor.Update({.rightWentDown = true}, {240, 240});
    // With nothing left, a further right click does no harm.
    editor.Update({.rightWentDown = true}, {240, 240});
    EXPECT_TRUE(editor.GetRectangles().empty());
}

}  // namespace
}  // namespace vorel
