#pragma once

#include "tools/tables/Record.h"

/// What other tables need to know of goods.
namespace tables {

int GetTier(const Record& goods);
bool IsFindable(const Record& goods);

}  // namespace tables
