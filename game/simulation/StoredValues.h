#pragma once

#include <cmath>
#include <cstdint>
#include <initializer_list>

#include "library/foundation/values/Error.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

/// One after the other, without a count.
inline void WriteInts(vorel::OutputStream& output, std::initializer_list<int32_t> values) {
    for (const int32_t value : values) vorel::BinarySerializer::WriteInt32(output, value);
}

/// Far beyond any map, and small enough to calculate with.
inline constexpr int32_t MaxStoredPixels = 20'000;

/// A position or a speed from a save.
inline float ReadPixels(vorel::InputStream& input) {
    const float pixels = vorel::BinarySerializer::ReadSingle(input);
    if (!(std::abs(pixels) <= MaxStoredPixels))
        throw vorel::FormatError("saved game: a position is off the map");
    return pixels;
}

}  // namespace game
