/*
 * Keeps and draws what lies over the screens: the cursor with its click ring, the button prompts
 * and the touch markers. Screens place prompts by button and id; hiding only marks them inactive,
 * so the entries and their fades survive until they are placed again. DrawOverlay advances the
 * blink and draws the cursor before the prompts, while touch markers have a drawing call of their
 * own.
 */
#include <algorithm>
#include <exception>

#include "library/device/DeviceCanvas.h"
#include "library/device/PadInput.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/GameConfig.h"
#include "library/foundation/IntCurveMath.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/AppHost.h"
#include "library/presentation/KeyframeSpriteAnimation.h"

namespace vorel {
namespace {

constexpr int32_t FullFade = 4;

}  // namespace

void DeviceCanvas::PlaceButtonPrompt(int32_t button, float x, float y, int32_t id, int32_t scalePercent) {
    // The letters X and Y stand in for two buttons, E for the one of the second command.
    const bool isSecondCommand = button == 7 && (FindLabelKey(LabelRole::Back) == VirtualKey::Soft2 ||
                                                 FindLabelKey(LabelRole::Menu) == VirtualKey::Soft2);
    const bool worksWithoutPad = button == 2 || button == 3 || isSecondCommand;
    // Without a controller, a prompt is neither added nor moved; one placed earlier keeps its
    // state.
    if (!worksWithoutPad && !PadInput::IsControllerConnected()) return;

    const FloatVector2 margin = GetMargin();
    const auto known = std::find_if(prompts.begin(), prompts.end(), [&](const ButtonPrompt& prompt) {
        return prompt.button == button && prompt.id == id;
    });
    // A known prompt only gets a new place and becomes active. Its fade and its first scalePercent
    // stay, so placing it again does not make a faded prompt visible.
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
    for (ButtonPrompt& prompt : prompts) prompt.active = false;
}

void DeviceCanvas::RestorePromptFades() {
    for (ButtonPrompt& prompt : prompts) prompt.fade = FullFade;
}

void DeviceCanvas::DrawOverlay(Graphics2D& g) {
    constexpr int32_t BlinkFrames = 192;
    promptBlink = (promptBlink + 1) % BlinkFrames;
    // An error while drawing is logged and goes no further, so it costs only the rest of the
    // overlay and not the frame.
    try {
        if (cursorShown) DrawCursor(g);
        DrawButtonPrompts(g);
    } catch (const std::exception& error) {
        DebugLog::Write(u"the device's overlay: " + Text::FromUtf8(error.what()));
    }
}

void DeviceCanvas::DrawCursor(Graphics2D& g) const {
    constexpr int32_t CursorPattern = 10;
    constexpr AnimationTrack PointerTrack(1);
    constexpr int32_t Bend = -80;
    const FloatVector2 place = cursor + GetMargin();
    const bool pressed = ReadPadButton(GetConfirmPadButton()) || ReadPadButton(3);
    const auto draw = [&] {
        AnchoredImageDrawing::GetPattern(CursorPattern)
            ->DrawAtTime(g, place.x, place.y, pressed, PointerTrack);
    };

    draw();
    // While a click pulse runs, the pointer is drawn a second time as a ring. At ClickFrames it is
    // 12 times as large with an opacity of 160; towards 0 it nears normal size and vanishes.
    if (clickPulse <= 0) return;
    const float scale =
        IntCurveMath::EaseValueFloat(1, 12, ClickFrames, static_cast<float>(clickPulse), Bend);
    const DrawingGuard ring = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    g.SetBlendMode(1, IntCurveMath::EaseValue(0, 160, ClickFrames, clickPulse, Bend));
    draw();
    g.ResetBlend();
}

void DeviceCanvas::DrawButtonPrompts(Graphics2D& g) const {
    constexpr int32_t LargerFrom = 168;  // a slow pulse
    float scale = AppHost::GetLayoutScale() / 100 * 240 / 1080;
    // With a cycle of 192 frames, the prompts are a tenth larger for the last 24.
    if (promptBlink >= LargerFrom) scale *= 1.1f;
    const DrawingGuard all = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));

    for (const ButtonPrompt& prompt : prompts) {
        if (!prompt.active || prompt.fade <= 0) continue;
        const float own = static_cast<float>(prompt.scalePercent) / 100;
        // Multiplies with the shared scale: a scalePercent of 50 halves this prompt alone, until
        // its guard ends.
        const DrawingGuard one = g.PushTransform(Matrix3x3::ScalingAbout(own, own));
        g.SetBlendMode(1, IntCurveMath::EaseValue(0, 255, FullFade, prompt.fade, 0));
        AnchoredImageDrawing::DrawIcon(g, prompt.x, prompt.y, prompt.button, 0, true);
        g.ResetBlend();
    }
}

void DeviceCanvas::DrawTouchMarkers(Graphics2D& g) {
    const int32_t lifetime = GameConfig::DeviceNumberA / 2;
    // Each call ages the markers by one step, so calling it twice per frame would halve their
    // time. With a lifetime of 10, a marker of age 9 reaches 10 and is removed before drawing.
    std::erase_if(touchMarkers, [&](TouchMarker& marker) { return ++marker.age >= lifetime; });
    for (const TouchMarker& marker : touchMarkers)
        AnchoredImageDrawing::DrawTouchPulse(g, marker.x, marker.y, marker.age, lifetime);
}

}  // namespace vorel
