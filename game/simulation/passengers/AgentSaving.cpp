/*
 * Turns one passenger into a flat record and back. Write puts the fields out in a fixed order, and
 * Read takes them in by sections in that same order: body, needs, route, target, reservation,
 * commands. Nothing in the record names its fields, so a field added, dropped or moved on one side
 * must change on the other in the same way. Pointers are saved as indices, ids or cell positions
 * and looked up again in the tables or on the map.
 */
#include <initializer_list>

#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/Pose.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/StoredValues.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"

namespace game {
namespace {

using vorel::InputStream;
using vorel::OutputStream;
using Serializer = vorel::BinarySerializer;

constexpr int32_t None = -1;
constexpr int32_t HasTarget = 0;
constexpr int32_t Spare = 0;  // a field of the record that nothing uses
constexpr int32_t LastFacing = 3;
constexpr int32_t LastPose = Pose::Admire + LastFacing;

void WriteCell(OutputStream& output, const MapCell* cell) {
    // A null cell is written as -1 three times, so a cell takes three integers whether there is
    // one or not.
    const CellPosition at = cell ? cell->GetPosition() : CellPosition{None, None, None};
    WriteInts(output, {at.floor, at.x, at.y});
}

MapCell* ReadCell(InputStream& input, const GridMap& map) {
    // Floor and x are read in statements of their own because C++ does not fix the order in which
    // arguments are evaluated. With a single read left in the call, the order stays floor, x, y.
    const int32_t floor = Serializer::ReadInt32(input);
    const int32_t x = Serializer::ReadInt32(input);
    return map.GetCell(floor, x, Serializer::ReadInt32(input));
}

void WriteList(OutputStream& output, const auto& list) {
    WriteCount(output, list.size());
    for (const auto& element : list) element.Write(output);
}

}  // namespace

void Agent::Write(OutputStream& output) const {
    WriteInts(output, {id, typeIndex, Spare, ToIndex(state)});
    for (const float value : {x, y}) Serializer::WriteSingle(output, value);
    Serializer::WriteInt32(output, floor);
    for (const float value : {velocityX, velocityY, lastVelocityX, lastVelocityY})
        Serializer::WriteSingle(output, value);
    WriteInts(output, {coastTicks, direction, frame, animationRow, rowOverride.value_or(None), flags});

    WriteInts(output, {budget, stamina, earned});
    WriteCount(output, pendingGains.size());
    for (const PendingAmount& gain : pendingGains)
        WriteIntArrayBare(output, std::array{gain.total, gain.rest, gain.age});
    Serializer::WriteValue(output, earnedFull);
    WriteIntArrayBare(output, usedDefinitions);

    Serializer::WriteOptional(output, currentLink);
    WriteList(output, routeLegs);
    // Unlike the target below, an absent home cell takes only the flag, with no position after it.
    Serializer::WriteValue(output, homeCell != nullptr);
    if (homeCell) WriteCell(output, homeCell);
    WriteInts(output, {zoneKey, tickCount, slotIndex});

    // On reading, this marker and not the position decides whether there is a target.
    Serializer::WriteInt32(output, targetCell ? HasTarget : None);
    WriteCell(output, targetCell);
    Serializer::WriteValue(output, targetDefinition != nullptr);
    if (targetDefinition) Serializer::WriteInt32(output, targetDefinition->id);

    WriteInts(output, {reservedTileId, ToIndex(reservationKind)});
    WriteCell(output, reservedCell);
    WriteInts(output, {reservedFacing, queuePlace});
    Serializer::WriteValue(output, atQueueSpot);
    WriteList(output, commands);
}

void Agent::Read(InputStream& input) {
    ReadBody(input);
    ReadNeeds(input);
    ReadRoute(input);
    ReadTarget(input);
    ReadReservation(input);

    commands.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        const AgentCommand& command = commands.emplace_back(AgentCommand::Read(input));
        // A floor inside a command is checked while loading, as the command may be carried out
        // much later and would then name a floor that the map lacks.
        if (command.op == AgentCommand::Op::SetFloor)
            CheckRange(command.value, 0, map.GetFloorCount() - 1, "floor of a passenger's command");
    }

