#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "library/device/keys/CommandLabels.h"

namespace vorel {

class DeviceCanvas;
class Graphics2D;

/// Small pictures of the pad's buttons beside what they do. They fade as the player uses them.
class ButtonPrompts {
public:
    explicit ButtonPrompts(DeviceCanvas& device) : device(device) {}

    void PlaceButtonPrompt(int32_t button, float x, float y, int32_t id = -1, int32_t scalePercent = 100);
    void HideButtonPrompts();   // before each frame, which places its own again
    void RestorePromptFades();  // of buttons that the player has used, and needs no prompt for any more

    // For the device
    void FadeButtonPrompt(int32_t button);  // it was clicked
    /// The player has used the right button of the mouse for this.
    void FadeLabelPrompt(LabelRole role);
    void DrawButtonPrompts(Graphics2D& g);

    // Nothing asks for these now

    void ForgetPrompts() { prompts.clear(); }
    void RestartBlinking() { promptBlink = 0; }

private:
    static constexpr int32_t FullFade = 4;
    struct ButtonPrompt {
        int32_t button, id;
        int32_t scalePercent;
        int32_t fade;         // up to `FullFade`
        bool active = false;  // placed in this frame
        float x = 0, y = 0;
    };

    std::optional<LabelRole> FindSecondLabelRole() const;
    int32_t GetFade(const ButtonPrompt& prompt) const;

    DeviceCanvas& device;
    std::vector<ButtonPrompt> prompts;  // each stays for the next time
    int32_t promptBlink = 0;            // frames, from 0 to 191
    std::array<int32_t, static_cast<size_t>(LabelRole::Count)> labelPromptFades = {FullFade, FullFade};
};

}  // namespace vorel
