/*
 * Puts an error into words for the transfer screen and keeps that screen running when the normal
 * course of the game has broken off. The report joins the last failed request, if there was one,
 * with the type and message of the exception. ShowFatalError closes the other screens, posts the
 * transfer screen and drives frames itself until no screen is left or a frame asks to end.
 */
#include <typeinfo>

#include "game/context/values/Formatting.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "game/screens/GameScreenManager.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/host/AppHost.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"

// The transfer screen after an error that the game can't get over.

using vorel::Protocol;
using vorel::ServerRequest;
using vorel::Text;

namespace game {
namespace {

constexpr int32_t NoCode = -1;

/// Such as "ranking,105"; empty when it went well.
Text DescribeLastRequest() {
    // Keeps what lies between the last slash and the last dot: "x/ranking.php" with code 105 gives
    // "ranking,105". Without a slash, the index of -1 plus 1 is 0, so the text is kept from its
    // start.
    const Text message = ServerRequest::GetLastErrorMessage();
    if (message.IsNull()) return u"";
    Text name = message.Substring(message.LastIndexOf(u'/') + 1);
    if (const int32_t dot = name.LastIndexOf(u'.'); dot >= 0) name = name.Substring(0, dot);
    return name + Protocol::ListSeparator + FormatNumber(ServerRequest::GetLastErrorCode()) +
           Protocol::LineSeparator;
}

Text Describe(const std::exception& error) {
    const Text text = vorel::DebugLog::GetShortTypeName(typeid(error)) + u": " + Text::FromUtf8(error.what());
    // These two kinds get -1 in the place where a request has its error code.
    const bool hasCode = dynamic_cast<const vorel::IoError*>(&error) ||
                         dynamic_cast<const vorel::ChecksumMismatchException*>(&error);
    return hasCode ? text + Protocol::ListSeparator + FormatNumber(NoCode) : text;
}

/// False: the program ends.
bool RunFrameDespiteDamagedFiles() {
    try {
        return vorel::AppHost::GetInstance()->RunNestedFrame();
    } catch (const vorel::ChecksumMismatchException&) {
        // The frame is given up but the loop goes on, so a damaged file can't close the screen.
        // Other errors leave the loop and end in RunAndLogErrors.
        return true;
    }
}

}  // namespace

Text SaveTransferScreen::ComposeErrorReport(const std::exception_ptr& thrown) {
    if (!thrown) return nullptr;
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& error) {
        return DescribeLastRequest() + Describe(error);
    }
}

void SaveTransferScreen::ShowFatalError(const std::exception_ptr& error) {
    vorel::RunAndLogErrors([&] {
        GameScreenManager& screens = GameScreenManager::GetInstance();
        screens.CloseAll();
        screens.PostOpen(vorel::MakeRef<SaveTransferScreen>(error));
        while (screens.GetCount() > 0 && RunFrameDespiteDamagedFiles()) continue;
    });
}

}  // namespace game
