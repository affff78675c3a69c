#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "game/data/station/ObjectDefinition.h"
#include "game/map/cells/GridRect.h"
#include "game/simulation/facilities/PendingAmount.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class Agent;
class Elevator;
class GameContext;
struct GoodsDefinition;
class GridMap;
class MapCell;
struct ObjectOptionDefinition;
class TokenReader;

/// What is wrong with the place of a facility.
enum class ObjectFault { FrontBlocked = 1, WrongFloor = 2 };

/// Anything that stands on the map: a shop, a bench, a gate, stairs. Its cells and the map's lists own it.
class RatedMapObject : public std::enable_shared_from_this<RatedMapObject> {
public:
    static constexpr int GoodsSlotCount = 10;
    static constexpr int32_t NoGoods = -1;
    static constexpr int32_t NoUser = -1;
    static constexpr int CandidateSearchSteps = 100;
    static constexpr int PayoutAfterglowSteps = 15;

    /// Whether ratings are worked out at once, or at the end of the step.
    enum class Refresh { Now, Deferred };
    enum class Goods { Return, Keep };
    enum class Tenant { Without, With };
    enum class Snapshot { Keep, Record };
    enum class Changes { Silent, Show };

    /// A neighbour's effect that is in force.
    struct AppliedEffect {
        int effectId;
        int ring;
    };

    /// Stands nowhere yet: `BeginBuilding`, `LoadFromStageText` or `Read` follows.
    explicit RatedMapObject(GridMap& map);

    // Coming and going

    /// Columns and rows of the footprint at that orientation.
    static vorel::IntPair FootprintSize(const ObjectDefinition& definition, int orientation);
    void SetDefinition(int definitionId, int newOrientation);
    void SetOrientation(int newOrientation) { orientation = newOrientation; }
    /// Takes the free cells that end at `anchor`. Unless `IsTimerRunning` then, `Place` must follow.
    void BeginBuilding(int definitionId, int newOrientation, MapCell& anchor);
    /// Finishes the object and enters it in the lists of its kind.
    void Place(Refresh refresh = Refresh::Now);
    void Remove(Goods goods);
    /// Hands on what a facility keeps when it is moved.
    void CopyStateTo(RatedMapObject& other) const;

    void LoadFromStageText(TokenReader& tokens);
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    // What and where

    ObjectDefinition& GetDefinition() const { return *definition; }
    GridMap& GetMap() const { return map; }
    /// 0 to 3; of stairs twice that, plus 1 for the upper end.
    int GetOrientation() const { return orientation; }
    /// The cell with the greatest x and y. Null once the object is removed.
    MapCell* GetAnchorCell() const { return footprint.empty() ? nullptr : footprint.back(); }
    /// Row by row, from the smallest x and y.
    std::span<MapCell* const> GetFootprint() const { return footprint; }
    /// By its far corner, as the definition has it: not turned.
    GridRect GetAnchoredRect() const;
    MapCell* FindFootprintCell(int row, int column) const;
    int GetSerialNumber() const { return serialNumber; }
    /// Who performs in a `StaffedShop`.
    int GetCharacterId() const { return characterId; }

    /// Still being built, or its tenant is moving in.
    bool IsTimerRunning() const { return buildCountdown > 0; }
    int GetBuildFrame() const;
    /// Of a gate's flaps; -1 while they rest.
    int GetAnimationFrame() const { return animationFrame; }
    void RestartAnimation();

    /// Of a lift shaft: the lift whose car stands here.
    Elevator* GetLinkedObject() const { return linkedObject; }
    void SetLinkedObject(Elevator* lift) { linkedObject = lift; }
    /// Of a ticket machine: the entry gates that it sends passengers to.
    const std::vector<vorel::Weak<RatedMapObject>>& GetMemberObjects() const { return memberObjects; }
    /// Nothing when it is one already.
    void AddMemberObject(RatedMapObject& gate);

    // Users

