/*
 * Keeps the button prompts that the game asks for and draws them, the cursor and the marks of
 * touches. Placing a prompt finds or adds its entry in a shared list, hiding only switches entries
 * off, and drawing skips those that are off or faded out. The prompt of the second command may
 * take its fade from the label that this key serves at the moment.
 */
#include <algorithm>
#include <exception>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {
namespace {

constexpr int32_t SecondCommandButton = 7;

/// Then the prompt of the second command shows the mouse, whose right button presses it.
bool PromptsShowMouse() {
    return GameConfig::SteamEnabled && !PadInput::IsControllerConnected();
}

}  // namespace

std::optional<LabelRole> DeviceCanvas::FindSecondLabelRole() const {
    // Back is asked first, so it wins if both labels lie on the second soft key.
    for (const LabelRole role : {LabelRole::Back, LabelRole::Menu})
        if (FindLabelKey(role) == VirtualKey::Soft2) return role;
    return std::nullopt;
}

void DeviceCanvas::PlaceButtonPrompt(int32_t button, float x, float y, int32_t id, int32_t scalePercent) {
    // The letters X and Y stand in for two buttons, E for the one of the second command.
    const bool isSecondCommand = button == SecondCommandButton && FindSecondLabelRole();
    const bool worksWithoutPad = button == 2 || button == 3 || isSecondCommand;
    const bool isDesktop = GameConfig::BuildKind == GameConfig::DesktopBuildKind;
    // On a desktop without a controller, a prompt for another button is dropped before it gets an
    // entry.
    if (isDesktop && !worksWithoutPad && !PadInput::IsControllerConnected()) return;

    const FloatVector2 margin = GetMargin();
    // Button and id together identify a prompt. Asking again only switches it on and moves it: its
    // fade and its first scale stay as they were.
    const auto known = std::find_if(prompts.begin(), prompts.end(), [&](const ButtonPrompt& prompt) {
        return prompt.button == button && prompt.id == id;
    });
    ButtonPrompt& prompt =
        known != prompts.end()
            ? *known
            : prompts.emplace_back(
                  ButtonPrompt{.button = button, .id = id, .scalePercent = scalePercent, .fade = FullFade});
    prompt.active = true;
    prompt.x = x + margin.x;
    prompt.y = y + margin.y;
}

void DeviceCanvas::HideButtonPrompts() {
    // The entries stay in the list so that a prompt which comes back keeps the fade it had.
    for (ButtonPrompt& prompt : prompts) prompt.active = false;
}

void DeviceCanvas::RestorePromptFades() {
    for (ButtonPrompt& prompt : prompts) prompt.fade = FullFade;
}

void DeviceCanvas::ResetPromptState() {
    prompts.clear();
    stick = {};
    stickThreshold = UsualStickThreshold;
    styleIndex = FirstStyle;
}

/// The player has used the right button for this.
void DeviceCanvas::FadeLabelPrompt(LabelRole role) {
    if (!PromptsShowMouse()) return;
    int32_t& fade = labelPromptFades[static_cast<size_t>(role)];
    // Only a prompt that is on the screen costs fade, and the test for zero keeps the count from
    // going negative.
    for (const ButtonPrompt& prompt : prompts)
        if (prompt.button == SecondCommandButton && prompt.active && fade > 0) --fade;
}

// While prompts show the mouse, the second command's fade belongs to the label, Back or Menu, and
// not to the entry. So each label fades by its own use, although both share one button.
int32_t DeviceCanvas::GetFade(const ButtonPrompt& prompt) const {
    if (prompt.button != SecondCommandButton || !PromptsShowMouse()) return prompt.fade;
    const std::optional<LabelRole> role = FindSecondLabelRole();
    return role ? labelPromptFades[static_cast<size_t>(*role)] : prompt.fade;
}

void DeviceCanvas::DrawOverlay(Graphics2D& g) {
    constexpr int32_t BlinkFrames = 192;
    promptBlink = (promptBlink + 1) % BlinkFrames;
    // An error in the overlay ends up in the log and doesn't stop the caller's frame.
    try {
        if (cursorShown) DrawCursor(g);
        DrawButtonPrompts(g);
    } catch (const std::exception& error) {
        DebugLog::Write(u"the device's overlay: " + Text::FromUtf8(error.what()));
    }
}

void DeviceCanvas::DrawCursor(Graphics2D& g) const {
    constexpr AnimationTrack PointerTrack(1);
    constexpr int32_t Bend = -80;
    const FloatVector2 place = cursor + GetMargin();
    // Handed on as the time in the animation, so the pointer has one picture at time 0 and another
    // at time 1.
    const bool pressed = ReadPadButton(GetConfirmPadButton()) || ReadPadButton(3);
    const auto draw = [&] {
        AnchoredImageDrawing::GetPattern(CommonPattern::PadNotice)
            ->DrawAtTime(g, place.x, place.y, pressed, PointerTrack);
    };

    draw();
    if (clickPulse <= 0) return;
    // Scale and opacity both follow clickPulse: at ClickFrames the second pointer is at 12 times
    // its size with opacity 160, and towards 0 it nears the plain size and vanishes.
    const float scale =
        IntCurveMath::EaseValueFloat(1, 12, ClickFrames, static_cast<float>(clickPulse), Bend);
    const DrawingGuard ring = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    const DrawingGuard opacity =
        g.PushOpacity(IntCurveMath::EaseValue(0, 160, ClickFrames, clickPulse, Bend));
    draw();
}

void DeviceCanvas::DrawButtonPrompts(Graphics2D& g) const {
    constexpr int32_t LargerFrom = 168;  // a slow pulse
    const bool isDesktop = GameConfig::BuildKind == GameConfig::DesktopBuildKind;
    float scale = isDesktop ? Display::GetLayoutScale() / 100 * 240 / 1080 : 1;
    // Of the 192 counts, 168 to 191 draw the prompts a tenth larger: 24 draws in a row.
    if (promptBlink >= LargerFrom) scale *= 1.1f;
    const DrawingGuard all = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));

    for (const ButtonPrompt& prompt : prompts) {
        // A prompt that is off counts as faded out, so one test skips both.
        const int32_t fade = prompt.active ? GetFade(prompt) : 0;
        if (fade <= 0) continue;
        const float own = static_cast<float>(prompt.scalePercent) / 100;
        // This scale lies within the common one above, and both guards end with the loop's turn,
        // so no prompt inherits the size or opacity of the one before.
        const DrawingGuard one = g.PushTransform(Matrix3x3::ScalingAbout(own, own));
        const DrawingGuard opacity = g.PushOpacity(IntCurveMath::EaseValue(0, 255, FullFade, fade, 0));
        AnchoredImageDrawing::DrawIcon(g, prompt.x, prompt.y, prompt.button, 0, true);
    }
}

void DeviceCanvas::DrawTouchMarkers(Graphics2D& g) {
    const int32_t lifetime = GameConfig::TouchMarkerFrames / 2;
    // Each draw counts as one frame of age. With a lifetime of 10, a marker that came in with age
    // 0 is drawn at ages 1 to 9 and then dropped.
    std::erase_if(touchMarkers, [&](TouchMarker& marker) { return ++marker.age >= lifetime; });
    for (const TouchMarker& marker : touchMarkers)
        AnchoredImageDrawing::DrawTouchPulse(g, marker.x, marker.y, marker.age, lifetime);
}

}  // namespace vorel
