/*
 * Takes charters from the season's plan to the platform. Offer shows the plan, Book checks and
 * pays for the choice and adds the bookings, AssignToTrain puts this month's bookings on a
 * departing train, and CompleteForTrain removes a booking when its train arrives and rewards the
 * player. The riding flag of a booking links the last two: it bars a second boarding and marks
 * what may be completed. Prices, passenger counts and needs go by the station's level at the time
 * of asking.
 */
#include "game/data/trains/TrainServiceList.h"

#include <algorithm>
#include <array>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/messages/MessageQueue.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/trains/Train.h"
#include "library/foundation/program/GameConfig.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text BoardingText = u"{0} and friends are due at platform {1}!";
constexpr int GuestMeterPercent = 5;

std::vector<const CharacterDefinition*> ListKnownPassengers(const GameContext& context) {
    std::vector<const CharacterDefinition*> known;
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.state != CharacterState::Unknown && character.role == Role::Passenger)
            known.push_back(&character);
    return known;
}

/// Those of whom one rides, with friends of the same kind.
std::vector<const CharacterDefinition*> ListRiders(const GameContext& context,
                                                   const TrainServiceDefinition& service) {
    return Filter(ListKnownPassengers(context), [&](const CharacterDefinition* passenger) {
        return passenger->passengerGroup == service.passengerGroup && passenger->gender == service.gender;
    });
}

/// The first, or the one behind a locomotive. Null for a locomotive alone.
TrainCar* FindCharterCar(Train& train) {
    const std::span<TrainCar> cars = train.GetCars();
    const auto found = std::ranges::find_if(cars, &TrainCar::IsDesignated);
    return found == cars.end() ? nullptr : &*found;
}

StatusMeterPanel::DeveloperSwitches GetSwitches(GameContext& context) {
    // Outside development mode the meter isn't asked, and default switches apply.
    if (!vorel::GameConfig::DevelopmentMode) return {};
    return context.meter.GetDeveloperSwitches();
}

}  // namespace

bool TrainServiceList::IsPlanned(const TrainServiceDefinition& service) const {
    int month = context.calendar.GetMonthIndex();  // what is over isn't offered any more
    // Walks from the current month to the end of its season. SeasonOfMonth counts months from 1,
    // the index from 0. If the season is December to February, December tries 11, 0 and 1, while
    // January tries only 0 and 1, so a December charter is then refused.
    while (context.calendar.IsSeason(SeasonOfMonth(month + 1))) {
        if (service.month == month) return true;
        month = (month + 1) % MonthsPerYear;
    }
    return false;
}

bool TrainServiceList::CanBook(const TrainServiceDefinition& service) const {
    return service.IsUnlocked() && IsPlanned(service);
}

void TrainServiceList::Offer() {
    std::optional<int> cheapest;
    for (const TrainServiceDefinition& service : context.tables.charters) {
        if (!CanBook(service)) continue;
        // Each charter is tested alone, so one that can be paid is enough to show the plan. The
        // span of one borrows the id without a copy.
        if (!FindShortage({&service.id, 1})) {
            context.scripts.RunEventScript(ScriptId::ServicePlan);
            return context.presenter.ShowServicePlan();
        }
        cheapest = std::min(cheapest.value_or(INT32_MAX), GetServicePrice(service));
    }
    // Empty when nothing can be booked; then the player hears nothing.
    if (cheapest)
        context.scripts.RunEventScript(ScriptId::ServicesTooDear, {.text = FormatGrouped(*cheapest)});
}

std::optional<Currency> TrainServiceList::FindShortage(std::span<const int> services) const {
    EnumArray<Currency, int64_t, CurrencyCount> bill;
    for (const int id : services) {
        const TrainServiceDefinition& service = context.tables.charters[id];
        bill[service.currency] += GetServicePrice(service);
        // The bill grows per currency, so charters are judged together: with 500 coins, prices of
        // 300 and 400 pass at 300 and fail at 700. The 64 bits leave room for the sum of many
        // prices.
        if (!context.wallet.CanAfford(bill[service.currency], service.currency)) return service.currency;
    }
    return std::nullopt;
}

bool TrainServiceList::Book(std::span<const int> services) {
    // Both checks cover the whole list before the first payment, so a refusal leaves the wallet
    // and the bookings as they were. An empty list passes both.
    if (!std::ranges::all_of(services, [this](int id) { return CanBook(context.tables.charters[id]); }))
        return false;
    if (const std::optional<Currency> lacking = FindShortage(services)) {
        context.wallet.TellOfShortage(*lacking);
        return false;
    }

    for (const int id : services) {
        const TrainServiceDefinition& service = context.tables.charters[id];
        context.wallet.TryPay(GetServicePrice(service), service.currency);
        Add(id);
    }
    if (services.empty())
        context.scripts.RunEventScript(ScriptId::ServicesDeclined);
    else
        context.scripts.RunEventScript(ScriptId::ServicesOrdered,
                                       {.text = FormatNumber(std::ssize(services))});
    return true;
}

