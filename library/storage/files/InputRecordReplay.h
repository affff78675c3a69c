#pragma once

#include <atomic>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <optional>
#include <typeinfo>
#include <vector>

#include "library/storage/files/InputRecording.h"

namespace vorel {

/// Records what the player does with the mouse, and plays it back, for developers. Set by preferences: with
/// "recorder.record" on "on", the next run is recorded, as "latest"; "recorder.replay" names the recording
/// that every run plays. Main thread only, but for `GetActiveMode` and `GetDataFolder`.
class InputRecordReplay {
public:
    enum Mode : int32_t { Off, Recording, Replaying };

    /// From the first screen to the end of the program. While it isn't `Off`, stored files stay as they are.
    static Mode GetActiveMode() { return activeMode; }
    /// What the preferences ask of the next run.
    static Mode GetDevOverrideMode();
    static bool HasRecordingFile();

    // For the host

    /// At the start. An error says what is wrong with the recording.
    static void Init();
    static void OnScreenPushed(const std::type_info& screen);
    /// At the end: writes what was recorded, and goes back to the player's own files. Returns the recording's
    /// file, or nothing where there is none.
    static std::optional<std::filesystem::path> Finish();

    // For the device, in each update
    static void CaptureFrame(const RecordedFrame& frame) { recordedFrames.push_back(frame); }
    static std::optional<RecordedFrame> PopReplayFrame();  // nothing before the first one and after the last
    /// All of a recording has been played: the run is to end.
    static bool IsReplayOver();
    /// Whether a replay asks for pictures of the screen where the recorded run did.
    static bool ReplaysResumeFlag() { return replayResumeFlag; }

    // The stored form, with all files of the data folder. What is loaded gets a data folder of its own, until
    // `RestoreDataFolder`: the player's files stay as they are.
    static Bytes Save();
    static void Load(const Bytes& bytes);
    static void RestoreDataFolder();

    /// Where the program keeps its data. Any thread.
    static std::filesystem::path GetDataFolder();

private:
    static inline std::atomic<Mode> activeMode = Off;
    static inline Mode configuredMode = Off;
    static inline std::vector<RecordedFrame> recordedFrames;
    static inline std::deque<RecordedFrame> replayFrames;
    static inline bool legacyRecording = false;
    static inline bool framesHeldBack = false;  // those of the first form begin after the start-up screens
    static inline bool replayResumeFlag = false;
    static inline std::atomic<bool> dataFolderReplaced = false;
};

}  // namespace vorel
