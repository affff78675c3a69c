#pragma once

#include <cstdint>
#include <future>
#include <optional>
#include <set>
#include <utility>

#include "game/context/saving/Records.h"
#include "game/context/saving/SaveFiles.h"
#include "library/device/screens/BackgroundWorkerJob.h"

namespace game {

class GameContext;

/// Starts, saves and loads games, and stores the profile.
///
/// A write that fails never raises an error: it is answered, and noted for `TakeWriteFailure`. Asked through
/// `BackgroundWorkerJob`, the locked step stores the profile and either task saves the game.
class Saves : public vorel::BackgroundWorkerJob {
public:
    explicit Saves(GameContext& context) : context(context) {}
    ~Saves() override;

    // Saving, in Saves.cpp. False: it failed.

    /// Any thread; it runs on the main one. While a game runs, or a fresh profile has no station yet, the
    /// stored one takes over only what isn't play: what was earned and built waits for the next whole save.
    bool StoreProfile();
    /// The station and the profile as one. Should memory run out, once more with fewer pictures in it.
    bool SaveGameWithRetry();
    /// True once after writing has begun to fail, so that the player is told once.
    bool TakeWriteFailure();

    void RequestAutosave() { autosaveRequested = true; }
    bool IsAutosaveRequested() const { return autosaveRequested; }
    /// Between two steps: saves if that was asked for and is allowed. A worker writes the files.
    void RunRequestedAutosave();
    /// Waits for that worker. All else that touches the files does so by itself.
    void FinishWriting();

    /// For developers: each save is loaded again at once.
    bool AreSavesChecked() const { return savesChecked; }
    void SetSavesChecked(bool on) { savesChecked = on; }
    /// True once after such a save.
    bool TakeDueCheck() { return std::exchange(isCheckDue, false); }

    // The profile, in Loading.cpp

    /// Installs the stored profile, or its last good copy. Unless that succeeds, nothing changes.
    LoadResult LoadProfile();
    /// Raises an error, and changes nothing, when the bytes are no profile.
    void LoadProfile(const vorel::Bytes& bytes);
    /// In memory only.
    void CreateFreshProfile();
    /// In place of a profile that is gone or can't be loaded: a fresh one, also in memory only, with the
    /// stations that still load. All other files are set aside. False: that failed, and nothing has changed.
    bool BeginAnew();
    void ReloadProfileSections();

    // Entering a game, in Loading.cpp and NewGame.cpp

    enum class Start { WhereLeft, Afresh };

    /// Ends the running game and enters a station: its save or the last good copy of it, or a new game if it
    /// has none. It is saved with its first step. Unless that succeeds, no game runs afterwards, and no file
    /// of the station was changed. But while the saved purse can't be read, the running game stays.
    LoadResult EnterStage(int stage, Start start = Start::WhereLeft);
    /// Enters the station that was saved last, which needs no new save.
    LoadResult Continue();
    /// Without saving. Afterwards there is no map and no game record.
    void EndGame();

    // The steps of that. The last two begin with the resets.
    void ResetSessionState();
    void ResetGameSections();
    void NotifyProfileLoaded();
    /// Raises an error when the bytes are damaged, and leaves the game half loaded.
    void LoadGame(int stage, const vorel::Bytes& bytes);
    /// False: the stage has no map.
    bool NewGame(int stage);

    int GetCurrentSlot() const { return currentSlot; }
    bool IsGameStarted() const { return gameStarted; }

private:
    enum class Writing { Now, OnWorker };

    void LockedStep() override;
    void MainThreadRun(Task task) override;

    bool Save(Writing writing);
    void SaveGame(Writing writing);
    void GatherProfileBlocks();
    void GatherGameBlocks();
    void GatherProgramBlocks();
    vorel::Bytes MakeProfileBytes();
    vorel::Bytes MakeProfileBytesToStore();
    Profile ReadStoredProfile();
    void EndWrite();
    void ReportFailedSave(const std::exception& error);
    void ForgetFirstSave();
    bool WriteProfile();
    void NoteFailure();

    void NameNewerStations();
    void SettleStations();
    void TakeInStation(int stage, const vorel::Bytes& station);
    LoadResult Enter(int stage, Start start);
    void GiveUpUnsavedPlay(int nextStage);
    void LoadEarnings();
    LoadResult LoadStage(int stage);
    void LoadCopy(int stage, const vorel::Bytes& station);
    LoadResult StartStage(int stage);
    void TakeOverEarnings(int stage);
    void ReadProfileBlocks();
    void ReadGameBlocks();
    void ReadNews(const GameRecord& game);
    void SettleLoadedGame();

    void BeginGame(int stage);

    GameContext& context;
    int currentSlot = 0;
    bool gameStarted = false;
    bool autosaveRequested = false;
    bool savesChecked = false, isCheckDue = false;
    int32_t saveStep = 0;  // how far the last save came, for the report of its failure

    std::future<void> pendingWrite;
    bool beginsAnotherGame = false;  // that save, the first of a new profile
    /// Those whose files didn't load: the next save sets them aside.
    std::set<int> refusedStages;
    /// The stage that was saved last, until a station's first save is written.
    std::optional<int32_t> stageBeforeFirstSave;
    bool isFailing = false;  // a write has, since the last whole save
    bool isFailureUntold = false;
};

}  // namespace game
