/*
 * Takes the game from its start to the title screen. Start looks for the profile; where a loss is
 * possible the player is asked, and the screen stays in Blank until an answer leads to
 * BeginLoading. That starts a BootLoader on a worker thread. Update then polls the worker and
 * steps through Loading, a short Waiting, Splash and the title, or stops in Error when the worker
 * has failed. Answers to questions reach the screen through a weak pointer, as it may be gone by
 * then.
 */
#include "game/screens/start/BootScreen.h"

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/values/Formatting.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/host/AppHost.h"
#include "library/services/notices/AchievementManager.h"

using vorel::AppHost;
using vorel::Display;
using vorel::GameConfig;
using vorel::Text;
using vorel::ThreadJob;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

constexpr Text SplashPack = u"boot.pack";
constexpr int32_t LoadingFrameRate = 120;  // the worker gets the main thread only between frames
constexpr int32_t WaitSteps = 5;
constexpr int32_t OutdatedVersion = -1;  // the server's error code, for which the game's page may have help

/// By `Achievement`, as the platform knows them.
constexpr Text Achievements[] = {
    u"rarest-celebrity", u"first-place", u"all-stations", u"many-passengers", u"many-cars", u"own-train"};

constexpr Text ProfileTitle = u"Your progress";
constexpr Text ProfileRestored = u"Your saved progress can't be used. Its last good copy has been loaded.";
constexpr Text ProfileDamaged = u"Your saved progress is damaged, and so are its copies.";
constexpr Text ProfileUnreadable = u"Your saved progress can't be read just now.";
constexpr Text ProfileGone = u"Your saved progress is missing, but there are saved stations.";
constexpr Text BeginAnewQuestion =
    u"Begin anew? Coins, tokens, goodwill and the year start over. Stations that still load are kept, and no "
    u"file is deleted. Choose No, and the game closes and changes nothing.";
constexpr Text CannotBeginAnew =
    u"The old files can't be set aside, so nothing has been changed. The game closes now.";
constexpr Text ErrorTitle = u"Error";
constexpr Text LoadingFailed = u"The game's data can't be loaded. Please install the game again.";

// The pointer has to be thrown again to get at its message. A null one gives an empty text.
Text Describe(const std::exception_ptr& thrown) {
    try {
        if (thrown) std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        return Text::FromUtf8(error.what());
    }
    return u"";
}

void PrepareSaveSlots() {
    try {
        SaveFiles::PrepareSaveSlots();
    } catch (const vorel::Error& error) {  // the player hears of it when the profile can't be stored
        vorel::PlatformFacade::LogOnMainThread(Text::FromUtf8(error.what()));
    }
}

}  // namespace

BootScreen::~BootScreen() {
    StopWorker();
}

bool BootScreen::Start() {
    ScreenBase::Start();
    // Blank keeps Update and Draw away from splashPack, which isn't there until BeginLoading.
    SetPhase(Phase::Blank);
    SetCommandLabels(CommandLabel::None, CommandLabel::None);
    if (context.saves.IsGameStarted()) context.saves.EndGame();  // it points into the old tables
    LoadProfile();
    return true;
}

bool BootScreen::Release() {
    StopWorker();
    splashPack = nullptr;
    splashTexture = nullptr;
    return true;
}

// Both Release and the destructor call this, so the worker is dropped after the wait and a second
// call does nothing. The wait matters because the loader holds a plain reference to the context.
void BootScreen::StopWorker() {
    if (worker) worker->CancelAndWait();
    worker = nullptr;
}

void BootScreen::SetPhase(Phase newPhase) {
    phase = newPhase;
    phaseSteps = 0;
}

// The profile

void BootScreen::LoadProfile() {
    const LoadResult result = context.saves.LoadProfile();
    if (!Succeeded(result)) return BeginWithoutProfile(result);

    BeginLoading();
    if (result == LoadResult::Restored) TellPlayer(ProfileTitle, ProfileRestored);
}

void BootScreen::BeginWithoutProfile(LoadResult failure) {
    GameConfig::ButtonBarShown = false;
    if (failure == LoadResult::Damaged) return OfferToBeginAnew(ProfileDamaged);
    if (failure == LoadResult::Unreadable) return OfferAnotherTry();
    // What gets here counts as a missing profile. With saves still there, that is a loss to ask
    // about; without them it is a first start, and a fresh profile is made with no question.
    if (HasAnySave()) return OfferToBeginAnew(ProfileGone);
    context.saves.CreateFreshProfile();
    BeginLoading();
}

// Yes reads the profile again and can lead back here, as often as the player likes. No leads on to
// the question whether to begin anew.
void BootScreen::OfferAnotherTry() {
    AskToTryAgain(ProfileTitle, ProfileUnreadable, SaveFiles::OfProfile(), [weak = WeakSelf(this)](bool yes) {
        if (const auto self = weak.lock())
            yes ? self->LoadProfile() : self->OfferToBeginAnew(ProfileUnreadable);
    });
}

