#include "game/context/saving/SavesAside.h"

#include <algorithm>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/SaveFiles.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/storage/files/SaveDataFile.h"

namespace game {

using vorel::Bytes;
using vorel::SaveDataFile;
using vorel::StoragePaths;
using vorel::Text;

namespace {

constexpr Text AsidePrefix = u"set-aside-";

struct KeptFile {
    Text name, asideName;
};

StoragePaths OpenFolder() {
    return StoragePaths(vorel::DataKind::Saves);
}

bool IsStored(int32_t file) {
    return SaveDataFile(SaveFileKind).GetSize(file) > 0;
}

std::vector<int32_t> ListAllFiles() {
    std::vector<int32_t> files = ToList(SaveFiles::OfProfile().GetFiles());
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        files = Concat(files, SaveFiles::OfStage(stage).GetFiles());
    return files;
}

bool IsOfProfile(int32_t file) {
    return Contains(SaveFiles::OfProfile().GetFiles(), file);
}

bool IsSound(int32_t file) {
    const Bytes bytes = ReadSave(file);
    return IsOfProfile(file) ? IsProfile(bytes) : IsSavedGame(bytes);
}

bool IsUnreadable(const Text& name) {
    return !vorel::RunAndLogErrors<vorel::Error>([&] { OpenFolder().ReadBytes(name); });
}

/// Of these files as far as they are there, and of an unfinished save.
std::vector<Text> ListNames(std::span<const int32_t> files) {
    std::vector<Text> names = Map(Filter(files, IsStored),
                                  [](int32_t file) { return SaveDataFile::GetFileName(SaveFileKind, file); });
    if (OpenFolder().GetSize(SaveDataFile::UnfinishedName) > 0) names.push_back(SaveDataFile::UnfinishedName);
    return names;
}

/// Files that are kept together get a number of their own.
std::vector<KeptFile> ChooseAsideNames(const std::vector<Text>& names) {
    const vorel::Array<Text> taken = OpenFolder().ListFiles();
    for (int round = 1;; ++round) {
        const Text prefix = AsidePrefix + FormatNumber(round) + u"-";
        if (std::ranges::none_of(taken, [&](const Text& name) { return name.StartsWith(prefix); }))
            return Map(names, [&](const Text& name) { return KeptFile{name, prefix + name}; });
    }
}

void MoveBack(const std::vector<KeptFile>& files) {
    const StoragePaths folder = OpenFolder();
    for (const KeptFile& file : files)
        vorel::RunAndLogErrors<vorel::Error>([&] {
            if (folder.Exists(file.asideName)) folder.Rename(file.asideName, file.name);
        });
}

void MoveAside(const std::vector<KeptFile>& files) {
    const StoragePaths folder = OpenFolder();
    try {
        for (const KeptFile& file : files) folder.Rename(file.name, file.asideName);
    } catch (const vorel::Error&) {
        MoveBack(files);
        throw;
    }
}

/// The newest copy of the station that loads; null: there is none.
Bytes FindStation(int stage, const std::function<Bytes(int32_t file)>& read) {
    for (const int32_t file : SaveFiles::OfStage(stage).GetFiles())
        if (const Bytes bytes = read(file); IsSavedGame(bytes)) return bytes;
    return nullptr;
}

}  // namespace

Bytes ReadSave(int32_t file) {
    Bytes bytes;
    vorel::RunAndLogErrors<vorel::Error>([&] { bytes = SaveDataFile::LoadData(SaveFileKind, file); });
    return bytes;
}

bool HasAnySave() {
    return !ListNames(ListAllFiles()).empty();
}

bool HasAnyStation() {
    return !ListNames(Filter(ListAllFiles(), [](int32_t file) { return !IsOfProfile(file); })).empty();
}

void SetAside(std::span<const int32_t> files) {
    SaveDataFile::FinishSaving();
    MoveAside(ChooseAsideNames(ListNames(files)));
}

void SetSecondAside(const SaveFiles& record) {
    SaveDataFile::FinishSaving();
    const int32_t second = record.GetSecondFile();
    if (!IsStored(second)) return;
    const Text name = SaveDataFile::GetFileName(SaveFileKind, record.GetMainFile());
    std::vector<KeptFile> files = ChooseAsideNames({name});
    files.front().name = SaveDataFile::GetFileName(SaveFileKind, second);
    MoveAside(files);
}

void SetSavesAside() {
    const auto goes = [](int32_t file) { return IsOfProfile(file) || !IsSound(file); };
    MoveAside(ChooseAsideNames(ListNames(Filter(ListAllFiles(), goes))));
}

bool SetUnreadableAside(const SaveFiles& record) {
    std::vector<KeptFile> unreadable;
    const bool areAside = vorel::RunAndLogErrors<vorel::Error>([&] {
        unreadable = ChooseAsideNames(Filter(ListNames(record.GetFiles()), IsUnreadable));
        MoveAside(unreadable);
    });
    if (areAside && std::ranges::any_of(record.GetFiles(), IsSound)) return true;
    MoveBack(unreadable);
    return false;
}

void CopySavesAside(std::span<const int32_t> files) {
    const StoragePaths folder = OpenFolder();
    folder.WriteTogether(Map(ChooseAsideNames(ListNames(files)), [&](const KeptFile& file) {
        return StoragePaths::NamedBytes{file.asideName, folder.ReadBytes(file.name)};
    }));
}

void NameSavedStations(const Profile& profile, const std::function<Bytes(int32_t file)>& read) {
    int32_t& last = profile[ProfileInt::LastSavedStage];
    const bool isLastNamed = profile.GetStage(last)[StageInt::SaveDate] != StageSummary::NeverSaved;
    int32_t furthest = last;
    for (int stage = 0; stage < SaveSlotCount; ++stage) {
        const StageSummary summary = profile.GetStage(stage);
        const Bytes station = FindStation(stage, read);
        if (station.IsNull()) {
            summary[StageInt::SaveDate] = StageSummary::NeverSaved;
            continue;
        }
        furthest = stage;
        if (summary[StageInt::SaveDate] == StageSummary::NeverSaved) summary.Adopt(station);
    }
    const bool isLastThere = profile.GetStage(last)[StageInt::SaveDate] != StageSummary::NeverSaved;
    if (!isLastNamed || !isLastThere) last = furthest;
}

}  // namespace game
