#pragma once

#include <cstdint>

namespace game {

/// A pack that the context holds while the game runs. Its number is that of its `DataFile`.
enum class Sheet : int32_t {
    Audio = 2,
    Interface = 3,
    Objects = 4,  // in the dress of the season
    Characters = 5,
    Props = 6,
    Trains = 7,
    Labels = 8,  // in a sprite command: a remark, which is text
    Marks = 9,
    Spare = 14,
    Panels = 18,
    Cursors = 19,
};

inline constexpr Sheet AllSheets[] = {Sheet::Interface,
                                      Sheet::Characters,
                                      Sheet::Marks,
                                      Sheet::Objects,
                                      Sheet::Panels,
                                      Sheet::Props,
                                      Sheet::Trains,
                                      Sheet::Labels,
                                      Sheet::Cursors,
                                      Sheet::Spare,
                                      Sheet::Audio};

}  // namespace game