    /// Passengers' ids, or `NoUser`.
    std::span<const int32_t> GetUserSlots() const { return userSlots; }
    std::vector<int32_t> ListUserIds() const;
    int CountUsers() const;
    /// A washroom has one place for each gender.
    std::optional<int> FindFreeSlot(Gender gender) const;
    bool IsFull(Gender gender) const { return !FindFreeSlot(gender); }
    /// Both leave a place alone that is another's.
    void TakeSlot(int slot, int32_t agentId);
    void FreeSlot(int slot, int32_t agentId);
    /// Neither being built, nor to let, nor sold out.
    bool IsOpen() const;
    void UseBy(Agent& passenger);
    int GetUseCount() const { return useCount; }
    /// Nobody visits an ornament, and whoever takes the stairs isn't counted.
    bool CountsUses() const { return useCount > 0 || !definition->useScript.empty(); }

    // Ratings

    /// Whether neighbours, goods and its place change its ratings.
    bool IsRated() const;
    int32_t ComputeAppeal(Tenant tenant = Tenant::With) const;
    int32_t ComputeStock() const;
    int32_t ComputePrice() const;
    int32_t ComputeFareBonus() const;
    int32_t ComputeShelves() const;
    int32_t ComputeRent() const;
    /// 0 for the fare bonus.
    int32_t GetRating(Rating rating) const;
    /// What neighbours, goods and the tenant add.
    int32_t GetBaseValue(Rating rating) const { return baseValues[rating]; }
    int32_t GetBonusValue(Rating rating) const { return bonusValues[rating]; }
    /// What one more of these goods on its shelves would add to each rating, as the player sees it.
    ByRating<> ComputeGainsFrom(const GoodsDefinition& goods);
    int32_t GetAttachmentValue(Rating rating) const;
    /// The appeal that the season adds.
    int32_t GetDefinitionFactor() const;
    /// How strongly it serves its interest, and the town's share in that.
    int32_t ComputeDwellValue() const;
    int32_t GetMapAttributeValue() const;
    int32_t GetLocationValue() const { return locationValue; }
    /// Percent.
    int GetCondition() const { return condition; }
    bool HasFlag(ObjectFault fault) const { return (faults & static_cast<int>(fault)) != 0; }
    const std::vector<AppliedEffect>& GetAppliedEffects() const { return appliedEffects; }
    /// Definitions of the neighbours whose aura counts.
    const std::vector<int>& GetNeighbourSources() const { return neighbourSources; }

    void RefreshRatings(Snapshot snapshot, Changes changes);
    /// Asks for a refresh at the end of the step, once.
    void QueueRefresh();
    bool IsRefreshQueued() const { return refreshQueued; }
    /// True when it rose.
    bool UpdateLocationValue();

    // Stock and goods

    int32_t GetStock() const { return stock; }
    int32_t AddStock(int32_t amount);
    int32_t Restock();
    bool NeedsRestock() const { return stock <= 0 && ComputeStock() > 0; }
    void ConsumeStock(int32_t amount);
    void ShowOutOfStock();

    /// Goods' ids, or `NoGoods`; only the first `ComputeShelves` count.
    std::span<const int32_t> GetGoodsSlots() const { return goodsSlots; }
    void SetGoodsSlot(int slot, int goodsId);
    void ClearGoodsSlot(int slot) { SetGoodsSlot(slot, NoGoods); }
    int CountFreeGoodsSlots() const;

    /// False while other goods are at work.
    bool ApplyGoods(const GoodsDefinition& goods);
    void AgeAppliedGoods(int seconds);
    const GoodsDefinition* GetAppliedGoods() const { return appliedGoods; }
    int GetAppliedGoodsSeconds() const { return appliedGoodsSeconds; }
    /// `NoGoods` unless a find waits to be collected.
    int GetFoundGoodsId() const { return foundGoodsId; }
    void ClearFoundGoods() { foundGoodsId = NoGoods; }

    // Tenants

    bool HasRent() const { return ComputeRent() > 0; }
    bool IsToLet() const { return !attachment && HasRent(); }
    const ObjectOptionDefinition* GetAttachment() const { return attachment; }
    const std::vector<int32_t>& GetAttachmentCandidates() const { return attachmentCandidates; }
    int CountCandidates() const { return static_cast<int>(attachmentCandidates.size()); }
    /// Percent of the search for tenants; -1 while none runs.
    int GetCandidateCountdown() const { return candidateCountdown; }
    /// The tenant begins to move in.
    void MoveTenantIn(const ObjectOptionDefinition& tenant);
    void DetachObject();

