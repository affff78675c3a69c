#pragma once

#include <cstdint>
#include <vector>

#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace game {

/// Each with its targets.
enum class BonusType : int32_t {
    None,
    ProjectSpeed,      // a project category
    ObjectAnimation,   // objects
    ObjectWalkSpeed,   // objects
    FewerDelays,       // none
    WalkSpeed,         // a passenger group and a gender
    BudgetAndStamina,  // likewise
    Fare,              // likewise
    Satisfaction,      // likewise
    Discount,          // a price kind
    ObjectRating,      // an interest, and a rating or the use time
    CarSpeed,          // a car kind
    CarCapacity,       // likewise
    CarLevel,          // likewise
};

/// What a hired member of staff does for the station.
struct CharacterBonusDefinition : DataRecord {
    static constexpr int AnyTarget = -1;
    static constexpr int UseTimeTarget = RatingCount;  // stands where a rating would

    void Parse(TokenReader& reader) override;
    /// The bonus of a character who has none.
    static const CharacterBonusDefinition& GetDefault();

    int GetValueAtLevel(int level) const { return value.At(level, topLevel); }
    int GetTarget(int index) const;
    /// Whether this target names the code, or any.
    template <typename Enum>
    bool Targets(int index, Enum code) const {
        return GetTarget(index) == AnyTarget || GetTarget(index) == ToIndex(code);
    }
    bool ChangesUseTime() const;
    /// Without projects it does nothing.
    bool HelpsOnlyProjects() const;

    // Translated
    vorel::Text FormatChange(int before, int after) const;
    vorel::Text DescribeTargets() const;
    vorel::Text DescribeCharacterTarget() const;

    vorel::Text name;
    BonusType bonusType = BonusType::None;
    std::vector<int32_t> targets;
    LevelRange value;
    int32_t topLevel = 0;
    int32_t experienceRate = 0;
    vorel::Text description;
};

}  // namespace game
