/*
 * BannerView asks the host for the height once and keeps it, even when it is 0 for want of a host.
 * It asks again only after ResetHeight or a change of the layout kind, so a new host alone changes
 * nothing.
 */
#include <gtest/gtest.h>

#include "library/foundation/program/GameConfig.h"
#include "library/services/notices/BannerView.h"

namespace vorel {
namespace {

TEST(BannerView, AsksForTheHeightAgainOnlyWhenItMayHaveChanged) {
    struct Host : HostBridge {
        int32_t GetBannerHeight() override { return height; }
        int32_t height = 50;
    } host;
    BannerView::ResetHeight();
    EXPECT_EQ(BannerView::GetHeight(), 0);  // there is no strip

    HostBridge::Set(&host);
    EXPECT_EQ(BannerView::GetHeight(), 0);
    BannerView::ResetHeight();
    EXPECT_EQ(BannerView::GetHeight(), 50);
    host.height = 60;
    EXPECT_EQ(BannerView::GetHeight(), 50);
    GameConfig::LayoutKind = 4;
    EXPECT_EQ(BannerView::GetHeight(), 60);

    HostBridge::Set(nullptr);
    BannerView::ResetHeight();
}

}  // namespace
}  // namespace vorel
