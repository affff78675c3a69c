#pragma once

#include <cstdint>

namespace game {

/// The images of `panels` that are drawn by their number.
namespace PanelImage {
enum : int32_t {
    FirstStage = 0,  // + the stage
    Narrator = 28,
    Porter = 34,
    Driver = 37,
    Engineer = 38,
    Goods = 45,     // cells of 32 x 32, ten to a row
    CarIcons = 96,  // cells of 40 x 24
};
}  // namespace PanelImage

}  // namespace game
