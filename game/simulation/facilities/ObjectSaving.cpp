/*
 * Stores an object as a plain run of values and builds it up again from them. The order of the
 * values is the format: Write and Read, with its three helpers, must change together. Read sets
 * the definition first, because the footprint depends on it, and puts the object on its cells once
 * all values are in.
 */
#include "game/context/GameContext.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/StoredValues.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {
namespace {

using vorel::InputStream;
using Serializer = vorel::BinarySerializer;

constexpr int32_t NoRecord = -1;
constexpr int32_t LastOrientation = 7;
constexpr int32_t MaxPennies = 10'000'000;  // far more than ever waits to be counted in

int32_t IdOf(const DataRecord* record) {
    return record ? record->id : NoRecord;
}

template <typename Record>
const Record* ReadRecord(InputStream& input, const Table<Record>& table) {
    const int32_t id = Serializer::ReadInt32(input);
    return id == NoRecord ? nullptr : &table[id];
}

}  // namespace

void RatedMapObject::Write(vorel::OutputStream& output) const {
    // Needs a footprint, so an object must be written before Remove empties it.
    const CellPosition nearCorner = footprint.front()->GetPosition();
    WriteInts(output, {definition->id, orientation, nearCorner.floor, nearCorner.x, nearCorner.y});

    Serializer::WriteInt32(output, IdOf(attachment));
    WriteIntArrayBare(output, attachmentCandidates);
    Serializer::WriteInt32(output, candidateCountdown);

    WriteIntArrayBare(output, goodsSlots);
    WriteInts(output, {stock, serialNumber, useCount, foundGoodsId, IdOf(appliedGoods), appliedGoodsSeconds});
    WriteInts(output, {buildCountdown, buildTicks});

    WriteInts(output, {progress, ticksSincePayout, grade, ToIndex(mode)});
    // The count goes first, as the number of waiting sales varies; ReadTakings uses it to know
    // when to stop.
    WriteCount(output, pendingIncome.size());
    for (const PendingAmount& income : pendingIncome)
        WriteIntArrayBare(output, std::array{income.rest, income.total, income.age});
}

void RatedMapObject::Read(InputStream& input) {
    // Read in a statement of its own, because the order in which a call evaluates its arguments
    // isn't fixed.
    const int32_t definitionId = Serializer::ReadInt32(input);
    // Also sets stock and mode to the definition's defaults, which the stored values then replace.
    SetDefinition(definitionId, ReadInRange(input, 0, LastOrientation, "orientation of an object"));
    // Braces guarantee that the three reads happen from left to right: floor, x, y.
    const CellPosition nearCorner{
        Serializer::ReadInt32(input), Serializer::ReadInt32(input), Serializer::ReadInt32(input)};

    ReadTenant(input);
    ReadGoods(input);
    buildCountdown = ReadInRange(input, 0, INT32_MAX, "building time of an object");
    buildTicks = ReadInRange(input, 0, INT32_MAX, "building time of an object");
    ReadTakings(input);

    FindFootprint(nearCorner, FootprintSize(*definition, orientation));
    // Needs the footprint from the line above. Users aren't stored, so their slots start empty.
    RestoreOnCells();
}

void RatedMapObject::ReadTenant(InputStream& input) {
    attachment = ReadRecord(input, context.tables.tenants);
    attachmentCandidates = ReadIntArrayBare(input);
    for (const int32_t tenant : attachmentCandidates)
        CheckRange(tenant, 0, context.tables.tenants.GetSize() - 1, "tenant who applies");
    // NoRecord stands here for plain -1, the value while no search runs.
    candidateCountdown = ReadInRange(input, NoRecord, CandidateSearchSteps, "search for tenants");
}

void RatedMapObject::ReadGoods(InputStream& input) {
    const int32_t lastGoods = context.tables.goods.GetSize() - 1;
    ReadIntArrayBareInto(input, goodsSlots);
    for (const int32_t goods : goodsSlots) CheckRange(goods, NoGoods, lastGoods, "goods on a shelf");
    for (int32_t* value : {&stock, &serialNumber, &useCount}) *value = Serializer::ReadInt32(input);
    foundGoodsId = ReadInRange(input, NoGoods, lastGoods, "goods that were found");
    appliedGoods = ReadRecord(input, context.tables.goods);
    appliedGoodsSeconds = Serializer::ReadInt32(input);
}

void RatedMapObject::ReadTakings(InputStream& input) {
    progress = ReadInRange(input, 0, MaxPennies, "takings of an object");
    for (int32_t* value : {&ticksSincePayout, &grade}) *value = Serializer::ReadInt32(input);
    // Checked before the cast, so that mode can't take a number above Points.
    mode = static_cast<IncomeKind>(ReadInRange(input, 0, ToIndex(IncomeKind::Points), "income of an object"));
    pendingIncome.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        std::array<int32_t, 3> income{};
        ReadIntArrayBareInto(input, income);
        for (const int32_t value : income) CheckRange(value, 0, MaxPennies, "sale of an object");
        // The stream has rest before total, but designated initialisers must follow the order of
        // the fields.
        pendingIncome.push_back({.total = income[1], .rest = income[0], .age = income[2]});
    }
}

}  // namespace game
