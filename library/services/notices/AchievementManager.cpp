#include "library/services/notices/AchievementManager.h"

#include <algorithm>
#include <string>

#include "engine/program/PlatformClient.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

namespace vorel {

using engine::PlatformClient;

void StatItem::Parse(const Text& text) {
    const Array<Text> parts = TextTools::SplitText(text, u",");
    id = BoxedInt::Parse(parts[0]);
    if (parts.Length() == 1) return;
    valueKey = BoxedInt::Parse(parts[1]);
    flag = parts[2] == u"1";
    firstText = parts[3];
    secondText = parts[4];
}

void AchievementManager::Init(std::span<const Text> ids) {
    if (ids.size() > achievements.size())
        throw IndexError("achievements: " + std::to_string(ids.size()) + " are too many");
    achievements = {};
    for (size_t i = 0; i < ids.size(); ++i) achievements[i].id = ids[i];
    statisticsReceived = storePending = false;
    if (!GameConfig::SteamEnabled) return;

    PlatformClient& client = PlatformClient::Get();
    client.onStatisticsReceived = OnStatisticsReceived;
    client.onStatisticsStored = OnStatisticsStored;
    client.onAchievementStored = OnAchievementStored;
    if (!client.RequestStatistics()) DebugLog::Write(u"achievements: the client doesn't give any");
}

void AchievementManager::OnStatisticsReceived(uint64_t game, int result) {
    const PlatformClient& client = PlatformClient::Get();
    if (game != client.GetGameId()) return;
    if (result != PlatformClient::Success) {
        DebugLog::Write(u"achievements: not received, result " + BoxedInt::ToText(result));
        return;
    }
    statisticsReceived = true;
    for (Achievement& each : achievements) {
        if (each.id.IsNullOrEmpty()) continue;
        if (const auto achieved = client.IsAchieved(each.id.ToUtf8()))
            each.achieved = achieved;
        else
            DebugLog::Write(u"achievements: the client doesn't know " + each.id);
    }
}

void AchievementManager::OnStatisticsStored(uint64_t game, int result) {
    if (game != PlatformClient::Get().GetGameId() || result == PlatformClient::Success) return;
    DebugLog::Write(u"achievements: not stored, result " + BoxedInt::ToText(result));
    // The client has refused some of them and gone back to what it had.
    if (result == PlatformClient::InvalidParameter) OnStatisticsReceived(game, PlatformClient::Success);
}

void AchievementManager::OnAchievementStored(uint64_t game, const std::string& id, int progress,
                                             int maximum) {
    if (game != PlatformClient::Get().GetGameId()) return;
    const Text state = maximum > 0 ? u"at " + BoxedInt::ToText(progress) + u" of " + BoxedInt::ToText(maximum)
                                   : Text(u"achieved");
    DebugLog::Write(u"achievements: " + Text::FromUtf8(id) + u" is " + state);
}

void AchievementManager::Update() {
    if (storePending && IsClientReady()) storePending = !PlatformClient::Get().StoreStatistics();
}

void AchievementManager::SetAchievement(int32_t index, Repeat repeat) {
    Achievement& achievement = GetAt(index);
    if (repeat == Repeat::Yes || !achievement.achieved.value_or(false)) Change(achievement, true);
}

void AchievementManager::ClearAchievement(int32_t index) {
    Change(GetAt(index), false);
}

void AchievementManager::ClearAll() {
    if (!IsClientReady()) return;
    for (Achievement& each : achievements) Change(each, false);
}

bool AchievementManager::IsAchieved(int32_t index) {
    Achievement& achievement = GetAt(index);
    if (achievement.id.IsNullOrEmpty()) return false;
    if (!achievement.achieved && IsClientReady())
        achievement.achieved = PlatformClient::Get().IsAchieved(achievement.id.ToUtf8());
    return achievement.achieved.value_or(false);
}

Text AchievementManager::GetAchievementId(int32_t index) {
    if (index >= static_cast<int32_t>(achievements.size())) return nullptr;
    const Text& id = GetAt(index).id;
    return id.IsNullOrEmpty() ? nullptr : id;
}

void AchievementManager::CreateStatItems(int32_t count) {
    if (count <= 0) return;
    statItems.assign(static_cast<size_t>(count), {});
    int32_t id = 0;
    for (StatItem& item : statItems) item.id = id++;
}

void AchievementManager::SetStatTable(std::span<const int32_t> values) {
    if (values.size() == statTable.size())
        std::ranges::copy(values, statTable.begin());
    else
        DebugLog::Write(
            Text::FromUtf8("achievements: no table has " + std::to_string(values.size()) + " values"));
}

int32_t AchievementManager::GetStatTableValue(int32_t key) {
    const int32_t place = key % static_cast<int32_t>(statTable.size());
    if (place < 0) throw IndexError("achievements: no value has the key " + std::to_string(key));
    return statTable[static_cast<size_t>(place)];
}

int32_t AchievementManager::GetStatValue(int32_t index) {
    if (statItems.empty()) {
        DebugLog::Write(u"achievements: there is no item " + BoxedInt::ToText(index) + u" yet");
        return 0;
    }
    std::span<const StatItem> items = statItems;
    if (index != AllItems) {
        if (static_cast<size_t>(index) >= items.size())
            throw IndexError("achievements: no item " + std::to_string(index));
        items = items.subspan(static_cast<size_t>(index), 1);
    }
    int32_t sum = 0;
    for (const StatItem& item : items)
        if (item.handle) sum += GetStatTableValue(item.valueKey);
    return sum;
}

AchievementManager::Achievement& AchievementManager::GetAt(int32_t index) {
    if (static_cast<uint32_t>(index) >= achievements.size())
        throw IndexError("achievements: no place " + std::to_string(index));
    return achievements[static_cast<uint32_t>(index)];
}

bool AchievementManager::IsClientReady() {
    return GameConfig::SteamEnabled && statisticsReceived;
}

void AchievementManager::Change(Achievement& achievement, bool achieved) {
    if (achievement.id.IsNullOrEmpty()) return;
    if (IsClientReady()) {
        PlatformClient::Get().SetAchieved(achievement.id.ToUtf8(), achieved);
        storePending = true;
    }
    achievement.achieved = achieved;
}

}  // namespace vorel
