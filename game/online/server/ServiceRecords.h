#pragma once

#include <cstdint>

#include "library/storage/records/TypedRecord.h"

namespace game {

/// What each of the web client's services is stored in: so many numbers and blocks, and one text.
inline vorel::TypedRecord MakeServiceRecord(int32_t intCount, int32_t blockCount) {
    const vorel::Array<vorel::Bytes> blocks(blockCount);
    for (vorel::Bytes& block : blocks) block = vorel::Bytes(0);
    return {vorel::Array<vorel::Ref<vorel::TypedRecord>>(0),
            vorel::Array<int32_t>(intCount),
            vorel::Array<int64_t>(0),
            {vorel::Text(u"")},
            blocks};
}

}  // namespace game
