#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <string>
#include <type_traits>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

/// What the library and the game ask of the system beneath them.
class SystemUtil {
public:
    /// UTC, since the start of 1970.
    static int64_t CurrentTimeMillis();

    /// Copies between arrays, or inside one, where the ranges may overlap.
    template <typename Source, typename Target>
    static void ArrayCopy(const Array<Source>& source, int32_t sourceStart, const Array<Target>& target,
                          int32_t targetStart, int32_t count) {
        CheckRange(source.Length(), sourceStart, count);
        CheckRange(target.Length(), targetStart, count);
        Source* const from = source.begin() + sourceStart;
        Target* const to = target.begin() + targetStart;
        if constexpr (std::is_same_v<Source, Target>) {
            if (std::less<>()(from, to)) {
                std::copy_backward(from, from + count, to + count);
                return;
            }
        }
        std::copy_n(from, count, to);
    }

    /// `DeviceModel` is the only property that there is; null for every other name, and when it is unknown.
    static Text GetDeviceProperty(const Text& name);
    static constexpr Text DeviceModel = u"device.model";

private:
    static void CheckRange(int32_t length, int32_t start, int32_t count) {
        if (start < 0 || count < 0 || start > length - count)
            throw IndexError("array: " + std::to_string(count) + " elements from " + std::to_string(start) +
                             " of length " + std::to_string(length));
    }
};

}  // namespace vorel
