/*
 * Sets up the tour as an application: its settings, the layer that passes drawing on to the
 * screens, the sounds and the title screen. Drawing goes from the view to the screen stack and
 * then to the command labels, which therefore lie above the screens. Before each update of the
 * stack, the keys just pressed are turned into sounds.
 */
#include "tests/tour/Tour.h"

#include "library/device/DeviceCanvas.h"
#include "library/foundation/GameConfig.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/AchievementTestScreen.h"
#include "tests/tour/Pages.h"
#include "tests/tour/Sounds.h"
#include "tests/tour/TitleScreen.h"

using namespace vorel;

namespace tour {
namespace {

/// All screens, and what the command keys do.
class ScreenView : public InputEvents {
    void DrawContent(Graphics2D& g) override {
        g.SetViewport(GetOriginX(), GetOriginY(), GetWidth(), GetHeight());
        // The scale must be set before the zoom reads it back, and it is taken anew for each
        // drawing, so a changed layout takes effect at once.
        SetScale(AppHost::GetLayoutScale());
        g.SetZoom(GetScale());
        ScreenStack::GetInstance()->DrawAll(g);
        TourScreen::DrawCommands(g);
    }
    void HandleEvent(const InputEvent& /*event*/) override {}
};

}  // namespace

Tour::Tour() = default;
Tour::~Tour() = default;

std::span<const Setting> Tour::GetConfigSource() const {
    // Static, because the returned span merely points to the settings and must outlive this call.
    static const Setting Settings[] = {
        {"TitleCode", Text(u"concourse")}, {"PostHostActions", true}, {"DevelopmentMode", false}};
    return Settings;
}

void Tour::OnAppStart() {
    DeviceCanvas& device = *DeviceCanvas::GetInstance();
    for (const Text& label : {TourScreen::BackLabel, TourScreen::QuitLabel})
        device.AddLabelText(LabelRole::Back, label);
    views.AddView(MakeRef<ScreenView>());
    device.SetInputLayer(&views);
    // The sounds have to exist before the title screen, which keeps a reference to them, and the
    // stack needs its pointer before OnPreUpdate uses it.
    sounds = std::make_unique<Sounds>();
    screens.sounds = sounds.get();
    screens.Push(MakeRef<TitleScreen>(*sounds));
}

void Tour::OnTitleShortcut() {
    screens.PostOpen(MakeRef<AchievementTestScreen>());
}

void Tour::Screens::OnPreUpdate() {
    ScreenStack::OnPreUpdate();
    DeviceCanvas& device = *DeviceCanvas::GetInstance();
    constexpr uint32_t Directions = VirtualKey::Left | VirtualKey::Up | VirtualKey::Right | VirtualKey::Down;
    const bool isListening = GetTop() && GetTop()->GetId() == SoundScreen::Id;  // to other sounds
    // The keys are peeked at, so the press is still there for the screen. At most one sound starts
    // per update, with confirming ahead of going back and moving. On the sound screen just the
    // confirming sound is left out.
    if (!isListening && device.KeyPressedPeek(VirtualKey::Confirm | VirtualKey::Soft1))
        sounds->Play(u"confirm");
    else if (device.KeyPressedPeek(VirtualKey::Soft2))
        sounds->Play(u"back");
    else if (device.KeyPressedPeek(Directions))
        sounds->Play(u"move");
}

void Tour::Views::PlaceViews() {
    for (const Ref<InputEvents>& view : GetViews()) {
        view->SetOrigin(0, 0);  // of the canvas
        view->SetSize(AppHost::GetCanvasWidth(), AppHost::GetCanvasHeight());
    }
}

}  // namespace tour
