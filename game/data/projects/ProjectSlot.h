#pragma once

#include <cstdint>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;
struct CharacterBonusDefinition;
struct CharacterDefinition;
struct ProjectDefinition;

/// A hired member of staff, and the project they work on.
class ProjectSlot {
public:
    explicit ProjectSlot(GameContext& context, int character = -1)
        : context(&context), character(character) {}

    // The work

    /// Does nothing when there is no such project.
    void StartProject(int projectIndex);
    ProjectDefinition* GetProject() const;  // the last one started; null before the first
    bool IsWorking() const { return remaining > 0; }
    int GetRemainingSeconds() const { return remaining; }
    int GetProgressPercent() const;
    int GetMidwayMark() const { return midwayMark; }
    bool IsBonusResult() const { return bonusResult; }
    bool IsDelayed() const { return delayed; }
    void Advance(int seconds) { remaining -= seconds; }
    void Delay();
    int CancelDelay();  // answers the seconds that the delay was to take
    void Finish();

    // The worker

    CharacterDefinition& GetCharacter() const;
    int GetCharacterLevel() const;
    const CharacterBonusDefinition& GetBonusDefinition() const;
    int GetTopLevel() const;
    bool IsAtMaxLevel() const { return GetCharacterLevel() >= GetTopLevel(); }
    int GetBonusValue() const;
    int GetDailyCost() const;
    static int ComputeExperienceNeed(int level, int rate) { return level * rate * 30; }
    int GetExperienceNeed() const;
    int GetExperiencePercent() const;
    static int GetCharacterExperiencePercent(const CharacterDefinition& staff);
    bool AddExperience(int points);  // true: the level rose

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    int64_t GetDelaySeconds() const;
    void GainLevel();

    GameContext* context;
    int32_t character;
    int32_t project = -1;
    int32_t remaining = -1;  // game seconds
    int32_t midwayMark = 0;  // the progress at which a delay strikes; -1: none will
    bool bonusResult = false;
    bool delayed = false;
};

}  // namespace game
