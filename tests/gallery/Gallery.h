#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <vector>

#include "tests/bot/BusyStation.h"
#include "tests/game/PlayedGame.h"
#include "tests/game/RichStation.h"

namespace game {

/// A station with some of everything, or one that is full of life.
struct Backdrop {
    static const Backdrop RichStation, BusyStation;

    friend bool operator==(const Backdrop&, const Backdrop&) = default;

    int stage;
    bool isBusy;
};

inline constexpr Backdrop Backdrop::RichStation = {FirstStage, false},
                          Backdrop::BusyStation = {BusyStage, true};

/// Something to take a picture of. `show` begins on the play screen of its backdrop, without a window;
/// what earlier exhibits have done to the station stays.
struct Exhibit {
    std::string name;
    std::function<void(PlayedGame&)> show;
    Backdrop backdrop = Backdrop::RichStation;
    bool isForTheEye = false;  // shown only when it is named
    /// Shows the page of that number, from 1 on: each gets a picture of its own. False: there is none.
    std::function<bool(PlayedGame&, int)> turnTo = {};
};

/// Enters those of one file in the gallery: `const Exhibits exhibits = {{"menu-help", ShowHelp}};`
struct Exhibits {
    Exhibits(std::initializer_list<Exhibit> exhibits) { GetAll().insert(GetAll().end(), exhibits); }

    static std::vector<Exhibit>& GetAll() {
        static std::vector<Exhibit> all;
        return all;
    }
};

}  // namespace game
