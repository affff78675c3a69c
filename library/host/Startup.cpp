/*
 * Brings the program up step by step and ends it when a step throws. OnStart runs Start inside a
 * catch, so a step reports a fatal fault simply by throwing. The folders are checked first and the
 * settings applied next, since later steps read GameConfig; the device, the texts and the window
 * follow, and OnAppStart runs after them. Two helpers stand apart from this path: one copies a
 * folder, the other splits the command line.
 */
#include <algorithm>
#include <exception>
#include <memory>
#include <string>
#include <string_view>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/canvas/StartupLogo.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/host/AppBootstrapRegistry.h"
#include "library/host/AppHost.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

void AppHost::OnStart() {
    MainThreadInvoker::Open();
    try {
        Start();
    } catch (const std::exception& error) {
        ReportFatalError(error);
        engine::Application::Get()->Quit();  // what has started can't run without the rest
    }
}

void AppHost::Start() {
    CheckFolders();
    GameConfig::HostStarted = true;
    AppBootstrapRegistry* const titles = AppBootstrapRegistry::GetInstance();
    const bool isGuest = titles && !titles->IsDefaultTitle();
    GameConfig::ApplySettings(GetConfigSource(), isGuest ? GameConfig::Title::Guest : GameConfig::Title::Own);
    OnPrepare();
    PersistedEntryList::Load();

    // The requested scale can lower that of the display but not raise it: a display of 2 with a
    // request of 1.5 gives 1.5.
    SetRenderScale(std::min(Display::GetRenderScale(), requestedScale));
    InputRecordReplay::Init();  // first: the device keeps to the development mode that it finds
    device = std::make_unique<DeviceCanvas>();
    if (titles && GameConfig::TitlesStartFresh) titles->ResetStatics();
    TextResources::Initialize();
    TextResources::SetSegmentMode(GameConfig::LanguageEnabled[0] && GameConfig::LanguageFromSystemLocale);
    DressWindow();
    AnchoredImageDrawing::LoadPack();

    OnAppStart();
    // A window that already has the focus gets its call here, after OnAppStart.
    if (Display::HasFocus()) OnFocusGained();
    if (GameConfig::BuildKind == GameConfig::DesktopBuildKind) startupLogo = std::make_unique<StartupLogo>();
}

/// Tells in plain words what would else show as one strange fault after another.
void AppHost::CheckFolders() {
    const std::filesystem::path shipped = engine::Folders::Shipped();
    if (!engine::Files::IsFolder(shipped))
        throw Error("The game's own files are missing. They belong into this folder:\n" + shipped.string() +
                    "\nPlease install the game again.");

    for (const std::filesystem::path& folder : {engine::Folders::Data(), engine::Folders::Config()}) {
        // Caught for each folder on its own, so a failure in the first doesn't keep the second
        // from being checked, and the start goes on.
        try {
            engine::Files::CheckWritable(folder);
        } catch (const std::exception& error) {
            ShowMessage(
                "Nothing can be saved, because this folder can't be written:\n" + folder.string() +
                "\nPlease see to it that you may write there. You can play on meanwhile.\n\nThe system "
                "says: " +
                error.what());
        }
    }
}

void AppHost::CopyDirectory(const std::filesystem::path& source, const std::filesystem::path& target) {
    // A missing source counts as nothing to copy. The options below don't allow overwriting, so a
    // file that already exists in the target ends in an IoError.
    if (!engine::Files::IsFolder(source)) return;
    std::error_code error;
    engine::Files::CreateFolders(target);
    std::filesystem::copy(source, target, std::filesystem::copy_options::recursive, error);
    if (error)
        throw IoError(source.string() + " can't be copied to " + target.string() + ": " + error.message());
}

/// Spaces separate them, but for those between quotation marks.
std::vector<Text> AppHost::GetLaunchArguments() {
    const Text line = HostBridge::Get().GetCommandLineText();
    std::vector<Text> arguments;
    for (std::u16string_view rest = line.ViewOrEmpty(); !rest.empty();) {
        const bool isQuoted = rest.starts_with(u'"');
        if (isQuoted) rest.remove_prefix(1);
        // A quoted argument runs to the next quote, or to the end of the line if none follows. An
        // unquoted one ends at a space, at the wide space U+3000 or at a quote.
        const size_t end = rest.find_first_of(isQuoted ? u"\"" : u"\" \u3000");
        const std::u16string_view argument = rest.substr(0, end);
        // A pair of quotes with nothing between gives an empty argument; two spaces in a row or a
        // lone quote at the end give none.
        if (!argument.empty() || (isQuoted && end != rest.npos)) arguments.emplace_back(argument);
        rest.remove_prefix(argument.size());
        // Drops the space or the closing quote, but leaves a quote that opens the next argument:
        // a"b c" becomes a and b c.
        if (!rest.empty() && (isQuoted || rest.front() != u'"')) rest.remove_prefix(1);
    }
    return arguments;
}

}  // namespace vorel
