#pragma once

#include "game/screens/views/MotionOverlayPool.h"
#include "library/device/pointer/InputLayer.h"
#include "library/foundation/values/Ref.h"

namespace game {

class ButtonBarOverlay;
class GameContext;
class GameScreenManager;
class MainView;
class RotatingBanner;

/// The game's three views, from the bottom: the screens, the buttons in the corners, and the strip for the
/// platform's banner. It gets all of the device's input, and draws the overlays over them.
class UiRootLayer : public vorel::InputLayer {
public:
    UiRootLayer(GameContext& context, GameScreenManager& manager);
    ~UiRootLayer() override;
    static UiRootLayer& GetInstance() { return *instance; }

    MainView& GetMainView() const { return *mainView; }
    ButtonBarOverlay& GetButtonBar() const { return *buttonBar; }
    MotionOverlayPool& GetOverlays() { return overlays; }

    void RefreshBannerSwitch() const;

    void Draw(vorel::Graphics2D& g) override;
    void OnDrawn(vorel::Graphics2D& g) override;

    // Nothing asks for these now

    /// A switch that screens may set for one another.
    void SetZoomAdjust(bool on) { isZoomAdjustOn = on; }
    bool IsZoomAdjustOn() const { return isZoomAdjustOn; }

private:
    void LoadImages();
    void PlaceViews() override;
    void Resize(vorel::InputEvents& view, vorel::IntPair size);

    static inline UiRootLayer* instance = nullptr;

    GameContext& context;
    MotionOverlayPool overlays;
    const vorel::Ref<MainView> mainView;
    const vorel::Ref<ButtonBarOverlay> buttonBar;
    const vorel::Ref<RotatingBanner> bannerStrip;
    bool isZoomAdjustOn = false;
};

}  // namespace game
