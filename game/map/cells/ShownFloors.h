#pragma once

#include <cstddef>
#include <vector>

namespace game {

class GameContext;

/// Whether the scripts hear of a change, as they do when the player makes it.
enum class FloorChange { Quiet, Announced };

/// Which floors are drawn and can be pointed at: any of those from the ground up, or one basement alone.
/// Only open floors change, and the last one shown stays.
class ShownFloors {
public:
    explicit ShownFloors(GameContext& context) : context(context) {}

    void Reset() { shown.clear(); }  // none, until `ShowFloor`

    bool IsFloorShown(int floor) const {
        return floor >= 0 && floor < static_cast<int>(shown.size()) && shown[static_cast<size_t>(floor)];
    }
    int CountShownFloors() const;

    void SetFloorShown(int floor, bool show, FloorChange change);
    /// Also hides those that can't be seen together with it.
    void ToggleFloorShown(int floor, FloorChange change);
    void RevealFloor(int floor);  // quietly toggles it, unless it is shown
    void ShowFloor(int floor);    // and no other

    /// Shows a floor on which land is being laid out, though it may still be closed.
    void PreviewFloor(int floor);
    /// Hides it again unless it has been opened meanwhile.
    void EndPreview();

private:
    GameContext& context;
    std::vector<bool> shown;
};

}  // namespace game
