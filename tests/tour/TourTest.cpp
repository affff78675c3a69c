/*
 * Plays the tour through simulated input and checks which screen is in front after each action.
 * The main test opens each entry of the menu by keys, mouse, touch and pad, returns to the title
 * each time, and finally leaves the program. The other two try a change of language and of the
 * music volume.
 */
#include <functional>
#include <memory>

#include "library/host/LibraryMessageWindow.h"
#include "library/host/ScreenStack.h"
#include "library/host/SelectionListScreen.h"
#include "library/text/LanguageCatalog.h"
#include "library/text/TextResources.h"
#include "tests/PlayedProgram.h"
#include "tests/tour/Pages.h"
#include "tests/tour/Sounds.h"
#include "tests/tour/TitleScreen.h"
#include "tests/tour/Tour.h"

using namespace vorel;

namespace tour {
namespace {

class TourTest : public testing::Test, protected PlayedProgram {
protected:
    // The body runs once `app` has been constructed, and the destructor's body runs before `app`
    // is destroyed, so the program is started and ended around a living object.
    TourTest() : PlayedProgram({1280, 720}, Frames::Recorded) { Start(app); }
    ~TourTest() override { End(); }

    /// What the player has before the eyes: a screen, or -1 for the dialog in which texts are typed.
    static int32_t Seen() {
        // The typing dialog is asked for first, since it isn't a screen on the stack. An empty
        // stack gives 0.
        if (AppHost::GetPromptMode() != 0) return -1;
        const ScreenStack* stack = ScreenStack::GetInstance();
        return stack->GetCount() > 0 ? stack->GetTop()->GetId() : 0;
    }
    static IntPair PlaceOfEntry(int32_t entry) { return PlaceOf(2, WidgetScreen::CursorGroup | entry); }
    // 22 is the number that DrawCommands gives to command 1, the quit or back label at the right.
    static IntPair PlaceOfBack() { return PlaceOf(18, WidgetScreen::KeyGroup | 22); }

    Tour app;
};

TEST_F(TourTest, LeadsThroughEveryScreenToTheExit) {
    Frame(70);  // the logo
    ASSERT_EQ(Seen(), TitleScreen::Id);

    // One screen for each entry of the title's menu, in the same order, so a new entry there needs
    // its place here too. The last is the question that Quit brings up.
    constexpr int32_t Screens[] = {LibraryMessageWindow::Id,
                                   SelectionListScreen::Id,
                                   -1,
                                   LetterScreen::Id,
                                   FigureScreen::Id,
                                   SoundScreen::Id,
                                   SelectionListScreen::Id,
                                   LibraryMessageWindow::Id};
    int32_t entry = 0;
    // The functions hold `entry` by reference, so mouse and touch follow the loop to the current
    // entry. Keys and pad rely on the cursor instead, which the loop moves down alongside.
    const struct {
        const char* name;
        std::function<void()> open, goBack;
    } ways[] = {
        {"keys", [&] { Tap(SDLK_RETURN); }, [&] { Tap(SDLK_ESCAPE); }},
        {"mouse",
         [&] { Click(PlaceOfEntry(entry)); },
         [&] {
             Click({1000, 300}, SDL_BUTTON_RIGHT);
         }},
        {"touch", [&] { Touch(PlaceOfEntry(entry)); }, [&] { Touch(PlaceOfBack()); }},
        {"pad", [&] { TapPad(SDL_CONTROLLER_BUTTON_A); }, [&] { TapPad(SDL_CONTROLLER_BUTTON_B); }},
    };
    for (const int32_t expected : Screens) {
        for (const auto& way : ways) {
            SCOPED_TRACE(testing::Message() << "entry " << entry << ", " << way.name);
            way.open();
            EXPECT_EQ(Seen(), expected);
            // Typing is ended by Escape whichever way it was opened, because the ways back are
            // meant for screens.
            if (expected == -1)
                Tap(SDLK_ESCAPE);
            else
                way.goBack();
            // Stops the test at once, for each further input counts on the title being in front.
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
    EXPECT_TRUE(TextResources::SetLanguage(BaseLanguages[1].selector, nullptr, Persist::No));
}

TEST_F(TourTest, TheVolumeIsRemembered) {
    Frame(70);
    const int32_t before = Sounds::GetVolume(Sounds::Music);
    // Five steps down from the first entry lead to index 5, the music and sounds.
    for (int i = 0; i < 5; ++i) Tap(SDLK_DOWN);
    Tap(SDLK_RETURN);
    ASSERT_EQ(Seen(), SoundScreen::Id);
    Tap(SDLK_RIGHT);
    // Compared with the volume read before, so the test doesn't depend on a certain starting
    // value.
    EXPECT_EQ(Sounds::GetVolume(Sounds::Music), before + 1);
}

}  // namespace
}  // namespace tour
