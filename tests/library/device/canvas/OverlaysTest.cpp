/*
 * Measures what the device draws over its screens: the cursor with its click pulse, the overlay of
 * touch regions and the marker for new languages. A drawing call is replayed into a recording
 * renderer and its vertices are reduced to one box, so a width of zero means nothing was drawn.
 * Between measurements the tests move the cursor, add a region or change the stored language
 * state.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <set>

#include "engine/drawing/RecordingRenderer.h"
#include "library/device/canvas/LanguageMarker.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/text/languages/TextResources.h"
#include "tests/CommonPack.h"
#include "tests/library/device/TestDevice.h"

namespace vorel {
namespace {

/// What the device draws over the screens.
class Overlays : public Device {
protected:
    /// The box around all that is drawn, in pixels; an empty one for nothing.
    static FloatRect BoundsOf(const std::function<void(Graphics2D&)>& draw) {
        engine::RecordingRenderer renderer;
        Graphics2D g(renderer);
        draw(g);
        // Ordered sets keep the extremes at their ends: vertices at x 10, 40 and 25 give a box
        // that starts at 10 and is 30 wide.
        std::set<float> across, down;
        for (const auto& call : renderer.Calls())
            for (const engine::Vertex& vertex : call.vertices) across.insert(vertex.x), down.insert(vertex.y);
        // An empty set has no first element to dereference below.
        if (across.empty()) return {};
        return {*across.begin(),
                *down.begin(),
                *across.rbegin() - *across.begin(),
                *down.rbegin() - *down.begin()};
    }

    const CommonPack pictures;
};

TEST_F(Overlays, AShownClickMovesTheCursorAndPulsesButPressesNothing) {
    const auto cursorWidth = [&] { return BoundsOf([&](Graphics2D& g) { device.DrawOverlay(g); }).width; };
    device.cursor.CycleCursorMode();
    Frame(20);
    device.cursor.SetCursorPosition(600, 300);
    const float plain = cursorWidth();
    ASSERT_GT(plain, 0);

    device.cursor.ClickCursorAt(500, 250);
    EXPECT_EQ(device.cursor.GetCursorPosition(), FloatVector2(500, 250));
    EXPECT_GT(cursorWidth(), 2 * plain);
    Frame(12);
    EXPECT_NEAR(cursorWidth(), plain, 0.01);
    EXPECT_EQ(view->TakeSamples(), "");
}

TEST_F(Overlays, RegionsAreShownWhereThePointerFindsThem) {
    const auto shown = [&] { return BoundsOf([&](Graphics2D& g) { layer.DrawRegionOverlay(g); }); };
    EXPECT_EQ(shown().width, 0);
    view->SetOrigin(100, 50);
    view->SetScale(200);
    view->draw = [&](Graphics2D&) { view->AddTouchRegion(2, 10, 20, 30, 40, 7); };
    ShowFrames(1);
    // A scale of 200 doubles layout units before the origin is added: x is 100 + 10 * 2 = 120, y
    // is 50 + 20 * 2 = 90, and 30 by 40 becomes 60 by 80.
    const FloatRect box = shown();
    EXPECT_NEAR(box.x, 120, 1);
    EXPECT_NEAR(box.y, 90, 1);
    EXPECT_NEAR(box.width, 60, 1);
    EXPECT_NEAR(box.height, 80, 1);
}

TEST_F(Overlays, TheMarkerHopsUntilTheNewLanguagesWereSeen) {
    const auto marker = [](int32_t bob) {
        return BoundsOf([=](Graphics2D& g) { LanguageMarker::Draw(g, 100, 100, bob, 0); });
    };
    TextResources::SetLanguageCountState(0);
    TextResources::ClearLanguageCount();
    TextResources::CheckLanguageCount();
    ASSERT_GT(marker(0).width, 0);
    EXPECT_NEAR(marker(16).y, marker(0).y - 2, 0.01);
    std::set<float> heights;
    // The arguments stay the same, so the two heights must come from the marker's own hopping.
    for (int frame = 0; frame < 16; ++frame) heights.insert(marker(-1).y);
    EXPECT_EQ(heights.size(), 2u);

    TextResources::SaveLanguageCount();
    EXPECT_EQ(marker(0).width, 0);
    TextResources::SetLanguageCountState(0);
}

}  // namespace
}  // namespace vorel
