/*
 * Gathers an object's traits by position, so the values must follow the order of ObjectTraits'
 * members; a single size number fills both sizes.
 */
#include "tools/tables/ObjectTraits.h"

#include "tools/tables/Words.h"

namespace tables {

ObjectTraits ReadTraits(const Record& object) {
    const Growth size = object.GetPair("size", {1, 4}, 1);
    return {object.GetCode("kind", ObjectKinds),
            object.GetFlags(ObjectFlags),
            size.first,
            size.last,
            object.GetNumber("height", {}, 0),
            object.GetNumber("users", {}, 0)};
}

}  // namespace tables