    // Takings

    void Tick();
    IncomeKind GetMode() const { return mode; }
    void EndDiscoveryMode();
    /// Whole units of its income that wait for the next collection.
    int32_t GetGrade() const { return grade; }
    void ClearGrade() { grade = 0; }
    /// Those, and what its last sales will add to them.
    int32_t SettleSales();
    /// Sales are counted in one after the other; those that come too fast for that, together.
    void AddIncome(int32_t pennies);
    int32_t GetPendingIncome() const { return pendingIncome.empty() ? 0 : pendingIncome.front().rest; }
    int GetTicksSincePayout() const { return ticksSincePayout; }
    int GetProgressPercent() const;
    int32_t GetProgressThreshold() const;

private:
    struct RatingChange {
        Rating rating;
        int32_t delta;
    };
    struct Neighbour {
        const RatedMapObject* object;
        int ring;
    };

    // RatedMapObject.cpp
    void ChooseAttendant();
    void FindFootprint(CellPosition nearCorner, vorel::IntPair size);
    void RestoreOnCells();
    void ResetUserSlots();
    void ReleaseUsers();
    void ReturnGoods();
    void ShowFareBonus();

    // ObjectSaving.cpp
    void ReadTenant(vorel::InputStream& input);
    void ReadGoods(vorel::InputStream& input);
    void ReadTakings(vorel::InputStream& input);

    // Ratings.cpp
    int32_t SumBonuses(Rating rating) const;
    int32_t ScaleByBonuses(Rating rating) const;
    void SetFault(ObjectFault fault, bool present);
    void CheckFrontRow();
    bool IsFrontRowWithoutAccess() const;
    void CheckCellKind();
    void ApplyGoodsBonuses();
    void AddGoodsBonuses(const GoodsDefinition& goods);

    // NeighbourEffects.cpp
    void ApplyNeighbourEffects();
    std::vector<Neighbour> CollectRingObjects(int ringCount) const;

    // ObjectUse.cpp
    void SearchForTenants();
    void AdvanceBuilding();
    void ShowRatingChanges();
    void ShowRatingChange(const RatingChange& change, int y);
    void PayoutStep();
    void AddProgress(int32_t pennies);
    void AddGrade();
    void FindGoods();
    void AnimateGate();
    int32_t DrawFare(const Agent& passenger) const;
    void CountEntry(const Agent& passenger);
    void CountExit(Agent& passenger);
    void TellOfFirstPoint(Agent& passenger) const;
    void PanToTell(int script) const;

    GameContext& context;
    GridMap& map;
    ObjectDefinition* definition = nullptr;
    int orientation = 0;
    std::vector<MapCell*> footprint;
    int footprintWidth = 0;
    int serialNumber = 0;  // among those of its definition, from 1
    int characterId = 0;
    int buildCountdown = 0, buildTicks = 0;  // steps
    int animationFrame = -1;
    Elevator* linkedObject = nullptr;
    std::vector<vorel::Weak<RatedMapObject>> memberObjects;

    std::vector<int32_t> userSlots;
    int useCount = 0;

    ByRating<> baseValues, bonusValues, ratingSnapshot;
    std::vector<RatingChange> ratingChanges;  // not shown yet
    std::vector<AppliedEffect> appliedEffects;
    std::vector<int> neighbourSources;
    int condition = 100;
    int faults = 0;
    int32_t locationValue = 0;  // pennies of fare bonus
    int matchingGoodsCount = 0;
    bool refreshQueued = false;

    int32_t stock = 0;
    std::array<int32_t, GoodsSlotCount> goodsSlots;
    const GoodsDefinition* appliedGoods = nullptr;
    int appliedGoodsSeconds = 0;
    int foundGoodsId = NoGoods;

    const ObjectOptionDefinition* attachment = nullptr;
    std::vector<int32_t> attachmentCandidates;
    int candidateCountdown = -1;

    IncomeKind mode = IncomeKind::None;
    std::vector<PendingAmount> pendingIncome;  // oldest first
    int32_t progress = 0;                      // pennies towards the next grade
    int32_t grade = 0;
    int ticksSincePayout = PayoutAfterglowSteps;
};

}  // namespace game
