/*
 * An empty pack: reading any name from it gives null.
 */
#pragma once

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

class ResourcePack {
public:
    Bytes ReadBytes(const Text&) { return nullptr; }
};

}  // namespace vorel
