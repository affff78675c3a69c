#pragma once

#include <cstdint>

namespace vorel {

/// A screen whose widgets set values: a cursor, a scroll position, a choice. The group names the value in its
/// high half; the low one is 0.
class WidgetValueTarget {
public:
    virtual ~WidgetValueTarget() = default;
    virtual int32_t GetWidgetValue(int32_t group) = 0;
    virtual void SetWidgetValue(int32_t group, int32_t index) = 0;

    /// Of the top screen; 0 when it has no values.
    static int32_t GetTopValue(int32_t group);
    static void SetTopValue(int32_t group, int32_t index);
};

}  // namespace vorel
