#pragma once

#include "tools/SourceFile.h"
#include "tools/stages/Plan.h"

// Each of these refuses what a station would trip over, and relies on those before it.

namespace stages {

/// Sizes, entrances and expansions, and what holds for every layout.
void CheckLayouts(const SourceFile& source, const Stage& stage);
/// The platform and its track, the closed areas, their plots and the footpath between them.
void CheckAreas(const SourceFile& source, const Plan& main, int maxCars);
/// Where the sites land, and that at every step their gates are the one way from the street to the trains.
void CheckSites(const SourceFile& source, const Stage& stage);

}  // namespace stages
