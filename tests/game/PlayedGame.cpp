/*
 * Runs the whole game within a test, frame by frame, on a data folder of its own or of the caller.
 * The constructor starts the app; the boot then leads to the title, and EnterStage goes through
 * both only if the boot is still on top. The waits for a screen go through Expect, which turns a
 * crash, an exit or too many frames into an error.
 */
#include "tests/game/PlayedGame.h"

#include <string>

#include "engine/program/Thread.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Random.h"
#include "game/screens/start/BootScreen.h"
#include "game/screens/start/TitleScreen.h"
#include "game/screens/views/ButtonBarOverlay.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/services/client/SyncedClock.h"
#include "tests/Patience.h"

namespace game {
namespace {

constexpr int Seed = 1;
constexpr int LogoMs = 3000, SlideFrames = 12;

template <typename Screen>
vorel::Ref<Screen> FindTop() {
    return std::dynamic_pointer_cast<Screen>(PlayedGame::GetManager().GetTop());
}

}  // namespace

// Members are built in the order of their declaration: the folder, then the variable that names
// it, then the app. So the app finds its data folder from the start, and is destroyed before the
// folder goes.
PlayedGame::PlayedGame(const Options& options)
    : PlayedProgram(options.size, options.frames),
      dataFolder("XDG_DATA_HOME", (options.home.empty() ? ownHome.Path() : options.home).c_str()),
      app(options.settings) {
    Start(app);
    application.GetWindow().SetState(engine::Window::State::Normal);  // a first start fills the screen
    application.GetWindow().SetSize(options.size);
    // Seeded after the start, so numbers drawn on the way there don't shift those that follow.
    GetContext().random.SetSeed(Seed);
}

PlayedGame::~PlayedGame() {
    // Must happen here in the body, while the app still lives: members are destroyed only after
    // it.
    End();
}

void PlayedGame::Expect(const char* goal, const std::function<bool()>& condition, int mostFrames) {
    // Asked twice below: within the wait it ends it early, and after it a game that has ended
    // counts as a failure even if the condition held in the same frame.
    const auto hasEnded = [&] { return HasCrashed() || IsExiting(); };
    if (!FrameUntil([&] { return hasEnded() || condition(); }, mostFrames) || hasEnded())
        throw vorel::Error(std::string("the game doesn't get to ") + goal);
}

void PlayedGame::AwaitWorkers() {
    // The clock is stopped in each try and not once ahead, because a worker that still runs may
    // set it going again.
    Eventually([] {
        vorel::SyncedClock::Stop();  // a server sets it going, and its thread has no end
        return engine::Thread::RunningCount() == 0;
    });
}

void PlayedGame::AwaitBoot() {
    Frame();
    clock.Advance(LogoMs);
    // No boot screen on top counts as done, whether it has gone or a question lies over it. The
    // phases are ordered, so any later than Loading will do.
    const auto hasBooted = [] {
        const auto boot = FindTop<BootScreen>();
        if (!boot) return true;
        if (boot->GetPhase() == BootScreen::Phase::Loading) AwaitWorkers();
        return boot->GetPhase() > BootScreen::Phase::Loading;
    };
    Expect("the end of the boot", hasBooted, 20);
}

void PlayedGame::GoToTitle() {
    AwaitBoot();
    // The check itself presses Confirm, once each time it is asked. It holds back while a library
    // message shows, so that no question about files or errors is answered blindly; if that stays,
    // Expect runs out of frames.
    const auto showsMenu = [] {
        const auto title = FindTop<TitleScreen>();
        if (title && title->IsMenuShown()) return true;
        if (!ShowsMessage()) vorel::DeviceCanvas::GetInstance()->keys.InjectKey(vorel::VirtualKey::Confirm);
        return false;
    };
    Expect("the title", showsMenu, 200);
    Frame(3);  // until the pointer counts
}

void PlayedGame::EnterStage(int stage) {
    if (Shows(ScreenId::Boot)) GoToTitle();
    if (!Succeeded(GetContext().saves.EnterStage(stage)))
        throw vorel::Error("stage " + std::to_string(stage) + " can't be entered");
    GetManager().PushFieldScreen();
    Frame(3);
}

void PlayedGame::ConfirmAll() {
    int framesAlone = 0;
    const auto isLeftAlone = [&] {
        // Anything else on top sets the count back to 0, so a window that opens after half a
        // second starts the whole second again.
        framesAlone = Shows(ScreenId::Field) ? framesAlone + 1 : 0;
        if (Shows(ScreenId::Window)) Tap(SDLK_RETURN);
        return framesAlone > GameScreenManager::FrameRate;
    };
    Expect("the play screen", isLeftAlone, 2000);
}

void PlayedGame::Open(const vorel::Ref<vorel::LibraryScreen>& screen) {
    GetManager().PostOpen(screen);
    Frame(SlideFrames);
}

vorel::IntPair PlayedGame::PlaceOfCommand(CommandLabel label) {
    const vorel::DeviceCanvas& device = *vorel::DeviceCanvas::GetInstance();
    if (device.labels.GetFirstCommandLabel() == GetLabelText(label))
        return PlaceOf(ButtonBarOverlay::LeftKey, vorel::VirtualKey::Soft1);
    if (device.labels.GetSecondCommandLabel() == GetLabelText(label))
        return PlaceOf(ButtonBarOverlay::RightKey, vorel::VirtualKey::Soft2);
    throw vorel::Error("no command is labelled " + GetLabelText(label).ToUtf8());
}

bool PlayedGame::ShowsMessage() {
    return FindTop<vorel::LibraryMessageWindow>() != nullptr;
}

}  // namespace game
