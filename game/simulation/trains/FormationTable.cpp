/*
 * Keeps trains in a fixed array where null marks a free slot. A train carries the key of its
 * platform, so lookups by platform or line scan the slots in order and give the first match.
 * CountExisting counts all trains, while the other totals pass over those without a platform. Read
 * relies on the slot order and presence marks that Write produces.
 */
#include "game/simulation/trains/FormationTable.h"

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/zones/Zones.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {
namespace {

using vorel::Ref;
using Serializer = vorel::BinarySerializer;

constexpr vorel::Text FormationName = u"Train {0}";

bool HasPlatform(const Ref<TrainFormation>& slot) {
    return slot && slot->IsUsed();
}

}  // namespace

Ref<TrainFormation> FormationTable::GetSlot(int slot) const {
    return IsValidIndex(slots, slot) ? slots[slot] : nullptr;
}

std::optional<int> FormationTable::FirstFreeSlot() const {
    // Negating a reference is true when it is null, so this finds the first empty slot; a negative
    // index means that the table is full.
    const int slot = FindIndex(slots, std::logical_not());
    return slot < 0 ? std::nullopt : std::optional(slot);
}

Ref<TrainFormation> FormationTable::CreateFormation(int slot,
                                                    std::span<const CarTypeDefinition* const> cars) {
    // A taken slot is refused, not overwritten. An index outside the table throws.
    if (slots.at(slot)) return nullptr;
    // The name must be made before the counter goes up, because NextFormationName already adds 1:
    // with a count of 0 the first train gets 01. Remove doesn't lower the counter, so numbers of
    // dissolved trains aren't given out again.
    slots[slot] = vorel::MakeRef<TrainFormation>(context, cars, NextFormationName());
    ++context.game[GameInt::FormationsCreated];
    return slots[slot];
}

vorel::Text FormationTable::NextFormationName() const {
    return FormatLocalized(FormationName, ZeroPad(context.game[GameInt::FormationsCreated] + 1, 2));
}

bool FormationTable::CreateStarterTrain(const StationZone& platform) {
    const std::optional<int> slot = FirstFreeSlot();
    if (!slot) return false;
    const CarTypeDefinition* const cars[] = {&context.tables.cars[CarId::Starter]};
    // The result can be used unchecked, since the slot was found empty just above.
    CreateFormation(*slot, cars)->AssignToZone(platform);
    return true;
}

void FormationTable::Remove(const TrainFormation& formation) {
    // Compares addresses, not contents, so only this very object is removed; a train that isn't in
    // the table changes nothing.
    const auto found = std::ranges::find(slots, &formation, &Ref<TrainFormation>::get);
    if (found != slots.end()) found->reset();
}

Ref<TrainFormation> FormationTable::FindByKey(int zoneKey) const {
    return FindFirst(slots,
                     [=](const Ref<TrainFormation>& slot) { return slot && slot->GetKey() == zoneKey; });
}

std::optional<int> FormationTable::FindZoneKeyBySpot(int lineId) const {
    for (const Ref<TrainFormation>& slot : slots) {
        // A train whose key belongs to no zone of the first map is passed over, like an empty
        // slot.
        const StationZone* platform = slot ? context.FirstMap().zones.FindZoneByKey(slot->GetKey()) : nullptr;
        if (platform && platform->GetKind() == lineId) return platform->GetKey();
    }
    return std::nullopt;
}

int FormationTable::CountExisting() const {
    return CountWhere(slots, [](const Ref<TrainFormation>& slot) { return slot != nullptr; });
}

int FormationTable::CountUsed() const {
    return CountWhere(slots, HasPlatform);
}

// Types are distinct within a train only: one that runs in two trains counts twice.
int FormationTable::SumDistinctCarTypes() const {
    return Sum(Filter(slots, HasPlatform), &TrainFormation::CountDistinctCarTypes);
}

PassengerMix FormationTable::SumStatTables() const {
    PassengerMix sum;
    for (const Ref<TrainFormation>& slot : slots)
        if (HasPlatform(slot)) AddMix(sum, slot->GetStatTable());
    return sum;
}

void FormationTable::Write(vorel::OutputStream& output) const {
    WriteCount(output, slots.size());
    for (const Ref<TrainFormation>& slot : slots) Serializer::WriteOptional(output, slot);
}

void FormationTable::Read(vorel::InputStream& input) {
    // The stored count may be smaller than the table, so the slots behind it have to be emptied
    // first.
    Reset();
    const int32_t count = ReadInRange(input, 0, MaxFormations, "number of trains");
    for (int32_t slot = 0; slot < count; ++slot) {
        // An empty slot is stored as a mark alone. Skipping it without closing the gap keeps each
        // train at its old slot number.
        if (!Serializer::ReadBoolean(input)) continue;
        slots[slot] = vorel::MakeRef<TrainFormation>(context);
        slots[slot]->Read(input);
    }
}

}  // namespace game
