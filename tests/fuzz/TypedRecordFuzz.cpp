/*
 * Reads the input as a typed record twice: leniently into one that already holds values, where an
 * Error is ignored, and strictly into an empty one. Only a strict success is written and read
 * back.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/storage/records/TypedRecord.h"

using namespace vorel;

/// What reads without an error can be written, and reads again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Bytes bytes = Bytes::Of({data, size});
    try {
        TypedRecord lenient({MakeRef<TypedRecord>()}, {1, 2}, {3}, {u"text"}, {Bytes{4}});
        lenient.ReadFromBytesLenient(bytes);
    } catch (const Error&) {
    }

    TypedRecord strict;
    try {
        strict.ReadFromBytes(bytes);
    } catch (const Error&) {
        return 0;
    }
    TypedRecord again;
    // No try here, so an Error from reading the record's own bytes isn't swallowed.
    again.ReadFromBytes(strict.ToBytes());
    return 0;
}
