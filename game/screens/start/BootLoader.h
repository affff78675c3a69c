#pragma once

#include <atomic>

#include "game/screens/start/AtlasBuildJob.h"

namespace game {

class GameContext;

/// The work of the boot, for a thread of its own: sheets, tables, and a word with the server. It changes the
/// profile only on the main thread.
class BootLoader {
public:
    explicit BootLoader(GameContext& context) : context(context) {}

    /// Raises an error when the game can't go on.
    void Run();

    // Any thread
    int32_t GetPercent() const { return progress->GetPercent(); }
    bool IsAskingServer() const { return isAskingServer; }  // or was, when it failed
    bool HasNewerVersion() const { return hasNewerVersion; }

private:
    void CountStart();
    void LoadMasterData();
    void LoadSheets();
    void CheckVersion();

    GameContext& context;
    const vorel::Ref<Progress> progress = vorel::MakeRef<Progress>();
    std::atomic<bool> isAskingServer = false, hasNewerVersion = false;
};

}  // namespace game
