/*
 * Runs PlaceWindow over a table of window kinds, view sizes and bottom screens, and compares both
 * coordinates of the place it returns.
 */
#include <gtest/gtest.h>

#include "game/screens/ScreenBase.h"
#include "game/windows/WindowKind.h"

namespace game {
namespace {

TEST(WindowKind, IsPlacedByTheScreenBeneath) {
    // The numbers fit a window of 240 by 240. In a 480 by 360 view, centring gives (120, 60), and
    // help pages go 13 lower, to (120, 73). A 240 by 240 view leaves nothing to centre, so the 13
    // alone remain.
    const struct {
        const char* name;
        WindowKind kind;
        vorel::IntPair view;
        ScreenId bottom;
        vorel::IntPair expected;
    } cases[] = {
        {"centred, and a little lower", WindowKind::HelpPages, {480, 360}, ScreenId::Field, {120, 73}},
        {"no room to centre", WindowKind::HelpPages, {240, 240}, ScreenId::Field, {0, 13}},
        {"the menu keeps its corner", WindowKind::PlayMenu, {480, 360}, ScreenId::Field, {0, 0}},
        {"but only in play", WindowKind::PlayMenu, {480, 360}, ScreenId::Boot, {120, 60}},
        {"the settings stay in a low view", WindowKind::Settings, {480, 244}, ScreenId::Field, {120, 3}},
        {"beneath the title's logo", WindowKind::Message, {480, 300}, ScreenId::Title, {0, 40}},
        {"as far as there is room", WindowKind::Unused11, {480, 300}, ScreenId::Title, {120, 30}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const vorel::IntPair place = PlaceWindow(c.kind, c.view, c.bottom);
        EXPECT_EQ(place.x, c.expected.x);
        EXPECT_EQ(place.y, c.expected.y);
    }
}

}  // namespace
}  // namespace game
