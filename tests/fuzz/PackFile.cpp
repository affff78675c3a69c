#include <cstddef>
#include <cstdint>

#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"

using namespace vorel;

/// Every entry of a pack that opens can be read, or says why not.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const ResourcePack pack = ResourcePack::OpenFromBytes(Bytes::Of({data, size}));
        for (const Text& name : pack.ListEntryNames()) {
            try {
                pack.ReadBytes(name);
            } catch (const Error&) {
            }
        }
    } catch (const Error&) {
    }
    return 0;
}
