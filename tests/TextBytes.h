#pragma once

#include <string>
#include <string_view>

#include "library/foundation/lists/Array.h"

inline vorel::Bytes ToBytes(std::string_view text) {
    return vorel::Bytes::Of({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
}

inline std::string ToString(const vorel::Bytes& bytes) {
    return bytes.IsNull() ? "null" : std::string(bytes.begin(), bytes.end());
}
