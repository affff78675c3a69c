#pragma once

#include <string>
#include <vector>

#include "tools/painter/tracing/Sprite.h"

/// Pictures that belong together, and what is written beneath them.
struct Exhibit {
    std::string caption;
    std::vector<painter::Cutout> pictures;
};

/// Lays them out in rows of so many units, on the colour of a hall's floor.
painter::Picture LayOutPage(const std::vector<Exhibit>& exhibits, int width);
