/*
 * Works out the points between which a ride on a link runs, and saves and loads links. The use
 * cell comes from the footprint of the object that stands at the link's cells now, the pixel
 * offset from the definition alone. Each Read takes values in the order in which its Write puts
 * them out, so the two must change together.
 */
#include "game/map/routes/FacingAnchor.h"

#include "game/context/GameContext.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/storage/MapStorage.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

// A ride up ends at the top and a ride down starts there, so the two tests agree just at the upper
// end: Down with Start gives false == false, which is true.
bool IsAtTop(LinkWay way, RideEnd end) {
    return (way == LinkWay::Up) == (end == RideEnd::End);
}

// Falls back to the cell itself when the object has gone or its footprint lacks that place, so a
// copied link still gives a cell.
MapCell& FootprintCellOr(MapCell& cell, int row, int column) {
    MapCell* const found = cell.GetOccupant() ? cell.GetOccupant()->FindFootprintCell(row, column) : nullptr;
    return found ? *found : cell;
}

}  // namespace

ObjectDefinition& FacingAnchor::GetDefinition() const {
    return lowerEntryCell->GetMap().context.tables.objects[definitionId];
}

MapCell& FacingAnchor::GetUseCell(LinkWay way, RideEnd end) const {
    if (!IsAtTop(way, end)) return FootprintCellOr(*lowerEntryCell, 1, 1);
    return IsAlongX(facing) ? FootprintCellOr(*upperExitCell, 1, 0) : FootprintCellOr(*upperExitCell, 0, 1);
}

vorel::IntPair FacingAnchor::GetUseScreenPoint(LinkWay way, RideEnd end) const {
    const MapCell& cell = GetUseCell(way, end);
    return IsoScreenPoint(cell.GetX(), cell.GetY());
}

vorel::IntPair FacingAnchor::GetAnchorOffset(int facing, LinkWay way, RideEnd end,
                                             const ObjectDefinition& definition) {
    const int lane = way == LinkWay::Up ? 0 : 1;
    const int rotation =
        IsAtTop(way, end) ? StairsRotation::OfUpperEnd(facing) : StairsRotation::OfLowerEnd(facing);
    const ObjectPoint point = definition.GetAnchorPoint(lane, rotation);
    return {point.x, point.y};
}

void FacingAnchor::Write(vorel::OutputStream& output) const {
    BinarySerializer::WriteValue(output, linkType);
    // The floor, x and y are what Read takes back as one cell through ReadCell.
    WriteInts(output, {position.floor, position.x, position.y, facing, definitionId});
    for (const MapCell* cell : {lowerEntryCell, upperExitCell, upperEntryCell, lowerExitCell})
        WriteCell(output, *cell);
}

void FacingAnchor::Read(vorel::InputStream& input, const GridMap& map) {
    linkType =
        static_cast<LinkType>(ReadInRange(input, 0, static_cast<int>(LinkType::Lift), "a link's type"));
    position = ReadCell(input, map).GetPosition();
    facing = ReadInRange(input, 0, vorel::GridDirection::Count - 1, "a link's facing");
    definitionId = map.context.tables.objects[BinarySerializer::ReadInt32(input)].id;
    for (MapCell** cell : {&lowerEntryCell, &upperExitCell, &upperEntryCell, &lowerExitCell})
        *cell = &ReadCell(input, map);
}

void FacingAnchorEntry::Write(vorel::OutputStream& output) const {
    anchor.Write(output);
    BinarySerializer::WriteByte(output, static_cast<uint8_t>(way));
}

void FacingAnchorEntry::Read(vorel::InputStream& input, const GridMap& map) {
    anchor.Read(input, map);
    way = static_cast<LinkWay>(BinarySerializer::ReadUnsignedByte(input));
    // The cast accepts any byte, and LinkWay has only 0 and 2, so a 1, say, has to be turned away
    // here.
    if (way != LinkWay::Up && way != LinkWay::Down) throw vorel::FormatError("map: a leg leads neither way");
}

}  // namespace game
