/*
 * Reads the input as a map layout and, if it is accepted, uses it twice: as the first map of a new
 * station, and as a stamp on a station made from the first stage. Each use reads the layout again
 * into a fresh map, while the game and its context are shared by all runs.
 */
#include <cstddef>
#include <cstdint>

#include "game/map/GridMap.h"
#include "game/map/routes/Routes.h"
#include "game/map/storage/NewMap.h"
#include "game/map/storage/StageLoading.h"
#include "library/foundation/values/Error.h"
#include "tests/game/TestGame.h"

using namespace game;

namespace {

vorel::Ref<GridMap> Read(GameContext& context, const vorel::Bytes& layout) {
    const auto map = vorel::MakeRef<GridMap>(context, 0, FirstStage);
    ApplyStageBytes(*map, layout);
    return map;
}

void StartStationOn(GameContext& context, const vorel::Bytes& layout) {
    const vorel::Ref<GridMap> map = Read(context, layout);
    // Takes the place of the first map that an earlier use or run left in the shared context.
    context.SetFirstMap(map);
    SurroundWithTown(*map);
    InitFloorsForNewGame(*map);
    map->RebuildRuntimeData();
    InitZoneRecordsForNewGame(*map);
    map->routes.RebuildAllRoutes();
    map->RebuildFloorAfterEdit(map->GroundFloorIndex());
    LoadNextStagePart(*map);
}

void StampOnStation(GameContext& context, const vorel::Bytes& layout) {
    const vorel::Ref<GridMap> map = CreateFromStage(context, FirstStage);
    context.SetFirstMap(map);
    StampMap(*map, *Read(context, layout), {SideMargin, 0}, {.refundsObjects = true});
}

}  // namespace

/// A layout that is read makes a station, and can be stamped onto one; or an error says why not.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static TestGame game;
    static GameContext& context = game.StartOn(FirstStage);
    const vorel::Bytes layout = vorel::Bytes::Of({data, size});
    try {
        // The map is dropped: this only sorts out layouts that both uses would fail to read.
        Read(context, layout);
    } catch (const vorel::Error&) {
        return 0;
    }
    // Stamping is tried even if starting a station threw halfway, because each use catches its own
    // Error.
    for (const auto use : {StartStationOn, StampOnStation}) {
        try {
            use(context, layout);
        } catch (const vorel::Error&) {
        }
    }
    return 0;
}
