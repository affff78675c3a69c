#pragma once

#include <gtest/gtest.h>

#include "game/context/accounts/Wallet.h"
#include "game/screens/views/Keys.h"
#include "game/windows/WindowKind.h"
#include "tests/game/People.h"
#include "tests/game/RichStation.h"

namespace game {

/// A rich station, played through the windows of staff, passengers and goods.
class PeopleWindows : public testing::Test {
protected:
    PeopleWindows() { EnterRichStation(game); }

    /// Each key finds its window ready.
    void Tap(std::initializer_list<SDL_Keycode> keys) {
        for (const SDL_Keycode key : keys) {
            game.Tap(key);
            game.Frame(8);
        }
    }

    void Click(RegionType::Id type, int32_t value) {
        game.Click(game.PlaceOf(type, value));
        game.Frame(8);
    }

    /// Confirms whatever lies on the window of that kind.
    void ConfirmUntil(WindowKind kind) {
        for (int taps = 0; taps < 100 && !game.Shows(kind); ++taps) Tap({SDLK_RETURN});
        ASSERT_TRUE(game.Shows(kind));
    }

    PlayedGame game;
    GameContext& context = game.GetContext();
    Wallet& wallet = context.wallet;
};

}  // namespace game
