/*
 * Keeps a list of button pictures that screens place anew in each frame, and draws those that are
 * still active and not yet faded out. Hiding a prompt clears its `active` flag but leaves it in
 * the list, which is how its fade outlasts the frame. Clicks lower the fade step by step. While
 * prompts show the mouse, the one for the second command takes its fade from the label it stands
 * for instead.
 */
#include "library/device/pad/ButtonPrompts.h"

#include <algorithm>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

constexpr int32_t SecondCommandButton = PadButton::RightBumper;

/// Then the prompt of the second command shows the mouse, whose right button presses it.
bool PromptsShowMouse() {
    return GameConfig::SteamEnabled && !PadInput::IsControllerConnected();
}

}  // namespace

// Back is looked at before Menu, and wins if both are on that key. Empty when neither is.
std::optional<LabelRole> ButtonPrompts::FindSecondLabelRole() const {
    for (const LabelRole role : {LabelRole::Back, LabelRole::Menu})
        if (device.labels.FindLabelKey(role) == VirtualKey::Soft2) return role;
    return std::nullopt;
}

void ButtonPrompts::PlaceButtonPrompt(int32_t button, float x, float y, int32_t id, int32_t scalePercent) {
    // The letters X and Y stand in for two buttons, E for the one of the second command.
    const bool isSecondCommand = button == SecondCommandButton && FindSecondLabelRole();
    const bool worksWithoutPad = button == PadButton::X || button == PadButton::Y || isSecondCommand;
    const bool isDesktop = GameConfig::BuildKind == GameConfig::DesktopBuildKind;
    // On the desktop a prompt for a button that can't be pressed without a pad isn't placed at
    // all.
    if (isDesktop && !worksWithoutPad && !PadInput::IsControllerConnected()) return;

    const FloatVector2 margin = device.GetMargin();
    // Button and id together identify a prompt, so one button can have several on a screen, each
    // with its own fade.
    const auto known = std::find_if(prompts.begin(), prompts.end(), [&](const ButtonPrompt& prompt) {
        return prompt.button == button && prompt.id == id;
    });
    // A known prompt keeps its fade and the scale of its first placing; a new position is taken
    // each time. The reference holds until the next `emplace_back`, which may move the list.
    ButtonPrompt& prompt =
        known != prompts.end()
            ? *known
            : prompts.emplace_back(
                  ButtonPrompt{.button = button, .id = id, .scalePercent = scalePercent, .fade = FullFade});
    prompt.active = true;
    prompt.x = x + margin.x;
    prompt.y = y + margin.y;
}

void ButtonPrompts::HideButtonPrompts() {
    for (ButtonPrompt& prompt : prompts) prompt.active = false;
}

void ButtonPrompts::FadeButtonPrompt(int32_t button) {
    // Four clicks take a prompt from `FullFade` to 0. Prompts that aren't placed in this frame
    // keep their fade, as the player didn't see them.
    for (ButtonPrompt& prompt : prompts)
        if (prompt.button == button && prompt.active && prompt.fade > 0) --prompt.fade;
}

void ButtonPrompts::RestorePromptFades() {
    for (ButtonPrompt& prompt : prompts) prompt.fade = FullFade;
}

void ButtonPrompts::FadeLabelPrompt(LabelRole role) {
    if (!PromptsShowMouse()) return;
    int32_t& fade = labelPromptFades[static_cast<size_t>(role)];
    for (const ButtonPrompt& prompt : prompts)
        if (prompt.button == SecondCommandButton && prompt.active && fade > 0) --fade;
}

// The label's fade is used so that using Back doesn't wear out the prompt for Menu, though both
// show the same button.
int32_t ButtonPrompts::GetFade(const ButtonPrompt& prompt) const {
    if (prompt.button != SecondCommandButton || !PromptsShowMouse()) return prompt.fade;
    const std::optional<LabelRole> role = FindSecondLabelRole();
    return role ? labelPromptFades[static_cast<size_t>(*role)] : prompt.fade;
}

void ButtonPrompts::DrawButtonPrompts(Graphics2D& g) {
    constexpr int32_t BlinkFrames = 192;
    promptBlink = (promptBlink + 1) % BlinkFrames;

    constexpr int32_t LargerFrom = 168;  // a slow pulse
    const bool isDesktop = GameConfig::BuildKind == GameConfig::DesktopBuildKind;
    float scale = isDesktop ? Display::GetLayoutScale() / 100 * 240 / 1080 : 1;
    // The last 24 of each 192 frames are drawn a tenth larger.
    if (promptBlink >= LargerFrom) scale *= 1.1f;
    const DrawingGuard all = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));

    for (const ButtonPrompt& prompt : prompts) {
        // A prompt that wasn't placed again is treated as faded out, whatever fade it keeps.
        const int32_t fade = prompt.active ? GetFade(prompt) : 0;
        if (fade <= 0) continue;
        const float own = static_cast<float>(prompt.scalePercent) / 100;
        const DrawingGuard one = g.PushTransform(Matrix3x3::ScalingAbout(own, own));
        const DrawingGuard opacity = g.PushOpacity(IntCurveMath::EaseValue(0, 255, FullFade, fade, 0));
        AnchoredImageDrawing::DrawIcon(g, prompt.x, prompt.y, prompt.button, 0, true);
    }
}

}  // namespace vorel
