#pragma once

#include "library/foundation/MathVector3.h"
#include "library/storage/BinarySerializer.h"

namespace vorel {

// The stored forms of `MathVector3`. The other small values bring `Write` and `Read` of their own.

inline void WriteMathVector3(OutputStream& output, const MathVector3& vector) {
    BinarySerializer::WriteSingle(output, vector.x);
    BinarySerializer::WriteSingle(output, vector.y);
    BinarySerializer::WriteSingle(output, vector.z);
}

inline MathVector3 ReadMathVector3(InputStream& input) {
    // Braces keep the order of the calls
    return {BinarySerializer::ReadSingle(input),
            BinarySerializer::ReadSingle(input),
            BinarySerializer::ReadSingle(input)};
}

/// From ten-thousandths in 32 bits each.
inline MathVector3 ReadScaledMathVector3(InputStream& input) {
    return {BinarySerializer::ReadScaledSingle(input),
            BinarySerializer::ReadScaledSingle(input),
            BinarySerializer::ReadScaledSingle(input)};
}

}  // namespace vorel
