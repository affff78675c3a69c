#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Bytes as a text that can be sent or stored: compressed, with a checksum in front, scrambled with
/// `GameConfig::PackedDataKey`, as Base64.
class PackedData {
public:
    static Text Pack(const Bytes& data);
    /// Raises an error when the text is not one that `Pack` made.
    static Bytes Unpack(const Text& text);

    static Bytes PrefixCrc(const Bytes& data);
    /// The data behind its checksum. Raises an error when they do not agree.
    static Bytes CheckCrc(const Bytes& data);

    /// Scrambles the bytes in place.
    static Text KeyedScramble(const Bytes& data);
    static Bytes KeyedUnscramble(const Text& text);
};

}  // namespace vorel
