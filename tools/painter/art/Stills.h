#pragma once

#include <vector>

#include "tools/painter/art/Artwork.h"

namespace painter {

/// What an entry of the pack `objects` shows at one time.
struct Still {
    /// One picture for the whole year, or one for each season.
    using Seasons = std::vector<Cutout>;

    std::vector<Seasons> tracks;
    Seasons glow;
    std::vector<vorel::AnimationPart> markers;  // each a further track
};

/// Cuts the pictures tight and makes them an animation. `times` names the still of each frame.
Artwork BindStills(const std::vector<Still>& stills, const std::vector<int>& times);

}  // namespace painter
