#include <exception>
#include <memory>
#include <string>

#include "engine/Files.h"
#include "engine/Folders.h"
#include "library/device/DeviceCanvas.h"
#include "library/device/InputRecordReplay.h"
#include "library/device/StartupLogo.h"
#include "library/foundation/GameConfig.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/text/TextResources.h"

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
    GameConfig::ApplySettings(GetConfigSource());
    OnPrepare();

    WatchScreenSize();
    device = std::make_unique<DeviceCanvas>();
    InputRecordReplay::Init();
    TextResources::Initialize();
    TextResources::SetSegmentMode(GameConfig::LanguageEnabled[0] && GameConfig::LanguageFromSystemLocale);
    DressWindow();
    AnchoredImageDrawing::LoadPack();

    OnAppStart();
    if (IsWindowActive()) OnFocusGained();
    if (GameConfig::BuildKind == GameConfig::DesktopBuild) startupLogo = std::make_unique<StartupLogo>();
}

/// Tells in plain words what would else show as one strange fault after another.
void AppHost::CheckFolders() {
    const std::filesystem::path shipped = engine::Folders::Shipped();
    if (!engine::Files::IsFolder(shipped))
        throw Error("The game's own files are missing. They belong into this folder:\n" + shipped.string() +
                    "\nPlease install the game again.");

    for (const std::filesystem::path& folder : {engine::Folders::Data(), engine::Folders::Config()}) {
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

}  // namespace vorel
