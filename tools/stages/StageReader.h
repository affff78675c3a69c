#pragma once

#include <map>

#include "tools/SourceFile.h"
#include "tools/stages/Plan.h"

namespace stages {

/// What each sign of a drawing stands for.
using Legend = std::map<char, PlanCell>;

Legend ReadLegend(const SourceFile& source, const StageObjects& objects);
/// Refuses what can't be read as layouts; whether a station would work on them is for `StageChecks.h`.
Stage ReadStage(const SourceFile& source, const Legend& legend, const StageObjects& objects);

}  // namespace stages
