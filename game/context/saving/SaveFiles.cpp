#include "game/context/saving/SaveFiles.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/storage/files/SaveDataFile.h"

namespace game {

using vorel::Bytes;
using vorel::DebugLog;
using vorel::RunAndLogErrors;
using vorel::SaveDataFile;
using vorel::Text;

namespace {

// The main files come first, then as many backups, then as many second copies.
constexpr int32_t RecordCount = 1 + SaveSlotCount;
constexpr int32_t FileCount = 3 * RecordCount;

SaveFiles::Copy TryCopy(const std::function<Bytes()>& read, const std::function<void(const Bytes&)>& load) {
    Bytes bytes;
    try {
        bytes = read();
    } catch (const vorel::ChecksumMismatchException& error) {
        DebugLog::LogObject(error);
        return {LoadResult::Damaged};
    } catch (const vorel::Error& error) {
        DebugLog::LogObject(error);
        return {LoadResult::Unreadable};
    }
    if (bytes.IsNull() || bytes.Length() == 0) return {LoadResult::Missing};

    if (!RunAndLogErrors([&] { load(bytes); })) return {LoadResult::Damaged};
    return {LoadResult::Loaded, bytes};
}

Bytes ReadFile(int32_t file) {
    return SaveDataFile::LoadData(SaveFileKind, file);
}

}  // namespace

SaveFiles SaveFiles::OfProfile() {
    return SaveFiles(0);
}

SaveFiles SaveFiles::OfStage(int stage) {
    if (stage < 0 || stage >= SaveSlotCount)
        throw vorel::IndexError("saves: there is no slot " + std::to_string(stage));
    return SaveFiles(stage + 1);
}

void SaveFiles::PrepareSaveSlots() {
    const SaveDataFile files(SaveFileKind);
    for (int32_t count = files.GetCount(); count < FileCount; ++count) files.AppendEmpty();
}

int32_t SaveFiles::GetBackupFile() const {
    return mainFile + RecordCount;
}

int32_t SaveFiles::GetSecondFile() const {
    return mainFile + 2 * RecordCount;
}

Text SaveFiles::GetPlatformName() const {
    return IsProfile() ? Text(u"profile") : u"station" + FormatNumber(mainFile - 1);
}

void SaveFiles::Write(const Bytes& bytes) const {
    SaveDataFile::SaveData(SaveFileKind, mainFile, bytes);
    SaveDataFile::SaveData(SaveFileKind, GetSecondFile(), bytes);
}

void SaveFiles::WriteGame(int stage, const Bytes& station, const Bytes& profile) {
    std::vector<SaveDataFile::Record> records;
    for (const auto& [files, bytes] : {std::pair(OfStage(stage), station), std::pair(OfProfile(), profile)}) {
        files.KeepBackup();
        records.push_back({{files.mainFile, files.GetSecondFile()}, bytes});
    }
    SaveDataFile::SaveTogether(records);
}

void SaveFiles::WriteAnotherGame(const std::map<int32_t, Bytes>& files) {
    std::vector<Bytes> all;
    for (int32_t file = 0; file < FileCount; ++file)
        all.push_back(files.contains(file) ? files.at(file) : Bytes(0));
    SaveDataFile::ReplaceAll(all);
}

void SaveFiles::KeepBackup() const {
    // If that fails, the older backup stays
    RunAndLogErrors<vorel::Error>([this] {
        const Bytes bytes = ReadFile(mainFile);
        if (bytes.Length() == 0) return;
        const auto parse = IsProfile() ? Profile::Parse : GameRecord::Parse;
        parse(bytes);
        SaveDataFile::SaveData(SaveFileKind, GetBackupFile(), bytes);
    });
}

SaveFiles::Copy SaveFiles::ReadNewest() const {
    const auto parse = IsProfile() ? Profile::Parse : GameRecord::Parse;
    bool isMissing = ReadBackup().Length() == 0;
    for (const int32_t file : {mainFile, GetSecondFile()}) {
        const Copy copy = TryCopy([file] { return ReadFile(file); }, parse);
        if (copy.result == LoadResult::Loaded || copy.result == LoadResult::Unreadable) return copy;
        isMissing = isMissing && copy.result == LoadResult::Missing;
    }
    return {isMissing ? LoadResult::Missing : LoadResult::Damaged};
}

Bytes SaveFiles::ReadBackup() const {
    Bytes bytes(0);
    RunAndLogErrors<vorel::Error>([&] { bytes = ReadFile(GetBackupFile()); });
    return bytes;
}

Bytes SaveFiles::ReadPutBack() const {
    Bytes putBack(0);
    RunAndLogErrors<vorel::ChecksumMismatchException>([&] {
        const Bytes bytes = ReadFile(mainFile);
        if (!std::ranges::equal(bytes, ReadFile(GetSecondFile()))) putBack = bytes;
    });
    return putBack;
}

void SaveFiles::WritePlatformCopy(const Bytes& bytes) const {
    vorel::PlatformFacade::WritePlatformFile(GetPlatformName(), bytes);
}

LoadResult SaveFiles::Recover(const std::function<void(const Bytes&)>& load) const {
    // An unfinished save. If that fails, it loads all the same
    RunAndLogErrors<vorel::Error>([] { SetAside({}); });
    constexpr int32_t PlatformCopy = -1;
    const auto read = [this](int32_t file) {
        return file == PlatformCopy ? vorel::PlatformFacade::ReadPlatformFile(GetPlatformName())
                                    : ReadFile(file);
    };
    LoadResult failure = LoadResult::Missing;
    for (const int32_t file : {mainFile, GetSecondFile(), PlatformCopy, GetBackupFile()}) {
        const Copy attempt = TryCopy([&] { return read(file); }, load);
        if (attempt.result == LoadResult::Unreadable && file != PlatformCopy) return attempt.result;
        if (attempt.result == LoadResult::Loaded) {
            if (file == mainFile) return attempt.result;
            GoBackTo(attempt.bytes);
            return LoadResult::Restored;
        }
        if (attempt.result == LoadResult::Damaged) failure = attempt.result;
    }
    return failure;
}

void SaveFiles::GoBackTo(const Bytes& bytes) const {
    const auto holdsOther = [&](int32_t file) {
        bool isSame = false;
        RunAndLogErrors<vorel::Error>([&] { isSame = std::ranges::equal(ReadFile(file), bytes); });
        return !isSame;
    };
    // If that fails, the copy serves again next time
    RunAndLogErrors<vorel::Error>([&] {
        SetAside(Filter(std::array{mainFile, GetSecondFile()}, holdsOther));
        Write(bytes);
    });
}

}  // namespace game
