/*
 * Checks how PrefsStore maps its keys to the engine's shared preferences, and what becomes of the
 * values when titles start fresh or the disk is full. The preferences are shared by the tests, so
 * the fixture empties them after each one.
 */
#include <gtest/gtest.h>

#include "engine/files/Folders.h"
#include "engine/files/Preferences.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/PrefsStore.h"
#include "tests/FaultyDisk.h"

namespace vorel {
namespace {

class PrefsStoreTest : public testing::Test {
protected:
    void TearDown() override { engine::Preferences::Shared().DeleteAll(); }
};

TEST_F(PrefsStoreTest, PutsThePrefixBeforeEveryKey) {
    PrefsStore::SetInt(u"volume", 7);
    EXPECT_EQ(engine::Preferences::Shared().GetInt("volume"), 7);

    // The prefix gets dots for its slashes, so name is stored as titles.station.name. The volume
    // stored without a prefix is out of sight from here on.
    GameConfig::KeyPrefix = u"titles/station/";
    EXPECT_FALSE(PrefsStore::HasKey(u"volume"));
    PrefsStore::SetString(u"name", u"駅");
    EXPECT_EQ(engine::Preferences::Shared().GetString("titles.station.name"), "駅");
    EXPECT_EQ(PrefsStore::GetString(u"name"), u"駅");
    PrefsStore::DeleteKey(u"name");
    EXPECT_FALSE(PrefsStore::HasKey(u"name"));
}

TEST_F(PrefsStoreTest, AnswersMissingKeysWithTheDefault) {
    EXPECT_EQ(PrefsStore::GetInt(u"none", 3), 3);
    EXPECT_EQ(PrefsStore::GetString(u"none"), u"");
    // A null default comes back as null and isn't turned into the empty text that the call without
    // a default gives.
    EXPECT_TRUE(PrefsStore::GetString(u"none", nullptr).IsNull());
}

TEST_F(PrefsStoreTest, KeepsWhatOtherTitlesStored) {
    PrefsStore::SetInt(u"volume", 7);
    // Starting fresh hides the stored values without removing them, and DeleteAll throws so that
    // they can't be lost. With the setting off again the 7 is back.
    GameConfig::TitlesStartFresh = true;
    EXPECT_FALSE(PrefsStore::HasKey(u"volume"));
    EXPECT_THROW(PrefsStore::DeleteAll(), Error);
    GameConfig::TitlesStartFresh = false;
    EXPECT_EQ(PrefsStore::GetInt(u"volume"), 7);
}

TEST_F(PrefsStoreTest, AFullDiskOnlyDelaysTheSaving) {
    const auto isStored = [] {
        // A new Preferences object reads the file itself, whereas the shared one would also show
        // values that are just in memory.
        return engine::Preferences(engine::Folders::Config() / "preferences").HasKey("volume");
    };
    PrefsStore::SetInt(u"volume", 7);
    {
        // The disk fails until the end of this block. Save must swallow the error and still regard
        // the value as unsaved, or the Save below would have nothing to write.
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 0);
        EXPECT_NO_THROW(PrefsStore::Save());
    }
    EXPECT_FALSE(isStored());
    PrefsStore::Save();
    EXPECT_TRUE(isStored());
}

}  // namespace
}  // namespace vorel
