/*
 * Unpacks arbitrary bytes and, where that succeeds, packs the result and unpacks it again to
 * compare.
 */
#include <algorithm>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/storage/packing/HuffmanCodec.h"

using namespace vorel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    GameConfig::LoggingEnabled = false;
    Bytes unpacked;
    try {
        unpacked = HuffmanCodec::Decompress(Bytes::Of({data, size}));
    } catch (const Error&) {
        return 0;
    }
    // This stands outside the try, so an Error from reading the codec's own output isn't
    // swallowed.
    if (!std::ranges::equal(HuffmanCodec::Decompress(HuffmanCodec::Compress(unpacked)), unpacked))
        __builtin_trap();
    return 0;
}
