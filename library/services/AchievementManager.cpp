/*
 * Keeps the state of each achievement and matches it with the platform client. Init sets the ids
 * and asks the client for its statistics; until OnStatisticsReceived reports success, changes stay
 * local. After that, Change passes each one on and marks a store as pending, and Update, which has
 * to be called repeatedly, carries the store out. With Steam switched off in the settings, the
 * local state is all there is.
 */
#include "library/services/AchievementManager.h"

#include <string>

#include "engine/PlatformClient.h"
#include "library/foundation/BoxedPrimitives.h"
#include "library/foundation/DebugLog.h"
#include "library/foundation/Error.h"
#include "library/foundation/GameConfig.h"

namespace vorel {

using engine::PlatformClient;

void AchievementManager::Init(std::span<const Text> ids) {
    // Checked before anything is touched, so a list that is too long leaves the earlier state in
    // place.
    if (ids.size() > achievements.size())
        throw IndexError("achievements: " + std::to_string(ids.size()) + " are too many");
    achievements = {};
    for (size_t i = 0; i < ids.size(); ++i) achievements[i].id = ids[i];
    statisticsReceived = storePending = false;
    if (!GameConfig::SteamEnabled) return;

    PlatformClient& client = PlatformClient::Get();
    // Set before the request, so that the answer finds its receiver however soon it comes.
    client.onStatisticsReceived = OnStatisticsReceived;
    client.onStatisticsStored = OnStatisticsStored;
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
        // Tests whether the client gave an answer, not whether the answer is yes. A known id takes
        // over the client's value, even over a local change; an unknown one keeps what it had.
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

void AchievementManager::Update() {
    // A store that can't be started stays pending and is tried again at the next call. Several
    // changes between two calls share one store.
    if (storePending && IsClientReady()) storePending = !PlatformClient::Get().StoreStatistics();
}

void AchievementManager::SetAchievement(int32_t index, Repeat repeat) {
    Achievement& achievement = GetAt(index);
    // An unknown state counts as not achieved, so it is sent. Repeat::Yes sends even what is
    // already achieved.
    if (repeat == Repeat::Yes || !achievement.achieved.value_or(false)) Change(achievement, true);
}

void AchievementManager::ClearAchievement(int32_t index) {
    Change(GetAt(index), false);
}

void AchievementManager::ClearAll() {
    // Before the client is ready this changes nothing, whereas ClearAchievement then still clears
    // the local value.
    if (!IsClientReady()) return;
    for (Achievement& each : achievements) Change(each, false);
}

bool AchievementManager::IsAchieved(int32_t index) {
    Achievement& achievement = GetAt(index);
    if (achievement.id.IsNullOrEmpty()) return false;
    // The client is asked only while the state is unknown, and its answer is kept. If it has none,
    // the result is false and the next call asks again.
    if (!achievement.achieved && IsClientReady())
        achievement.achieved = PlatformClient::Get().IsAchieved(achievement.id.ToUtf8());
    return achievement.achieved.value_or(false);
}

Text AchievementManager::GetAchievementId(int32_t index) {
    // An index past the end gives null, while a negative one goes on to GetAt and throws.
    if (index >= static_cast<int32_t>(achievements.size())) return nullptr;
    const Text& id = GetAt(index).id;
    return id.IsNullOrEmpty() ? nullptr : id;
}

AchievementManager::Achievement& AchievementManager::GetAt(int32_t index) {
    // As an unsigned number -1 becomes 4294967295, so one comparison catches both ends.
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
    // Noted even when the client isn't ready, so that IsAchieved gives the new value at once.
    achievement.achieved = achieved;
}

}  // namespace vorel
