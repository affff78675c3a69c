#pragma once

#include <memory>
#include <optional>

#include "game/context/progress/Unlocks.h"
#include "game/windows/WindowKind.h"
#include "tests/TemporaryFolder.h"
#include "tests/game/Players.h"

namespace game {

class MapCell;
struct ObjectDefinition;

/// Plays the real program from its start with one device, and reads all that is told on the way. What can't
/// be reached raises an error.
class Newcomer {
protected:
    explicit Newcomer(InputDevice device) : device(device) {}

    /// Ends the one that runs. Its saves stay.
    void StartProgram();
    void BeginGame();

    // Goes past all that is told before the window, or the play screen
    void ReadUntil(WindowKind window) { ReadUntilShown(window); }
    void ReadUntil(ScreenId screen) { ReadUntilShown(screen); }

    void OpenFromMenu(MenuEntry entry, WindowKind window);
    void BackTo(WindowKind window);
    void BackToPlay();

    /// From the build menu, until it follows the cursor.
    void TakeToBuild(const ObjectDefinition& object);
    void PutDownAt(const MapCell& cell);
    /// Of the map, where the cursor aims at that cell.
    static vorel::IntPair GetPointOf(const MapCell& cell);

    static GameContext& Context() { return PlayedGame::GetContext(); }

    const TemporaryFolder home;
    std::optional<PlayedGame> game;
    std::unique_ptr<Player> player;

private:
    void ReadPage();
    void ReadUntilShown(auto goal);

    const InputDevice device;
};

}  // namespace game
