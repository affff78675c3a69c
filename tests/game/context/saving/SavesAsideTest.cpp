/*
 * Checks what becomes of a folder when the player begins anew because the profile can't be loaded.
 * The fixture fills a station's files through the game; Spoil then overwrites files with junk, and
 * BeginAnew must build a profile from the stations that still load. Snapshots of the folder show
 * that old content survives under some name, and that a failed attempt leaves all as it was.
 */
#include <gtest/gtest.h>

#include <array>

#include "game/context/packs/DataFile.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/files/SaveDataFile.h"
#include "tests/FaultyDisk.h"
#include "tests/game/SaveFolder.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::SaveDataFile;

constexpr int LostStage = 1;

/// Each in a way of its own.
void Spoil(const SaveFiles& files) {
    for (const int32_t file : files.GetFiles()) {
        // The file's number is part of the junk, so the spoiled files differ and a snapshot can
        // tell whether each one was kept.
        const std::array junk = {uint8_t{1}, static_cast<uint8_t>(file)};
        vorel::StoragePaths::WriteAllBytes(
            vorel::DataKind::Saves, SaveDataFile::GetFileName(SaveFileKind, file), vorel::Bytes::Of(junk));
    }
}

struct BeginningAnew : testing::Test {
    /// A town with a name of its own, saved often enough to fill all its files.
    void Save(int stage, const vorel::Text& name) {
        game.StartOn(stage);
        context.stages.SetStageRecordName(stage, name);
        for (int copy = 0; copy < 2; ++copy) ASSERT_TRUE(saves.SaveGameWithRetry());
    }

    TestGame game;
    // Refers to game, and saves to context, so the order of these three members matters.
    GameContext& context = game.GetContext();
    Saves& saves = context.saves;
};

TEST_F(BeginningAnew, KeepsTheStationsThatLoadAndEveryOldFile) {
    Save(FiveFloorStage, u"Kept");
    Save(LostStage, u"Lost");
    Spoil(SaveFiles::OfProfile());
    Spoil(SaveFiles::OfStage(LostStage));
    ASSERT_EQ(saves.LoadProfile(), LoadResult::Damaged);
    // Taken after the failed load, so it holds just what BeginAnew finds.
    const SaveFolder before;

    ASSERT_TRUE(saves.BeginAnew());
    EXPECT_EQ(context.stages.CountUsedStages(), 1);
    EXPECT_EQ(saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(saves.GetCurrentSlot(), FiveFloorStage);
    EXPECT_EQ(context.stages.GetCurrentStageRecordName(), u"Kept");
    EXPECT_TRUE(context.tables.stages[FiveFloorStage].IsUnlocked());

    // Writes to the slot whose files were spoiled. The junk must be found even after that, so it
    // can't have been left under the names now in use.
    Save(LostStage, u"New");
    EXPECT_TRUE(SaveFolder().HoldsAllOf(before));
}

TEST_F(BeginningAnew, KeepsWhatTheStationCannotEarnAgain) {
    game.StartOn(FirstStage);
    // Looks for an object that is still locked, so that finding it unlocked later can only come
    // from the finished project.
    const auto project = std::ranges::find_if(context.tables.projects, [this](const ProjectDefinition& each) {
        return each.category == ProjectCategory::Object && !context.tables.objects[each.subject].IsUnlocked();
    });
    project->state = ProjectState::Done;
    ASSERT_TRUE(saves.SaveGameWithRetry());

    ASSERT_TRUE(saves.BeginAnew());
    ASSERT_EQ(saves.Continue(), LoadResult::Loaded);
    EXPECT_TRUE(context.unlocks.IsCategoryUnlocked(MenuEntry::Build));
    EXPECT_TRUE(context.tables.objects[project->subject].IsUnlocked());
    EXPECT_EQ(context.tables.objects[project->subject].GetStock(), 1);
}

TEST_F(BeginningAnew, ChangesNothingWhenAFileCannotBeRenamed) {
    Save(FirstStage, u"Kept");
    Save(LostStage, u"Lost");
    Spoil(SaveFiles::OfProfile());
    Spoil(SaveFiles::OfStage(LostStage));
    const SaveFolder before;
    // Each round fails one call later. Once the number exceeds the calls that BeginAnew makes, no
    // fault strikes, the attempt must succeed and the loop ends.
    for (int call = 0;; ++call) {
        SCOPED_TRACE(call);
        const FaultyDisk disk(FaultyDisk::Fault::Once, call);
        const bool hasBegun = saves.BeginAnew();
        ASSERT_EQ(hasBegun, !disk.HasFailed());
        if (hasBegun) break;
        ASSERT_TRUE(SaveFolder() == before);
    }
}

TEST_F(BeginningAnew, TakesNoStationForAProfile) {
    Save(FirstStage, u"Station");
    const SaveFiles profile = SaveFiles::OfProfile();
    // Goes through LoadData and SaveData, so the file is well formed and can be refused only for
    // holding a station instead of a profile.
    const auto copyStation = [](int32_t file) {
        const int32_t station = SaveFiles::OfStage(FirstStage).GetMainFile();
        SaveDataFile::SaveData(SaveFileKind, file, SaveDataFile::LoadData(SaveFileKind, station));
    };
    copyStation(profile.GetMainFile());
    // The profile is stored while its main file holds a station. That station must not become the
    // backup, which the load below still needs.
    ASSERT_TRUE(saves.StoreProfile());
    copyStation(profile.GetMainFile());
    copyStation(profile.GetSecondFile());
    EXPECT_EQ(saves.LoadProfile(), LoadResult::Restored) << "the backup is still a profile";

    for (const int32_t file : profile.GetFiles()) copyStation(file);
    EXPECT_EQ(saves.LoadProfile(), LoadResult::Damaged);
}

}  // namespace
}  // namespace game
