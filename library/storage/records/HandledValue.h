#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

/// What becomes of the pointer on something that is drawn: it was taken, perhaps with a number, or left to
/// what lies below.
class HandledValue {
public:
    HandledValue(int32_t value) : value(value), isHandled(true) {}
    HandledValue(bool isHandled) : isHandled(isHandled) {}

    explicit operator bool() const { return isHandled; }
    int32_t GetValue() const { return value; }
    Text ToText() const { return BoxedInt::ToText(value); }

private:
    int32_t value = 0;
    bool isHandled;
};

}  // namespace vorel
