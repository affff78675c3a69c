#pragma once

#include <cstdint>

namespace game {

/// The player's settings, as groups of widget values: see `ScreenBase::GetSettingById`.
namespace Setting {
enum Id : int32_t {
    Lighting = 0x60000,
    Speed = 0x70000,
    MusicVolume = 0x80000,
    SoundVolume = 0x90000,
    Spare = 0xA0000,
    Orientation = 0xB0000,
    Walls = 0x1F0000,
    Remarks = 0x200000,
    Earnings = 0x210000,
    Status = 0x220000,
    RenderScale = 0x230000,
    CrowdThinning = 0x240000,
    DepthSorting = 0x250000,
    Autosave = 0x260000,
    Notices = 0x270000,
};
}  // namespace Setting

}  // namespace game
