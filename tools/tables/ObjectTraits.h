/*
 * Declares how an object's traits are read from its record.
 */
#pragma once

#include "tools/painter/MapOrders.h"
#include "tools/tables/Record.h"

namespace tables {

ObjectTraits ReadTraits(const Record& object);

}  // namespace tables
