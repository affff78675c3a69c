#include "library/foundation/program/RuntimeInfo.h"

#include <malloc.h>

#include <cstdio>
#include <cstdlib>

namespace vorel {

void RuntimeInfo::Exit(int32_t status) {
    std::fflush(nullptr);
    std::_Exit(status);  // `exit` would destroy the statics under the threads that still run
}

void RuntimeInfo::CollectGarbage() {
    malloc_trim(0);
}

}  // namespace vorel
