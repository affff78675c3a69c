#pragma once

#include <bit>
#include <cstdint>

#include "game/screens/views/RegionType.h"
#include "library/device/keys/VirtualKey.h"
#include "library/device/pad/PadButton.h"

namespace game {

/// The game's own virtual keys, beside those of `vorel::VirtualKey`. Only buttons on the screen press them.
namespace ButtonKey {
constexpr uint32_t Primary = 1u << 25;
constexpr uint32_t Secondary = 1u << 26;
constexpr uint32_t Third = 1u << 27;
constexpr uint32_t Fourth = 1u << 28;
constexpr uint32_t FinishWork = 1u << 29;
constexpr uint32_t Rotate = 1u << 30;
}  // namespace ButtonKey

namespace PadButton = vorel::PadButton;

/// The value of a widget that presses the key.
constexpr int32_t KeyWidgetValue(uint32_t key) {
    return RegionGroup::PressKey | std::countr_zero(key);
}

}  // namespace game
