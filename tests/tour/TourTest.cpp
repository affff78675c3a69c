#include <functional>
#include <memory>

#include "engine/Application.h"
#include "engine/Clock.h"
#include "engine/Thread.h"
#include "library/device/InputLayer.h"
#include "library/graphics/MessageDialog.h"
#include "library/host/LibraryMessageWindow.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/host/SelectionListScreen.h"
#include "library/presentation/SoundChannelManager.h"
#include "library/text/LanguageCatalog.h"
#include "library/text/TextResources.h"
#include "tests/SystemEvents.h"
#include "tests/tour/Pages.h"
#include "tests/tour/Sounds.h"
#include "tests/tour/TitleScreen.h"
#include "tests/tour/Tour.h"

using namespace vorel;

namespace tour {
namespace {

class TourTest : public testing::Test, protected SystemEvents {
protected:
    TourTest() { MessageDialog::Drop(); }  // what another test left to be shown
    ~TourTest() override {
        application.End();
        SoundChannelManager::Shutdown();
        MainThreadInvoker::Restore();
        engine::Thread::Restore();
    }

    void Frame(int count = 1) {
        while (count-- > 0) {
            clock.Advance(50);
            application.StepFrame();
        }
    }
    void Tap(SDL_Keycode key) {
        Key(key, true);
        Frame();
        Key(key, false);
        Frame(5);
    }
    void TapPad(uint8_t button) {
        Pad(button, true);
        Frame();
        Pad(button, false);
        Frame(5);
    }
    void Click(uint8_t button, IntPair place) {
        Mouse(button, true, place.x, place.y);
        Frame(2);
        Mouse(button, false, place.x, place.y);
        Frame(5);
    }
    void Touch(IntPair place) {
        const auto [width, height] = application.GetWindow().GetSize();
        const float x = static_cast<float>(place.x) / static_cast<float>(width);
        const float y = static_cast<float>(place.y) / static_cast<float>(height);
        Finger(SDL_FINGERDOWN, 1, x, y);
        Frame(2);
        Finger(SDL_FINGERUP, 1, x, y);
        Frame(5);
    }
    /// What the player has before the eyes: a screen, or -1 for the dialog in which texts are typed.
    static int32_t Seen() {
        if (AppHost::GetPromptMode() != 0) return -1;
        const ScreenStack* stack = ScreenStack::GetInstance();
        return stack->GetCount() > 0 ? stack->GetTop()->GetId() : 0;
    }
    static IntPair PlaceOf(int32_t type, int32_t value) {
        const InputEvents& view = *InputLayer::GetScreenView();
        const auto region = view.FindActiveRegion(type, value);
        return region ? view.LayoutToScreen(region->x + region->w / 2, region->y + region->h / 2) : IntPair();
    }
    static IntPair PlaceOfEntry(int32_t entry) { return PlaceOf(2, WidgetScreen::CursorGroup | entry); }
    static IntPair PlaceOfBack() { return PlaceOf(18, WidgetScreen::KeyGroup | 22); }

    engine::ManualClock clock{1'000'000'000};
    engine::Application application{{.size = {1280, 720}, .visible = false}};
    Tour app;
};

TEST_F(TourTest, LeadsThroughEveryScreenToTheExit) {
    application.Start(app);
    Frame(70);  // the logo
    ASSERT_EQ(Seen(), TitleScreen::Id);

    constexpr int32_t Screens[] = {LibraryMessageWindow::Id,
                                   SelectionListScreen::Id,
                                   -1,
                                   LetterScreen::Id,
                                   FigureScreen::Id,
                                   SoundScreen::Id,
                                   SelectionListScreen::Id,
                                   LibraryMessageWindow::Id};
    int32_t entry = 0;
    const struct {
        const char* name;
        std::function<void()> open, goBack;
    } ways[] = {
        {"keys", [&] { Tap(SDLK_RETURN); }, [&] { Tap(SDLK_ESCAPE); }},
        {"mouse",
         [&] { Click(SDL_BUTTON_LEFT, PlaceOfEntry(entry)); },
         [&] {
             Click(SDL_BUTTON_RIGHT, {1000, 300});
         }},
        {"touch", [&] { Touch(PlaceOfEntry(entry)); }, [&] { Touch(PlaceOfBack()); }},
        {"pad", [&] { TapPad(SDL_CONTROLLER_BUTTON_A); }, [&] { TapPad(SDL_CONTROLLER_BUTTON_B); }},
    };
    for (const int32_t expected : Screens) {
        for (const auto& way : ways) {
            SCOPED_TRACE(testing::Message() << "entry " << entry << ", " << way.name);
            way.open();
            EXPECT_EQ(Seen(), expected);
            if (expected == -1)
                Tap(SDLK_ESCAPE);
            else
                way.goBack();
            ASSERT_EQ(Seen(), TitleScreen::Id);
        }
        Tap(SDLK_DOWN);
        ++entry;
    }

    Tap(SDLK_ESCAPE);
    ASSERT_EQ(Seen(), LibraryMessageWindow::Id);
    Tap(SDLK_RETURN);
    EXPECT_TRUE(app.IsExiting());
    EXPECT_FALSE(app.HasFailed());
}

TEST_F(TourTest, CanBeSetToEnglish) {
    application.Start(app);
    EXPECT_TRUE(TextResources::SetLanguage(BaseLanguages[1].selector, nullptr, Persist::No));
}

TEST_F(TourTest, TheVolumeIsRemembered) {
    application.Start(app);
    Frame(70);
    const int32_t before = Sounds::GetVolume(Sounds::Music);
    for (int i = 0; i < 5; ++i) Tap(SDLK_DOWN);
    Tap(SDLK_RETURN);
    ASSERT_EQ(Seen(), SoundScreen::Id);
    Tap(SDLK_RIGHT);
    EXPECT_EQ(Sounds::GetVolume(Sounds::Music), before + 1);
}

}  // namespace
}  // namespace tour
