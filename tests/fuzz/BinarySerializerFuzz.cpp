/*
 * Feeds the input after its first byte to the serializer as a header and a run of typed values,
 * all drawn from one stream, so each read starts where the last one stopped. An Error skips the
 * remaining reads and is a normal outcome.
 */
#include <cstddef>
#include <cstdint>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/storage/records/BinarySerializer.h"

using namespace vorel;

/// The first byte chooses the width of the counts; the rest is arrays of one kind after the other.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    // The two low bits give a width of 1, 2, 4 or 8: a first byte of 6 gives 1 << 2 = 4.
    const int32_t countWidth = 1 << (data[0] & 3);
    ByteArrayInputStream input(Bytes::Of({data + 1, size - 1}));
    try {
        const HeaderScope scope = BinarySerializer::ReadHeader(input);
        BinarySerializer::ReadTypedArray<int32_t>(input, countWidth);
        BinarySerializer::ReadTypedArray<bool>(input, countWidth);
        BinarySerializer::ReadTypedArray<Text>(input, countWidth);
        BinarySerializer::ReadTypedArray<Array<Array<int16_t>>>(input, countWidth);
        BinarySerializer::ReadArray(input, Array<double>(3), countWidth);
        BinarySerializer::ReadValue<Array<Bytes>>(input);
        BinarySerializer::ReadToEnd(input);
    } catch (const Error&) {
    }
    return 0;
}
