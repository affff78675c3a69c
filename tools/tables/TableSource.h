#pragma once

#include <optional>
#include <string>
#include <vector>

#include "tools/tables/Values.h"

namespace tables {

/// A record or a pattern as it is written: `object kiosk 126 like stall tier-1`, and the fields below that.
struct Entry {
    Place place;
    std::string kind, key;
    std::optional<int> id;
    std::vector<std::string> patterns;
    std::vector<Field> fields;
};

/// Reads a `.table` file; `content/tables/README.md` tells its form.
std::vector<Entry> ReadEntries(const SourceFile& source);

}  // namespace tables
