/*
 * Reads the player's saves for sending and prefers an error to a silent gap. ReadToSend takes the
 * newest copy of a record and raises a message for the player if there is one that can't be used.
 * ReadAnyCopy works by file number and falls back on ReadToSend when the file itself can't be
 * loaded.
 */
#include "game/online/transfer/OwnSaves.h"

#include "game/context/GameContext.h"
#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/SaveFiles.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/storage/files/SaveDataFile.h"

using vorel::Bytes;
using vorel::Text;

namespace game {
namespace {

constexpr Text UnreadableProgress = u"Your saved progress can't be read just now.";
constexpr Text DamagedProgress = u"Your saved progress is damaged, and so are its copies.";
constexpr Text UnreadableTown = u"The station in {0} can't be read just now, so nothing was sent.";
constexpr Text DamagedTown =
    u"The station in {0} is damaged, so nothing was sent. Enter it first: the game loads its last good copy.";

Text Describe(const SaveFiles& record, LoadResult problem) {
    const bool isDamaged = problem == LoadResult::Damaged;
    if (record.IsProfile()) return Localize(isDamaged ? DamagedProgress : UnreadableProgress);
    // Relies on the stations' main files being numbered in a row. One that lies three after the
    // first station's is stage 3, shown as "4" if the table has no such town.
    const int stage = record.GetMainFile() - SaveFiles::OfStage(0).GetMainFile();
    // None after a failed boot
    const StageDefinition* const town = GameContext::Instance().tables.stages.Find(stage);
    return FormatLocalized(isDamaged ? DamagedTown : UnreadableTown,
                           town ? town->name : FormatNumber(stage + 1));
}

}  // namespace

Bytes ReadToSend(const SaveFiles& record) {
    const SaveFiles::Copy newest = record.ReadNewest();
    if (newest.result == LoadResult::Loaded || newest.result == LoadResult::Missing) return newest.bytes;
    // The text needs the game's tables, so the main thread composes it while this worker waits.
    // The main thread must not itself be waiting for the worker then.
    throw vorel::LibraryException(
        vorel::MainThreadInvoker::RunWithResult([&] { return Describe(record, newest.result); }));
}

Bytes ReadAnyCopy(int32_t file) {
    Bytes bytes(0);
    if (vorel::RunAndLogErrors<vorel::Error>(
            [&] { bytes = vorel::SaveDataFile::LoadData(SaveFileKind, file); }))
        return bytes;
    // Main and second file are the two newest copies, so either may stand in for the other. Other
    // files, being older, fall through to the empty array below.
    const auto isNewestOf = [file](const SaveFiles& record) {
        return file == record.GetMainFile() || file == record.GetSecondFile();
    };
    if (isNewestOf(SaveFiles::OfProfile())) return ReadToSend(SaveFiles::OfProfile());
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        if (isNewestOf(SaveFiles::OfStage(stage))) return ReadToSend(SaveFiles::OfStage(stage));
    return bytes;
}

}  // namespace game
