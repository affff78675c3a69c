#include "game/context/GameContext.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/tables/MasterDataTables.h"

namespace game {

// Where a bonus sets a value, the last slot wins; where it adds, all count.

namespace {

void ApplyToNamedObjects(MasterDataTables& tables, const CharacterBonusDefinition& bonus, int value) {
    for (const int32_t id : bonus.targets) {
        if (id == CharacterBonusDefinition::AnyTarget) continue;
        ObjectDefinition& object = tables.objects[id];
        if (bonus.bonusType == BonusType::ObjectAnimation)
            object.animationPercent = value;
        else
            object.walkSpeedBonus += value - 100;
    }
}

void ApplyToRatings(MasterDataTables& tables, const CharacterBonusDefinition& bonus, int value) {
    for (ObjectDefinition& object : tables.objects) {
        if (!bonus.Targets(0, object.interest)) continue;
        if (bonus.ChangesUseTime())
            object.useTimePercent = value;
        else
            object.ratingBonus[static_cast<Rating>(bonus.GetTarget(1))] += value;
    }
}

void ApplyToPassengers(MasterDataTables& tables, const CharacterBonusDefinition& bonus, int value) {
    const BonusType type = bonus.bonusType;
    for (CharacterDefinition& character : tables.characters) {
        if (!bonus.Targets(0, character.passengerGroup) || !bonus.Targets(1, character.gender)) continue;
        if (type == BonusType::WalkSpeed) character.walkPercent = value;
        if (type == BonusType::BudgetAndStamina) character.budgetPercent = character.staminaPercent = value;
        if (type == BonusType::Fare) character.farePercent = 100 + value;
        if (type == BonusType::Satisfaction) character.satisfactionPercent = value;
    }
}

void ApplyToCars(MasterDataTables& tables, const CharacterBonusDefinition& bonus, int value) {
    for (CarTypeDefinition& car : tables.cars) {
        if (!bonus.Targets(0, car.carKind)) continue;
        (bonus.bonusType == BonusType::CarSpeed ? car.speedPercent : car.capacityPercent) = value;
    }
}

}  // namespace

void ProjectBoard::ResetBonuses() {
    for (ObjectDefinition& object : context.tables.objects) object.ClearStaffBonuses();
    for (CharacterDefinition& character : context.tables.characters) character.ClearStaffBonuses();
    for (CarTypeDefinition& car : context.tables.cars) car.ClearStaffBonuses();
    context.meter.ResetPercentages();
    delayReduction = 0;
    speedPercents = ByCategory<int>::Filled(100);
}

void ProjectBoard::ReapplyCharacterBonuses() {
    ResetBonuses();
    for (const std::optional<ProjectSlot>& slot : slots) {
        if (slot) ApplyBonus(slot->GetBonusDefinition(), slot->GetBonusValue());
    }
}

void ProjectBoard::ApplyBonus(const CharacterBonusDefinition& bonus, int value) {
    switch (bonus.bonusType) {
        case BonusType::ProjectSpeed:
            speedPercents[static_cast<ProjectCategory>(bonus.GetTarget(0))] = value;
            break;
        case BonusType::FewerDelays:
            delayReduction += value;
            break;
        case BonusType::Discount:
            context.meter.SetPercentage(static_cast<PriceKind>(bonus.GetTarget(0)), value);
            break;
        case BonusType::ObjectAnimation:
        case BonusType::ObjectWalkSpeed:
            ApplyToNamedObjects(context.tables, bonus, value);
            break;
        case BonusType::ObjectRating:
            ApplyToRatings(context.tables, bonus, value);
            break;
        case BonusType::WalkSpeed:
        case BonusType::BudgetAndStamina:
        case BonusType::Fare:
        case BonusType::Satisfaction:
            ApplyToPassengers(context.tables, bonus, value);
            break;
        case BonusType::CarSpeed:
        case BonusType::CarCapacity:
            ApplyToCars(context.tables, bonus, value);
            break;
        case BonusType::None:
        case BonusType::CarLevel:  // given once, with each level gained
            break;
    }
}

}  // namespace game
