#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <span>
#include <type_traits>

#include "library/foundation/lists/Array.h"
#include "library/foundation/program/RuntimeInfo.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// What the library and the game ask of the system beneath them.
class SystemUtil {
public:
    /// UTC, since the start of 1970.
    static int64_t CurrentTimeMillis();

    /// Both properties are the model, which tells nothing of the owner. Null for other names, and when it is
    /// unknown.
    static Text GetDeviceProperty(const Text& name);
    static constexpr Text DeviceModel = u"device.model";
    static constexpr Text DeviceName = u"device.name";

    // Nothing asks for these now

    /// Copies between arrays, or inside one, where the ranges may overlap.
    template <typename Source, typename Target>
    static void ArrayCopy(const Array<Source>& source, int32_t sourceStart, const Array<Target>& target,
                          int32_t targetStart, int32_t count) {
        const std::span<Source> from = source.Range(sourceStart, count);
        const std::span<Target> to = target.Range(targetStart, count);
        if constexpr (std::is_same_v<Source, Target>) {
            if (std::less<>()(from.data(), to.data())) {
                std::ranges::copy_backward(from, to.end());
                return;
            }
        }
        std::ranges::copy(from, to.begin());
    }
    [[noreturn]] static void Exit(int32_t code) { RuntimeInfo::Exit(code); }
    static void CollectGarbage() { RuntimeInfo::CollectGarbage(); }
};

}  // namespace vorel