    // Last, so that a damaged record leaves no trace on the map
    if (!reservedCell) return;
    // The record holds only the passenger's side of a reservation. The cell's list of reservers
    // and the slot in the facility are filled again from it here.
    reservedCell->AddReserver(*this);
    if (RatedMapObject* facility = reservedCell->GetOccupant()) facility->TakeSlot(slotIndex, id);
}

void Agent::ReadBody(InputStream& input) {
    id = Serializer::ReadInt32(input);
    typeIndex = Serializer::ReadInt32(input);
    type = &context.tables.characters[typeIndex];
    // Read and dropped, to keep the fields that follow in step with Write.
    Serializer::ReadInt32(input);  // spare
    state = Serializer::ReadValue<AgentState>(input);
    x = ReadPixels(input);
    y = ReadPixels(input);
    floor = ReadInRange(input, 0, map.GetFloorCount() - 1, "floor of a passenger");
    for (float* value : {&velocityX, &velocityY, &lastVelocityX, &lastVelocityY}) *value = ReadPixels(input);
    coastTicks = ReadInRange(input, 0, 1, "coasting of a passenger");
    direction = ReadInRange(input, 0, LastFacing, "facing of a passenger");
    frame = ReadInRange(input, 0, INT16_MAX, "frame of a passenger");
    // Tick sets this row only to Stand or Walk plus the facing, so its limit differs from that of
    // the override, which may go up to LastPose.
    animationRow = ReadInRange(input, 0, Pose::Walk + LastFacing, "pose of a passenger");
    const int32_t pose = ReadInRange(input, None, LastPose, "pose of a passenger");
    rowOverride = pose == None ? std::nullopt : std::optional(pose);
    flags = Serializer::ReadInt32(input);
}

void Agent::ReadNeeds(InputStream& input) {
    for (int32_t* value : {&budget, &stamina, &earned}) *value = Serializer::ReadInt32(input);
    pendingGains.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        std::array<int32_t, 3> gain{};
        ReadIntArrayBareInto(input, gain);
        pendingGains.push_back({.total = gain[0], .rest = gain[1], .age = gain[2]});
    }
    earnedFull = Serializer::ReadBoolean(input);
    usedDefinitions = ReadIntArrayBare(input);
}

void Agent::ReadRoute(InputStream& input) {
    currentLink.reset();
    if (Serializer::ReadBoolean(input)) currentLink.emplace().Read(input, map);
    routeLegs.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) routeLegs.emplace_back().Read(input, map);
    homeCell = Serializer::ReadBoolean(input) ? ReadCell(input, map) : nullptr;
    for (int32_t* value : {&zoneKey, &tickCount, &slotIndex}) *value = Serializer::ReadInt32(input);
}

void Agent::ReadTarget(InputStream& input) {
    const bool hasTarget = Serializer::ReadInt32(input) != None;
    // The position is read even without a target, since Write puts it there in either case;
    // skipping it would shift the fields that follow.
    MapCell* cell = ReadCell(input, map);
    targetCell = hasTarget ? cell : nullptr;
    // The id that Write stored serves as the index into the table of objects, so the two must
    // agree.
    targetDefinition =
        Serializer::ReadBoolean(input) ? &context.tables.objects[Serializer::ReadInt32(input)] : nullptr;
}

void Agent::ReadReservation(InputStream& input) {
    reservedTileId = Serializer::ReadInt32(input);
    reservationKind = Serializer::ReadValue<ReservationKind>(input);
    reservedCell = ReadCell(input, map);
    reservedFacing = ReadInRange(input, None, LastFacing, "facing of a queue");
    queuePlace = ReadInRange(input, None, INT16_MAX, "place in a queue");
    atQueueSpot = Serializer::ReadBoolean(input);
}

}  // namespace game
