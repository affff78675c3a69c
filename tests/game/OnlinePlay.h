#pragma once

#include <string>
#include <utility>
#include <vector>

#include "tests/game/PlayedGame.h"
#include "tests/server/SmallServer.h"

// Playing the online screens.

namespace game {

/// The running game speaks with this server for as long as the guard lives, and begins as a stranger there.
class [[nodiscard]] ServerVisit {
public:
    explicit ServerVisit(const SmallServer& server);
    ~ServerVisit();
    ServerVisit(const ServerVisit&) = delete;
    ServerVisit& operator=(const ServerVisit&) = delete;
};

/// Whether the screen on top does.
bool IsWaitingForServer();
/// Runs frames until no screen on top waits for the server.
void Settle(PlayedGame& game);
/// Confirms a place of the top screen's cursor.
void Press(PlayedGame& game, int32_t cursor);
/// Confirms a place of the top screen's cursor, and settles.
void Choose(PlayedGame& game, int32_t cursor);
/// Into the dialog that is open, after what it holds; then it is confirmed.
void Enter(PlayedGame& game, const char* text);

template <typename Screen, typename... Arguments>
vorel::Ref<Screen> Visit(PlayedGame& game, Arguments&&... arguments) {
    const auto screen = vorel::MakeRef<Screen>(std::forward<Arguments>(arguments)...);
    PlayedGame::GetManager().PostOpen(screen);
    Settle(game);
    return screen;
}

/// Of the game's message that is on top; null: there is none.
vorel::Text GetShownMessage();
/// The bytes of each save file.
std::vector<std::string> ReadAllSaves();

}  // namespace game
