#pragma once

#include "tools/painter/models/Catalogue.h"
#include "tools/painter/models/Model.h"
#include "tools/painter/models/Statement.h"

namespace painter {

/// How a model is wanted: where it stands, and the values that it sees, such as `frame` and `stride`.
struct Stance {
    Frame frame{};
    Values values{};  // those that the builder knows of are 0 unless they are here
};

/// Builds what one line of the model language says, such as `cafe turn 90`. An error names the line at fault,
/// and then those that led to it.
Model BuildModel(const Line& line, const Stance& stance, Lookup& lookup);

}  // namespace painter
