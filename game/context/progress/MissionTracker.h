#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

struct CharacterDefinition;
class GameContext;
struct MissionDefinition;
struct ObjectDefinition;
enum class MissionType : int32_t;

/// Offers the missions of the real day one after the other, and counts towards the one that was started.
class MissionTracker {
public:
    explicit MissionTracker(GameContext& context) : context(context) {}

    /// Today's first that isn't done; null when there is none.
    MissionDefinition* GetActiveMission() const;
    /// The one that was started last; null when there is none.
    MissionDefinition* GetTrackedMission() const;
    int CountOpenMissions() const;

    void Start();
    void Pause() { state = State::Paused; }
    void Resume() { state = State::Active; }
    /// Drops the mission, and opens all of its day again.
    void Reset();
    /// Every step: the missions of another day lapse.
    void CheckDay();

    bool IsActive() const { return state == State::Active; }
    bool IsPaused() const { return state == State::Paused; }
    bool IsFinished() const { return state == State::Finished; }  // all of today's

    // Whether it counts towards the mission now
    bool MatchesType(MissionType type) const;
    bool MatchesDefinition(const ObjectDefinition& definition) const;
    bool MatchesPassengerType(const CharacterDefinition& character) const;
    void AddProgress(int64_t amount);

    int32_t GetProgress() const { return progress; }
    int32_t GetTarget() const { return target; }
    int32_t ProgressPercent() const;
    int32_t GetRewardValue() const;
    vorel::Text DescribeMission() const;  // the one that has begun, else the next

    /// For developers: one of anything completes a mission.
    bool AreMissionsQuick() const { return quickMissions; }
    void SetMissionsQuick(bool on) { quickMissions = on; }

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    enum class State : int32_t { Idle, Active, Paused, Finished };
    static constexpr int32_t NoMission = -1;

    void Complete();

    GameContext& context;
    int32_t progress = 0;
    int32_t target = 0;
    int32_t rewardValue = 0;  // 0: not fixed yet
    State state = State::Idle;
    int32_t missionId = NoMission;
    bool quickMissions = false;
};

}  // namespace game
