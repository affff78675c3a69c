#pragma once

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Packs bytes with a Huffman code whose tree travels in front of the data. The same data gives the same
/// packed bytes in every build. Null and empty arrays come back as they are.
class HuffmanCodec {
public:
    static Bytes Compress(const Bytes& data);
    /// Raises an error when the data is damaged.
    static Bytes Decompress(const Bytes& data);
};

}  // namespace vorel
