/*
 * Decides what happens after an exception has reached the app. HandleError logs it and picks a
 * path by the kind of error and the state of the game: a plain message, a crash log with an
 * optional report, or a question whether to send one. Each path gathers what it needs from the
 * open screens before it closes them, and only then opens its message or the transfer screen.
 * `hasCrashed` lets this happen once; a further error goes to ReportFatalError.
 */
#include <typeinfo>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/ServerRequest.h"

// An error in a step or a drawing: it is logged, the player is told, and the screens close.

using vorel::ServerRequest;
using vorel::Text;

namespace game {
namespace {

constexpr Text CrashTitle = u"Error";
constexpr Text StorageFailed = u"The game's files can't be read or written. It will close now.";
constexpr Text GameFailed = u"Something has gone wrong, and the game will close now. Your last save is safe.";
constexpr Text ReportQuestion = u"Something has gone wrong, and the game will close now. Send a report?";

Text Describe(const std::exception& error) {
    return vorel::DebugLog::GetShortTypeName(typeid(error)) + u": " + Text::FromUtf8(error.what());
}

// Only the message is localized; the cause follows on a line of its own, as the exception words
// it.
Text WithCause(const Text& message, const std::exception& error) {
    return Localize(message) + u"\n" + Text::FromUtf8(error.what());
}

}  // namespace

void GameApp::HandleError(const std::exception_ptr& thrown) {
    try {
        // Thrown again to get at its type. `thrown` must not be null, which rethrow_exception
        // doesn't allow.
        std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        // The second one comes from the very windows that tell of the first.
        if (std::exchange(hasCrashed, true)) return ReportFatalError(error);
        vorel::PlatformFacade::LogOnMainThread(Describe(error) + u", in " + ListOpenScreens());

        // Tested before the rest, because the other paths can lead to SaveTransferScreen, which
        // reads the save files itself.
        if (dynamic_cast<const vorel::StorageFileError*>(&error)) {
            manager->CloseAll();
            TellPlayer(CrashTitle, WithCause(StorageFailed, error));
        } else if (context->game.IsRunning()) {
            HandleCrashInGame(error, thrown);
        } else if (context->profile.IsLoaded() && !vorel::WebResourceClient::IsOffline()) {
            OfferErrorReport(error, thrown);
        } else {
            manager->CloseAll();
            TellPlayer(CrashTitle, WithCause(GameFailed, error));
        }
    }
}

void GameApp::HandleCrashInGame(const std::exception& error, const std::exception_ptr& thrown) {
    // Must come before CloseAll, after which the list of screens would no longer tell where it
    // happened.
    context->settings.AppendCrashLog(u"\nversion " + FormatNumber(DataVersion) + u": " + Describe(error) +
                                     u"\nscreens: " + ListOpenScreens());
    // Holding the Pound key at the moment of the crash asks for the transfer screen, without a
    // question.
    const bool wantsReport =
        vorel::DeviceCanvas::GetInstance()->keys.GetKeyStateFlags() & vorel::VirtualKey::Pound;
    manager->CloseAll();
    // Opened after CloseAll, so that it isn't closed along with the old screens.
    if (wantsReport) manager->PostOpen(vorel::MakeRef<SaveTransferScreen>(thrown));
    TellPlayer(CrashTitle, vorel::GameConfig::DevelopmentMode ? WithCause(GameFailed, error) : GameFailed);
}

void GameApp::OfferErrorReport(const std::exception& error, const std::exception_ptr& thrown) {
    // Put together now and not in the answer, since a later request could replace the last server
    // error while the question is open.
    const Text report = u"\nlanguage: " + CurrentLocaleLanguage() + u"\nerror: " + Describe(error) +
                        u"\nserver: " + ServerRequest::GetLastErrorText() + u"\nrequest: " +
                        ServerRequest::GetLastErrorMessage();
    manager->CloseAll();
    SetExitWhenEmpty(false);  // the answer comes after the question has closed
    // The report and the exception are captured by value, as both are needed after this method has
    // returned.
    AskPlayer(CrashTitle, ReportQuestion, [this, report, thrown](bool yes) {
        // Comes before the test of the answer, so that a no restores it too and the app can end
        // with no screen left.
        SetExitWhenEmpty(true);
        if (!yes) return;
        context->settings.AppendProfileLog(report);
        manager->PostOpen(vorel::MakeRef<SaveTransferScreen>(thrown));
    });
}

Text GameApp::ListOpenScreens() const {
    Text list = u"";
    for (int32_t i = 0; i < manager->GetCount(); ++i) {
        const vorel::LibraryScreen& screen = *manager->GetAt(i);
        // The type is that of the actual screen, not of the base class, because the reference is
        // to a polymorphic object. Names follow the manager's order with " / " between them;
        // without screens the text is empty.
        list += (i > 0 ? Text(u" / ") : Text(u"")) + vorel::DebugLog::GetShortTypeName(typeid(screen));
    }
    return list;
}

}  // namespace game
