#pragma once

#include <cstdint>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

/// Turns bytes into texts and back. What a charset can't express becomes its replacement character; only an
/// unknown charset, a missing array, or a slice outside the array raises an error.
///
/// The name "Shift_JIS", in any letter case, stands for code page 932.
class StringCodec {
public:
    /// Skips a byte-order mark at the head.
    static Text DecodeUtf8(const Bytes& bytes);
    static Text DecodeUtf8Range(const Bytes& bytes, int32_t offset, int32_t count);

    /// Skips the mark of UTF-8 at the head, whatever the charset but Shift_JIS.
    static Text DecodeWithCharset(const Bytes& bytes, const Text& charset);
    static Text DecodeRangeWithCharset(const Bytes& bytes, int32_t offset, int32_t count,
                                       const Text& charset);
    static Bytes EncodeWithCharset(const Text& text, const Text& charset);

    /// Unknown codes become U+0000. A slice that ends within a code raises an `IndexError`.
    static Text ShiftJisDecode(const Bytes& bytes, int32_t offset, int32_t count);
    /// The unit for a byte, or for lead byte × 256 + trail byte; 0 when there is none.
    static char16_t LookupShiftJis(uint16_t code);
};

}  // namespace vorel
