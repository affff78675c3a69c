/*
 * A recording platform client stands in for the real one, and the tests check what
 * AchievementManager passes on to it. The manager starts with its own list, replaces it with the
 * client's values once the statistics arrive, and from then on tells the client of changes and
 * stores them in Update. The tests play the client's part by calling its callbacks by hand. Init
 * starts each test with a fresh list, since the manager is static.
 */
#include <gtest/gtest.h>

#include <map>
#include <string>

#include "engine/program/PlatformClient.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/services/notices/AchievementManager.h"

namespace vorel {
namespace {

const Text Ids[] = {u"FIRST_TRAIN", u"NIGHT_TRAIN"};

/// Notes what it is told: "+FIRST_TRAIN -NIGHT_TRAIN store ".
class RecordingClient : public engine::PlatformClient {
public:
    // Takes effect on construction: from here to the destructor the manager finds this object as
    // the platform client.
    RecordingClient() {
        Set(this);
        GameConfig::SteamEnabled = true;
    }
    ~RecordingClient() override { Set(nullptr); }

    uint64_t GetGameId() const override { return 7; }
    bool RequestStatistics() override { return true; }
    std::optional<bool> IsAchieved(const std::string& id) const override {
        const auto found = achieved.find(id);
        return found == achieved.end() ? std::nullopt : std::optional(found->second);
    }
    // Only notes the call and leaves the map alone, so reading the client's values again gives the
    // old ones.
    bool SetAchieved(const std::string& id, bool on) override {
        told += (on ? "+" : "-") + id + " ";
        return true;
    }
    bool StoreStatistics() override {
        told += "store ";
        return storing;
    }
    // Empties the notes too, so each check sees just what was told since the last one.
    std::string TakeTold() { return std::exchange(told, {}); }

    std::map<std::string, bool> achieved = {{"FIRST_TRAIN", false}, {"NIGHT_TRAIN", true}};
    bool storing = true;

private:
    std::string told;
};

TEST(AchievementManager, TellsTheClientOnce) {
    RecordingClient client;
    AchievementManager::Init(Ids);
    AchievementManager::SetAchievement(0);
    AchievementManager::Update();
    EXPECT_TRUE(AchievementManager::IsAchieved(0));
    // The number 8 isn't the game's own 7, so the manager still counts as waiting, and the next
    // achievement isn't told.
    client.onStatisticsReceived(8, client.Success);  // another game
    AchievementManager::SetAchievement(1);
    EXPECT_EQ(client.TakeTold(), "");

    // The client's values now replace the local ones, so the achievement set before is open again.
    client.onStatisticsReceived(7, client.Success);
    EXPECT_FALSE(AchievementManager::IsAchieved(0));
    // Only one call gets through: the first is told once and then counts as achieved, and the
    // second was achieved from the start.
    for (int i = 0; i < 2; ++i) {
        AchievementManager::SetAchievement(0);
        AchievementManager::SetAchievement(1);
    }
    EXPECT_EQ(client.TakeTold(), "+FIRST_TRAIN ");
    AchievementManager::SetAchievement(1, AchievementManager::Repeat::Yes);
    EXPECT_EQ(client.TakeTold(), "+NIGHT_TRAIN ");
    AchievementManager::ClearAll();
    EXPECT_EQ(client.TakeTold(), "-FIRST_TRAIN -NIGHT_TRAIN ");
    EXPECT_FALSE(AchievementManager::IsAchieved(1));
}

TEST(AchievementManager, StoresUntilItSucceeds) {
    RecordingClient client;
    AchievementManager::Init(Ids);
    client.onStatisticsReceived(7, client.Success);
    AchievementManager::SetAchievement(0);
    client.TakeTold();

    // Four updates lead to two stores: the failed one and its repetition. After the success the
    // remaining two have nothing to store.
    client.storing = false;
    AchievementManager::Update();
    client.storing = true;
    for (int frame = 0; frame < 3; ++frame) AchievementManager::Update();
    EXPECT_EQ(client.TakeTold(), "store store ");

    client.onStatisticsStored(7, client.Success);
    EXPECT_TRUE(AchievementManager::IsAchieved(0));
    // A refusal makes the manager take the client's values again, and the map still says false for
    // the first achievement.
    client.onStatisticsStored(7, client.InvalidParameter);
    EXPECT_FALSE(AchievementManager::IsAchieved(0)) << "the client has refused it";
}

TEST(AchievementManager, LastsWithoutAClientUntilTheEnd) {
    AchievementManager::Init(Ids);
    AchievementManager::SetAchievement(1);
    // An index past the two IDs is ignored, and reading it gives false instead of an exception.
    AchievementManager::SetAchievement(99);
    AchievementManager::Update();
    EXPECT_FALSE(AchievementManager::IsAchieved(0));
    EXPECT_TRUE(AchievementManager::IsAchieved(1));
    EXPECT_FALSE(AchievementManager::IsAchieved(99)) << "there is none";
    EXPECT_EQ(AchievementManager::GetAchievementId(1), u"NIGHT_TRAIN");
    EXPECT_TRUE(AchievementManager::GetAchievementId(2).IsNull());
    EXPECT_TRUE(AchievementManager::GetAchievementId(100).IsNull());
}

TEST(AchievementManager, ValuesItemsThatTheClientKnows) {
    AchievementManager::CreateStatItems(3);
    AchievementManager::SetStatTable(std::array{10, 20, 30, 40});
    AchievementManager::SetStatTable(std::array{1, 2});
    const std::span<StatItem> items = AchievementManager::GetStatItems();
    // Overwrites the ID 1 with 9, while the item after it keeps its index 2 as its ID.
    items[1].Parse(u"9,6,1,Gold,A bar");
    EXPECT_TRUE(items[1].id == 9 && items[1].flag && items[1].secondText == u"A bar" && items[2].id == 2);
    EXPECT_THROW(StatItem().Parse(u"9,6"), IndexError);

    // Without handles the items are worth 0; the table counts only once they are set.
    EXPECT_EQ(AchievementManager::GetStatValue(1), 0);
    items[1].handle = items[2].handle = 5;
    EXPECT_EQ(AchievementManager::GetStatValue(1), 30);
    EXPECT_EQ(AchievementManager::GetStatValue(AchievementManager::AllItems), 40);
    // Index 3 is just past the three items. Indexes outside the range throw here, unlike those of
    // achievements.
    for (const int32_t index : {-2, 3}) EXPECT_THROW(AchievementManager::GetStatValue(index), IndexError);
    EXPECT_THROW(AchievementManager::GetStatTableValue(-1), IndexError);
}

}  // namespace
}  // namespace vorel
