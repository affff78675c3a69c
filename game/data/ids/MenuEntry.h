#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace game {

/// The tabs and entries of the play menu. Their numbers are bits of the profile, and scripts name them.
///
/// A new entry gets its name below, its tab in `Unlocks.cpp` and its window in `PlayMenuWindow.cpp`. In the
/// saves that there are it stays locked until a script opens it with `unlock-menu`, by its word in
/// `tools/tables/Words.h`.
enum class MenuEntry : int32_t {
    // The tabs
    Station = 0,
    Manage = 1,
    Office = 2,
    More = 3,

    Build = 4,
    Extend = 5,
    NewArea = 6,
    Projects = 7,
    Trains = 8,
    Lines = 9,
    Crew = 10,
    Goods = 11,
    Shop = 12,
    People = 15,
    Cars = 16,
    Accounts = 17,
    Save = 18,
    Settings = 19,
    Help = 20,
    Records = 21,
    Online = 22,  // only where there is a server
    Quit = 23,
    Missions = 24,  // the panel at the foot of `Office`
    Facilities = 25,
};

/// Untranslated. Null: no entry has this number.
constexpr vorel::Text GetMenuEntryName(MenuEntry entry) {
    switch (entry) {
        case MenuEntry::Station:
            return u"Station";
        case MenuEntry::Manage:
            return u"Manage";
        case MenuEntry::Office:
            return u"Office";
        case MenuEntry::More:
            return u"More";
        case MenuEntry::Build:
            return u"Build";
        case MenuEntry::Extend:
            return u"Extend";
        case MenuEntry::NewArea:
            return u"New area";
        case MenuEntry::Projects:
            return u"Projects";
        case MenuEntry::Trains:
            return u"Trains";
        case MenuEntry::Lines:
            return u"Lines";
        case MenuEntry::Crew:
            return u"Regulars";
        case MenuEntry::Goods:
            return u"Goods";
        case MenuEntry::Shop:
            return u"Shop";
        case MenuEntry::People:
            return u"People";
        case MenuEntry::Cars:
            return u"Cars";
        case MenuEntry::Accounts:
            return u"Accounts";
        case MenuEntry::Save:
            return u"Save";
        case MenuEntry::Settings:
            return u"Settings";
        case MenuEntry::Help:
            return u"Help";
        case MenuEntry::Records:
            return u"Records";
        case MenuEntry::Online:
            return u"Online";
        case MenuEntry::Quit:
            return u"Quit";
        case MenuEntry::Missions:
            return u"Missions";
        case MenuEntry::Facilities:
            return u"Facilities";
    }
    return nullptr;
}

/// One more than the highest number; not all below it are taken.
inline constexpr int MenuEntryCount = [] {
    int count = 64;
    while (GetMenuEntryName(static_cast<MenuEntry>(count - 1)).IsNull()) --count;
    return count;
}();
inline constexpr int MenuTabCount = 4;

}  // namespace game
