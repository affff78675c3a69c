/*
 * Builds the views, stacks them, and takes the device's input as long as it lives. `PlaceViews`
 * refreshes the banner switch first, because the height left to the views depends on it. When
 * drawing, the views come first, then the overlays, which are updated only after they were drawn.
 */
#include "game/screens/views/UiRootLayer.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/online/notices/RotatingBanner.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/views/ButtonBarOverlay.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/notices/BannerView.h"
#include "library/storage/files/ResourcePack.h"

using vorel::DeviceCanvas;
using vorel::Display;
using vorel::GameConfig;
using vorel::MakeRef;

namespace game {
namespace {

constexpr vorel::Text WidgetPack = u"widgets.pack";
constexpr int32_t BannerInEveryOrientation = 4;  // as `GameConfig::LayoutKind`

}  // namespace

// Fields are built in the order of the class, not of this list. `overlays` and `mainView` are
// handed to views built after them, so they must stay declared before those.
UiRootLayer::UiRootLayer(GameContext& context, GameScreenManager& manager)
    : context(context),
      mainView(MakeRef<MainView>(manager, overlays)),
      buttonBar(MakeRef<ButtonBarOverlay>(manager, overlays, mainView)),
      bannerStrip(MakeRef<RotatingBanner>()) {
    instance = this;
    LoadImages();
    AddView(mainView);
    AddView(buttonBar);
    AddView(bannerStrip);
    DeviceCanvas::GetInstance()->SetInputLayer(this);
}

UiRootLayer::~UiRootLayer() {
    // The canvas may be gone by now, so unlike in the constructor it is checked for null.
    if (DeviceCanvas* device = DeviceCanvas::GetInstance()) device->SetInputLayer(nullptr);
    instance = nullptr;
}

/// The game can be played without them.
void UiRootLayer::LoadImages() {
    // One guard covers both calls: an error in the first also skips the images of the button bar.
    vorel::RunAndLogErrors([&] {
        const vorel::ResourcePack pack = vorel::ResourcePack::OpenShipped(WidgetPack);
        mainView->LoadWidgetImages(pack);
        buttonBar->LoadImages(pack);
    });
}

void UiRootLayer::RefreshBannerSwitch() const {
    // Until the profile is loaded, the switch keeps the value it had.
    if (context.profile.IsLoaded())
        GameConfig::ButtonBarShown = context.profile[ProfileInt::BannerHidden] == 0;
}

void UiRootLayer::PlaceViews() {
    RefreshBannerSwitch();
    vorel::IntPair size = {DeviceCanvas::GetWidth(), DeviceCanvas::GetInstance()->GetHeight()};
    const int32_t bannerHeight = vorel::BannerView::GetHeight();
    // Only in this layout does the strip take room from the views: a height of 800 and a banner of
    // 50 leave 750, and the strip starts at 750. Otherwise it starts at the full height.
    if (GameConfig::ButtonBarShown && GameConfig::LayoutKind == BannerInEveryOrientation)
        size.y -= bannerHeight;

    mainView->SetScale(Display::GetLayoutScale());
    buttonBar->FitScale();
    Resize(*mainView, size);
    Resize(*buttonBar, size);
    bannerStrip->SetOrigin(0, size.y);
    bannerStrip->SetSize(size.x, bannerHeight);
}

void UiRootLayer::Resize(vorel::InputEvents& view, vorel::IntPair size) {
    // Compared before `SetSize` replaces the old size. A view placed again at the same size keeps
    // its overlays.
    if (view.GetWidth() != size.x || view.GetHeight() != size.y) overlays.RemoveOwner(view);
    view.SetOrigin(0, 0);
    view.SetSize(size.x, size.y);
}

void UiRootLayer::Draw(vorel::Graphics2D& g) {
    InputLayer::Draw(g);
    // Keeps graphics state left by the views from affecting the overlays.
    g.ResetState();
    overlays.DrawAll(g);
    overlays.UpdateAll();
}

void UiRootLayer::OnDrawn(vorel::Graphics2D& g) {
    if (buttonBar->IsRegionViewOn() && (buttonBar->IsPointerDown() || mainView->IsPointerDown()))
        DrawRegionOverlay(g);
}

}  // namespace game
