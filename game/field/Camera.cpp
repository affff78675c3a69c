/*
 * Moves the view over the map, along with the cursor, whose place is kept among the game's
 * numbers. Two values define the view: scroll, its upper left corner in map pixels, and zoom in
 * percent. CenterOn lets the cursor decide and the view follow; ScrollTo does the reverse. Scroll
 * turns each frame's steering into motion, or lets a fling run out when there is none, while
 * StepFocus and Follow bring the cursor to a place or a passenger. Bounds depend on the zoomed
 * view size, so UpdateScrollBounds has to run after a change of either and before anything is
 * clamped.
 */
#include "game/field/Camera.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Numbers.h"
#include "game/data/station/StageDefinition.h"
#include "game/drawing/FrameDraw.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/cells/MapFloor.h"
#include "game/map/cells/ShownFloors.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/passengers/Agent.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/foundation/program/GameConfig.h"

namespace game {
namespace {

using vorel::IntPair;

constexpr int NarrowViewWidth = 240;
constexpr int CursorMargin = 6;  // that it keeps from the right and the lower bound
constexpr int StickSpeed = 12;   // units a frame
constexpr int RestFrames = 6;    // after the first cell that a key has taken something to
constexpr int FocusSteps = 5;
constexpr int ChestHeight = 10;  // where the camera aims at a passenger

// Units: as far as the buttons reach into the view, and so that the floor above is seen, too
constexpr int SightMargin = 70, UpperSightMargin = 90;

constexpr float Friction = 1.75f;
constexpr float SlowestGlide = 0.5f;

/// Map pixels a frame. A diagonal follows the edges of the cells.
struct Speed {
    int straight, diagonalX, diagonalY;
};

// Takes the frames held so far, before the current one is counted: 0 to 3 are slow, 4 to 20
// faster, later ones fastest. Diagonals keep two across to one down, as in 4 and 2 or 10 and 5,
// which is the slope of the cells' edges.
constexpr Speed SpeedAfter(int heldFrames) {
    if (heldFrames <= 3) return {3, 4, 2};
    return heldFrames <= 20 ? Speed{6, 8, 4} : Speed{12, 10, 5};
}

IntPair AimAt(const Agent& agent) {
    return agent.GetFeet() - IntPair{0, ChestHeight};
}

/// One frame along one axis. Answers the whole pixels.
int GlideAlong(float& velocity, float& remainder) {
    remainder += velocity;
    velocity /= Friction;
    if (std::abs(velocity) < SlowestGlide) velocity = 0;
    const float whole = std::trunc(remainder);
    remainder -= whole;
    return static_cast<int>(whole);
}

bool Differ(IntPair a, IntPair b) {
    return a.x != b.x || a.y != b.y;
}

int GetLength(IntPair way) {
    return std::abs(way.x) + std::abs(way.y);
}

}  // namespace

void Camera::Reset() {
    zoom = 100;
    // An empty size differs from the real one, which makes UpdateScrollBounds below work the
    // bounds out anew. The zoom is set before, since the size depends on it, and CenterOn comes
    // last, since it clamps to the new bounds.
    sizeOfBounds = {};
    recentrePending = false;
    StopGliding();
    StopFollowing();
    CancelFocus();
    UpdateScrollBounds();
    CenterOn(GetCursor());
}

// View

IntPair Camera::GetViewSize() const {
    return {view.GetLogicalWidth(), view.GetLogicalHeight()};
}

// The smaller the zoom, the more map is seen: at 50 a view 480 wide covers 960 map pixels. The
// zoom is a divisor here and must not be 0.
IntPair Camera::GetViewSizeInMap() const {
    const IntPair size = GetViewSize();
    return {size.x * 100 / zoom, size.y * 100 / zoom};
}

IntPair Camera::GetViewCenter() const {
    const IntPair size = GetViewSizeInMap();
    return {scroll.x + size.x / 2, scroll.y + size.y / 2};
}

IntPair Camera::ViewToMap(IntPair point) const {
    return {point.x * 100 / zoom + scroll.x, point.y * 100 / zoom + scroll.y};
}

// The reverse of ViewToMap but for rounding, as both cut to whole pixels. At a zoom of 75, 10 in
// the view is 13 on the map, which comes back as 9.
IntPair Camera::MapToView(IntPair point) const {
    return {(point.x - scroll.x) * zoom / 100, (point.y - scroll.y) * zoom / 100};
}

// Only scales. The scroll is not subtracted, so the box has to be relative to something already
// placed in the view.
vorel::IntRect Camera::PictureToView(const vorel::IntRect& box) const {
    return box * zoom / 100;
}

// The margins are in view units, whatever the zoom. In a view 480 wide, x has to lie from 71 to
// 409.
bool Camera::IsInSight(IntPair mapPoint) const {
    const IntPair place = MapToView(mapPoint), size = GetViewSize();
    return std::min(place.x, place.y) > SightMargin && place.x < size.x - SightMargin &&
           place.y < size.y - SightMargin;
}

void Camera::FitView() {
    // The update must be called first, as it answers whether the size has changed. It keeps the
    // middle of the view, so centring on the cursor is needed only if that has ended up near or
    // beyond an edge.
    if (UpdateScrollBounds() && !IsInSight(GetCursor())) CenterOn(GetCursor());
}

bool Camera::UpdateScrollBounds() {
    const IntPair size = GetViewSizeInMap(), oldSize = std::exchange(sizeOfBounds, size);
    if (!Differ(oldSize, size)) return false;
    context.FirstMap().UpdateScrollBounds();
    // Half of the growth goes to each side, which keeps the middle in place: from 400 to 600 wide,
    // the corner moves 100 to the left. The map's bounds are renewed before this because
    // ClampScroll reads them.
    const IntPair growth = size - oldSize;
    scroll = ClampScroll({scroll.x - growth.x / 2, scroll.y - growth.y / 2});
    return true;
}

vorel::IntRect Camera::GetBounds() const {
    const ScreenRect& bounds = context.FirstMap().GetScrollBounds();
    return {bounds.left, bounds.top, bounds.width, bounds.height};
}

IntPair Camera::ClampCursor(IntPair point) const {
    const vorel::IntRect bounds = GetBounds();
    return {Clamp(point.x, bounds.x, bounds.Right() - CursorMargin),
            Clamp(point.y, bounds.y, bounds.Bottom() - CursorMargin)};
}

/// A map that is smaller than the view keeps to its left and its lower edge.
IntPair Camera::ClampScroll(IntPair corner) const {
    const vorel::IntRect bounds = GetBounds();
    const IntPair size = GetViewSizeInMap();
    // In y the lower limit is applied last and so wins. With bounds from 0 to 300 and a view 400
    // high, the corner is at -100, and the empty strip is above the map.
    return {Clamp(corner.x, bounds.x, bounds.Right() - size.x),
            std::min(std::max(corner.y, bounds.y), bounds.Bottom() - size.y)};
}

// Zoom

int Camera::GetMinZoom() const {
    const GridMap* map = context.FindFirstMap().get();
    if (GetViewSize().x > NarrowViewWidth) return map ? 30 : 75;
    // The stage's own minimum is raised to at least 1, because map coordinates are found by
    // dividing by the zoom.
    return vorel::GameConfig::DesktopMode || !map ? 50 : std::max(map->GetStageDefinition().minZoom, 1);
}

void Camera::SetZoom(int percent) {
    percent = Clamp(percent, GetMinZoom(), MaxZoom);
    if (percent == zoom) return;

    // The zoom comes before the bounds, which are worked out from it. The cursor then goes to the
    // middle, so a caller that wants it elsewhere has to put it back, as ZoomAtCursor does.
    zoom = percent;
    UpdateScrollBounds();
    SetCursor(GetViewCenter());
}

void Camera::ZoomAtCursor(int percent) {
    const IntPair cursor = GetCursor(), place = MapToView(cursor);
    SetZoom(percent);
    // Puts the cursor's map point back under the same place in the view, using the zoom that
    // SetZoom settled on. With the cursor at 500 and the scroll at 400, its place is 100; at a
    // zoom of 50 the scroll becomes 300, and (500 - 300) * 50 / 100 is 100 again. At the map's
    // edge clamping may shift it.
    scroll = ClampScroll(cursor - IntPair{place.x * 100 / zoom, place.y * 100 / zoom});
    SetCursor(cursor);
}

// Moving

IntPair Camera::GetCursor() const {
    return {context.game[GameInt::CursorX], context.game[GameInt::CursorY]};
}

// Stores the point as it is; callers clamp it where that is needed.
void Camera::SetCursor(IntPair point) {
    context.game[GameInt::CursorX] = point.x;
    context.game[GameInt::CursorY] = point.y;
}

// Near the map's edge the scroll is clamped further in than the cursor, which then stands away
// from the middle of the view.
void Camera::CenterOn(IntPair point) {
    const IntPair cursor = ClampCursor(point), size = GetViewSizeInMap();
    SetCursor(cursor);
    scroll = ClampScroll({cursor.x - size.x / 2, cursor.y - size.y / 2});
}

void Camera::ScrollTo(IntPair corner) {
    scroll = ClampScroll(corner);
    SetCursor(GetViewCenter());
}

void Camera::RecentreIfRequested() {
    // Moves the cursor to the middle, not the view to the cursor. Carry leaves the cursor off the
    // middle, and without this step the next CenterOn in Steer would make the view jump. The
    // request is cleared as it is read.
    if (std::exchange(recentrePending, false)) CenterOn(GetViewCenter());
}

// Looks through the cells of platforms, halls and zone links on shown floors for the one that
// needs the shortest shift to come into sight, then shifts the view by that much. If a cell is in
// sight already, or none is shown, nothing moves.
void Camera::KeepStationInSight(EditMode mode) {
    const GridMap& map = context.FirstMap();
    if (mode == EditMode::Inspect || following || focusActive || map.IsFreeScroll()) return;

    const IntPair size = GetViewSizeInMap();
    // The margin is turned into map pixels: 70 is 140 at a zoom of 50.
    const vorel::IntRect sight = Inset({scroll.x, scroll.y, size.x, size.y}, SightMargin * 100 / zoom);
    std::optional<IntPair> leastWay;
    const auto lookFor = [&](int floor, const GridRect& area) {
        const bool isFound = leastWay && !Differ(*leastWay, {});
        if (isFound || !context.shownFloors.IsFloorShown(floor)) return;
        for (int y = area.y; y < area.y + area.height; ++y)
            for (int x = area.x; x < area.x + area.width; ++x) {
                const IntPair place = IsoScreenPoint(x, y) +
                                      IntPair{HalfCellWidth, HalfCellHeight - map.FloorOffsetPixels(floor)};
                // What is left after clamping is the way from the sight to the cell, and 0 on an
                // axis where it is inside. A cell at x = 500 with a sight that ends at 400 gives
                // 100.
                const IntPair way = place - IntPair{Clamp(place.x, sight.x, sight.Right()),
                                                    Clamp(place.y, sight.y, sight.Bottom())};
                if (!leastWay || GetLength(way) < GetLength(*leastWay)) leastWay = way;
            }
    };
    for (const auto& platform : map.zones.GetStationZones())
        lookFor(platform->GetFloor(), platform->GetBounds());
    for (const auto& hall : map.zones.GetTrackZones()) lookFor(hall->GetFloor(), hall->GetBounds());
    for (const AreaWorkRecord& work : map.zones.GetZoneLinks()) lookFor(work.floor, work.area);
    if (!leastWay || !Differ(*leastWay, {})) return;
    StopGliding();
    // View and cursor move by the same way, so the cursor keeps its place in the view.
    scroll = scroll + *leastWay;
    SetCursor(GetCursor() + *leastWay);
}

void Camera::Fling(IntPair speed) {
    velocity = speed.ToFloatVector2();
    remainder = {};
}

bool Camera::Scroll(const Steering& steering, EditMode mode) {
    const IntPair motion = GetMotion(steering), oldCursor = GetCursor();
    if (Differ(motion, {})) {
        // What is being placed is carried over a resting view, by cells with keys and freely with
        // the stick. At the edge of the view, and in other modes, the view itself is moved.
        if (IsPlacing(mode) && !steering.byEdge)
            Carry(steering.stick ? motion : StepByCells(motion));
        else
            Steer(motion, steering.byEdge);
    } else {
        heldFrames = 0;
        if (velocity.x != 0 || velocity.y != 0) {
            // Returns at once, so that the countdown below doesn't change what Glide has settled
            // about showing the cursor.
            Glide(mode);
            return false;
        }
    }
    const bool moved = Differ(GetCursor(), oldCursor);
    cursorShowFrames = moved ? CursorFrames : std::max(cursorShowFrames - 1, 0);
    return moved;
}

IntPair Camera::GetMotion(const Steering& steering) const {
    // The stick gives whole view pixels, which are then scaled to the map: half way is 6, or 12
    // map pixels at a zoom of 50. The speeds of the keys are map pixels already. Of opposite keys,
    // right and up win.
    if (steering.stick)
        return {static_cast<int>(steering.stick->x * StickSpeed) * 100 / zoom,
                static_cast<int>(steering.stick->y * StickSpeed) * 100 / zoom};

    const int across = steering.right ? 1 : steering.left ? -1 : 0;
    const int down = steering.up ? -1 : steering.down ? 1 : 0;
    const Speed speed = SpeedAfter(heldFrames);
    if (across != 0 && down != 0) return {across * speed.diagonalX, down * speed.diagonalY};
    return {across * speed.straight, down * speed.straight};
}

void Camera::Steer(IntPair motion, bool byEdge) {
    DropFollowedAgent();
    StopGliding();
    ++heldFrames;
    // Cursor and view move together here, so the cursor stays at the edge that causes the motion
    // instead of jumping to the middle.
    if (byEdge) {
        SetCursor(ClampCursor(GetCursor() + motion));
        scroll = ClampScroll(scroll + motion);
        return;
    }
    RecentreIfRequested();
    CenterOn(GetCursor() + motion);
}

/// What is being placed moves over the map, which stays until that nears the edge of the view.
void Camera::Carry(IntPair motion) {
    StopGliding();
    ++heldFrames;
    SetCursor(ClampCursor(GetCursor() + motion));
    const IntPair place = MapToView(GetCursor()), size = GetViewSize();
    // The view follows only while the motion heads for an edge whose margin has been passed. In a
    // view 480 wide, a cursor at 420 takes it along to the right, but not to the left.
    const auto follow = [](int way, int at, int start, int end) {
        return (way < 0 && at < start) || (way > 0 && at > end) ? way : 0;
    };
    scroll = ClampScroll(scroll + IntPair{follow(motion.x, place.x, SightMargin, size.x - SightMargin),
                                          follow(motion.y, place.y, UpperSightMargin, size.y - SightMargin)});
    RequestRecentre();
}

/// A key that is pressed takes it to the next cell. Held for longer, it goes on.
IntPair Camera::StepByCells(IntPair motion) const {
    if (heldFrames >= RestFrames) return motion;
    // Frames 1 to 5 of a held key give no motion. Carry still counts them, which is how RestFrames
    // is reached.
    if (heldFrames > 0) return {};

    // Seen as if on a floor above all others, where no cell has a negative number
    const GridMap& map = context.FirstMap();
    // The lift only serves to find cells. It is part of both start and target, so it drops out of
    // the difference that is returned.
    const int lift = Editor::AimHeight + map.FloorOffsetPixels(map.GetFloorCount());
    const IntPair start = GetCursor() + IntPair{0, lift}, cell = ScreenToCell(start.x, start.y);
    const bool isOnGrid = start.x % HalfCellWidth == 0 && start.y % HalfCellHeight == 0;

    // By half a cell at a time, so that the four keys reach every cell
    const IntPair step = {Clamp(motion.x, -1, 1) * HalfCellWidth, Clamp(motion.y, -1, 1) * HalfCellHeight};
    // Off the grid, the steps begin at the cell's own point, so that the cursor lands on the grid.
    // The loop takes at least one half step and goes on until it is in another cell.
    IntPair target = isOnGrid ? start : CellToScreenPoint(cell.x, cell.y);
    do {
        target = target + step;
    } while (!Differ(ScreenToCell(target.x, target.y), cell));
    return target - start;
}

void Camera::Glide(EditMode mode) {
    const IntPair motion = {GlideAlong(velocity.x, remainder.x), GlideAlong(velocity.y, remainder.y)};
    // When aiming, the cursor leads and can reach the map's edge. Otherwise the view leads, and
    // the cursor stays in its middle.
    if (IsAiming(mode))
        CenterOn(GetCursor() + motion);
    else
        ScrollTo(scroll + motion);

    const bool hasStopped = velocity.x == 0 && velocity.y == 0;
    if (hasStopped || mode == EditMode::Play || mode == EditMode::Focus) HideCursor();
}

// Focus

void Camera::BeginFocus(const vorel::Ref<Agent>& agent) {
    // Kept when one passenger is chosen after another, so that Follow returns to where the cursor
    // was before the first.
    if (!following) followStart = GetCursor();
    followedAgent = focusAgent = agent;
    following = true;
    focusPoint.reset();
    StartFocus();
}

void Camera::FocusOnObject(const MapCell* cell) {
    if (!cell) return;
    // Something that covers several cells is aimed at by its anchor cell, whichever of them was
    // given.
    const MapCell& anchor = cell->GetAnchorCell();
    FocusOnPoint({anchor.GetScreenX() + HalfCellWidth, anchor.GetScreenY() + HalfCellHeight});
}

void Camera::FocusOnPoint(IntPair point) {
    // Has to let go of the passenger, since FindFocusTarget prefers one to the point.
    StopFollowing();
    focusPoint = point;
    focusActive = true;
    StartFocus();
}

void Camera::FocusOnFloor(int floor) {
    if (!context.shownFloors.IsFloorShown(floor)) return;
    std::vector<const MapCell*> places;
    for (const MapCell* cell : context.FirstMap().GetFloor(floor).GetCells())
        if (cell && cell->GetRegion() != MapCell::NoRegion) places.push_back(cell);
    FocusOnNearest(places);
}

void Camera::FocusOnNearest(std::span<const MapCell* const> places) {
    const IntPair middle = GetViewCenter(), view = GetViewSizeInMap();
    const MapCell* nearest = nullptr;
    int64_t leastDistance = INT64_MAX;
    for (const MapCell* cell : places) {
        const int64_t x = cell->GetScreenX() - middle.x, y = cell->GetScreenY() - middle.y;
        // One cell near the middle is enough to leave the view alone, even if nearer ones were not
        // looked at yet. With a view 480 wide, near means less than 160 to either side.
        if (std::abs(x) < view.x / 3 && std::abs(y) < view.y / 3) return;
        if (x * x + y * y >= leastDistance) continue;
        leastDistance = x * x + y * y;
        nearest = cell;
    }
    // Still null if there were no places, and then FocusOnObject does nothing.
    FocusOnObject(nearest);
}

void Camera::StartFocus() {
    focusFrame = 0;
    focusStart = GetCursor();
}

std::optional<IntPair> Camera::FindFocusTarget() const {
    // Asked anew at each step, so that a passenger who walks on is still met. Once the passenger
    // is gone, the point counts, if there is one.
    if (const vorel::Ref<Agent> agent = focusAgent.lock()) return AimAt(*agent);
    return focusPoint;
}

// Answers whether the focus is over, which it is at once without a target. Otherwise frames 0 to 5
// are shown, and the sixth call answers true.
bool Camera::StepFocus() {
    const std::optional<IntPair> target = FindFocusTarget();
    if (!target) return true;

    const auto ease = [this](int from, int to) {
        return vorel::IntCurveMath::EaseValue(from, to, FocusSteps, focusFrame, 0);
    };
    CenterOn({ease(focusStart.x, target->x), ease(focusStart.y, target->y)});
    ShowCursor();
    return ++focusFrame > FocusSteps;
}

// Following

void Camera::Pick(const vorel::Ref<Agent>& agent) {
    followedAgent = agent;
    following = false;
}

// Leaves focusAgent alone, unlike StopFollowing, so steering doesn't take away the target of a
// focus under way.
void Camera::DropFollowedAgent() {
    followedAgent.reset();
    following = false;
}

void Camera::StopFollowing() {
    followedAgent.reset();
    focusAgent.reset();
    following = false;
}

void Camera::Follow() {
    if (!following) return;
    const vorel::Ref<Agent> agent = followedAgent.lock();
    // When the passenger is gone or is outside the cursor's bounds, the camera travels back to
    // where following began. FocusOnPoint also ends the following.
    if (!agent || Differ(ClampCursor(AimAt(*agent)), AimAt(*agent))) return FocusOnPoint(followStart);
    CenterOn(AimAt(*agent));
}

}  // namespace game
