/*
 * Reads layouts as small maps of their own and stamps their cells onto the ground floor of the
 * real map. A sequence names the layout for each step of growth, so building something means
 * looking up its step, loading that layout and stamping it. When the town grows, the expansions
 * are replaced first, and `RefreshAfterStagePart` then moves the sites on. A layout that is absent
 * or unreadable comes back as null, and what it would have replaced is left as it was.
 */
#include "game/map/storage/StageLoading.h"

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/StoredArrays.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/station/StageDefinition.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/data/tables/TokenReader.h"
#include "game/map/MapLog.h"
#include "game/map/cells/RectEdits.h"
#include "library/foundation/text/StringCodec.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/files/TextTools.h"

namespace game {

namespace {

constexpr vorel::Text IndexName = u"index.txt";
constexpr int NoLayout = -1;

// A step outside the sequence and a gap within it both give nothing. With the layouts 4, -1 and 7,
// step 0 gives 4, while steps 1 and 3 give none.
std::optional<int> FindLayout(const StagePartSequenceDefinition& sequence, int step) {
    if (step < 0 || step >= std::ssize(sequence.layouts)) return std::nullopt;
    const int layout = sequence.layouts[static_cast<size_t>(step)];
    return layout == NoLayout ? std::nullopt : std::optional(layout);
}

vorel::Ref<GridMap> LoadStep(GameContext& context, DataFile layouts,
                             const StagePartSequenceDefinition& sequence, int step) {
    const std::optional<int> layout = FindLayout(sequence, step);
    // The layout is only a source to copy from, so it belongs to no stage.
    return layout ? LoadStage(context, layouts, *layout, GridMap::NoStage) : nullptr;
}

void RemoveWithRefund(GridMap& map, MapCell& cell) {
    // Looked up before the removal, after which the cell no longer shows what stood there.
    ObjectDefinition& definition = cell.CellDefinition();
    // Stairs and lifts are also links between floors and are taken down through their anchor
    // cells. Only other objects are put back in stock here.
    if (definition.kind == ObjectKind::Stairs) {
        map.RemoveFloorLink(cell.GetAnchorCell(), Removal::Demolish);
    } else if (definition.kind == ObjectKind::Lift) {
        map.RemoveElevator(cell.GetAnchorCell());
    } else {
        map.RemoveObjectAt(&cell);
        ReturnToStock(definition, 1);
    }
}

// Lays the ground first, then the flags, and the object last, so that it stands on the new ground.
// Protection is judged by the ground already there, not by what stands on it.
void StampCell(GridMap& map, const MapCell& source, MapCell& target, const Stamping& stamping) {
    if (stamping.protection && target.CellDefinitionEx(Occupant::Excluded).HasFlag(*stamping.protection))
        return;
    if (stamping.refundsObjects && target.GetOccupant()) RemoveWithRefund(map, target);

    const CellPosition at = target.GetPosition();
    map.PlaceDefinition(source.GetTileIdEx(Occupant::Excluded), at, source.GetRotationEx(Occupant::Excluded));
    target.CopyFlagsFrom(source);
    // An object that covers several cells is placed once, from the cell that is not a mere part of
    // its footprint. Otherwise each covered cell would place another one.
    if (source.GetOccupant() && !source.IsFootprintPart())
        map.PlaceDefinition(source.GetTileId(), at, source.GetRotation());
}

// A part that lies after its site begins one row further down, and one before it a row further up.
int RowsFromSite(LayoutSide side) {
    if (side == LayoutSide::OnSite) return 0;
    return side == LayoutSide::After ? 1 : -1;
}

void ReplaceExpansion(GridMap& map, const GridMap& layout, LayoutSide side) {
    const GridRect& station = map.GetVisibleRect();
    const int firstRow = side == LayoutSide::After ? station.y + station.height : 0;
    // As wide as the whole map, so that old objects in the side margins go too. The layout itself
    // is stamped from the station's first column.
    const GridRect band{0, firstRow, map.GetFirstFloorWidth(), layout.GetFirstFloorHeight()};

    map.RemoveInRect(map.GroundFloorIndex(), band.ToInclusive(), ObjectFlag::Unwalled);
    // Ground with this flag is left as it is, and the removal above is given the same flag.
    StampMap(map, layout, {station.x, firstRow}, {.protection = ObjectFlag::Unwalled});
    ExtendRowsSideways(map, firstRow, band.height);
}

}  // namespace

// The line of the index at `entry`, counted from 0, names the file in the pack. An error on the
// way discards the half-read map and is logged, so callers need only test for null.
vorel::Ref<GridMap> LoadStage(GameContext& context, DataFile layouts, int entry, int stageIndex) {
    try {
        const auto pack = OpenDataFile(layouts);
        const vorel::Array<vorel::Text> names = vorel::TextTools::ReadPackLines(pack, IndexName, true);
        const auto map = vorel::MakeRef<GridMap>(context, entry, stageIndex);
        ApplyStageBytes(*map, pack.ReadBytes(names[entry]));
        return map;
    } catch (const vorel::Error& error) {
        LogMap("can't read layout ", entry, " of file ", static_cast<int>(layouts), ": ", error.what());
        return nullptr;
    }
}

void ApplyStageBytes(GridMap& map, const vorel::Bytes& bytes) {
    TokenReader reader(vorel::StringCodec::DecodeUtf8(bytes));
    map.ApplyStageTokens(reader);
}

// Goes through two tables: the stage lists a sequence id for each site, and that id leads to the
// sequence. The site number is checked because it is used as a plain index.
const StagePartSequenceDefinition& GetSiteEntry(GameContext& context, int stageIndex, int siteIndex) {
    const std::vector<int32_t>& sites = context.tables.stages[stageIndex].siteSequences;
    CheckRange(siteIndex, 0, static_cast<int>(sites.size()) - 1, "a site's number");
    return context.tables.layoutSequences[sites[static_cast<size_t>(siteIndex)]];
}

// The pointers lead into the context's tables and must not outlive them.
std::vector<const StagePartSequenceDefinition*> GetExpansionEntries(GameContext& context, int stageIndex) {
    std::vector<const StagePartSequenceDefinition*> sequences;
    for (const int32_t id : context.tables.stages[stageIndex].growthSequences)
        sequences.push_back(&context.tables.layoutSequences[id]);
    return sequences;
}

vorel::Ref<GridMap> LoadSiteMap(GameContext& context, const StagePartSequenceDefinition& sequence, int step) {
    return LoadStep(context, DataFile::SiteLayouts, sequence, step);
}

// Sequences without a layout for this step are left out, so the result can be shorter than the
// stage's list, or empty.
std::vector<Expansion> LoadExpansionMaps(GameContext& context, int stageIndex, int step) {
    std::vector<Expansion> expansions;
    for (const StagePartSequenceDefinition* sequence : GetExpansionEntries(context, stageIndex)) {
        if (vorel::Ref<GridMap> layout = LoadStep(context, DataFile::ExpansionLayouts, *sequence, step))
            expansions.push_back({std::move(layout), sequence->side});
    }
    return expansions;
}

// Reads only floor 0 of the source. With the corner at (8, 26), its cell (2, 3) goes to (10, 29),
// which must exist on the map. Void and absent cells leave the target untouched, so a layout need
// not be a full rectangle.
void StampMap(GridMap& map, const GridMap& source, vorel::IntPair corner, const Stamping& stamping) {
    const int ground = map.GroundFloorIndex();
    for (const MapCell* cell : source.GetFloorCells(0)) {
        if (!cell || cell->IsVoid()) continue;
        StampCell(map,
                  *cell,
                  map.RequireCell({ground, corner.x + cell->GetX(), corner.y + cell->GetY()}),
                  stamping);
    }
    map.context.presenter.InvalidateMapCache();
}

void ExtendRowsSideways(GridMap& map, int firstRow, int rowCount) {
    const int first = map.GetVisibleRect().x, last = map.GetVisibleRect().ToInclusive().x;
    // Copies the ground alone; objects standing in the column are not repeated.
    const auto copyColumn = [&](int from, int to) {
        CopyRect(map,
                 map.GroundFloorIndex(),
                 {from, firstRow, 1, rowCount},
                 {to, firstRow, 1, rowCount},
                 Occupant::Excluded);
    };
    for (int distance = 1; distance <= SideMargin; ++distance) {
        copyColumn(last, last + distance);
        copyColumn(first, first - distance);
    }
}

// Returns false, with the map unchanged, when there is no such site, no layout for the step, or no
// site in the layout to align it by.
bool PlaceSitePart(GridMap& map, int siteIndex, int step) {
    if (siteIndex < 0 || siteIndex >= std::ssize(map.GetPartSites())) return false;
    const StagePartSequenceDefinition& sequence = GetSiteEntry(map.context, map.GetStageIndex(), siteIndex);
    const vorel::Ref<GridMap> layout = LoadSiteMap(map.context, sequence, step);
    if (!layout || layout->GetPartSites().empty()) return false;

    const MapCell& site = *map.GetPartSites()[static_cast<size_t>(siteIndex)].cell;
    const MapCell& origin = *layout->GetPartSites().front().cell;
    // Laid so that the layout's own first site meets the map's. With the site at (40, 12), the
    // origin at (3, 5) and a part that lies after its site, the corner is (37, 8).
    const GridRect covered{site.GetX() - origin.GetX(),
                           site.GetY() - origin.GetY() + RowsFromSite(sequence.side),
                           layout->GetFirstFloorWidth(),
                           layout->GetFirstFloorHeight()};
    StampMap(map, *layout, {covered.x, covered.y}, {.refundsObjects = true});

    const int ground = map.GroundFloorIndex();
    PlacedPartRecord placement{siteIndex, ground, map.CellsInRect(ground, covered)};
    for (MapCell* cell : placement.cells) {
        if (cell->GetTileIdEx(Occupant::Excluded) == ObjectId::Hall)
            cell->SetPartRotation(map.FloorIndexPlusMargin(ground));
    }
    // Comes after the loop because the record is moved away. `RefreshAfterStagePart` later asks by
    // site number whether a part was placed.
    map.RecordPartPlacement(std::move(placement));
    return true;
}

void PlacePartAtSiteInRect(GridMap& map, int floor, const GridRect& anchored) {
    const MapCell* const cell = map.FindCellInRect(
        floor, [&](const MapCell& candidate) { return map.IsPartSite(candidate); }, anchored.FromInclusive());
    if (!cell) return;
    // Has a value, as the cell was found by being a site.
    const int site = *map.FindPartSite(*cell);
    PlaceSitePart(map, site, map.GetPartSites()[static_cast<size_t>(site)].step);
    map.context.game[GameInt::SitesPlaced] += 1;
}

// The step is advanced only after something was replaced, so a failed attempt can be repeated with
// the same step.
bool LoadNextStagePart(GridMap& map) {
    const int next = map.GetPartStep() + 1;
    if (!LoadStagePart(map, next)) return false;
    map.SetPartStep(next);
    return true;
}

// One loaded expansion is enough for success; sides without a layout for this step keep their old
// one.
bool LoadStagePart(GridMap& map, int step) {
    const std::vector<Expansion> expansions = LoadExpansionMaps(map.context, map.GetStageIndex(), step);
    for (const Expansion& expansion : expansions) ReplaceExpansion(map, *expansion.layout, expansion.side);
    return !expansions.empty();
}

void RefreshAfterStagePart(GridMap& map) {
    bool hasGrown = false;
    for (int index = 0; index < std::ssize(map.GetPartSites()); ++index) {
        PartSite& site = map.GetPartSites()[static_cast<size_t>(index)];
        // A site with no next layout keeps its step. A gap in the sequence therefore stops it for
        // good, since the same next step is tried each time.
        if (!FindLayout(GetSiteEntry(map.context, map.GetStageIndex(), index), site.step + 1)) continue;

        const bool isBuilt = map.HasPartPlacement(index);
        // A built site moves on only if its new part could be placed. One not yet built just
        // counts the step, so that it is later built in the form the town has reached.
        if (isBuilt && !PlaceSitePart(map, index, site.step + 1)) continue;
        ++site.step;
        hasGrown |= isBuilt;
    }
    // Runs once, however many sites have grown, and not at all when only unbuilt ones moved on.
    if (hasGrown) map.context.scripts.RunEventScript(ScriptId::TownGrew);
}

}  // namespace game
