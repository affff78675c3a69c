/*
 * Packs boxes into pages that are cut into shelves, and joins freed room again. Take rounds the
 * height up, looks for room in shelves of just that height on all pages, and only then cuts one
 * from an empty shelf or from a new page. GiveBack needs the same place and size that Take had,
 * since nothing here remembers the boxes.
 */
#include "engine/drawing/AtlasSpace.h"

#include <algorithm>

namespace engine {

/// Few different heights, so that room given back fits the next box too.
int AtlasSpace::ShelfHeight(int height) {
    // Steps grow with the height: 30 becomes 32 in steps of 4, 100 becomes 112 in steps of 16, and
    // 2048 stays as it is.
    int step = 4;
    while (step * 8 < height) step *= 2;
    return (height + step - 1) / step * step;
}

AtlasSpace::Place AtlasSpace::Take(Size size) {
    const int height = ShelfHeight(size.height);
    const auto takeFrom = [&](Shelf& shelf, int page) -> Place {
        const auto span = std::find_if(
            shelf.free.begin(), shelf.free.end(), [&](Span s) { return s.right - s.left >= size.width; });
        const Place place = {page, span->left, shelf.top};
        span->left += size.width;
        if (span->left == span->right) shelf.free.erase(span);
        return place;
    };

    for (int page = 0; page < PageCount(); ++page)
        for (Shelf& shelf : pages[page])
            if (shelf.height == height && std::any_of(shelf.free.begin(), shelf.free.end(), [&](Span s) {
                    return s.right - s.left >= size.width;
                }))
                return takeFrom(shelf, page);

    for (int page = 0;; ++page) {
        if (page == PageCount()) pages.push_back({Shelf{0, PageSize, {{0, PageSize}}}});
        Page& shelves = pages[page];
        const auto empty = std::find_if(shelves.begin(), shelves.end(), [&](const Shelf& shelf) {
            return shelf.IsEmpty() && shelf.height >= height;
        });
        if (empty == shelves.end()) continue;

        // Copied before takeFrom shortens the free span: the rest must stay free over the whole
        // width.
        const Shelf rest = {empty->top + height, empty->height - height, empty->free};
        empty->height = height;
        // Before the insertion, which makes `empty` invalid.
        const Place place = takeFrom(*empty, page);
        if (rest.height > 0) shelves.insert(empty + 1, rest);
        return place;
    }
}

void AtlasSpace::GiveBack(const Place& place, Size size) {
    Page& shelves = pages[place.page];
    auto shelf = std::find_if(
        shelves.begin(), shelves.end(), [&](const Shelf& candidate) { return candidate.top == place.top; });

    std::vector<Span>& free = shelf->free;
    auto next = std::find_if(free.begin(), free.end(), [&](Span span) { return span.left > place.left; });
    // Spans that touch are joined below; IsEmpty relies on it, as it looks for a single span.
    next = free.insert(next, {place.left, place.left + size.width});
    if (next + 1 != free.end() && next[1].left == next->right) {
        next->right = next[1].right;
        free.erase(next + 1);
    }
    if (next != free.begin() && next[-1].right == next->left) {
        next[-1].right = next->right;
        free.erase(next);
    }

    if (!shelf->IsEmpty()) return;
    // Empty neighbours join, so that a higher box can fit. The lower one goes first, as erasing it
    // leaves `shelf` valid.
    if (shelf + 1 != shelves.end() && shelf[1].IsEmpty()) {
        shelf->height += shelf[1].height;
        shelves.erase(shelf + 1);
    }
    if (shelf != shelves.begin() && shelf[-1].IsEmpty()) {
        shelf[-1].height += shelf->height;
        shelves.erase(shelf);
    }
}

}  // namespace engine
