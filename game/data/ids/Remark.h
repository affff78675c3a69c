#pragma once

#include <cstdint>

namespace game {

/// What passengers say over their heads. The use scripts of objects name these too.
namespace Remark {
enum : int32_t {
    NoWay = 0,
    Closed = 1,
    SoldOut = 6,
    OutOfOrder = 7,
    LongQueue = 8,
    NoTime = 9,
    Waiting1 = 10,
    Waiting2 = 11,
    Waiting3 = 12,
    Waiting4 = 13,
    Arrived1 = 14,
    Arrived2 = 15,
    Arrived3 = 16,
};

inline constexpr int32_t Count = 145;  // with the free ones
}  // namespace Remark

}  // namespace game
