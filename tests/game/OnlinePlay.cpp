/*
 * Turns the game's one web client to a small test server and works the online screens there. A
 * ServerVisit restarts the client at both ends of its life. In between, Choose and Enter finish
 * with Settle, which runs frames until nothing waits for an answer; Press doesn't, so a caller can
 * still see the screen waiting.
 */
#include "tests/game/OnlinePlay.h"

#include "game/context/packs/DataFile.h"
#include "game/context/saving/RecordSlots.h"
#include "game/online/OnlineScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/storage/files/SaveDataFile.h"

using vorel::GameConfig;

namespace game {
namespace {

/// The client of the game is made once, and remembers its login.
struct Stranger : GameWebClient {
    // Naming the member through Stranger gives access to a protected method, and the pointer then
    // works on a client that is no Stranger itself.
    static void ForgetSession(GameWebClient& client) { (client.*&Stranger::SetSession)({}); }
};

void RestartClient() {
    GameWebClient& client = GameWebClient::Instance();
    GameWebClient::ChooseServer(GameConfig::SiteAddress);
    Stranger::ForgetSession(client);
    client.ClearStarted();
    client.Init(DataVersion, GameConfig::BaseAddress, nullptr);
}

}  // namespace

ServerVisit::ServerVisit(const SmallServer& server) {
    // The address must be in place before the restart, which reads it to choose the server.
    GameConfig::SiteAddress = server.GetAddress();
    RestartClient();
}

ServerVisit::~ServerVisit() {
    GameConfig::SiteAddress = GameConfig::BaseAddress = GameConfig::WebPageAddress = u"";
    RestartClient();
}

bool IsWaitingForServer() {
    const auto screen = std::dynamic_pointer_cast<OnlineScreen>(PlayedGame::GetManager().GetTop());
    // An online screen knows itself whether it is busy. With another on top, or none, only the
    // background job counts as waiting.
    return screen ? screen->IsBusy() : PlayedGame::Shows(ScreenId::BackgroundJob);
}

void Settle(PlayedGame& game) {
    constexpr int QuietFrames = 4, MostFrames = 200;
    for (int quiet = 0, frames = 0; quiet < QuietFrames && !game.IsExiting(); ++frames) {
        if (frames == MostFrames) throw vorel::Error("the screens never stop asking the server");
        PlayedGame::AwaitWorkers();
        game.Frame();
        // The quiet frames must come in a row, since one answer can lead to the next request:
        // after three quiet frames a busy one sets the count back to 0.
        quiet = IsWaitingForServer() ? 0 : quiet + 1;
    }
}

void Press(PlayedGame& game, int32_t cursor) {
    if (PlayedGame::Shows(ScreenId::Window)) game.Frame(12);  // until it has slid in
    const auto screen = PlayedGame::GetManager().GetTopScreen();
    if (!screen) throw vorel::Error("there is nothing to choose from");
    screen->SetSettingById(RegionGroup::Cursor, cursor);
    game.Tap(SDLK_RETURN);
}

void Choose(PlayedGame& game, int32_t cursor) {
    Press(game, cursor);
    Settle(game);
}

void Enter(PlayedGame& game, const char* text) {
    game.Tap(SDLK_END);
    game.Type(text);
    game.Frame(2);
    game.Tap(SDLK_RETURN);
    Settle(game);
}

vorel::Text GetShownMessage() {
    const auto window = std::dynamic_pointer_cast<MessageWindow>(PlayedGame::GetManager().GetTop());
    return window ? window->GetText() : nullptr;
}

std::vector<std::string> ReadAllSaves() {
    const vorel::SaveDataFile files(SaveFileKind);
    std::vector<std::string> all;
    for (int32_t file = 0; file < files.GetCount(); ++file) all.push_back(ToString(files.Load(file)));
    return all;
}

}  // namespace game
