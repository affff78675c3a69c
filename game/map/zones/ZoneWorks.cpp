/*
 * Carries building works from the purchase of an area or extension to the laid result. Opening one
 * adds a record to `works` and turns its cells into a building site, and `TickZoneLinks` then
 * counts every record up on each call. A record that reaches its duration moves to `finishedWorks`
 * while the camera pans to it, and `LayFinishedWork` finally lays a hall, a platform or a wider
 * zone. The move between the two lists comes before the laying, so a side being laid no longer
 * counts as under works.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/Settings.h"
#include "game/context/packs/Sheet.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/map/MapLog.h"
#include "game/map/cells/DrawOrder.h"
#include "game/map/cells/RectEdits.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/storage/MapStorage.h"
#include "game/map/zones/Layout.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/effects/TimedSpriteAnimations.h"
#include "library/foundation/maths/IntCurveMath.h"

namespace game {

using vorel::GridDirection;

namespace {

constexpr int WorksFrames = 3;
constexpr int DustHeight = 10;                 // pixels above the floor
constexpr int DustDelay = 1;                   // steps
constexpr int DustOrder = DrawOrderStep - 10;  // over all else on its cell

// Takes the floor relative to the ground floor, not its index. The ground floor itself and floors
// more than two away from it share the default script.
int FinishedAreaScript(int floorNumber) {
    switch (floorNumber) {
        case 2:
            return ScriptId::AreaFinishedUp2;
        case 1:
            return ScriptId::AreaFinishedUp1;
        case -1:
            return ScriptId::AreaFinishedDown1;
        case -2:
            return ScriptId::AreaFinishedDown2;
        default:
            return ScriptId::AreaFinished;
    }
}

}  // namespace

// All four values have to match, so the two extensions of one zone are told apart by their
// direction. For a new platform the direction is the side of its track.
const AreaWorkRecord* Zones::FindZoneLink(LayoutKind kind, int floor, int areaKey, int direction) const {
    const auto found = std::ranges::find_if(works, [&](const AreaWorkRecord& work) {
        return work.zoneListKind == kind && work.floor == floor && work.areaKey == areaKey &&
               work.direction == direction;
    });
    return found == works.end() ? nullptr : &*found;
}

int Zones::CountZoneLinks(LayoutKind kind, WorkKind workKind) const {
    return CountWhere(works, [&](const AreaWorkRecord& work) {
        return work.zoneListKind == kind && work.recordKind == workKind;
    });
}

// Every kind of opening ends here. Removing the closed record keeps the same area from being
// opened twice; when no such record is left, as for a zone opened earlier through here, the
// removal does nothing.
const AreaWorkRecord& Zones::AddZoneLink(const AreaWorkRecord& work) {
    SetBaseInRect(map, work.floor, work.area, ObjectId::Works, 0);
    ClearMarksInRect(map, work.floor, work.area, CellMark::Closed);
    RemoveZoneRecordFor(work.areaKey, work.floor);
    return works.emplace_back(work);
}

// The side of the track travels in `direction`, from which `LayFinishedWork` later passes it on to
// the new platform.
const AreaWorkRecord& Zones::OpenZoneArea(int key, int floor, const GridRect& anchored, int side) {
    map.context.game[GameInt::PlatformsBought] += 1;
    return AddZoneLink({.recordKind = WorkKind::Area,
                        .zoneListKind = LayoutKind::Platform,
                        .areaKey = key,
                        .floor = floor,
                        .direction = side,
                        .area = anchored.FromInclusive()});
}

const AreaWorkRecord* Zones::OpenTrackArea(int key, int floor) {
    const ZoneRecord* const record = FindZoneRecord(key, floor);
    if (!record) {
        LogMap("no area ", key, " to open on floor ", floor);
        return nullptr;
    }
    map.context.game[GameInt::HallsBought] += 1;
    // The bounds are copied into the new work before `AddZoneLink` erases the closed record, so
    // `record` must not be used after this call.
    return &AddZoneLink({.recordKind = WorkKind::Area,
                         .zoneListKind = LayoutKind::Hall,
                         .areaKey = key,
                         .floor = floor,
                         .area = record->GetBounds()});
}

void Zones::OpenZoneSubRange(MapZone& zone, int direction) {
    const GridRect strip = zone.GetSubRange(direction);
    if (direction == GridDirection::Right && zone.GetFloor() == map.GroundFloorIndex())
        RemoveStepsBeside(zone);
    // The work carries the zone itself, since laying an extension changes an existing zone instead
    // of adding one. After loading, `RebuildRuntimeData` restores this link.
    AddZoneLink({.recordKind = WorkKind::Extension,
                 .zoneListKind = zone.GetLayoutKind(),
                 .areaKey = zone.GetRecordKey(),
                 .floor = zone.GetFloor(),
                 .direction = direction,
                 .area = strip,
                 .zone = &zone});
    map.context.scripts.RunEventScript(ScriptId::ExtensionBegun);
}

// Removes the steps and then the mat to their left, if there is one. When the place lies off the
// map or holds something other than a door, nothing is touched, not even a mat.
void Zones::RemoveStepsBeside(const MapZone& zone) {
    MapCell* const steps = map.GetCell(zone.GetPlaceOfSteps());
    if (!steps || steps->GetKind() != ObjectKind::Door) return;
    map.RemoveObjectAt(steps);
    MapCell* const mat = map.GetNeighbourCell(*steps, GridDirection::Left);
    if (mat && mat->GetTileId() == ObjectId::WayOutMat) map.RemoveObjectAt(mat);
}

void Zones::TickZoneLinks() {
    // Finishing erases the record at `index` and moves the next one into its slot, so the index
    // advances only when nothing was finished. `work` must not be used after that call.
    for (size_t index = 0; index < works.size();) {
        AreaWorkRecord& work = works[index];
        ++work.counter;
        const int frame =
            vorel::IntCurveMath::EaseValue(0, WorksFrames, AreaWorkRecord::Duration, work.counter, 0);
        // The frames are 0 to 2. The curve is given 3 as its end value, so without the cap the
        // last step could ask for a frame 3 that does not exist.
        SetRotationInRect(map, work.floor, work.area, std::min(frame, WorksFrames - 1));
        if (work.counter >= AreaWorkRecord::Duration)
            FinishZoneLink(index);
        else
            ++index;
    }
}

void Zones::FinishZoneLinkFor(LayoutKind kind, int floor, int areaKey, int direction) {
    // `works` is one contiguous array, so the distance from its start is the index. If no work
    // matches, nothing happens.
    if (const AreaWorkRecord* const work = FindZoneLink(kind, floor, areaKey, direction))
        FinishZoneLink(static_cast<size_t>(work - works.data()));
}

void Zones::FinishZoneLink(size_t index) {
    // A copy is needed, because after the erase a reference would show the next work or point past
    // the end.
    const AreaWorkRecord work = works[index];
    works.erase(works.begin() + static_cast<ptrdiff_t>(index));
    PanToFinishedWork(work);
    ShowFinishingEffect(work);
}

void Zones::PanToFinishedWork(const AreaWorkRecord& work) {
    // `finishedWorks` holds the lasting reference and the camera's callback only a weak one. If
    // `LayFinishedWorks` gets there first, the callback finds nothing and the work is not laid a
    // second time.
    const vorel::Weak<AreaWorkRecord> waiting =
        finishedWorks.emplace_back(vorel::MakeRef<AreaWorkRecord>(work));

    GameContext& context = map.context;
    context.shownFloors.RevealFloor(work.floor);
    if (work.recordKind == WorkKind::Extension) {
        context.scripts.RunEventScript(ScriptId::ExtensionFinished);
        // With brief notices an extension is laid at once, without moving the camera. New areas
        // take the pan whatever this setting is.
        if (context.settings.AreNoticesBrief()) return LayFinishedWork(finishedWorks.back());
    } else {
        RunFloorEventScript(work.floor);
    }

    const bool isNewHall = work.recordKind == WorkKind::Area && work.zoneListKind == LayoutKind::Hall;
    // Only we own the record: while it lives, so do we
    context.presenter.PanTo(map.GetMiddleOnScreen(work.floor, work.area.ToInclusive()),
                            isNewHall ? PanNotice::Yes : PanNotice::No,
                            [this, waiting] {
                                if (vorel::Ref<AreaWorkRecord> finished = waiting.lock())
                                    LayFinishedWork(std::move(finished));
                            });
}

void Zones::RunFloorEventScript(int floor) {
    // With the ground floor at index 2, floor 1 gives -1 and so picks the script for the first
    // floor down.
    map.context.scripts.RunEventScript(FinishedAreaScript(floor - map.GroundFloorIndex()));
}

void Zones::ShowFinishingEffect(const AreaWorkRecord& work) {
    for (const MapCell* cell : map.CellsInRect(work.floor, work.area)) {
        // Measured from the top of the bare cell, leaving out whatever stands on it: a cell at
        // screen row 200 with a height of 16 gets its dust at 200 - 16 - 10 = 174.
        const int y = cell->GetScreenY() - cell->CellDefinitionEx(Occupant::Excluded).height - DustHeight;
        map.context.timedSprites.Add({.sheet = Sheet::Cursors,
                                      .clip = CursorPicture::AreaDone,
                                      .floor = work.floor,
                                      .x = cell->GetScreenX(),
                                      .y = y,
                                      .layer = cell->GetDrawKey() + DustOrder},
                                     DustDelay);
    }
}

// The loop ends because each call takes its own record off the list.
void Zones::LayFinishedWorks() {
    while (!finishedWorks.empty()) LayFinishedWork(finishedWorks.front());
}

// The reference is taken by value because callers pass an element of `finishedWorks`. The erase
// drops that element, and this copy keeps the record alive until it is laid.
void Zones::LayFinishedWork(vorel::Ref<AreaWorkRecord> work) {
    std::erase(finishedWorks, work);
    if (work->recordKind == WorkKind::Extension) {
        // An extension without a zone is dropped from the list and lays nothing.
        if (work->zone) ExtendZoneStrip(map, *work->zone, work->direction, work->area);
    } else if (work->zoneListKind == LayoutKind::Hall) {
        LayTrackZone(map, work->areaKey, work->floor, work->area);
    } else {
        LayStationZone(map, work->areaKey, work->floor, work->direction, work->area);
    }
    map.context.presenter.InvalidateMapCache();
}

void Zones::WriteWorks(vorel::OutputStream& output) const {
    WriteCount(output, works.size());
    for (const AreaWorkRecord& work : works) work.Write(output);
}

void Zones::ReadWorks(vorel::InputStream& input) {
    // Adds to the list without clearing it. The zones of extensions are linked afterwards, in
    // `RebuildRuntimeData`, which needs the zones to have been read.
    for (int count = ReadCount(input, sizeof(int32_t)); count > 0; --count)
        works.emplace_back().Read(input, map);
}

}  // namespace game
