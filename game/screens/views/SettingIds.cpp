/*
 * Ties setting groups to single integers in the game's and the profile's stored values, so that a
 * widget can read or set one by its number alone. A read looks up the slot and returns what it
 * holds. A write looks up the same slot, stores the value, and then runs what depends on it, such
 * as the volumes, the orientation or a redraw of the map. The group for key presses uses the same
 * two calls without a slot: it reads as 0, and setting it injects a key.
 */
#include <string>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/packs/Sounds.h"
#include "game/context/progress/Visitors.h"
#include "game/context/saving/Records.h"
#include "game/field/FieldScreen.h"
#include "game/screens/GameApp.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/Setting.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"

// The player's settings, as values that widgets read and set.

using vorel::AppHost;
using vorel::GameConfig;

namespace game {
namespace {

constexpr int32_t AutomaticOrientation = -1;

/// Null: the group is no setting. For a developer, that is an error.
int32_t* FindSlot(const GameContext& context, int32_t group) {
    // The result points into the stored values themselves, so writing through it changes the
    // setting at once.
    switch (group) {
        case Setting::Lighting:
            return &context.game[GameInt::LightingOff];
        case Setting::Walls:
            return &context.game[GameInt::WallsHidden];
        case Setting::Remarks:
            return &context.game[GameInt::RemarksHidden];
        case Setting::Earnings:
            return &context.game[GameInt::EarningsHidden];
        case Setting::Status:
            return &context.game[GameInt::StatusHidden];
        case Setting::RenderScale:
            return &context.game[GameInt::RenderScale];
        case Setting::Speed:
            return &context.profile[ProfileInt::FastSpeed];
        case Setting::MusicVolume:
            return &context.profile[ProfileInt::MusicVolume];
        case Setting::SoundVolume:
            return &context.profile[ProfileInt::SoundVolume];
        case Setting::Spare:
            return &context.profile[ProfileInt::SpareSetting];
        case Setting::Orientation:
            return &context.profile[ProfileInt::Orientation];
        case Setting::CrowdThinning:
            return &context.profile[ProfileInt::CrowdThinning];
        case Setting::DepthSorting:
            return &context.profile[ProfileInt::DepthSorting];
        case Setting::Autosave:
            return &context.profile[ProfileInt::AutosaveOff];
        case Setting::Notices:
            return &context.profile[ProfileInt::BriefNotices];
        default:
            // With logging off, an unknown group reads as 0 and ignores what is set. With logging
            // on it throws, so a new entry in `Setting::Id` needs a case here as well.
            if (!GameConfig::LoggingEnabled) return nullptr;
            throw vorel::Error("no screen has a value for the group " + std::to_string(group));
    }
}

void RedrawMap(GameScreenManager& manager) {
    manager.GetFieldScreen().InvalidateMapCache();
    manager.RequestRepaint();
}

/// What follows from a setting that was just stored.
void ApplySetting(GameContext& context, GameScreenManager& manager, int32_t group, int32_t value) {
    // Groups without a case, such as `Walls` or `Autosave`, end with the stored value: nothing is
    // redrawn or applied from here.
    switch (group) {
        case Setting::Lighting:
            // The slot says "off" and this one says "on", so a value of 0 stores 1 here, and 1
            // stores 0.
            context.profile[ProfileInt::LightingWasOn] = value == 0;
            return RedrawMap(manager);
        case Setting::MusicVolume:
            return context.sounds.ApplyVolumes();
        case Setting::SoundVolume:
            context.sounds.ApplyVolumes();
            return context.sounds.RequestSound(Sound::Coin);  // a sample
        case Setting::Spare:
            return manager.RequestRepaint();
        case Setting::Orientation:
            // Only -1 is passed on as it is. Any other value asks for the orientation the screen
            // has at this moment, whatever number was stored.
            AppHost::SetScreenOrientation(value == AutomaticOrientation ? value
                                                                        : AppHost::GetScreenOrientation());
            GameApp::ApplyBaseLayoutSize();
            return RedrawMap(manager);
        case Setting::RenderScale:
            return context.settings.ApplyRenderScale();
        case Setting::CrowdThinning:
            return context.visitors.ApplyAgentMarking();
        case Setting::DepthSorting:
            return RedrawMap(manager);
    }
}

}  // namespace

int32_t ScreenBase::GetSettingById(int32_t id) {
    const int32_t group = RegionGroup::Of(id);
    // Answered before the lookup, since `FindSlot` has no case for this group.
    if (group == RegionGroup::PressKey) return 0;
    const int32_t* slot = FindSlot(context, group);
    return slot ? *slot : 0;
}

void ScreenBase::SetSettingById(int32_t id, int32_t value) {
    const int32_t group = RegionGroup::Of(id);
    // The value is the number of a bit, not a mask: 5 injects 1 << 5, which is 32. The `& 31`
    // keeps the shift within 32 bits, so 33 acts like 1.
    if (group == RegionGroup::PressKey) return device.keys.InjectKey(1u << (value & 31));

    int32_t* const slot = FindSlot(context, group);
    if (!slot) return;
    // An unchanged volume is dropped, so that a slider held in one place does not play its sample
    // again and again. Other settings are stored and applied even when equal.
    const bool isVolume = group == Setting::MusicVolume || group == Setting::SoundVolume;
    const bool isFixedByBanner = group == Setting::Orientation && GameConfig::ButtonBarShown;
    if (isFixedByBanner || (isVolume && *slot == value)) return;
    *slot = value;
    // Must follow the store: calls such as `ApplyVolumes` are given no value, so the slot has to
    // hold the new one by now.
    ApplySetting(context, manager, group, value);
}

}  // namespace game
