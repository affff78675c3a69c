#pragma once

#include "tools/painter/art/Artwork.h"
#include "tools/painter/tracing/Easel.h"

namespace painter {

// Both are one model, painted for four directions; what lies over the cells of the upper end is cut off into
// a picture of its own. Time 2·d is the lower end, 2·d + 1 the upper one.

Artwork PaintStairs(Easel& easel);
Artwork PaintEscalator(Easel& easel);

}  // namespace painter
