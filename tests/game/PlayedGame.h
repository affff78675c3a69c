#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "game/context/GameContext.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/CommandLabel.h"
#include "tests/EnvironmentGuard.h"
#include "tests/PlayedProgram.h"
#include "tests/TemporaryFolder.h"

namespace game {

/// The real program, with the built content and a fixed seed and date:
///
///     PlayedGame game({.frames = PlayedGame::Frames::Painted});
///     game.EnterStage(0);
///     game.Open(std::make_shared<SettingsWindow>());
///     game.SavePicture("settings.png");
class PlayedGame : public PlayedProgram {
public:
    struct Options {
        engine::Size size = {1280, 720};
        Frames frames = Frames::Recorded;
        std::filesystem::path home = {};            // of the saves; empty: a new one, gone at the end
        std::vector<vorel::Setting> settings = {};  // on top of those for players
    };

    PlayedGame() : PlayedGame(Options()) {}
    explicit PlayedGame(const Options& options);
    ~PlayedGame();

    /// Serves them, but runs no frame: how many there are must not depend on the machine.
    static void AwaitWorkers();

    // These raise an error when they don't get there
    /// Past the logo, until the worker has loaded all, or the player is asked something.
    void AwaitBoot();
    /// Until its menu is shown.
    void GoToTitle();
    /// Straight to the play screen of a station: its save, else a new game.
    void EnterStage(int stage);
    /// Confirms whatever lies on the play screen, until that is left alone for a second.
    void ConfirmAll();

    /// On top, and until it has slid into its place.
    void Open(const vorel::Ref<vorel::LibraryScreen>& screen);
    /// Where the corner button with this label is; raises an error when there is none.
    static vorel::IntPair PlaceOfCommand(CommandLabel label);

    static GameContext& GetContext() { return GameContext::Instance(); }
    static GameScreenManager& GetManager() { return GameScreenManager::GetInstance(); }
    static bool Shows(ScreenId id) { return GetManager().IsCurrentScreenId(id); }
    static bool Shows(WindowKind kind) { return GetManager().IsCurrentWindowOfKind(kind); }
    /// One of the library's, as about files and errors.
    static bool ShowsMessage();
    bool HasCrashed() const { return app.HasCrashed(); }
    bool IsExiting() const { return app.IsExiting(); }

private:
    void Expect(const char* goal, const std::function<bool()>& condition, int mostFrames);

    const TemporaryFolder ownHome;
    const EnvironmentGuard dataFolder;
    GameApp app;
};

}  // namespace game
