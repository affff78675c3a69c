/*
 * Tests saving and loading against full disks, sudden ends, damaged and unreadable files and files
 * that the player has put back. The fixture starts a station and marks purse and station with the
 * same number, so after a load the two numbers tell which save was taken and whether its halves
 * belong together. Most tests save with one or two marks, harm the folder or the disk, load again
 * as a new program start would and compare the marks. The tests of disk faults move the fault on
 * by one call per round until it no longer strikes.
 */
#include <gtest/gtest.h>

#include <random>

#include "game/context/accounts/Wallet.h"
#include "game/context/packs/DataFile.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/saving/Sections.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/DialogId.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/UnreadNews.h"
#include "game/simulation/building/Building.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/records/BinarySerializer.h"
#include "tests/FaultyDisk.h"
#include "tests/UnreadableFiles.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::Bytes;
using vorel::SaveDataFile;

// A copy in a vector, which can be compared with ==.
std::vector<uint8_t> Plain(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

Bytes ReadFile(int32_t file) {
    return SaveDataFile::LoadData(SaveFileKind, file);
}

std::filesystem::path GetPath(int32_t file) {
    const vorel::Text name = SaveDataFile::GetFileName(SaveFileKind, file);
    return vorel::StoragePaths::GetDirectory(vorel::DataKind::Saves) / "s_" / name.ToUtf8();
}

// The bytes as they lie in the folder. ReadFile gives the content that LoadData takes out of them,
// so damage is done and recognised here, and records are parsed from there.
Bytes ReadStored(int32_t file) {
    return vorel::StoragePaths::ReadAllBytes(vorel::DataKind::Saves,
                                             SaveDataFile::GetFileName(SaveFileKind, file));
}

/// Under whatever name.
bool IsKept(const Bytes& stored) {
    const vorel::StoragePaths folder(vorel::DataKind::Saves);
    return std::ranges::any_of(folder.ListFiles(), [&](const vorel::Text& name) {
        return std::ranges::equal(folder.ReadBytes(name), stored);
    });
}

void Damage(int32_t file) {
    const Bytes stored = ReadStored(file);
    // One flipped bit in the middle of the stored bytes; the length stays the same. Bytes is const
    // here, but its elements can still be written.
    stored[stored.Length() / 2] ^= 1;
    vorel::StoragePaths::WriteAllBytes(
        vorel::DataKind::Saves, SaveDataFile::GetFileName(SaveFileKind, file), stored);
}

struct Saving : testing::Test {
    /// A save that can be told from others, in the profile and in the station.
    bool SaveAs(int32_t mark) {
        Mark(mark);
        return saves.SaveGameWithRetry();
    }
    // Changes memory alone. Tests use it without a save to see which unsaved numbers a load has to
    // drop.
    void Mark(int32_t mark) {
        context.profile[ProfileInt::Tokens] = context.game[GameInt::SpareCounter] = mark;
    }
    /// As after another start of the program.
    void LoadAgain() {
        ASSERT_EQ(saves.LoadProfile(), LoadResult::Loaded);
        ASSERT_EQ(saves.Continue(), LoadResult::Loaded);
    }
    int32_t ProfileMark() const { return context.profile[ProfileInt::Tokens]; }
    int32_t StationMark() const { return context.game[GameInt::SpareCounter]; }

    TestGame game;
    // Starts the station while the fixture is built, so each test begins in a running game that
    // hasn't been saved. The members after it depend on this order.
    GameContext& context = game.StartOn(FirstStage);
    Saves& saves = context.saves;
    const SaveFiles profileFiles = SaveFiles::OfProfile(), stationFiles = SaveFiles::OfStage(FirstStage);
};

TEST_F(Saving, LosesNothingOfARunningStation) {
    ASSERT_EQ(PlaceObject(context, game.FindFreeCell(BunTrolley), {BunTrolley}, Pay::Money), Placed::Yes);
    // A game without any point is given those of its first level when it is loaded.
    ASSERT_TRUE(game.StepUntil([&] { return context.game[GameInt::PointsToday] > 0; }, 2 * StepsPerMonth));
    game.SaveAndReload();  // it notes that there was a save
    // In each round the file written by SaveAndReload is compared with a second save of the game
    // loaded from it, without a step between, so a difference must come from loading. The 173
    // steps bring the station to another moment each time.
    for (int round = 0; round < 8; ++round) {
        game.Step(173);
        game.SaveAndReload();
        const auto before = GameRecord::Parse(ReadFile(stationFiles.GetMainFile()));
        const auto profileBefore = Profile::Parse(ReadFile(profileFiles.GetMainFile()));
        ASSERT_TRUE(saves.SaveGameWithRetry());

        const auto& after = context.game.GetRecord();
        EXPECT_TRUE(std::ranges::equal(before->Ints(), after->Ints()));
        for (int block = 0; block < after->ByteArrays().Length(); ++block)
            ASSERT_TRUE(Plain(before->ByteArrays()[block]) == Plain(after->ByteArrays()[block])) << block;
        EXPECT_TRUE(Plain(profileBefore->ToBytes()) == Plain(context.profile.GetRecord()->ToBytes()));
    }
}

TEST_F(Saving, LeavesAWholeGameWhereverTheDiskFails) {
    int32_t mark = 0;
    for (const auto fault :
         {FaultyDisk::Fault::Once, FaultyDisk::Fault::FromThenOn, FaultyDisk::Fault::ProcessEnds}) {
        for (int call = 0;; ++call) {
            SCOPED_TRACE(call);
            // Two new numbers per round, 1 and 2, then 3 and 4, so a load can't be satisfied by
            // what an earlier round left behind.
            const int32_t older = ++mark, newer = ++mark;
            ASSERT_TRUE(SaveAs(older));
            std::optional<FaultyDisk> disk(std::in_place, fault, call);
            const bool saved = SaveAs(newer);
            // The fault lay beyond the last call of the save, so all of its calls have been tried.
            if (!disk->HasFailed()) break;
            // The disk must work again before the load, which stands for the next start of the
            // program.
            disk.reset();
            EXPECT_EQ(saves.TakeWriteFailure(), !saved);

            ASSERT_NO_FATAL_FAILURE(LoadAgain());
            EXPECT_EQ(StationMark(), ProfileMark());
            // A save that reports failure may have been completed all the same, so the newer mark
            // is allowed then. After a reported success the older one is not.
            EXPECT_GE(StationMark(), saved ? newer : older);
        }
    }
}

TEST_F(Saving, LeavesAWholeGameWhereverTheWorkerOfAnAutosaveFails) {
    for (int call = 0;; ++call) {
        SCOPED_TRACE(call);
        ASSERT_TRUE(SaveAs(1));
        Mark(2);
        std::optional<FaultyDisk> disk(std::in_place, FaultyDisk::Fault::ProcessEnds, call);
        saves.RequestAutosave();
        saves.RunRequestedAutosave();
        // Waits for the worker, so that its disk calls have happened before the fault is asked
        // whether it struck.
        saves.FinishWriting();
        if (!disk->HasFailed()) break;
        disk.reset();
        const bool saved = !saves.TakeWriteFailure();

        ASSERT_NO_FATAL_FAILURE(LoadAgain());
        EXPECT_EQ(StationMark(), ProfileMark());
        EXPECT_GE(StationMark(), saved ? 2 : 1);
    }
}

TEST_F(Saving, KeepsPurseAndStationTogetherWhereverAStoreOfTheProfileFails) {
    ASSERT_TRUE(SaveAs(1));
    for (int call = 0;; ++call) {
        SCOPED_TRACE(call);
        Mark(2);
        // A setting may be stored without the station, the purse may not. The changed volume shows
        // whether the store arrived, while the unsaved mark 2 must stay out of the file in either
        // case.
        context.profile[ProfileInt::MusicVolume] = call;
        std::optional<FaultyDisk> disk(std::in_place, FaultyDisk::Fault::ProcessEnds, call);
        const bool stored = saves.StoreProfile();
        const bool hasFailed = disk->HasFailed();
        disk.reset();

        ASSERT_NO_FATAL_FAILURE(LoadAgain());
        EXPECT_EQ(ProfileMark(), 1);
        EXPECT_EQ(StationMark(), 1);
        // After a failed store both volumes are possible, so only a success is checked.
        if (stored) {
            EXPECT_EQ(context.profile[ProfileInt::MusicVolume], call);
        }
        // Stands after the checks, so the round without a fault is checked too.
        if (!hasFailed) break;
    }
}

TEST_F(Saving, KeepsTheOldProfileUntilTheStationOfAFreshOneIsSaved) {
    context.profile[ProfileInt::MusicVolume] = 1;
    ASSERT_TRUE(SaveAs(7));
    saves.EndGame();
    saves.CreateFreshProfile();
    // Storing reports success, yet the next load must bring back the old profile, since no station
    // has been saved with the fresh one.
    ASSERT_TRUE(saves.StoreProfile());
    ASSERT_NO_FATAL_FAILURE(LoadAgain());
    EXPECT_EQ(ProfileMark(), 7);
    EXPECT_EQ(context.profile[ProfileInt::MusicVolume], 1);

    saves.EndGame();
    saves.CreateFreshProfile();
    // Now a station has been entered as well, but entering isn't saving: purse and station must
    // still return to 7.
    ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
    ASSERT_TRUE(saves.StoreProfile());
    ASSERT_NO_FATAL_FAILURE(LoadAgain());
    EXPECT_EQ(ProfileMark(), 7);
    EXPECT_EQ(StationMark(), 7);
}

TEST_F(Saving, StaysInANewGameWhoseFirstSaveFails) {
    ASSERT_TRUE(SaveAs(7));
    saves.EndGame();
    saves.CreateFreshProfile();
    ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
    const FaultyDisk full(FaultyDisk::Fault::FromThenOn, 0);
    EXPECT_FALSE(SaveAs(8));
    // Entering again must not fetch the former game from the disk, where it still lies with mark
    // 7. The new game has no save, so the station starts over and the purse in memory stays at 8.
    ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
    EXPECT_EQ(ProfileMark(), 8) << "not that of the game before";
}

TEST_F(Saving, LeavesAStationOrNoneWhereverItsFirstSaveEnds) {
    for (int call = 0;; ++call) {
        SCOPED_TRACE(call);
        saves.EndGame();
        // Each round needs an empty folder, or a station saved in the round before would hide a
        // failed first save.
        SaveDataFile(SaveFileKind).DeleteAll();
        saves.CreateFreshProfile();
        ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
        std::optional<FaultyDisk> disk(std::in_place, FaultyDisk::Fault::ProcessEnds, call);
        saves.RunRequestedAutosave();
        saves.FinishWriting();
        if (!disk->HasFailed()) break;
        disk.reset();
        const bool wasSaved = context.stages.IsStageRecordUsed(FirstStage);

        ASSERT_EQ(saves.LoadProfile(), LoadResult::Loaded);
        const bool isSaved = context.stages.IsStageRecordUsed(FirstStage);
        // A station that counted as saved before the restart must still be there. The other way
        // round is allowed: the files may be complete although the game never got to note it.
        EXPECT_TRUE(isSaved || !wasSaved);
        ASSERT_EQ(saves.EnterStage(FirstStage), isSaved ? LoadResult::Loaded : LoadResult::Started);
    }
}

TEST_F(Saving, TellsOfAFullDiskOnceAndPlaysOn) {
    ASSERT_TRUE(SaveAs(1));
    {
        const FaultyDisk full(FaultyDisk::Fault::FromThenOn, 0);
        EXPECT_FALSE(SaveAs(2));
        EXPECT_TRUE(saves.TakeWriteFailure());
        context.profile[ProfileInt::MusicVolume] = 1;

        // The disk is still full. The purse goes back with the station, from 2 to 1, but the
        // volume changed in memory stays, as it doesn't belong to the station.
        EXPECT_EQ(saves.Continue(), LoadResult::Loaded);
        EXPECT_EQ(StationMark(), 1);
        EXPECT_EQ(ProfileMark(), 1) << "what was paid since has gone with the station";
        EXPECT_EQ(context.profile[ProfileInt::MusicVolume], 1);
        // The failure was taken above, and asking again must not report it twice.
        EXPECT_FALSE(saves.TakeWriteFailure());
    }
    ASSERT_TRUE(SaveAs(3));

    const FaultyDisk fullAgain(FaultyDisk::Fault::FromThenOn, 0);
    saves.RequestAutosave();
    saves.RunRequestedAutosave();
    saves.FinishWriting();
    // A save has worked in between, so a new failure is told again, here one of an autosave.
    EXPECT_TRUE(saves.TakeWriteFailure());
}

TEST_F(Saving, AutosavesOnlyWhenAllowed) {
    ASSERT_TRUE(SaveAs(1));
    context.game[GameInt::SpareCounter] = 2;
    context.profile[ProfileInt::AutosaveOff] = 1;
    saves.RequestAutosave();
    saves.RunRequestedAutosave();
    // While autosaves are off the request isn't dropped but waits, and the next run after the
    // switch carries it out.
    EXPECT_TRUE(saves.IsAutosaveRequested());

    context.profile[ProfileInt::AutosaveOff] = 0;
    saves.RunRequestedAutosave();
    // The autosave has taken the station as it was at 2. The later 3 must not slip into what is
    // written.
    context.game[GameInt::SpareCounter] = 3;  // while the worker writes
    ASSERT_EQ(saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(StationMark(), 2);
}

TEST_F(Saving, FallsBackOnTheLastGoodCopyOfAStation) {
    // Afterwards the main and the second file hold mark 2 and the backup holds mark 1. The damage
    // below takes them away in this order.
    ASSERT_TRUE(SaveAs(1) && SaveAs(2));
    Damage(stationFiles.GetMainFile());
    EXPECT_EQ(saves.Continue(), LoadResult::Restored);
    EXPECT_EQ(StationMark(), 2);
    EXPECT_EQ(saves.Continue(), LoadResult::Loaded) << "the main file is whole again";

    Damage(stationFiles.GetMainFile());
    Damage(stationFiles.GetSecondFile());
    // Both copies of the last save are gone, so the backup with mark 1 is all that loads.
    EXPECT_EQ(saves.Continue(), LoadResult::Restored);
    EXPECT_EQ(StationMark(), 1);

    for (const int32_t file : stationFiles.GetFiles()) Damage(file);
    EXPECT_EQ(saves.Continue(), LoadResult::Damaged);
    EXPECT_FALSE(context.game.IsRunning());
    EXPECT_TRUE(context.stages.IsStageRecordUsed(FirstStage)) << "only the player may give it up";
}

TEST_F(Saving, GoesBackWithPurseAndStationWhenBothCopiesOfOneAreDamaged) {
    int32_t mark = 0;
    // Damages the pair of the profile in one round and that of the station in the other. Either
    // way both halves must go back to the older mark: with saves 1 and 2 both show 1, with 3 and 4
    // both show 3.
    for (const SaveFiles& damaged : {profileFiles, stationFiles}) {
        SCOPED_TRACE(damaged.GetMainFile());
        const int32_t older = ++mark, newer = ++mark;
        ASSERT_TRUE(SaveAs(older) && SaveAs(newer));
        // One more store of the profile alone must not push the older profile out of its backup,
        // which has to match the station's.
        ASSERT_TRUE(saves.StoreProfile());
        Damage(damaged.GetMainFile());
        Damage(damaged.GetSecondFile());
        // The first load repairs the files, so the second finds them whole and no longer reports a
        // restoration.
        for (const LoadResult expected : {LoadResult::Restored, LoadResult::Loaded}) {
            ASSERT_TRUE(Succeeded(saves.LoadProfile()));
            EXPECT_EQ(saves.Continue(), expected);
            EXPECT_EQ(ProfileMark(), older);
            EXPECT_EQ(StationMark(), older);
        }
    }
}

TEST_F(Saving, PlaysWhatThePlayerHasPutBackWithThePresentPurse) {
    // The loop variable hides the fixture's member of the same name; SaveAs and LoadAgain still
    // use the member. With one save the backup still holds the old station, and more saves move it
    // further back.
    for (const int saves : {1, 2, 3}) {
        SCOPED_TRACE(saves);
        ASSERT_TRUE(SaveAs(1));
        const Bytes old = ReadFile(stationFiles.GetMainFile());
        for (int save = 0; save < saves; ++save) ASSERT_TRUE(SaveAs(2));
        const Bytes replaced = ReadStored(stationFiles.GetMainFile());
        SaveDataFile::SaveData(SaveFileKind, stationFiles.GetMainFile(), old);

        // Twice, because a repair at the first start could still undo the player's choice for the
        // second.
        for (int start = 0; start < 2; ++start) {
            ASSERT_NO_FATAL_FAILURE(LoadAgain());
            EXPECT_EQ(StationMark(), 1);
            EXPECT_EQ(ProfileMark(), 2);
        }
        EXPECT_TRUE(std::ranges::equal(ReadFile(stationFiles.GetSecondFile()), old)) << "it is whole again";
        // These saves write over the files in use, and the station that the player replaced must
        // still be found under some name.
        ASSERT_TRUE(SaveAs(3) && SaveAs(4));
        EXPECT_TRUE(IsKept(replaced));
    }
}

TEST_F(Saving, TakesInAStationPutBackWhereThePresentGameHasNone) {
    constexpr int OtherStage = 1;
    const SaveFiles otherFiles = SaveFiles::OfStage(OtherStage);
    game.StartOn(OtherStage);
    ASSERT_TRUE(SaveAs(1));
    const Bytes old = ReadFile(otherFiles.GetMainFile());
    ASSERT_TRUE(SaveAs(2));
    // The new game knows nothing of the other town, though its files were written by the game
    // before.
    saves.CreateFreshProfile();
    game.StartOn(FirstStage);
    ASSERT_TRUE(SaveAs(3));
    ASSERT_NO_FATAL_FAILURE(LoadAgain());
    EXPECT_FALSE(context.stages.IsStageRecordUsed(OtherStage)) << "it was given up";

    SaveDataFile::SaveData(SaveFileKind, otherFiles.GetMainFile(), old);
    ASSERT_NO_FATAL_FAILURE(LoadAgain());
    // The station comes in as it was saved, with mark 1, but the purse remains that of the present
    // game, 3.
    ASSERT_EQ(saves.EnterStage(OtherStage), LoadResult::Loaded);
    EXPECT_EQ(StationMark(), 1);
    EXPECT_EQ(ProfileMark(), 3);
}

TEST_F(Saving, KeepsTheTownsThatTheLastGoodProfileDoesNotNameYet) {
    for (const int newStage : {1, 2}) {
        SCOPED_TRACE(newStage);
        ASSERT_TRUE(SaveAs(1));
        game.StartOn(newStage);
        ASSERT_TRUE(SaveAs(2));
        // In the second round the new town's main file is damaged as well, so it has to be taken
        // in from its second copy.
        if (newStage == 2) Damage(SaveFiles::OfStage(newStage).GetMainFile());
        for (const int32_t file : {profileFiles.GetMainFile(), profileFiles.GetSecondFile()}) Damage(file);

        // Only the backup of the profile is left. It was written before the new town was entered,
        // so the purse goes back to 1, while the town must be found by its files and keep mark 2.
        ASSERT_EQ(saves.LoadProfile(), LoadResult::Restored);
        ASSERT_EQ(saves.LoadProfile(), LoadResult::Loaded);
        EXPECT_EQ(ProfileMark(), 1);
        ASSERT_TRUE(Succeeded(saves.EnterStage(newStage)));
        EXPECT_EQ(StationMark(), 2);
    }
}

TEST_F(Saving, SetsAsideWhatItRefusesBeforeItWritesThere) {
    ASSERT_TRUE(SaveAs(1) && SaveAs(2));
    Damage(stationFiles.GetMainFile());
    // Kept before the load, which repairs the main file and so writes over these bytes.
    const Bytes damaged = ReadStored(stationFiles.GetMainFile());
    Damage(stationFiles.GetSecondFile());
    ASSERT_EQ(saves.Continue(), LoadResult::Restored);
    EXPECT_TRUE(IsKept(damaged));

    for (const int32_t file : stationFiles.GetFiles()) {  // behind its checksum
        const auto record = GameRecord::Parse(ReadFile(file));
        // The map shrinks to a single byte. SaveData stores the record as a well-formed file, so
        // the load gets past the checksum and has to refuse the content.
        record->ByteArrays()[int(GameBlock::Map)] = {1};
        SaveDataFile::SaveData(SaveFileKind, file, record->ToBytes());
    }
    const Bytes damagedInside = ReadStored(stationFiles.GetMainFile());
    ASSERT_EQ(saves.Continue(), LoadResult::Damaged);
    ASSERT_EQ(saves.EnterStage(FirstStage, Saves::Start::Afresh), LoadResult::Started);
    // Three saves, so that the new station has written over each of the files it uses.
    ASSERT_TRUE(SaveAs(3) && SaveAs(4) && SaveAs(5));
    EXPECT_TRUE(IsKept(damagedInside));
    ASSERT_NO_FATAL_FAILURE(LoadAgain());
    EXPECT_EQ(StationMark(), 5);
}

TEST_F(Saving, WritesNothingOverWhatCannotBeReadJustNow) {
    for (const SaveFiles& files : {profileFiles, stationFiles}) {
        SCOPED_TRACE(files.GetMainFile());
        ASSERT_TRUE(SaveAs(1) && SaveAs(2));
        {
            // The files are whole and just can't be read for now. That must give Unreadable and
            // not Damaged or a fall back on the backup, and nothing may be written in their place.
            const UnreadableFiles fault({GetPath(files.GetMainFile()), GetPath(files.GetSecondFile())});
            const bool isOfProfile = files.GetMainFile() == profileFiles.GetMainFile();
            // Storing needs the profile's own files, so it is refused only in the round in which
            // those are unreadable.
            EXPECT_EQ(saves.StoreProfile(), !isOfProfile);
            EXPECT_EQ(isOfProfile ? saves.LoadProfile() : saves.Continue(), LoadResult::Unreadable);
        }
        ASSERT_NO_FATAL_FAILURE(LoadAgain());
        EXPECT_EQ(ProfileMark(), 2);
        EXPECT_EQ(StationMark(), 2);
    }
}

TEST_F(Saving, DoesWithoutUnreadableFilesOnlyWhenACopyLoads) {
    ASSERT_TRUE(SaveAs(1) && SaveAs(2));
    const auto main = GetPath(stationFiles.GetMainFile()), second = GetPath(stationFiles.GetSecondFile());
    const UnreadableFiles fault({main, second});
    const Bytes backup = ReadFile(stationFiles.GetBackupFile());
    Damage(stationFiles.GetBackupFile());
    // With the backup damaged no copy would be left to play, so the unreadable files must stay
    // where they are.
    EXPECT_FALSE(SetUnreadableAside(stationFiles));
    EXPECT_TRUE(UnreadableFiles::IsUnreadable(main) && UnreadableFiles::IsUnreadable(second));

    SaveDataFile::SaveData(SaveFileKind, stationFiles.GetBackupFile(), backup);
    EXPECT_TRUE(SetUnreadableAside(stationFiles));
    EXPECT_EQ(saves.Continue(), LoadResult::Restored);
    EXPECT_EQ(StationMark(), 1);
    // The purse follows the station back to the backup's mark, as it does after damage.
    EXPECT_EQ(ProfileMark(), 1);
    // The file was moved and not dropped; it is just as unreadable under its new name.
    EXPECT_TRUE(UnreadableFiles::IsUnreadable(main.parent_path() / "set-aside-1-0001"));
}

TEST_F(Saving, KeepsTheProfileInMemoryWhenNoCopyLoads) {
    EXPECT_EQ(saves.LoadProfile(), LoadResult::Missing);
    ASSERT_TRUE(SaveAs(1) && SaveAs(2));
    Damage(profileFiles.GetMainFile());
    EXPECT_EQ(saves.LoadProfile(), LoadResult::Restored);
    EXPECT_EQ(ProfileMark(), 2);

    for (const int32_t file :
         {profileFiles.GetMainFile(), profileFiles.GetSecondFile(), profileFiles.GetBackupFile()})
        Damage(file);
    // Differs from the marks in the files, so the last check shows that the failed load left the
    // purse in memory alone.
    context.profile[ProfileInt::Tokens] = 3;
    EXPECT_EQ(saves.LoadProfile(), LoadResult::Damaged);
    EXPECT_EQ(ProfileMark(), 3);
}

TEST_F(Saving, RefusesOrPlaysASaveThatIsWrongBehindItsChecksum) {
    game.Step(900);
    ASSERT_TRUE(SaveAs(1));
    const Bytes sound = ReadFile(stationFiles.GetMainFile());

    std::mt19937 random(7);
    for (int round = 0; round < 57; ++round) {
        // Parsed anew each round, so only one byte is wrong at a time. The blocks take turns by
        // the remainder, and the fixed seed makes each round repeatable.
        const auto record = GameRecord::Parse(sound);
        const Bytes& block = record->ByteArrays()[round % record->ByteArrays().Length()];
        if (block.Length() == 0) continue;
        block[static_cast<int32_t>(random() % static_cast<uint32_t>(block.Length()))] =
            static_cast<uint8_t>(random());
        SaveDataFile::SaveData(SaveFileKind, stationFiles.GetMainFile(), record->ToBytes());

        SCOPED_TRACE(round);
        // Either the changed station plays or another copy takes its place; both count as success.
        // What isn't allowed is a failed load or an exception while stepping.
        ASSERT_TRUE(Succeeded(saves.Continue()));
        EXPECT_NO_THROW(game.Step(100));
    }
    EXPECT_TRUE(Plain(ReadFile(stationFiles.GetSecondFile())) == Plain(sound));
}

TEST_F(Saving, LeavesOutNewsThatAStationFromElsewhereMakesUp) {
    constexpr int32_t Missing = 30'000;
    // All entries but the last refer to something that doesn't exist, lack a value or have one out
    // of range. The last is sound and must come through, which shows that the others are left out
    // one by one and not with the whole list.
    game.unanswered = {{News::Kind::Speech, Missing, {0}},
                       {News::Kind::Speech, DialogId::Thanks, {Missing}},
                       {News::Kind::Speech, DialogId::Thanks, {}},
                       {News::Kind::Announcement, Missing, {}},
                       {News::Kind::Announcement, TemplateId::CharacterMet, {Missing}},
                       {News::Kind::Announcement, TemplateId::CarUnlocked, {}},
                       {News::Kind::Announcement, TemplateId::MoneyReceived, {0, -1, 1'000'000}},
                       {News::Kind::Letter, 0, {Missing}},
                       {News::Kind::LevelUp, Missing, {0}},
                       {News::Kind::Growth, 2},
                       {News::Kind::ServiceArrival, 0, {-1, Missing, -1}},
                       {News::Kind::ServiceArrival, 0, {-1, 1, Missing}},
                       {News::Kind::Announcement, TemplateId::TrainIsIn, {}}};
    game.SaveAndReload();
    // Clears what was shown up to here, so the list below holds just what TellAgain brings.
    game.ForgetShown();
    context.unreadNews.TellAgain();
    EXPECT_EQ(game.GetShown(), (std::vector<Shown>{{Shown::Template, TemplateId::TrainIsIn}}));
}

TEST_F(Saving, StartsOverWithWhatTheProfileHolds) {
    game.Step(10);
    ASSERT_EQ(game.CountShown(Shown::Text, DialogId::LookAround), 1);
    context.tables.goods[0].AddCount(7);
    // The count includes the 7 just added. A new start in the same profile must keep it, and a
    // fresh profile must show 7 fewer.
    const int goods = context.tables.goods[0].GetCount();
    ASSERT_TRUE(SaveAs(1));

    ASSERT_EQ(saves.EnterStage(FirstStage, Saves::Start::Afresh), LoadResult::Started);
    EXPECT_EQ(StationMark(), 0);
    EXPECT_EQ(context.calendar.CurrentHour(), 7);
    EXPECT_EQ(context.tables.goods[0].GetCount(), goods);
    game.Step(10);
    // The count isn't cleared, so 1 means that the dialogue from the first start wasn't shown
    // again.
    EXPECT_EQ(game.CountShown(Shown::Text, DialogId::LookAround), 1) << "once a profile";
    for (const MenuEntry known : {MenuEntry::Build, MenuEntry::Cars, MenuEntry::Goods})
        EXPECT_FALSE(context.unlocks.HasNewInCategory(known)) << ToIndex(known);

    saves.CreateFreshProfile();
    ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
    EXPECT_EQ(context.tables.goods[0].GetCount(), goods - 7);
}

TEST_F(Saving, KeepsWhatWasEarnedWhenTheProgramEndsBeforeAPaidNewStationIsSaved) {
    game.unanswered = {News::Of(Reward{RewardType::Tokens, -1, 5})};
    ASSERT_TRUE(SaveAs(1));
    saves.EndGame();
    // Makes the station count as never saved, so entering it starts a new one instead of loading
    // the files. The unanswered reward can then come only from the profile.
    context.stages.GetStageRecord(FirstStage)[StageInt::SaveDate] = StageSummary::NeverSaved;
    ASSERT_TRUE(saves.StoreProfile());

    ASSERT_EQ(saves.LoadProfile(), LoadResult::Loaded);
    ASSERT_EQ(saves.EnterStage(FirstStage), LoadResult::Started);
    game.ForgetShown();
    context.unreadNews.TellAgain();
    EXPECT_EQ(game.GetShown(), (std::vector<Shown>{{Shown::Reward, ToIndex(RewardType::Tokens)}}));
}

TEST_F(Saving, ReadsEachRecordOfASectionFromItsOwnPlace) {
    // Writes a record as its position, the size of its state in bytes and then the values. Three
    // values give a size of 12, by which a reader can find the next record even if it knows fewer
    // values.
    const auto writeGoods = [](vorel::OutputStream& output, int position, std::vector<int32_t> state) {
        vorel::BinarySerializer::WriteInt16(output, static_cast<int16_t>(position));
        WriteCount(output, state.size() * sizeof(int32_t));
        for (const int32_t value : state) vorel::BinarySerializer::WriteInt32(output, value);
    };
    vorel::ByteArrayOutputStream block;
    vorel::BinarySerializer::WriteInt16(block, 3);
    // The value 99 is one more than is known here. It must be passed over, or the next position
    // would be read from it.
    writeGoods(block, 0, {1, 11, 99});  // of a later version
    // No goods have this position, so its 8 bytes are skipped, and the record after it must still
    // land in goods 1.
    writeGoods(block, 30000, {1, 22});  // no longer there
    writeGoods(block, 1, {1, 33});

    ReadSection(context.tables.goods, StateOf::Profile, block.ToByteArray());
    EXPECT_EQ(context.tables.goods[0].GetCount(), 11);
    EXPECT_EQ(context.tables.goods[1].GetCount(), 33);
}

TEST(Game, IsTheSameForTheSameSeed) {
    const auto play = [](int64_t seed) {
        TestGame game({.seed = seed});
        GameContext& context = game.StartOn(FirstStage);
        game.Step(1500);
        context.saves.SaveGameWithRetry();
        return Plain(context.game.GetRecord()->ToBytes());
    };
    const std::vector<uint8_t> first = play(1);
    EXPECT_TRUE(first == play(1));
    // Without this the check above would also hold for a game that ignores its seed.
    EXPECT_FALSE(first == play(2));
}

}  // namespace
}  // namespace game
