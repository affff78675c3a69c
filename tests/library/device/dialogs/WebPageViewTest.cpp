/*
 * Checks that a page that can't be opened is reported once through its callback, and that a page's
 * rectangle is converted from its view's units to pixels.
 */
#include <gtest/gtest.h>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/WebPageView.h"
#include "library/device/pointer/InputEvents.h"

namespace vorel {
namespace {

TEST(WebPageView, TellsWhenAPageCannotBeOpened) {
    const DeviceCanvas device;
    int errors = 0;
    WebPageView page([&](const Text& error) { errors += !error.IsEmpty(); });
    EXPECT_EQ(page.GetLoadState(), WebPageView::LoadState::None);
    page.Open(u"file:///etc/passwd");
    EXPECT_EQ(page.GetLoadState(), WebPageView::LoadState::Failed);
    // The callback has run by the time Open returns.
    EXPECT_EQ(errors, 1);
    page.Close();
    page.Open(u"file:///etc/passwd");
    EXPECT_EQ(errors, 1) << "it has ended";
}

TEST(WebPageView, KeepsItsPlaceInPixels) {
    struct View : InputEvents {
        void DrawContent(Graphics2D&) override {}
        void HandleEvent(const InputEvent&) override {}
    } view;
    view.SetOrigin(100, 7);
    view.SetScale(150);
    WebPageView page;
    page.SetRect(&view, {10, 20, 100, 50});
    // At 150 percent, x is 100 + 10 * 1.5 = 115 and y is 7 + 20 * 1.5 = 37.
    EXPECT_EQ(page.GetRect(), IntRect(115, 37, 150, 75));
}

}  // namespace
}  // namespace vorel
