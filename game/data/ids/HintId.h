#pragma once

#include <cstdint>

namespace game {

/// The hints whose text is built into the program.
namespace HintId {
enum : int32_t {
    Build = 0,
    Extend = 1,
    LengthenTrain = 3,
    StartProject = 11,
    StartMission = 13,
    StartRush = 14,
    VisitShop = 15,
    OpenArea = 18,
};

inline constexpr int32_t All[] = {
    Build, Extend, LengthenTrain, StartProject, StartMission, StartRush, VisitShop, OpenArea};
}  // namespace HintId

}  // namespace game
