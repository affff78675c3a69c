/*
 * Arranges exhibits in rows from left to right, then paints them onto one page. The first pass
 * works in units and only collects places; the page can be created after it, because only then are
 * its width and height known. Pictures in a row stand on a common bottom line with the captions
 * beneath.
 */
#include "tools/showroom/Page.h"

#include "tools/painter/Lettering.h"

using namespace painter;

namespace {

constexpr int Gap = 3, CaptionHeight = 7;  // units
constexpr Color Floor{0.93f, 0.89f, 0.81f}, Ink{0.2f, 0.137f, 0.106f};

/// A picture with its place on the page.
struct Placed {
    // Points into the caller's exhibits, as does the caption, so these must stay put until the
    // page is painted.
    const Cutout* picture;
    const std::string* caption;  // below the first picture of an exhibit
    int left, bottom = 0;
};

}  // namespace

Picture LayOutPage(const std::vector<Exhibit>& exhibits, int width) {
    std::vector<Placed> placed;
    int left = Gap, right = 0, top = Gap;
    size_t rowStart = 0;
    // Closes the row once its tallest picture is known. With top at 3 and a tallest picture of 20,
    // all bottoms are 23 and the next row starts at 33.
    const auto endRow = [&] {
        int height = 0;
        for (size_t i = rowStart; i < placed.size(); ++i)
            height = std::max(height, placed[i].picture->box.height);
        for (; rowStart < placed.size(); ++rowStart) placed[rowStart].bottom = top + height;
        top += height + CaptionHeight + Gap;
        left = Gap;
    };
    for (const Exhibit& exhibit : exhibits) {
        int needed = 0;
        for (const Cutout& picture : exhibit.pictures) needed += picture.box.width + Gap;
        // Keeps an exhibit together by moving it to a new row. In an empty row that would not
        // help, so it stays there and is broken between pictures below.
        if (left > Gap && left + needed > width) endRow();
        // The lettering is halved twice when drawn, hence the 4. A caption wider than its pictures
        // pushes the next exhibit along.
        const int captionEnd = left + Lettering(exhibit.caption).width / (4 * PixelsPerUnit) + Gap;
        for (const Cutout& picture : exhibit.pictures) {
            if (left > Gap && left + picture.box.width > width) endRow();
            placed.push_back({&picture, &picture == &exhibit.pictures[0] ? &exhibit.caption : nullptr, left});
            left += picture.box.width + Gap;
            right = std::max({right, left, captionEnd});
        }
        left = std::max(left, captionEnd);
    }
    endRow();

    // Without any exhibits this still gives a page, 3 by 13 units.
    Picture page(std::max(right, Gap) * PixelsPerUnit, top * PixelsPerUnit, {Floor, 1});
    for (const Placed& item : placed) {
        const int x = item.left * PixelsPerUnit, y = item.bottom * PixelsPerUnit;
        page.Draw(item.picture->picture, x, y - item.picture->picture.height);
        if (item.caption) page.Draw(Lettering(*item.caption).Halved().Halved(), x, y, Ink);
    }
    return page;
}
