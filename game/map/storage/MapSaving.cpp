/*
 * Fills a map from the text of a stage layout or from a binary save, and writes the save. The
 * stored values carry no names, so `Write` and `Read` must handle the same fields in the same
 * order. Floors come before whatever refers to their cells. The steps of the sites are stored
 * ahead of the floors and the cells after them, so reading holds the steps back until both can be
 * joined. A last check compares the loaded map with its stage.
 */
#include <algorithm>

#include "game/data/station/StageDefinition.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/GridMap.h"
#include "game/map/routes/FloorLinks.h"
#include "game/map/storage/MapStorage.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

constexpr int MaxFloors = 16;
constexpr int MaxSites = 64;
constexpr int MaxGrowthStep = 999;

}  // namespace

// Expects a map without floors, since they are appended and numbered from 0.
void GridMap::ApplyStageTokens(TokenReader& reader) {
    // Must still be taken, or each later token would be read as the wrong field.
    reader.NextInt();  // unused
    const int floorCount = CheckRange(reader.NextInt(), 1, MaxFloors, "the count of floors");
    for (int index = 0; index < floorCount; ++index) floors.emplace_back(*this, index).ReadTokens(reader);

    for (int count = reader.NextInt(); count > 0; --count)
        vorel::MakeRef<RatedMapObject>(*this)->LoadFromStageText(reader);

    const int siteCount = CheckRange(reader.NextInt(), 0, MaxSites, "the count of sites");
    partSites.resize(static_cast<size_t>(siteCount));
    for (int i = 0; i < siteCount; ++i) {
        // Braces evaluate their parts from left to right, so the tokens are taken as floor, x and
        // y.
        const CellPosition at{reader.NextInt(), reader.NextInt(), reader.NextInt()};
        const int site = CheckRange(reader.NextInt(), 0, siteCount - 1, "a site's number");
        partSites[static_cast<size_t>(site)].cell = &GetFloor(at.floor).EnsureCell(at.x, at.y);
    }
    // There are as many entries as sites, so a number used twice leaves another site without a
    // cell. With three sites numbered 0, 2 and 2, site 1 is still null here and the layout is
    // refused.
    if (std::ranges::find(partSites, nullptr, &PartSite::cell) != partSites.end())
        throw vorel::FormatError("map: a site is missing");
}

void GridMap::Write(vorel::OutputStream& output) const {
    WriteInts(output, {stageEntry, stageIndex, partStep});
    WriteCount(output, partSites.size());
    // Only the steps, in order of site number; `WritePartSites` adds the cells later.
    for (const PartSite& site : partSites) BinarySerializer::WriteInt32(output, site.step);

    WriteCount(output, floors.size());
    for (const MapFloor& floor : floors) floor.Write(output);

    // In the order in which loading lists them, so that a map that was loaded is saved as it was
    const std::vector<vorel::Ref<RatedMapObject>> objects = FindObjectsOnCells();
    WriteCount(output, objects.size());
    for (const vorel::Ref<RatedMapObject>& object : objects) object->Write(output);

    WriteCount(output, floorStates.size());
    for (const FloorState state : floorStates) BinarySerializer::WriteValue(output, state);

    zones.WriteZones(output);
    WritePartSites(output);
    WriteInts(output, {offset.x, offset.y});
    visibleRect.Write(output);

    WriteCount(output, partPlacements.size());
    for (const PlacedPartRecord& placement : partPlacements) placement.Write(output);

    links.WriteElevators(output);
    zones.WriteWorks(output);

    WriteIntArrayBare(output, attributes);
}

// Stores the number beside each cell, though it equals the position here, because the reader
// accepts the sites in any order.
void GridMap::WritePartSites(vorel::OutputStream& output) const {
    WriteCount(output, partSites.size());
    for (int32_t index = 0; const PartSite& site : partSites) {
        WriteCell(output, *site.cell);
        BinarySerializer::WriteInt32(output, index++);
    }
}

// Needs a newly made map, since floors and placements are appended. A refused value throws midway
// and leaves the map partly filled, so it can't be used after that.
void GridMap::Read(vorel::InputStream& input) {
    stageEntry = BinarySerializer::ReadInt32(input);
    stageIndex = BinarySerializer::ReadInt32(input);
    partStep = ReadInRange(input, 0, MaxGrowthStep, "the town's step");
    // Kept aside and not yet checked: `ReadPartSites` does that when it joins them to their cells.
    const std::vector<int32_t> siteSteps = ReadIntArrayBare(input);

    ReadFloors(input);
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count)
        vorel::MakeRef<RatedMapObject>(*this)->Read(input);

    // There may be fewer states than floors, but not more.
    floorStates.resize(static_cast<size_t>(ReadInRange(input, 0, GetFloorCount(), "the floors' states")));
    for (FloorState& state : floorStates) state = BinarySerializer::ReadValue<FloorState>(input);

    zones.ReadZones(input);
    ReadPartSites(input, siteSteps);
    offset.x = BinarySerializer::ReadInt32(input);
    offset.y = BinarySerializer::ReadInt32(input);
    visibleRect.Read(input);

    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count)
        partPlacements.emplace_back().Read(input, *this);

    links.ReadElevators(input);
    zones.ReadWorks(input);

    ReadIntArrayBareInto(input, attributes);
    CheckAgainstStage();
}

void GridMap::ReadFloors(vorel::InputStream& input) {
    // At least one floor is required; `CheckAgainstStage` measures the others by the first.
    const int count = ReadInRange(input, 1, MaxFloors, "the count of floors");
    for (int index = 0; index < count; ++index) floors.emplace_back(*this, index).Read(input);
}

void GridMap::ReadPartSites(vorel::InputStream& input, std::span<const int32_t> steps) {
    const int count = static_cast<int>(steps.size());
    // A range of one value demands equality: there must be as many cells as there were steps.
    ReadInRange(input, count, count, "the count of sites");
    partSites.resize(steps.size());
    for (int i = 0; i < count; ++i) {
        MapCell& cell = ReadCell(input, *this);
        const auto site = static_cast<size_t>(ReadInRange(input, 0, count - 1, "a site's number"));
        // A cell already set means a repeated number. As the entries are as many as the sites,
        // refusing repeats also ensures that no site is left out.
        if (partSites[site].cell) throw vorel::FormatError("map: two sites have one number");
        partSites[site] = {&cell, CheckRange(steps[site], 0, MaxGrowthStep, "a site's step")};
    }
}

// Comes last, because it compares parts that are read separately. The map may have fewer sites
// than its stage lists, but not more, as each site number is looked up in that list.
void GridMap::CheckAgainstStage() const {
    CheckRange(GetFloorCount(), StageFloorSpan(), StageFloorSpan(), "the count of floors");
    const int siteCount = static_cast<int>(GetStageDefinition().siteSequences.size());
    CheckRange(static_cast<int>(partSites.size()), 0, siteCount, "the count of sites");
    for (const MapFloor& floor : floors) {
        // Code that works across floors uses the same x and y on each of them, so they must have
        // one size.
        if (floor.GetRect() != floors.front().GetRect())
            throw vorel::FormatError("map: floors differ in size");
    }
    // Floor 0 can stand for all, now that the sizes are known to agree.
    RequireOnFloor(*this, 0, visibleRect, "the visible rectangle");
}

}  // namespace game
