#pragma once

#include <exception>
#include <memory>
#include <span>
#include <vector>

#include "game/screens/WindowPresenter.h"
#include "library/foundation/program/GameConfig.h"
#include "library/host/AppHost.h"

namespace vorel {
class MessageDialog;
}

namespace game {

class GameContext;
class GameScreenManager;
class GameWebClient;
class UiRootLayer;

/// The game as a program: makes what it consists of, runs its frames, and tells the player when one fails.
class GameApp : public vorel::AppHost {
public:
    /// The settings count on top of those for players.
    explicit GameApp(std::span<const vorel::Setting> moreSettings = {});
    ~GameApp() override;
    static GameApp& Instance();

    /// The size that the game's screens are laid out for.
    static void ApplyBaseLayoutSize();
    /// Loads the interface's pictures anew; the callback runs while there are none. False: it failed.
    bool ReloadMainSheet(const std::function<void()>& whileUnloaded);
    static void SendReportText(const vorel::Text& text);  // on a worker

    /// Ends the program once the game is saved. If that fails, the player decides.
    void SaveAndEnd();
    /// Whether an error has closed the screens, or ended the program.
    bool HasCrashed() const { return hasCrashed || HasFailed(); }

private:
    std::span<const vorel::Setting> GetConfigSource() const override { return settings; }
    void OnPrepare() override;
    void OnAppStart() override;
    void OnFrame() override;
    bool OnGuiDraw() override;
    void OnLayerError(std::exception_ptr error) override;
    bool MayEnd(Asker asker) override;
    void OnAppQuit() override;
    void OnTitleShortcut() override;

    void Init();
    void RunFrame();
    void LoadSaveAgain();
    void ApplyDeveloperFrameRates();

    // Ending.cpp
    bool HasUnsavedGame() const;
    void AskToSaveFirst();
    void NoteQuestion(vorel::Weak<vorel::MessageDialog>& question);
    void EndUnsaved();
    bool SaveLast();

    // Crashes.cpp
    void HandleError(const std::exception_ptr& thrown);
    void HandleCrashInGame(const std::exception& error, const std::exception_ptr& thrown);
    void OfferErrorReport(const std::exception& error, const std::exception_ptr& thrown);
    vorel::Text ListOpenScreens() const;

    std::vector<vorel::Setting> settings;
    WindowPresenter presenter;

    // They end from the last to the first
    std::unique_ptr<GameContext> context;
    std::unique_ptr<GameWebClient> webClient;
    std::unique_ptr<UiRootLayer> rootLayer;
    std::unique_ptr<GameScreenManager> manager;

    std::exception_ptr drawingError;  // waits for the next step: no screen can close while it is drawn
    bool hasCrashed = false;

    // For the end
    vorel::Weak<vorel::MessageDialog> saveQuestion;   // whether to save first
    vorel::Weak<vorel::MessageDialog> leaveQuestion;  // whether to end unsaved
    int64_t askedAt = 0;                              // ms since 1970
    bool isGameSettled = false;                       // it is saved, or the player does without
};

}  // namespace game
