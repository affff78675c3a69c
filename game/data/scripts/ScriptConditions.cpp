#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/trains/FormationTable.h"

namespace game {

namespace {

using Quantity = std::optional<int64_t>;

Quantity MeasureCounter(GameContext& context, Condition condition) {
    switch (condition) {
        case Condition::PeakTrainLoad:
            return context.game[GameInt::PeakTrainLoad];
        case Condition::PassengersMet:
            return context.game[GameInt::PassengersMet];
        case Condition::GoodsDiscovered:
            return context.game[GameInt::GoodsDiscovered];
        case Condition::StagesUnlocked:
            return context.game[GameInt::StagesUnlocked];
        case Condition::LinesUnlocked:
            return context.game[GameInt::LinesUnlocked];
        case Condition::GateExits:
            return context.game[GameInt::GateExits];
        case Condition::BlockedFronts:
            return context.game[GameInt::BlockedFronts];
        case Condition::PassengersServed:
            return context.game[GameInt::PassengersServed];
        case Condition::HallsBought:
            return context.game[GameInt::HallsBought];
        case Condition::CarTypesUnlocked:
            return context.profile[ProfileInt::CarTypesUnlocked];
        case Condition::StaffRecommended:
            return context.profile[ProfileInt::StaffRecommended];
        case Condition::ObjectTypesUnlocked:
            return context.profile[ProfileInt::ObjectTypesUnlocked];
        default:
            return std::nullopt;
    }
}

/// The running one counts, saved or not.
int CountStagesPlayed(GameContext& context) {
    const bool isSaved = context.stages.IsStageRecordUsed(context.FirstMap().GetStageDefinition().id);
    return context.stages.CountUsedStages() + (isSaved ? 0 : 1);
}

Quantity MeasureProgress(GameContext& context, Condition condition) {
    switch (condition) {
        case Condition::Year:
            return context.calendar.GetYearIndex() + 1;
        case Condition::Month:
            return context.calendar.GetMonthIndex() + 1;
        case Condition::Hour:
            return context.calendar.CurrentHour();
        case Condition::Points:
            return context.levels.GetPoints();
        case Condition::Level:
            return context.levels.GetLevel();
        case Condition::Tokens:
            return context.wallet.GetTokens();
        case Condition::Goodwill:
            return context.wallet.GetGoodwill();
        case Condition::Money:
            return context.wallet.GetMoney();
        case Condition::StagesPlayed:
            return CountStagesPlayed(context);
        case Condition::ProjectSlots:
            return context.projects.GetOpenSlotCount();
        case Condition::StaffHired:
            return context.projects.CountStaff();
        default:
            return std::nullopt;
    }
}

Quantity MeasureStation(GameContext& context, Condition condition) {
    switch (condition) {
        case Condition::OnStage:
            return context.FirstMap().GetStageDefinition().id;
        case Condition::PassengersInside:
        case Condition::Crowd:
            return context.simulation.CountCrowd();
        case Condition::CarVariety:
            return context.formations.SumDistinctCarTypes();
        case Condition::FacilitiesFinished:
            return CountWhere(context.FirstMap().GetFacilities(),
                              [](const RatedMapObject* facility) { return !facility->IsTimerRunning(); });
        case Condition::AreasAdded:
            return CountFinishedAreas(context.FirstMap());
        case Condition::PlatformsAdded:
            return CountFinishedPlatforms(context.FirstMap());
        case Condition::HallsAdded:
            return CountFinishedHalls(context.FirstMap());
        case Condition::ExtensionsAdded:
            return CountFinishedExtensions(context.FirstMap());
        case Condition::FloorsReady:
            return CountReadyFloors(context.FirstMap());
        case Condition::SitesBuilt:
            return context.FirstMap().CountPartPlacements();
        case Condition::GroundTaken:
            return GetTakenGroundPercent(context.FirstMap());
        default:
            return std::nullopt;
    }
}

int CountMonthsOfService(const MasterDataTables& tables) {
    int longest = 0;
    for (const MapSpotDefinition& line : tables.lines) longest = std::max(longest, line.GetDaysInService());
    return longest;
}

Quantity MeasureRecords(GameContext& context, const ConditionRow& condition) {
    switch (condition.code) {
        case Condition::GoodsKnown:
            return CountAvailableGoods(context);
        case Condition::HighestPassengerLevel:
            return HighestCharacterLevel(context);
        case Condition::Residents:
            return CountMarkedCharacters(context);
        case Condition::TownWealth:
            return SumActiveDefinitionValues(context);
        case Condition::GoodsOwned:
            return context.tables.goods[condition.GetOperand(0)].GetCount();
        case Condition::ObjectsBuilt:
            return context.tables.objects[condition.GetOperand(0)].builtCount;
        case Condition::ServiceCompleted:
            return context.tables.charters[condition.GetOperand(0)].completionCount;
        case Condition::Rank:
            return context.stages.GetStageRank(condition.GetOperand(0));
        case Condition::MonthsOfService:
            return CountMonthsOfService(context.tables);
        default:
            return std::nullopt;
    }
}

bool Suffices(int64_t quantity, const ConditionRow& condition) {
    const int32_t wanted = condition.GetOperand(0);
    switch (condition.code) {
        case Condition::Year:
            return condition.FindOperand(1) == AtLeast ? quantity >= wanted : quantity == wanted;
        case Condition::Month:
        case Condition::OnStage:
            return quantity == wanted;
        case Condition::Hour:
            return condition.FindOperand(1) == AtMost ? quantity <= wanted : quantity == wanted;
        case Condition::GoodsOwned:
        case Condition::ObjectsBuilt:
        case Condition::ServiceCompleted:
            return quantity >= condition.GetOperand(1);
        case Condition::Rank:
            return quantity <= condition.GetOperand(1);
        default:
            return condition.FindOperand(1) == AtMost ? quantity <= wanted : quantity >= wanted;
    }
}

bool SufficesForLand(GameContext& context, Land land) {
    const GridMap& map = context.FirstMap();
    switch (land) {
        case Land::Extension:
            return map.zones.CountAllFreeSubRanges() > 0 &&
                   context.wallet.CanAffordMoney(ComputeExtensionPrice(map));
        case Land::Area:
            return FindFirstAreaOutward(map) &&
                   context.wallet.CanAffordMoney(PriceOfArea(context, Opens::Area));
        case Land::Floor:
            return context.rewards.Has(NoticeAction::OfferFloor) &&
                   context.wallet.CanAffordMoney(PriceOfArea(context, Opens::AreaAndFloor));
    }
    return false;
}

bool IsFloorNumberReady(const GridMap& map, int number) {
    return IsFloorReady(map, map.GroundFloorIndex() + number);
}

}  // namespace

std::optional<int64_t> Scripts::Measure(const ConditionRow& condition) const {
    for (const auto measure : {MeasureProgress, MeasureCounter, MeasureStation}) {
        if (const Quantity quantity = measure(context, condition.code)) return quantity;
    }
    return MeasureRecords(context, condition);
}

bool Scripts::EventConditionTest(const ConditionRow& condition) const {
    switch (condition.code) {
        case Condition::Always:
            return true;
        case Condition::ScriptHasRun:
            return context.tables.scripts[condition.GetOperand(0)].runCount > 0;
        case Condition::LineInUse:
            return context.FirstMap().zones.FindZoneByKind(condition.GetOperand(0)) != nullptr;
        case Condition::UpperFloorReady:
            return IsFloorNumberReady(context.FirstMap(), 1);
        case Condition::BasementReady:
            return IsFloorNumberReady(context.FirstMap(), -1);
        case Condition::CrewFull:
            return context.crew.IsFull();
        case Condition::CoinsForLand:
            return SufficesForLand(context, static_cast<Land>(condition.GetOperand(0)));
        default:
            const Quantity quantity = Measure(condition);
            return quantity && Suffices(*quantity, condition);
    }
}

bool Scripts::AllConditionsHold(const ConditionList& conditions) const {
    return !conditions.empty() &&
           std::ranges::all_of(conditions, [&](const ConditionRow& row) { return EventConditionTest(row); });
}

}  // namespace game
