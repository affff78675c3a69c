#pragma once

#include <string>
#include <vector>

#include "library/foundation/text/Text.h"
#include "library/graphics/drawing/Graphics2D.h"

/// Everything that can be drawn, a kind to a page, so that people can look at it and tests can compare it.
/// Needs the common pack.
namespace showcase {

/// One thing on a page. It is drawn in a field of its own, whose upper left corner is the origin.
struct Exhibit {
    vorel::Text name;
    void (*draw)(vorel::Graphics2D& g);
};

struct Page {
    static constexpr int Width = 320, Height = 240;  // units of the device

    std::string name;  // also of its file
    int fieldWidth;
    std::vector<Exhibit> exhibits;  // row by row, in fields of a quarter of the height

    void Draw(vorel::Graphics2D& g) const;
};

const std::vector<Page>& GetPages();

}  // namespace showcase
