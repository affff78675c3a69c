/*
 * Keeps a flag for each floor of the context's first map and decides which may be seen together.
 * Toggling and showing end in SetFloorShown, which passes over closed floors and invalidates the
 * map cache. A preview writes the flags directly, so it can show a closed floor; EndPreview must
 * follow to take that flag back.
 */
#include "game/map/cells/ShownFloors.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/map/GridMap.h"

namespace game {

int ShownFloors::CountShownFloors() const {
    return static_cast<int>(std::ranges::count(shown, true));
}

void ShownFloors::SetFloorShown(int floor, bool show, FloorChange change) {
    const GridMap& map = context.FirstMap();
    if (!map.IsFloorOpen(floor)) return;

    // After Reset the vector is empty; growing it adds hidden floors.
    shown.resize(static_cast<size_t>(map.GetFloorCount()));
    shown[static_cast<size_t>(floor)] = show;
    if (change == FloorChange::Announced)
        context.scripts.RunEventScript(show ? ScriptId::FloorShown : ScriptId::FloorHidden);
    context.presenter.InvalidateMapCache();
}

void ShownFloors::ToggleFloorShown(int floor, FloorChange change) {
    const GridMap& map = context.FirstMap();
    const bool wasShown = IsFloorShown(floor);
    if (!map.IsFloorOpen(floor) || (wasShown && CountShownFloors() < 2)) return;

    const int ground = map.GroundFloorIndex();
    bool showsBasement = false;
    for (int basement = 0; basement < ground; ++basement) showsBasement |= IsFloorShown(basement);
    if (floor >= ground && !showsBasement) {
        SetFloorShown(floor, !wasShown, change);
        return;
    }
    // A basement stands alone, so every floor is hidden for it; coming up from one, hiding the
    // basements is enough. With ground at 2 of 5 floors, floor 1 hides 0 to 4 and floor 3 hides 0
    // and 1.
    const int hiddenEnd = floor < ground ? map.GetFloorCount() : ground;
    // Checked in a loop of its own, before the first change, so that giving up leaves the flags as
    // they were.
    for (int other = 0; other < hiddenEnd; ++other)
        if (IsFloorShown(other) && !map.IsFloorOpen(other))
            return;  // a preview, which nothing would bring back
    for (int other = 0; other < hiddenEnd; ++other) SetFloorShown(other, false, change);
    SetFloorShown(floor, true, change);
}

void ShownFloors::RevealFloor(int floor) {
    if (!IsFloorShown(floor)) ToggleFloorShown(floor, FloorChange::Quiet);
}

void ShownFloors::ShowFloor(int floor) {
    for (int other = 0; other < context.FirstMap().GetFloorCount(); ++other)
        SetFloorShown(other, other == floor, FloorChange::Quiet);
}

void ShownFloors::PreviewFloor(int floor) {
    const GridMap& map = context.FirstMap();
    shown.resize(static_cast<size_t>(map.GetFloorCount()));
    // For a floor from the ground up, only the basements give way; for a basement, all others do.
    for (int other = 0; other < map.GetFloorCount(); ++other)
        if (other == floor || map.IsBasementIndex(floor) || map.IsBasementIndex(other))
            shown[static_cast<size_t>(other)] = other == floor;
}

void ShownFloors::EndPreview() {
    const GridMap& map = context.FirstMap();
    for (size_t floor = 0; floor < shown.size(); ++floor)
        if (!map.IsFloorOpen(static_cast<int>(floor))) shown[floor] = false;
    if (CountShownFloors() == 0) ShowFloor(map.GroundFloorIndex());
}

}  // namespace game
