/*
 * Records the input of a run together with its data files, or plays such a recording back. `Init`
 * reads the mode from the preferences and unpacks a recording into a replay folder, which
 * `GetDataFolder` then gives out in place of the real one. The mode takes effect with the first
 * `OnScreenPushed`; `PopReplayFrame` then hands out the frames one by one. `Finish` saves a new
 * recording and returns to the real data folder.
 */
#include "library/storage/files/InputRecordReplay.h"

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/storage/files/PrefsStore.h"

namespace vorel {
namespace {

using engine::Files;
using std::filesystem::path;

constexpr Text RecordKey = u"recorder.record";
constexpr Text ReplayKey = u"recorder.replay";
constexpr Text ReplayResumeKey = u"recorder.replay.pictures";

bool IsOn(const Text& key) {
    return PrefsStore::GetString(key) == u"on";
}

path RecordingFile(const std::string& name) {
    return engine::Folders::State() / "recordings" / (name + ".input");
}

/// Empty for a name that leads elsewhere.
path ConfiguredFile() {
    const std::string name = PrefsStore::GetString(ReplayKey).ToUtf8();
    const bool isPlain = !name.empty() && name.find('/') == name.npos;
    return isPlain ? RecordingFile(name) : path();
}

path ReplayFolder() {
    return engine::Folders::Cache() / "replay";
}

/// One whose time on the screen differs from run to run.
bool IsStartUpScreen(const std::type_info& screen) {
    const Text name = DebugLog::GetShortTypeName(screen);
    return name.Contains(u"Boot") || name.Contains(u"Start");
}

/// The data files, which the program reads again.
std::vector<InputRecording::File> ReadDataFiles(const path& folder) {
    std::vector<InputRecording::File> files;
    for (const path& name : Files::List(folder)) {
        // Compares the first part of the relative path, so everything inside these two folders is
        // left out.
        if (*name.begin() == "screenshots" || *name.begin() == "reports") continue;
        if (const auto bytes = Files::Read(folder / name)) files.push_back({name, Bytes::Of(*bytes)});
    }
    return files;
}

}  // namespace

InputRecordReplay::Mode InputRecordReplay::GetDevOverrideMode() {
    // Recording goes before replaying when both are set. A replay whose file isn't there counts as
    // off.
    if (IsOn(RecordKey)) return Recording;
    return HasRecordingFile() ? Replaying : Off;
}

bool InputRecordReplay::HasRecordingFile() {
    const path file = ConfiguredFile();
    return !file.empty() && Files::IsFile(file);
}

void InputRecordReplay::Init() {
    activeMode = Off;
    recordedFrames.clear();
    replayFrames.clear();
    legacyRecording = framesHeldBack = false;
    replayResumeFlag = IsOn(ReplayResumeKey);
    configuredMode = GetDevOverrideMode();
    // Both modes need the fixed seed: a replay matches only if chance falls as it did while
    // recording.
    RandomSource::FixedSeed = configuredMode != Off;
    if (configuredMode == Off) return;

    // A run is to be the same with every developer.
    GameConfig::DevelopmentMode = false;
    GameConfig::DebugLanguageLabel = false;
    if (HasRecordingFile()) Load(Bytes::Of(*Files::Read(ConfiguredFile())));
    // A new recording only begins with the files of the old one, unless it is to bring that into this form.
    if (configuredMode == Recording && !legacyRecording) replayFrames.clear();
    // Only frames of a legacy recording wait, until a screen comes that isn't one of the start-up
    // ones.
    framesHeldBack = legacyRecording;
}

void InputRecordReplay::OnScreenPushed(const std::type_info& screen) {
    // Once false it stays false, so a later start-up screen doesn't hold the frames back again.
    framesHeldBack = framesHeldBack && IsStartUpScreen(screen);
    activeMode = configuredMode;
}

std::optional<path> InputRecordReplay::Finish() {
    std::optional<path> file;
    if (activeMode == Recording) {
        file = RecordingFile("latest");
        // Must come before `RestoreDataFolder`, which deletes the replay folder that `Save` may be
        // reading from.
        Files::Write(*file, Save().Span());
    }
    PrefsStore::DeleteKey(RecordKey);
    RestoreDataFolder();
    return file;  // the mode stays, so that the game can't save what was played back
}

std::optional<RecordedFrame> InputRecordReplay::PopReplayFrame() {
    // No frame can mean not yet or no more; `IsReplayOver` tells the two apart.
    if (framesHeldBack || replayFrames.empty()) return std::nullopt;
    const RecordedFrame frame = replayFrames.front();
    replayFrames.pop_front();
    return frame;
}

bool InputRecordReplay::IsReplayOver() {
    // A legacy recording is also played back in `Recording` mode, while it is brought into the new
    // form.
    return (activeMode == Replaying || legacyRecording) && !framesHeldBack && replayFrames.empty();
}

Bytes InputRecordReplay::Save() {
    return InputRecording{.frames = recordedFrames, .files = ReadDataFiles(GetDataFolder())}.Write();
}

void InputRecordReplay::Load(const Bytes& bytes) {
    InputRecording recording = InputRecording::Read(bytes);
    // A legacy recording takes the present data files for its own.
    if (recording.isLegacy) recording.files = ReadDataFiles(engine::Folders::Data());

    // Files left from an earlier replay would otherwise mix with those of this one.
    Files::DeleteTree(ReplayFolder());
    for (const InputRecording::File& file : recording.files)
        Files::Write(ReplayFolder() / file.name, file.bytes.Span());
    dataFolderReplaced = true;
    replayFrames.assign(recording.frames.begin(), recording.frames.end());
    legacyRecording = recording.isLegacy;
}

void InputRecordReplay::RestoreDataFolder() {
    // `exchange` lets only the first call after a `Load` delete the folder, and `GetDataFolder`
    // already gives the real one by then.
    if (dataFolderReplaced.exchange(false)) Files::DeleteTree(ReplayFolder());
}

path InputRecordReplay::GetDataFolder() {
    return dataFolderReplaced ? ReplayFolder() : engine::Folders::Data();
}

}  // namespace vorel
