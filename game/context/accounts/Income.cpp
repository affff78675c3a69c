/*
 * Turns what the map's objects have earned into money, goodwill or level points, adds the season's
 * bonus and tells the player. A collection finds its payers, sums and clears their grades, works
 * out the bonus on the sum, credits both and pushes a message. Rent takes a path of its own,
 * because it is computed from the facility and leaves no grade to clear. Both paths leave labels
 * over the payers, which TickIncomeLabels ages and removes.
 */
#include "game/context/accounts/Income.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {

using vorel::Text;

namespace {

constexpr int LabelSteps = 100;
constexpr ObjectList EarningLists[] = {
    ObjectList::Facilities, ObjectList::EntryGates, ObjectList::ExitGates, ObjectList::TicketMachines};

constexpr Text NoRent = u"No rent tonight: no tenants yet.";
constexpr Text RentCollected = u"Tenants paid {0} in rent.";
constexpr Text DayGreeting = u"Good day! {0}";
constexpr Text LampGreeting = u"Still up? {0}";
constexpr Text SeasonBonus = u"{0} bonus of {1}%: {2}";

/// How the collection of one kind of income goes.
struct Collection {
    IncomeKind kind;
    IncomeSource source;
    // The script that runs before the first payer is cleared; without a value none runs.
    std::optional<int> lesson;
    // `amount` is the pattern for FormatIncome, which passes it over for money and uses
    // FormatMoney instead.
    Text nothing, heading, amount;
};

constexpr Collection Collections[] = {
    {IncomeKind::Money,
     IncomeSource::Takings,
     ScriptId::TakingsCollected,
     u"No takings to collect.",
     u"The takings are in.",
     u"{0}"},
    {IncomeKind::Goodwill,
     IncomeSource::Goodwill,
     ScriptId::GoodwillCollected,
     u"No goodwill to collect.",
     u"Goodwill is in.",
     u"{0} goodwill"},
    {IncomeKind::Points,
     IncomeSource::Points,
     std::nullopt,
     u"No points from the gates today.",
     u"Today's points are in.",
     u"{0} points"},
};

// Null for a kind without a row, such as `None` or `Discovery`; CollectIncomeByType then collects
// nothing.
const Collection* FindCollection(IncomeKind kind) {
    const auto found = std::ranges::find(Collections, kind, &Collection::kind);
    return found == std::end(Collections) ? nullptr : found;
}

Text FormatIncome(const Collection& collection, int64_t amount) {
    if (collection.kind == IncomeKind::Money) return FormatMoney(amount);
    return FormatLocalized(collection.amount, FormatGrouped(amount));
}

bool PaysRent(const RatedMapObject* facility) {
    return facility->GetAttachment() && !facility->IsTimerRunning() && facility->HasRent();
}

}  // namespace

int64_t IncomeBonusAmount(const IncomeBonusDefinition& bonus, int64_t amount) {
    // `bonusPercent` includes the amount itself: 120 on 500 gives 500 * 20 / 100 = 100. The
    // division drops fractions, so 120 on 3 would give 0 and is raised to 1.
    return std::max<int64_t>(amount * (bonus.bonusPercent - 100) / 100, 1);
}

void Income::CollectMoneyFromObjects() {
    const std::vector<RatedMapObject*> payers = Filter(context.FirstMap().GetFacilities(), PaysRent);
    if (payers.empty()) {
        // A player whose tenants script hasn't run yet gets no message, as it would speak of
        // tenants that are still unknown.
        const bool knowsOfTenants = context.scripts.HasScriptRun(ScriptId::TenantsApply);
        if (knowsOfTenants) Tell(Localize(NoRent));
        return;
    }
    context.scripts.RunEventScript(ScriptId::RentCollected);

    int64_t rent = 0;
    for (const RatedMapObject* payer : payers) {
        rent += payer->ComputeRent();
        AddLabelOver(*payer, IncomeKind::None, payer->ComputeRent());
    }
    // Worked out once on the sum, so the cap and the minimum of 1 hold for the whole rent and not
    // for each tenant. Rents of 300 and 200 with a bonus of 10% bring 50 more.
    const Bonus bonus = WorkOutBonus(IncomeSource::Rent, rent);
    context.wallet.AddMoney(rent + bonus.amount, Counted::Yes);
    // The message names the rent without the bonus, which has a line of its own, although the
    // wallet got both in one sum.
    Tell(FormatLocalized(RentCollected, FormatMoney(rent)) + BonusLine(bonus, FormatMoney(bonus.amount)));
}

void Income::CollectIncomeByType(IncomeKind kind, Announce announce) {
    // Finding the payers also ends the discovery mode of the objects it passes, so this call has
    // an effect even when nothing is collected afterwards.
    const std::vector<RatedMapObject*> payers = FindPayers(kind);
    const Collection* collection = FindCollection(kind);
    if (!collection) return;
    if (payers.empty()) return Tell(Localize(collection->nothing));
    if (collection->lesson) context.scripts.RunEventScript(*collection->lesson);

    int64_t amount = 0;
    for (RatedMapObject* payer : payers) {
        amount += payer->GetGrade();
        // The label must take the grade before ClearGrade empties it.
        if (announce == Announce::Yes) AddLabelOver(*payer, kind, payer->GetGrade());
        payer->ClearGrade();
    }
    // For points the sum of the grades gives way to the day's counter. The loop is still needed
    // for the labels and to clear the grades.
    if (kind == IncomeKind::Points) amount = context.game[GameInt::PointsToday];
    // Credit may change the bonus, so the message below has to use its answer and not the one
    // worked out here.
    const Bonus bonus = Credit(kind, amount, WorkOutBonus(collection->source, amount));
    // `Announce::No` leaves out the labels and this message; the script and the message for no
    // payers come before this check.
    if (announce == Announce::No) return;

    const Text greeting = context.calendar.IsLampTime() ? LampGreeting : DayGreeting;
    Tell(FormatLocalized(greeting, collection->heading) + u" " + FormatIncome(*collection, amount) +
         BonusLine(bonus, FormatIncome(*collection, bonus.amount)));
}

