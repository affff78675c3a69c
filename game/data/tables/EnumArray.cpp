#include "game/data/tables/EnumArray.h"

#include <string>

#include "library/foundation/values/Error.h"

namespace game {

void ThrowOutside(const char* what, int index, size_t size) {
    throw vorel::IndexError(std::string(what) + " " + std::to_string(index) +
                            " is asked for, but there are " + std::to_string(size));
}

}  // namespace game
