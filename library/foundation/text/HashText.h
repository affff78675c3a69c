#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

class HashText {
public:
    /// The MD5 digest of the bytes in 32 lower-case hexadecimal digits.
    static Text Md5Hex(const Bytes& bytes);
};

}  // namespace vorel
