#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>

#include "game/screens/views/SpriteSheet.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/graphics/letters/TextStyle.h"

namespace game {

class GameScreenManager;
class MainView;
class MotionOverlayPool;

/// Shows the two command keys as buttons in the lower corners, over all screens; and the developers' tools.
class ButtonBarOverlay : public vorel::InputEvents {
public:
    /// Also the types of their regions.
    enum Element : int32_t {
        LeftKey = 0,
        RightKey = 1,
        HoldKey = 5,  // the left one, which opens the transfer of saves when it is held on the title
        MenuTool = 6,
        FastTool = 7,
        RegionTool = 9,
        SlowTool = 10,
        PictureTool = 14,
        HideTool = 15,
        TransferSign = 16,  // over the left key, which has to be held for the same
    };

    ButtonBarOverlay(GameScreenManager& manager, MotionOverlayPool& overlays,
                     const vorel::Ref<MainView>& mainView);
    static ButtonBarOverlay& GetInstance();  // that of the root layer
    void LoadImages(const vorel::ResourcePack& pack) { sprites.Load(pack); }

    /// Its units are those of a screen that is 320 wide.
    void FitScale();
    /// How much of their size a narrow view leaves the corner buttons; 0: all they need.
    float GetShrinkFactor() const;
    bool IsShrunk() const { return GetShrinkFactor() > 0; }
    int32_t GetBarHeight() const;

    bool IsRegionViewOn() const { return isRegionViewOn; }
    bool AreToolsHidden() const { return areToolsHidden; }

    /// Of the saves; where the title offers none, it does nothing.
    void OpenTransfer() const;

    void DrawContent(vorel::Graphics2D& g) override;
    void HandleEvent(const vorel::InputEvent& event) override;

private:
    /// "Text|255,0,0|0,0,0,128" names the colours of its letters and of its ground.
    struct Label {
        static Label Parse(const vorel::Text& text);

        vorel::Text text;
        std::optional<vorel::ColorArgb> color = {}, ground = {};
    };

    void DrawTopBand(vorel::Graphics2D& g) const;
    void DrawCornerButtons(vorel::Graphics2D& g);
    void DrawTransferSign(vorel::Graphics2D& g);
    bool OffersTransfer() const;
    void DrawTools(vorel::Graphics2D& g);
    /// An empty label makes a button that can't be pressed.
    void DrawElement(vorel::Graphics2D& g, vorel::IntPair place, Element element, const vorel::Text& label,
                     uint32_t key = 0);
    void DrawLabel(vorel::Graphics2D& g, vorel::IntPair place, Element element, const vorel::Text& text);
    void DrawSpriteAt(vorel::Graphics2D& g, vorel::IntPair place, const SpriteSheet::Sprite& sprite) const;
    void PlacePrompt(vorel::IntPair place, Element element) const;
    void AddRegion(vorel::IntPair place, Element element, const vorel::Text& label, uint32_t key);

    void OnClick(const vorel::InputEventRecord& region);
    void OnHoldKeyEvent(const vorel::InputEvent& event);
    void OnHeldToolEvent(const vorel::InputEvent& event) const;

    GameScreenManager& manager;
    MotionOverlayPool& overlays;
    const vorel::Ref<MainView> mainView;
    SpriteSheet sprites;
    vorel::TextStyle textStyle;
    std::unordered_map<vorel::Text, Label> labelCache;

    std::optional<int64_t> holdStart;  // ms since 1970
    bool isRegionViewOn = false, areToolsHidden = false;
};

}  // namespace game
