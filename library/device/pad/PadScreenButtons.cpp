/*
 * Draws small buttons over the desktop's screen and answers their clicks. Each public drawing
 * method first checks that its button has something to open, then hands a `ScreenButton` to
 * `Draw`, which paints it and adds a touch region with its callback. Events reach the `onEvent`
 * functions later through that region. The link button also depends on a stored mark: its click
 * sets it, `DrawLinkButton` reads it and `RestoreLinkButton` deletes it.
 */
#include <optional>

#include "engine/program/Clock.h"
#include "engine/program/PlatformClient.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/AchievementTestScreen.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/storage/files/PrefsStore.h"

namespace vorel {
namespace {

constexpr Text LinkUsedKey = u"link.used";

/// What tells a button from the others, and how it looks.
struct ScreenButton {
    int32_t pattern;  // of the common pictures
    // Tells buttons apart that share a region type, so it must differ between them; `Draw` also
    // finds by it which one to highlight.
    int32_t value;    // of its region
    float scale;
    // A plain function pointer can't carry captured values, so what a handler remembers has to be
    // static.
    void (*onEvent)(const InputEvent& event);
};

bool IsDesktop() {
    return GameConfig::BuildKind == GameConfig::DesktopBuildKind;
}
bool HasPages() {
    return !GameConfig::WebPageAddress.IsNullOrEmpty();
}
// The name is joined to the address as it is, so it brings its own leading slash.
void OpenPage(const Text& name) {
    DeviceCanvas::GetInstance()->webPages.OpenUrl(GameConfig::WebPageAddress + name);
}

// The time for the tests runs from `Enter` and is checked at each `Over`; exactly 3000
// milliseconds are not enough yet.
void OnConfigButtonEvent(const InputEvent& event) {
    constexpr int64_t HoldForTests = 3000;
    static int64_t heldSince = 0;  // steady milliseconds
    const int64_t now = engine::Clock::SteadyMilliseconds();
    if (event.kind == InputEvent::Kind::Click) PadInput::ShowBindingPanel();
    if (event.kind == InputEvent::Kind::Enter) heldSince = now;
    if (event.kind != InputEvent::Kind::Over || !GameConfig::DevelopmentMode ||
        now - heldSince <= HoldForTests)
        return;

    // Starting the count again keeps the following `Over` events from opening another screen at
    // once; that takes three more seconds.
    heldSince = now;
    if (ScreenStack* stack = ScreenStack::GetInstance()) stack->PostOpen(MakeRef<AchievementTestScreen>());
}

void OnHelpButtonEvent(const InputEvent& event) {
    if (event.kind == InputEvent::Kind::Click) OpenPage(u"/help");
}

void OnLinkButtonEvent(const InputEvent& event) {
    if (event.kind != InputEvent::Kind::Click) return;
    // Stored and saved before the page is opened, so the button counts as used whatever becomes of
    // the page.
    PrefsStore::SetInt(LinkUsedKey, 1);
    PrefsStore::Save();
    const Text& link = GameConfig::DeviceLinkText;
    // A text of "abc" opens "/link/abc", and none opens "/link".
    OpenPage(link.IsNullOrEmpty() ? Text(u"/link") : u"/link/" + link);
}

void Draw(Graphics2D& g, int32_t x, int32_t y, int32_t regionType, const ScreenButton& button) {
    constexpr int32_t Margin = 15;  // can be touched too
    const DrawingGuard origin = g.PushOrigin(0, 0);
    InputEvents* const view = InputLayer::GetDrawingView();
    const Ref<KeyframeSpriteAnimation>& pattern = AnchoredImageDrawing::GetPattern(button.pattern);
    {
        // Optional, so that the highlight can be chosen in the `if` and still last until the
        // picture is drawn.
        std::optional<DrawingGuard> light, growth;
        if (view && view->WasRegionHitWithValue(regionType, button.value)) {
            light.emplace(g.PushColorFilter(1, ColorArgb(255, 255, 255, 128)));
            growth.emplace(g.PushTransform(Matrix3x3::ScalingAbout(1.1f, 1.1f)));
        }
        const DrawingGuard size = g.PushTransform(Matrix3x3::ScalingAbout(button.scale, button.scale));
        pattern->DrawAtTime(g, static_cast<float>(x), static_cast<float>(y), 0);
    }
    // Without a view there is nothing to add a region to, and the button is only a picture.
    if (!view) return;

    // Only the button's own scale counts, not the growth of a highlighted one, so the region keeps
    // its size. At scale 0.5 a box from -40 with width 80 gives a region from x - 35, 70 wide.
    const auto scaled = [&](int32_t length) {
        return TruncateToInt(static_cast<float>(length) * button.scale);
    };
    const IntRect box = pattern->GetBounds();
    const Ref<LayoutOptions> options = LayoutOptionPool::Get();
    options->SetCallback(button.onEvent);
    view->AddTouchRegion(regionType,
                         x + scaled(box.x) - Margin,
                         y + scaled(box.y) - Margin,
                         scaled(box.width) + 2 * Margin,
                         scaled(box.height) + 2 * Margin,
                         button.value,
                         options);
}

}  // namespace

void PadInput::ShowBindingPanel() {
    if (GameConfig::SteamEnabled) engine::PlatformClient::Get().ShowBindingPanel();
}

void PadInput::DrawConfigButton(Graphics2D& g, int32_t x, int32_t y, int32_t regionType) {
    if (!IsDesktop() || !(GameConfig::SteamEnabled || GameConfig::DevelopmentMode)) return;
    Draw(g,
         x,
         y,
         regionType,
         {.pattern = CommonPattern::Settings,
          .value = 20211130,
          .scale = 0.5f,
          .onEvent = OnConfigButtonEvent});
    // The prompt is placed in scaled units, unlike the button: with a layout scale of 200 and x at
    // 100, it goes to (100 - 14) * 2 = 172.
    const float scale = Display::GetLayoutScale() / 100;
    DeviceCanvas::GetInstance()->prompts.PlaceButtonPrompt(
        8, static_cast<float>(x - 14) * scale, static_cast<float>(y - 14) * scale, 24);
}

void PadInput::DrawButtonGlyph(Graphics2D& g, int32_t x, int32_t y, int32_t regionType) {
    if (!IsDesktop() || !HasPages()) return;
    Draw(g,
         x,
         y,
         regionType,
         {.pattern = CommonPattern::Help, .value = 20220329, .scale = 0.5f, .onEvent = OnHelpButtonEvent});
}

void PadInput::RestoreLinkButton() {
    PrefsStore::DeleteKey(LinkUsedKey);
    PrefsStore::Save();
}

void PadInput::DrawLinkButton(Graphics2D& g, int32_t x, int32_t y, int32_t anchor, int32_t regionType,
                              float scale) {
    if (!IsDesktop() || !HasPages() || PrefsStore::GetInt(LinkUsedKey) == 1) return;

    scale *= 0.15f;
    const IntRect box = AnchoredImageDrawing::GetPattern(CommonPattern::Link)->GetBounds();
    // Half the picture's size as drawn, to move its middle inward from the anchored edge. A box
    // 400 wide at the default scale gives 200 * 0.15 = 30, so a left anchor at x = 0 draws at 30.
    const int32_t halfWidth = TruncateToInt(static_cast<float>(box.width / 2) * scale);
    const int32_t halfHeight = TruncateToInt(static_cast<float>(box.height / 2) * scale);
    // Left wins if both sides are set; with neither, x stays the place that is drawn at.
    if (anchor & Anchor::Left)
        x += halfWidth;
    else if (anchor & Anchor::Right)
        x -= halfWidth;
    if (anchor & Anchor::Top)
        y += halfHeight;
    else if (anchor & Anchor::Bottom)
        y -= halfHeight;

    Draw(g,
         x,
         y,
         regionType,
         {.pattern = CommonPattern::Link, .value = 20220418, .scale = scale, .onEvent = OnLinkButtonEvent});
}

}  // namespace vorel
