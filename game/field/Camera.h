#pragma once

#include <optional>
#include <span>

#include "game/field/editing/EditMode.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class InputEvents;
}

namespace game {

class Agent;
class GameContext;
class MapCell;

/// Where the player steers the view in one frame.
struct Steering {
    bool up = false, down = false, left = false, right = false;
    bool byEdge = false;  // the directions come from a pointer at the view's edge, not from keys
    std::optional<vorel::FloatVector2> stick = {};

    bool HasDirection() const { return up || down || left || right; }
};

/// Which part of the map is seen, and how large; the cursor, and the passenger whom both may follow.
///
/// The view begins at the upper left corner of the canvas. Its size counts units of the main view, all places
/// count map pixels.
class Camera {
public:
    static constexpr int MaxZoom = 200;  // percent

    Camera(GameContext& context, const vorel::InputEvents& view) : context(context), view(view) {}

    /// At full size over the cursor, following nobody.
    void Reset();

    // View
    vorel::IntPair GetViewSize() const;
    vorel::IntPair GetViewSizeInMap() const;
    vorel::IntPair GetScroll() const { return scroll; }  // the map point in the upper left corner
    vorel::IntPair GetMapOrigin() const { return {-scroll.x, -scroll.y}; }
    vorel::IntPair GetViewCenter() const;
    vorel::IntPair ViewToMap(vorel::IntPair point) const;
    vorel::IntPair MapToView(vorel::IntPair point) const;
    /// Well within the view, and not beneath its buttons.
    bool IsInSight(vorel::IntPair mapPoint) const;
    vorel::IntRect PictureToView(const vorel::IntRect& box) const;  // map pixels from the view's corner
    /// Once a frame. When the view has another size than before, its middle stays, and the cursor in sight.
    void FitView();

    // Zoom, in percent
    int GetZoom() const { return zoom; }
    int GetMinZoom() const;
    void SetZoom(int percent);       // keeps the middle of the view, and takes the cursor there
    void ZoomAtCursor(int percent);  // keeps the cursor where it is seen

    // Cursor
    vorel::IntPair GetCursor() const;
    void SetCursor(vorel::IntPair point);  // the view stays
    bool IsCursorShown() const { return cursorShowFrames > 0; }
    void ShowCursor() { cursorShowFrames = CursorFrames; }
    void HideCursor() { cursorShowFrames = 0; }

    // Moving
    /// Takes the cursor to the point, and the view after it.
    void CenterOn(vorel::IntPair point);
    /// Takes the view's corner to the point, and the cursor into its middle.
    void ScrollTo(vorel::IntPair corner);
    /// The cursor has left the middle: it goes back there before it is next steered or dragged.
    void RequestRecentre() { recentrePending = true; }
    void RecentreIfRequested();
    /// Lets the map glide on, with so many map pixels in the first frame.
    void Fling(vorel::IntPair speed);
    void StopGliding() { velocity = {}; }
    /// However far the map is dragged, some of it stays, unless the player looks for land.
    void KeepStationInSight(EditMode mode);

    /// Once a frame. True: the player has steered the cursor to another place.
    bool Scroll(const Steering& steering, EditMode mode);

    // A focus takes the cursor to a passenger or a cell in a few steps
    void BeginFocus(const vorel::Ref<Agent>& agent);  // and follows from then on
    void FocusOnObject(const MapCell* cell);
    /// Unless one of them is in sight.
    void FocusOnNearest(std::span<const MapCell* const> places);
    void FocusOnFloor(int floor);  // if it is shown: on where people walk
    bool IsFocusingOnObject() const { return focusActive; }
    void CancelFocus() { focusActive = false; }
    /// True when it has arrived, or what it aimed at is gone.
    bool StepFocus();

    // Following
    vorel::Ref<Agent> GetFollowedAgent() const { return followedAgent.lock(); }
    vorel::Ref<Agent> GetFocusAgent() const { return focusAgent.lock(); }
    bool IsFollowing() const { return following; }
    /// Marks a passenger to be followed after one more tap.
    void Pick(const vorel::Ref<Agent>& agent);
    void DropFollowedAgent();
    void StopFollowing();
    /// Once a step. When the passenger has left the map, the view goes back to where it was.
    void Follow();

private:
    static constexpr int CursorFrames = 40;

    bool UpdateScrollBounds();  // whether the view has another size than before
    vorel::IntRect GetBounds() const;
    vorel::IntPair ClampCursor(vorel::IntPair point) const;
    vorel::IntPair ClampScroll(vorel::IntPair corner) const;
    vorel::IntPair GetMotion(const Steering& steering) const;
    void Steer(vorel::IntPair motion, bool byEdge);
    void Carry(vorel::IntPair motion);
    vorel::IntPair StepByCells(vorel::IntPair motion) const;
    void Glide(EditMode mode);
    void StartFocus();
    void FocusOnPoint(vorel::IntPair point);
    std::optional<vorel::IntPair> FindFocusTarget() const;

    GameContext& context;
    const vorel::InputEvents& view;

    int zoom = 100;
    vorel::IntPair scroll;
    vorel::IntPair sizeOfBounds;  // of the view in the map, when the map was last told
    int cursorShowFrames = 0;
    bool recentrePending = false;

    int heldFrames = 0;  // for which the player has been steering
    vorel::FloatVector2 velocity, remainder;

    vorel::Weak<Agent> followedAgent, focusAgent;
    bool following = false;
    vorel::IntPair followStart;  // where the cursor was before
    std::optional<vorel::IntPair> focusPoint;
    bool focusActive = false;
    int focusFrame = 0;
    vorel::IntPair focusStart;
};

}  // namespace game
