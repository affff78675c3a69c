#pragma once

#include <cstdint>

namespace game {

/// The dialogs whose text is built into the program.
namespace DialogId {
enum : int32_t {
    LookAround = 33,
    AreaFinishedUp1 = 45,
    AreaFinishedUp2 = 46,
    CarCollection = 71,
    FindTheMenu = 80,
    MissionStarted = 100,
    ServicesOrdered = 102,
    ServicesDeclined = 115,
    FloorHidden = 118,
    FastSpeed = 138,
    Saving = 202,
    Thanks = 209,
};

inline constexpr int32_t All[] = {LookAround,
                                  AreaFinishedUp1,
                                  AreaFinishedUp2,
                                  CarCollection,
                                  FindTheMenu,
                                  MissionStarted,
                                  ServicesOrdered,
                                  ServicesDeclined,
                                  FloorHidden,
                                  FastSpeed,
                                  Saving,
                                  Thanks};
}  // namespace DialogId

/// The second operand of `Command::Say`: it stops nothing while notices are brief.
inline constexpr int32_t InPassing = 1;

}  // namespace game
