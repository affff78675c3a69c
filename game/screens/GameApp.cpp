/*
 * Runs the game as a program on top of AppHost. OnPrepare picks the server, then OnAppStart sets
 * the layout size, builds the context, web client, screen manager and root layer in that order,
 * and puts up the boot screen. From then on each frame passes through OnFrame, which hands
 * standard exceptions to HandleError. An error from drawing can't be dealt with on the spot, so it
 * waits in drawingError and is thrown again when the next frame begins; both kinds thus end in the
 * same handler.
 */
#include "game/screens/GameApp.h"

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/packs/DataFile.h"
#include "game/context/packs/Sheets.h"
#include "game/context/packs/Sounds.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/Storage.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ReportUploader.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/screens/views/ButtonBarOverlay.h"
#include "game/screens/views/UiRootLayer.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/graphics/textboxes/TextBox.h"

using vorel::DeviceCanvas;
using vorel::GameConfig;
using vorel::Text;

namespace game {
namespace {

constexpr Text ServerSetting = u"server";  // in the file that a player can write

constexpr Text SavingTitle = u"Saving";
constexpr Text CannotSave =
    u"The game can't be saved. The disk may be full, or its folder closed to writing. You can play on; it "
    u"will try again.";

}  // namespace

GameApp::GameApp(std::span<const vorel::Setting> moreSettings) {
    const std::span<const vorel::Setting> forPlayers = GameConfig::GetPlayerSettings();
    // GetConfigSource gives out a span over this vector, so adding settings later could leave its
    // holder with a span into freed memory.
    settings.assign(forPlayers.begin(), forPlayers.end());
    settings.push_back({"TitleCode", Text(u"concourse")});
    settings.insert(settings.end(), moreSettings.begin(), moreSettings.end());
}

GameApp::~GameApp() {
    // Both caches live outside this object and wouldn't go with its members. This body runs before
    // the members are destroyed, so the context and the manager still exist here.
    vorel::TextBox::ClearInlineAnimations();
    vorel::TextureAtlas::Instance().Clear();
}

GameApp& GameApp::Instance() {
    return dynamic_cast<GameApp&>(*GetInstance());
}

void GameApp::ApplyBaseLayoutSize() {
    // ScreenBase::DrawCaptionBox centres its boxes on x = 120, half of this width, so the two must
    // change together.
    vorel::Display::SetBaseSize(240, 280);
}

// Start

void GameApp::OnPrepare() {
    const Text server = GameConfig::ReadSettingFromFile(ServerSetting);
    GameWebClient::ChooseServer(server.IsNullOrEmpty() ? GameConfig::SiteAddress : server);
}

void GameApp::OnAppStart() {
    ApplyBaseLayoutSize();
    Init();
    DeviceCanvas::GetInstance()->backgroundColor = vorel::ColorArgb(0, 0, 0);
    manager->PushBootScreen();
}

void GameApp::Init() {
    OpenStorage();
    context = std::make_unique<GameContext>(presenter);
    webClient = std::make_unique<GameWebClient>(*context);
    manager = std::make_unique<GameScreenManager>(*context);
    rootLayer = std::make_unique<UiRootLayer>(*context, *manager);
    // The constructor of ScreenBase looks up the context, the manager and the main view, so
    // screens can't be made any earlier.
    manager->CreateFixedScreens();
}

// A frame

void GameApp::OnTitleShortcut() {
    ButtonBarOverlay::GetInstance().OpenTransfer();
}

void GameApp::OnFrame() {
    try {
        // The exchange empties the field before the throw, so one error is handled once; the rest
        // of this frame is skipped.
        if (drawingError) std::rethrow_exception(std::exchange(drawingError, nullptr));
        RunFrame();
    } catch (const std::exception&) {
        HandleError(std::current_exception());
    }
}

void GameApp::RunFrame() {
    // Set anew in each frame, so that a developer's rate ends once its key is let go.
    manager->SetDefaultFrameRate(GameScreenManager::FrameRate);
    if (GameConfig::DevelopmentMode) ApplyDeveloperFrameRates();
    AppHost::OnFrame();
    context->sounds.StepDucking();
    KeepScreenOn(context->game.IsRunning());
    if (context->saves.TakeWriteFailure()) TellPlayer(SavingTitle, CannotSave);
    // The due check is taken outside development mode too, as it stands left of the &&.
    if (context->saves.TakeDueCheck() && GameConfig::DevelopmentMode) LoadSaveAgain();
}

void GameApp::LoadSaveAgain() {
    // A save that had to be Restored from a copy counts as failed here.
    const bool isSound = context->saves.Continue() == LoadResult::Loaded;
    vorel::DebugLog::Write(isSound ? vorel::Text(u"The save loads") : u"The save does not load");
    context->game.IsRunning() ? manager->PushFieldScreen() : manager->PushTitleScreen();
}

void GameApp::ApplyDeveloperFrameRates() {
    vorel::DeviceKeys& keys = DeviceCanvas::GetInstance()->keys;
    if (GameConfig::HighFrameRate) manager->SetDefaultFrameRate(120);
    if (GameConfig::DebugFastMotion && keys.KeyHeld(vorel::VirtualKey::Num4))
        manager->SetDefaultFrameRate(400);
    // The last match wins: with all three switches on and both keys held, the rate goes from 120
    // to 400 to 2.
    if (GameConfig::DebugSlowMotion && keys.KeyHeld(vorel::VirtualKey::Star)) manager->SetDefaultFrameRate(2);
}

bool GameApp::OnGuiDraw() {
    try {
        return AppHost::OnGuiDraw();
    } catch (const std::exception&) {
        OnLayerError(std::current_exception());
        return false;
    }
}

void GameApp::OnLayerError(std::exception_ptr error) {
    // Several layers can fail before the next frame; the first error is kept and later ones are
    // dropped.
    if (!drawingError) drawingError = std::move(error);
}

// Services

bool GameApp::ReloadMainSheet(const std::function<void()>& whileUnloaded) {
    return vorel::RunAndLogErrors([&] {
        vorel::ImagePack& sheet = context->sheets.Get(Sheet::Interface);
        sheet.DisposeKeepLists(true);
        whileUnloaded();
        sheet.LoadContents(OpenDataFile(DataFile::Interface));
    });
}

void GameApp::SendReportText(const Text& text) {
    ReportUploader::StartSendThread(text);
}

}  // namespace game
