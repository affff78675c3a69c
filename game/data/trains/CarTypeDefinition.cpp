/*
 * Reads a type of car, keeps what play changes in it, and works out its cost, speed and capacity.
 * Its state is saved in two halves: the owned count and the mark for new cars with the game, the
 * unlocking and the level with the profile. Each write and its read must keep the same fields in
 * the same order.
 */
#include "game/data/trains/CarTypeDefinition.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Numbers.h"
#include "game/data/goods/Prices.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;
using vorel::Text;

namespace {

// Layouts hold doors, and a door is a row of its own, so each stores a count of 2 before its x and
// y.
std::vector<std::vector<vorel::IntPair>> ReadDoorLayouts(TokenReader& reader) {
    return Map(reader.NextIntArray3(), [](const TokenReader::Rows<int32_t>& doors) {
        return Map(doors, [](const std::vector<int32_t>& door) {
            if (door.size() != 2) throw vorel::FormatError("a door needs an x and a y");
            return vorel::IntPair{door[0], door[1]};
        });
    });
}

// A misfit halves the result within the same division, so rounding happens once: 80 at 150 percent
// gives 120 where it fits and 60 elsewhere.
int ApplyFit(int value, int percent, Fit fit) {
    return value * percent / (fit == Fit::Fits ? 100 : 200);
}

}  // namespace

Text GetCarKindName(CarKind kind) {
    static const EnumArray<CarKind, Text, 8> Names{
        u"Local", u"Express", u"Metro", u"High-speed", u"Sleeper", u"Panorama", u"Heritage", u"Novelty"};
    return Names[kind];
}

void CarTypeDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    carKind = reader.NextEnum<CarKind>();
    name = reader.NextString();
    bodyAnimation = reader.NextInt();
    bodyImage = reader.NextInt();
    litImage = reader.NextInt();
    intervalSteps = reader.NextInt();
    speed = reader.NextRange();
    capacity = reader.NextRange();
    initialLevel = reader.NextInt();
    maxLevel = reader.NextInt();
    fareBonus = reader.NextRange();
    reader.ReadList(passengerMix);
    // Read as 64 bits and cut to the low 32, so a larger number in the table raises no error here.
    price = static_cast<int32_t>(reader.NextLong());
    initialOwned = reader.NextInt();
    singleCarFrame = reader.NextInt();
    doorLayouts = ReadDoorLayouts(reader);
    iconColumn = reader.NextInt();
    iconRow = reader.NextInt();
    flags = reader.NextInt();
    reader.Skip();

    // A second mix with each weight lower by one: 3 becomes 2. It is made from a copy, so
    // `passengerMix` stays as read.
    misfitMix = passengerMix;
    for (auto& group : misfitMix)
        for (int32_t& weight : group) --weight;
}

void CarTypeDefinition::Reset() {
    level = initialLevel;
    // Must be false before `SetUnlocked`, which marks the car as new only when it changes from
    // locked to unlocked.
    unlocked = false;
    ownedCount = initialOwned;
    ClearStaffBonuses();
    if (HasFlag(CarFlag::StartsUnlocked)) SetUnlocked(true);
}

void CarTypeDefinition::AfterProfileRead() {
    // A type that the profile has unlocked starts with one car, whatever `initialOwned` says.
    if (unlocked) ownedCount = 1;
    if (HasFlag(CarFlag::StartsUnlocked)) isNew = false;  // the last station had it, too
}

void CarTypeDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt32(output, ownedCount);
    BinarySerializer::WriteValue(output, isNew);
}

void CarTypeDefinition::ReadGameState(vorel::InputStream& input) {
    ownedCount = std::max(BinarySerializer::ReadInt32(input), 0);
    isNew = BinarySerializer::ReadBoolean(input);
}

void CarTypeDefinition::WriteProfileState(vorel::OutputStream& output) const {
    // The flag is written as a 32-bit 0 or 1, and the read takes only 1 as unlocked.
    BinarySerializer::WriteInt32(output, unlocked);
    BinarySerializer::WriteInt32(output, level);
}

void CarTypeDefinition::ReadProfileState(vorel::InputStream& input) {
    unlocked = BinarySerializer::ReadInt32(input) == 1;
    level = std::max(BinarySerializer::ReadInt32(input), 1);
}

// Unlocking twice counts once. Cars that start unlocked are marked as new but left out of the
// profile's count.
void CarTypeDefinition::SetUnlocked(bool value) {
    if (value && !unlocked) {
        isNew = true;
        if (!HasFlag(CarFlag::StartsUnlocked)) ++context->profile[ProfileInt::CarTypesUnlocked];
    }
    unlocked = value;
}

int CarTypeDefinition::AddOwned(int count) {
    // A negative count takes cars away and stops at 0: 2 owned and -5 leave 0. The sum is made in
    // 64 bits so that it can't overflow.
    ownedCount = std::max(Saturate(int64_t{ownedCount} + count), 0);
    return ownedCount;
}

int CarTypeDefinition::GetCost() const {
    const bool onSale = context->unlocks.IsPriceInSeason(Sale::Cars);
    // The percentage takes in staff and the sale; at 85 percent a price of 1000 gives 850.
    return Saturate(int64_t{price} * GetPricePercent(*context, PriceKind::Cars, onSale) / 100);
}

int CarTypeDefinition::GetSpeed(Fit fit) const {
    return ApplyFit(speed.At(level, maxLevel), speedPercent, fit);
}

int CarTypeDefinition::GetCapacity(Fit fit) const {
    return ApplyFit(capacity.At(level, maxLevel), capacityPercent, fit);
}

const std::vector<vorel::IntPair>& CarTypeDefinition::GetDoors(int frame) const {
    if (!IsValidIndex(doorLayouts, frame)) ThrowOutside("door layout", frame, doorLayouts.size());
    return doorLayouts[frame];
}

}  // namespace game