void TrainServiceList::AssignToTrain(Train& train) {
    // Board dereferences the charter car, so a train without one must be turned away here.
    if (!FindCharterCar(train) || !context.calendar.IsDaytime()) return;
    for (Booking& booking : bookings) {
        const TrainServiceDefinition& service = context.tables.charters[booking.service];
        if (booking.riding || service.month != context.calendar.GetMonthIndex()) continue;
        booking.riding = true;
        Board(train, service);
    }
}

void TrainServiceList::Board(Train& train, const TrainServiceDefinition& service) {
    Train::Service& charter = train.GetService();
    charter.id = service.id;
    charter.passengerCount =
        GetSwitches(context).fullCharters ? service.riders.last : GetServiceCount(service);
    TrainCar& car = *FindCharterCar(train);
    // Sets the number afresh, so it must come before the guest is added. 12 passengers make 13 to
    // alight, 14 with a guest.
    car.SetToAlight(charter.passengerCount + 1);

    const CharacterDefinition* rider = PickRandomOrNull(context.random, ListRiders(context, service));
    if (DrawsGuest(service) || GetSwitches(context).guestsAlwaysCome) {
        car.AddToAlight(1);
        charter.guestCharacterType = service.guest;
    }
    // With nobody known of the right kind the charter still runs, and its guest may come, but no
    // character is named and no message is sent.
    if (!rider) return;

    charter.characterType = rider->id;
    // A tab parts the two arguments: {0} takes the name, {1} the platform.
    const Text arguments = rider->name + u"\t" + FormatNumber(train.GetZoneKey() + 1);
    context.messages.PushMessage({.text = FormatLocalized(BoardingText, arguments)});
}

bool TrainServiceList::DrawsGuest(const TrainServiceDefinition& service) {
    const int needed = std::max(GetServiceRequirement(service), 1);
    const int offered = GetAttributeTotal(context.FirstMap(), ToIndex(service.interest));
    // The guest asks for a share of what is needed, and for more of a town that has plenty
    const int percent = context.random.RandomRange(50, 100) + (offered > needed ? 50 : 0);
    // With 40 needed, a town offering 30 gets the guest on a draw of 74, as 29 is below 30, but
    // not on 75. At 20 or less the guest never comes; above 60 he always does, even with the 50
    // added.
    return percent * needed / 100 < offered;
}

void TrainServiceList::CompleteForTrain(Train& train) {
    if (!context.calendar.IsDaytime()) return;
    const Train::Service& charter = train.GetService();
    const auto booking = std::ranges::find_if(
        bookings, [&](const Booking& other) { return other.riding && other.service == charter.id; });
    if (booking == bookings.end()) return;
    TrainServiceDefinition& service = context.tables.charters[charter.id];
    if (service.month != context.calendar.GetMonthIndex()) return;

    bookings.erase(booking);
    // Widened before adding, so the count stops at a limit instead of overflowing.
    service.completionCount = Saturate(int64_t{service.completionCount} + 1);
    context.presenter.ShowServiceArrival(
        {service.id, charter.characterType, charter.passengerCount, charter.guestCharacterType});
    const bool hasGuest = charter.guestCharacterType != -1;
    // One percent for each passenger: 12 with a guest give 17.
    context.meter.AddMeterPercent(charter.passengerCount + (hasGuest ? GuestMeterPercent : 0));
}

int TrainServiceList::GetServiceCount(const TrainServiceDefinition& service) const {
    return service.riders.At(context.levels.GetLevel(), Levels::MaxLevel);
}

int64_t TrainServiceList::EstimateBudget(const TrainServiceDefinition& service) const {
    std::vector<const CharacterDefinition*> riders = ListRiders(context, service);
    if (riders.empty()) riders = ListKnownPassengers(context);  // then anybody comes
    int64_t pennies = 0;
    for (const CharacterDefinition* rider : riders) pennies += rider->GetBudget();
    // The divisor is at least 1, so with no passenger known the estimate is 0.
    const int64_t mean = pennies / std::max<int64_t>(std::ssize(riders), 1);
    // The last division turns pennies into coins: a mean of 200 pennies becomes 300, and 10
    // passengers then have 30 coins.
    return mean * NeedsPercent / 100 * GetServiceCount(service) / 100;
}

int TrainServiceList::GetServiceRequirement(const TrainServiceDefinition& service) const {
    return service.interestNeeded.At(context.levels.GetLevel(), Levels::MaxLevel);
}

int TrainServiceList::GetServicePrice(const TrainServiceDefinition& service) const {
    return service.price.At(context.levels.GetLevel(), Levels::MaxLevel);
}

void TrainServiceList::Write(vorel::OutputStream& output) const {
    WriteCount(output, bookings.size());
    for (const Booking& booking : bookings)
        WriteIntArrayBare(output, std::array<int32_t, 2>{booking.service, booking.riding});
}

void TrainServiceList::Read(vorel::InputStream& input) {
    bookings.clear();
    for (int left = ReadCount(input); left > 0; --left) {
        std::array<int32_t, 2> stored{};
        ReadIntArrayBareInto(input, stored);
        const auto [service, state] = stored;
        // The service later indexes the table of charters, so the stored number is checked against
        // its size first.
        bookings.push_back(
            {CheckRange(service, 0, context.tables.charters.GetSize() - 1, "a booked charter"), state != 0});
    }
}

}  // namespace game