void BootScreen::OfferToBeginAnew(const Text& problem) {
    // Keeps no hold on the screen, so the game can close even when the screen has gone before the
    // answer.
    const auto exit = [] { AppHost::GetInstance()->BeginExit(); };
    const Text question = Localize(problem) + u"\n" + Localize(BeginAnewQuestion);
    AskBeforeLoss(ProfileTitle, question, [exit, weak = WeakSelf(this)](bool yes) {
        const auto self = weak.lock();
        if (!self || !yes) return exit();
        // This has to succeed before the loading starts, as BeginLoading reads the profile. When
        // it fails, the game closes after the message.
        if (!self->context.saves.BeginAnew()) return TellPlayer(ProfileTitle, CannotBeginAnew, exit);
        self->BeginLoading();
    });
}

// Loading

void BootScreen::BeginLoading() {
    PrepareSaveSlots();
    // Has to be ready before the worker starts, as BootLoader::Run uses the client early on.
    GameWebClient::Instance().Init(
        DataVersion, GameConfig::BaseAddress, context.profile[ProfileBlock::WebClient]);
    vorel::AchievementManager::Init(Achievements);
    context.calendar.UpdatePlayTime();

    device.pad.SetPadRepeatDelay(10);
    device.keys.SetDoubleTapWindow(4);
    vorel::Graphics2D::SetOutlineWidth(0.5f);
    AppHost::SetScreenOrientation(context.profile[ProfileInt::Orientation]);
    Display::SetCapCanvasWidth(true);

    // Loaded on this thread and before SetPhase, since Draw needs the pack from the first frame of
    // Loading.
    splashPack = vorel::ImagePack::Create();
    splashPack->LoadFromFile(SplashPack);
    scenery = {};
    steps = 0;
    // Starts the animation's clock. The time that the player spent on the questions would
    // otherwise count as steps due.
    lastStepTime = vorel::SystemUtil::CurrentTimeMillis();
    SetPhase(Phase::Loading);

    // New for each load, so that the progress and the flags begin at their first values. The job's
    // lambda holds a Ref of its own, so the loader lives as long as the thread needs it.
    loader = vorel::MakeRef<BootLoader>(context);
    worker = ThreadJob::Start([work = loader](const ThreadJob&) {
        work->Run();
        return 0;
    });
}

bool BootScreen::Update() {
    if (phase == Phase::Blank) return true;
    ScreenBase::Update();
    switch (phase) {
        case Phase::Loading:
            manager.SetDefaultFrameRate(LoadingFrameRate);
            WatchWorker();
            break;
        case Phase::Waiting:
            // RunDueSteps raises phaseSteps, so the wait is measured in time and not in frames: 5
            // steps are 250 ms. Confirm cuts it short.
            if (device.keys.KeyPressed(VirtualKey::Confirm) || phaseSteps >= WaitSteps)
                SetPhase(Phase::Splash);
            break;
        case Phase::Splash:
            if (device.keys.KeyPressed(VirtualKey::Confirm) || phaseSteps >= SplashSteps)
                manager.PushTitleScreen();
            break;
        default:
            // In Error no steps run, so the scene stands still behind the message.
            return true;
    }
    RunDueSteps();
    return true;
}

// Called in Loading alone, and both outcomes leave that phase, so a result is acted on once. News
// of a version skips the moment with the full gauge.
void BootScreen::WatchWorker() {
    if (worker->GetState() == ThreadJob::State::Done)
        SetPhase(loader->HasNewerVersion() ? Phase::Splash : Phase::Waiting);
    if (worker->GetState() == ThreadJob::State::Failed) TellError();
}

// Failure

void BootScreen::TellError() {
    SetPhase(Phase::Error);
    const Text cause = Describe(worker->GetError());
    vorel::PlatformFacade::LogOnMainThread(u"The boot has failed: " + cause);

    const bool isOfServer = loader->IsAskingServer();
    const Text message = isOfServer ? worker->GetErrorText() : Localize(LoadingFailed) + u"\n" + cause;
    const auto end = [weak = WeakSelf(this)] {
        if (const auto self = weak.lock()) self->EndAfterError();
    };
    // The code counts just for an error from the server part; the same number from the loading
    // gets the plain message. After the question, either answer ends the boot.
    if (!isOfServer || worker->GetErrorCode() != OutdatedVersion) return TellPlayer(ErrorTitle, message, end);
    AskPlayer(ErrorTitle, message, [end](bool yes) {
        if (yes) vorel::DeviceCanvas::GetInstance()->webPages.OpenUrl(GameConfig::WebPageAddress);
        end();
    });
}

/// Who holds '#' can send a report.
void BootScreen::EndAfterError() {
    // Read when the message closes, so the key has to be held at that moment.
    const bool wantsReport = device.keys.GetKeyStateFlags() & VirtualKey::Pound;
    if (!wantsReport) return manager.CloseAll();
    const std::exception_ptr error = worker->GetError();
    context.settings.AppendProfileLog(u"boot: " + Describe(error) + u"\n");
    manager.Push(vorel::MakeRef<SaveTransferScreen>(error));
}

}  // namespace game
