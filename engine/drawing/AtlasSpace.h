#pragma once

#include <vector>

#include "engine/drawing/Geometry.h"

namespace engine {

/// Finds room for boxes on square pages, in shelves of equal height, and takes it back.
class AtlasSpace {
public:
    static constexpr int PageSize = 2048;

    struct Place {
        int page, left, top;
    };

    /// Neither side may be larger than a page. Adds a page when no other has room.
    Place Take(Size size);
    void GiveBack(const Place& place, Size size);

    int PageCount() const { return static_cast<int>(pages.size()); }

private:
    struct Span {
        int left, right;
    };
    struct Shelf {
        int top, height;
        std::vector<Span> free;  // from left to right, never touching

        bool IsEmpty() const { return free.size() == 1 && free[0].right - free[0].left == PageSize; }
    };
    using Page = std::vector<Shelf>;  // from top to bottom, without gaps

    static int ShelfHeight(int height);

    std::vector<Page> pages;
};

}  // namespace engine