void Income::CollectLast(RatedMapObject& facility) {
    // Must come before GetMode below, so that the sales are credited to the facility's own kind of
    // income and not to `Discovery`.
    facility.EndDiscoveryMode();
    // The empty bonus means that no season adds to a last settlement. In points mode Credit
    // therefore gives nothing.
    if (const int32_t amount = facility.SettleSales(); amount > 0) Credit(facility.GetMode(), amount, {});
}

/// Facilities that have found goods go back to their own kind of income on the way.
std::vector<RatedMapObject*> Income::FindPayers(IncomeKind kind) const {
    std::vector<RatedMapObject*> payers;
    for (const ObjectList list : EarningLists) {
        for (RatedMapObject* object : context.FirstMap().GetObjects(list)) {
            // The mode is read again below, so a facility that returns to `kind` here already pays
            // in this same pass.
            if (object->GetMode() == IncomeKind::Discovery) object->EndDiscoveryMode();
            // An object whose timer runs or which is to let is passed over and keeps its grade for
            // a later collection.
            const bool isTrading = !object->IsTimerRunning() && !object->IsToLet();
            if (object->GetMode() == kind && object->GetGrade() > 0 && isTrading) payers.push_back(object);
        }
    }
    return payers;
}

// The first row that fits both wins, so a second row for the same season and source has no effect.
// The answer points into the tables and is null when no row fits.
const IncomeBonusDefinition* Income::FindIncomeBonus(Season season, IncomeSource source) const {
    for (const IncomeBonusDefinition& bonus : context.tables.seasonBonuses)
        if (bonus.season == season && bonus.source == source) return &bonus;
    return nullptr;
}

Income::Bonus Income::WorkOutBonus(IncomeSource source, int64_t amount) const {
    const IncomeBonusDefinition* bonus = FindIncomeBonus(context.calendar.GetSeason(), source);
    // Above the cap the bonus falls away entirely and isn't cut down to it. With a cap of 1000 and
    // 120 percent, 1000 earns 200 more and 1001 earns nothing.
    if (!bonus || amount > bonus->amountCap) return {};
    // `percent` is only what comes on top, for the message: 120 in the table becomes 20.
    return {.amount = IncomeBonusAmount(*bonus, amount), .percent = bonus->bonusPercent - 100};
}

/// Answers the bonus as it was really given.
Income::Bonus Income::Credit(IncomeKind kind, int64_t amount, Bonus bonus) {
    // The kind picks the account. Money and goodwill take amount and bonus in one sum, so that the
    // statistics or the mission see a single gain.
    if (kind == IncomeKind::Money) {
        context.wallet.AddMoney(amount + bonus.amount, Counted::Yes);
    } else if (kind == IncomeKind::Goodwill) {
        context.wallet.AddGoodwill(amount + bonus.amount, Counted::Yes);
    } else if (bonus.amount > 0) {
        // The points themselves were given as they were earned.
        bonus.amount = context.levels.AddLevelPoints(Saturate(bonus.amount), Counted::Yes);
    }
    return bonus;
}

Text Income::BonusLine(const Bonus& bonus, const Text& amount) const {
    // Empty text for no bonus lets the callers append this line without a check.
    if (bonus.amount <= 0) return u"";
    const Text season = GetSeasonName(context.calendar.GetSeason());
    // Season, percent and amount are joined by tabs into one argument, in the order of the
    // placeholders {0}, {1} and {2} in SeasonBonus.
    return u"<br>(" +
           FormatLocalized(SeasonBonus, season + u"\t" + FormatNumber(bonus.percent) + u"\t" + amount) + u")";
}

void Income::Tell(const Text& text) const {
    context.messages.PushMessage({.text = text});
}

// Copies the place and the definition's number and keeps no pointer, since the facility may be
// gone while its label still floats. The facility must stand on the map, as its anchor cell is
// used unchecked.
void Income::AddLabelOver(const RatedMapObject& facility, IncomeKind kind, int32_t amount) {
    const MapCell& cell = *facility.GetAnchorCell();
    AddIncomeLabel({.kind = kind,
                    .amount = amount,
                    .floor = cell.GetFloor(),
                    .x = cell.GetX(),
                    .y = cell.GetY(),
                    .drawKey = cell.GetDrawKey(),
                    .definitionId = facility.GetDefinition().id});
}

void Income::TickIncomeLabels() {
    // A label goes when its time is up, when its cell is empty, or when something with another
    // definition stands there. Another facility of the same definition on that cell keeps it.
    std::erase_if(labels, [this](const IncomeLabel& label) {
        const MapCell* cell = context.FirstMap().GetCell(label.floor, label.x, label.y);
        const RatedMapObject* payer = cell ? cell->GetOccupant() : nullptr;
        return label.age > LabelSteps || !payer || payer->GetDefinition().id != label.definitionId;
    });
    // Ageing follows the removal: a new label has age 101 after 101 ticks, and the next one
    // removes it.
    for (IncomeLabel& label : labels) ++label.age;
}

}  // namespace game
