#pragma once

#include <cstdint>
#include <vector>

#include "game/context/progress/Season.h"
#include "game/data/station/ObjectKind.h"
#include "game/data/tables/DataRecord.h"
#include "game/data/tables/Vocabulary.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class KeyframeSpriteAnimation;
}

namespace game {

enum class UseStep : int32_t {
    Emote,        // operands: remarks to choose from
    Act,          // a `UseAction`
    WaitUseTime,  // remarks to choose from
    Wait,         // steps
    End,
    Log,
};

/// What a user does, as the operand of `UseStep::Act` numbers it.
enum class UseAction : int32_t { Reach, Consume, Sit, SitDown, Admire };

/// One step of what a passenger does at an object.
struct UseScriptRow {
    UseStep step = UseStep::End;
    std::vector<int32_t> operands;
};

/// Where somebody stands at an object, in pixels from the origin of its anchor cell.
struct ObjectPoint {
    int32_t x = 0, y = 0;
    int32_t facing = 0;
};

/// A type of thing that lies or stands on a cell: a floor, a track, a shop, a gate, stairs.
struct ObjectDefinition : FlaggedRecord<ObjectFlag> {
    static constexpr int MaxCount = 999;  // in stock, and on the map

    void Parse(TokenReader& reader) override;
    /// Takes the points from the markers of its animation.
    void ReadPoints(const vorel::KeyframeSpriteAnimation& animation);
    void Reset() override;
    void AfterProfileRead() override;
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    bool IsEmpty() const { return id == 0; }
    bool HasAura() const;
    int GetUserSlotCount() const { return userSlotCount; }
    /// Walkable tiles of one group join into one region.
    int GetWalkGroup() const { return height; }

    // Owning

    bool IsUnlocked() const { return unlocked; }
    void SetUnlocked(bool value);
    /// Whether the build menu has it, and so the player may build it.
    bool IsOffered() const;
    bool IsUncounted() const { return initialStock == -1; }
    bool IsInStock() const { return IsUncounted() || stock > 0; }
    int GetStock() const { return stock; }
    int AddStock(int count);     // answers how many it took
    int RemoveStock(int count);  // answers how many it gave
    int GetPlacedCount() const { return placedCount; }
    int AddPlaced(int count);  // both answer the new count
    int RemovePlaced(int count) { return AddPlaced(-count); }
    bool IsAtLimit() const { return WouldReachLimit(0); }
    bool WouldReachLimit(int more) const { return stock + placedCount + more >= maxOwned; }

    // Prices, in coins

    int GetUnitPrice(int alreadyPlaced) const;
    int GetNextPrice() const { return GetUnitPrice(placedCount); }
    int GetPriceForCount(int count) const;

    // Level and what depends on it

    void RecordUse(int character);
    void LevelUp();
    static int UsesForLevel(int level, int base) { return (level + 1) * (level + 1) * base / 100; }
    int GetBaseRating(Rating rating) const { return GetBaseRatingAt(rating, level); }
    int GetBaseRatingAt(Rating rating, int atLevel) const;
    int GetRatingBonus(Rating rating) const { return ratingBonus[rating]; }
    int GetSeasonAppeal() const;
    int GetLocationFare() const { return locationFare.At(level, maxLevel); }  // hundreds of pennies
    int GetUseSteps() const { return useSteps.At(level, maxLevel) * useTimePercent / 100; }
    int GetWalkSpeedPercent() const { return walkSpeedBase + walkSpeedBonus; }
    void ClearRatingBonuses() { ratingBonus = {}; }
    void ClearStaffBonuses();

    // The users' places, and the way to them. `time` is that of the animation: the rotation.

    ObjectPoint GetAnchorPoint(int index, int time) const;  // the very first where there is no such point
    int GetAnchorFacing(int index, int time) const;         // 0 where there is no such point
    int GetAnchorCount(int time) const;
    const ObjectPoint* GetApproachPoint(int index, int time) const;  // null where there is no such point
    int GetApproachFacing(int index, int time) const;
    int GetApproachCount(int time) const;
    /// The `Pose` of somebody who does this; -1 for an unknown action.
    static int GetActionPose(UseAction action, int facing);

    // Columns

    vorel::Text name;
    ObjectKind kind = ObjectKind::Ground;
    BuildTab buildTab = BuildTab::None;
    int32_t animationIndex = 0;
    int32_t glowAnimation = -1;  // lights at night; -1: none
    std::vector<UseScriptRow> useScript;
    int32_t width = 1, depth = 1;  // cells along x and y
    int32_t height = 0;            // of a tile its top, of an object the floor it stands on
    Interest interest = Interest::None;
    int32_t interestStrength = 0;
    int32_t maxLevel = 1;
    int32_t levelUseCharacter = -1;  // whose uses raise the level
    int32_t levelUseBase = 100;
    vorel::Text description;
    int32_t budgetRefillPercent = 0;   // above 0 a use refills the budget and costs none
    int32_t staminaRefillPercent = 0;  // likewise
    int32_t staminaCost = 0;
    int32_t queueLimit = 0;  // -1: no limit
    int32_t firstPrice = 0;
    int32_t priceRise = 0;  // for each one placed
    ByRating<LevelRange> ratingRanges;
    LevelRange locationFare;
    EnumArray<Season, int32_t, 4> seasonAppeal;
    int32_t buildSteps = 0;     // to build it, or for a tenant to move in
    int32_t userSlotCount = 0;  // passengers at once
    int32_t pathCost = 1;
    LevelRange useSteps;
    int32_t walkSpeedBase = 100;
    int32_t initialStock = -1;       // -1: uncounted
    int32_t maxOwned = 0;            // stock and placed together
    int32_t restockLevelPeriod = 0;  // one more at each such station level
    IncomeKind incomeKind = IncomeKind::None;
    int32_t takingsPerUnit = 1;  // pennies that make one unit of that income
    int32_t goodsTier = 0;       // finds goods of this tier or up to two below; 0: none
    Trade trade = Trade::None;   // which tenants apply
    FloorNeed floorNeed = FloorNeed::Any;
    ByRating<> aura;  // added to the facilities next to it

    // State

    int32_t level = 1;
    int32_t usesToNextLevel = 0;
    int32_t builtCount = 0;      // ever placed in this game
    int32_t discoveryCount = 0;  // each find makes the next one rarer

    // What staff adds

    int32_t walkSpeedBonus = 0;
    ByRating<> ratingBonus;
    int32_t useTimePercent = 100;
    int32_t animationPercent = 100;

private:
    using PointsByTime = std::vector<std::vector<ObjectPoint>>;

    void AnnounceLevel() const;

    bool unlocked = false;
    int32_t stock = 0;
    int32_t placedCount = 0;
    PointsByTime anchorPoints, approachPoints;
};

enum class EffectFlag : int32_t { HalvedAtDistance = 1 };

/// What one object does to a facility within two cells.
struct ObjectEffectDefinition : FlaggedRecord<EffectFlag> {
    void Parse(TokenReader& reader) override;

    int GetAmount(int ring) const;  // ring 1 touches the facility
    vorel::Text GetSignLabel() const;
    vorel::Text GetNeighbourName() const;
    vorel::Text GetKindLabel() const;          // translated
    vorel::Text FormatEffect(int ring) const;  // translated: "+5%"

    int32_t receiver = 0;   // the type whose rating changes
    int32_t neighbour = 0;  // the type that causes it
    Rating rating = Rating::Appeal;
    int32_t amount = 0;  // units of stock and shelves, else percent
};

}  // namespace game
