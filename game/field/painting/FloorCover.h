#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/maths/Rect.h"

namespace game {

/// Where the floors that are shown hide those beneath them. What nobody can see isn't drawn.
class FloorCover {
public:
    /// Nothing is covered on a map of this size.
    void Reset(int floorCount, int width, int height);
    /// A tile that nothing shows through lies on the cell.
    void Cover(int floor, int x, int y);
    /// Whether one of the floors above hides the whole box, which is given in map pixels.
    bool Hides(int floor, const vorel::IntRect& box) const;

private:
    bool IsCovered(int floor, int left, int top, int right, int bottom) const;

    int width = 0, height = 0;
    int highestFloor = -1;       // that covers anything
    std::vector<uint8_t> cells;  // floor by floor, row by row
};

}  // namespace game
