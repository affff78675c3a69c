// MONKEY_FRAMES and MONKEY_SEED make a longer run, or another one.

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "game/field/FieldScreen.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/windows/GameWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"
#include "tests/Complaints.h"
#include "tests/game/Players.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::IntPair;

// A variable that is set but is no number reads as 0, which for MONKEY_FRAMES means that nothing
// is played.
int ReadSetting(const char* variable, int usual) {
    const char* value = std::getenv(variable);
    return value ? std::atoi(value) : usual;
}

/// Works every device at random.
class Monkey {
public:
    Monkey(PlayedGame& game, int seed) : game(game), dice(seed) {}

    // The limits add up, so each share is the distance to the one before: 35 in 100 for keys, 15
    // for the pad, 25 for clicks on widgets, 7 for clicks anywhere. A roll of 80, for instance,
    // passes 75 and stops at 82, a click anywhere. Resizing is left with 1 in 100.
    void Act() {
        const int choice = Roll(100);
        if (choice < 35) return PressKey();
        if (choice < 50) return PressPadButton();
        if (choice < 75) return Drag(PickWidget(), 0);
        if (choice < 82) return Drag(PickPlace(), 0);
        if (choice < 90) return Drag(Roll(2) ? PickWidget() : PickPlace(), 1 + Roll(4));
        if (choice < 94) return Pinch();
        if (choice < 97) return TurnWheel();
        if (choice < 99) return Wait(Roll(30));
        Resize();
    }

    int CountFrames() const { return frames; }

private:
    // Gives 0 to sides - 1, and sides must be above zero. The standard fixes the raw numbers of
    // mt19937 but not those of its distributions, so a seed repeats the same rolls on every
    // platform.
    int Roll(int sides) { return static_cast<int>(dice() % static_cast<unsigned>(sides)); }

    // Stops as soon as the game is exiting, and counts only frames that were run. LetLoose
    // measures its budget by this count.
    void Wait(int count) {
        for (; count > 0 && !game.IsExiting(); --count, ++frames) game.Frame();
    }

    void PressKey() {
        // Keys listed more than once come up more often: Return has 4 of the 24 places, one press
        // in six.
        static constexpr SDL_Keycode Keys[] = {
            SDLK_RETURN, SDLK_RETURN, SDLK_RETURN, SDLK_RETURN, SDLK_SPACE, SDLK_UP, SDLK_DOWN, SDLK_DOWN,
            SDLK_LEFT,   SDLK_RIGHT,  SDLK_RIGHT,  SDLK_ESCAPE, SDLK_q,     SDLK_e,  SDLK_m,    SDLK_x,
            SDLK_y,      SDLK_z,      SDLK_c,      SDLK_1,      SDLK_2,     SDLK_7,  SDLK_PLUS, SDLK_MINUS};
        const SDL_Keycode key = Keys[Roll(std::ssize(Keys))];
        game.Key(key, true);
        Wait(1 + Roll(2));
        game.Key(key, false);
        Wait(Roll(3));  // without a frame between them, two keys come together
    }

    void PressPadButton() {
        // The buttons are numbered from 0, so the upper end is the last direction of the pad,
        // included by the + 1.
        const auto button = static_cast<uint8_t>(Roll(SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1));
        game.Pad(button, true);
        Wait(1);
        game.Pad(button, false);
        Wait(Roll(3));
    }

    IntPair PickPlace() { return {Roll(size.width), Roll(size.height)}; }

    IntPair PickWidget() {
        // Starting with a place picked anywhere keeps the list from being empty, so Roll never
        // gets zero.
        std::vector<IntPair> places = {PickPlace()};
        for (const auto& view : vorel::DeviceCanvas::GetInstance()->GetInputLayer()->GetViews())
            for (const auto& region : view->GetActiveRegions())
                places.push_back(view->LayoutToScreen(region->x + region->w / 2, region->y + region->h / 2));
        return places[Roll(std::ssize(places))];
    }

    /// Without moves it is a click.
    void Drag(IntPair place, int moves) {
        const uint8_t button = Roll(20) == 0 ? SDL_BUTTON_RIGHT : SDL_BUTTON_LEFT;
        game.Mouse(button, true, place.x, place.y);
        Wait(1);
        for (; moves > 0; --moves) {
            // Up to 100 pixels either way on both axes. The place isn't kept within the window, so
            // a drag may end outside it.
            place = place + IntPair{Roll(201) - 100, Roll(201) - 100};
            game.MoveMouse(place.x, place.y);
            Wait(1);
        }
        game.Mouse(button, false, place.x, place.y);
        Wait(1 + Roll(3));
    }

    void Pinch() {
        const int fingers = 1 + Roll(2);
        // The same finger ids go through down, motion and up, each time at a new place. SDL gives
        // touch positions as fractions of the window, here 0 to 0.99.
        for (const uint32_t type : {SDL_FINGERDOWN, SDL_FINGERMOTION, SDL_FINGERUP}) {
            for (int finger = 1; finger <= fingers; ++finger)
                game.Finger(type, finger, Roll(100) / 100.0f, Roll(100) / 100.0f);
            Wait(1);
        }
    }

    void TurnWheel() {
        game.Wheel(Roll(9) - 4);
        Wait(1);
    }

    void Resize() {
        // From 480 by 360 up to 1919 by 1079. The size is kept because PickPlace rolls within it.
        size = {480 + Roll(1440), 360 + Roll(720)};
        game.Resize(size);
    }

    PlayedGame& game;
    std::mt19937 dice;
    // LetLoose sets no size of its own, so the game starts with this default.
    engine::Size size = PlayedGame::Options().size;
    int frames = 0;
};

/// The list of trains keeps the player until every line has one.
bool OwesATrain(PlayedGame& game) {
    GameContext& context = game.GetContext();
    return game.Shows(WindowKind::FormationList) &&
           context.formations.CountUsed() < CountKeyedStationZones(context.FirstMap());
}

/// By going back wherever that is offered, and else by going on. Questions get any answer.
bool FindsBackToPlay(PlayedGame& game) {
    constexpr SDL_Keycode Ways[] = {SDLK_ESCAPE, SDLK_e, SDLK_RETURN, SDLK_UP, SDLK_RETURN, SDLK_RIGHT};
    std::mt19937 dice;
    // Counts the ways tried on the present screen. It goes back to 0 when another screen comes on
    // top, so each one is first tried with Escape.
    size_t triedHere = 0;
    for (int attempt = 0; attempt < 400 && !game.IsExiting(); ++attempt) {
        if (vorel::DeviceCanvas::GetInstance()->cursor.SteersCursor()) {  // the keys would only move it
            game.Tap(SDLK_p);
            continue;
        }
        if (game.GetManager().GetFieldScreen().IsPlaying() || OwesATrain(game)) return true;
        const auto screen = game.GetManager().GetTop();
        // Right moves between the answers and Return gives one. Choosing at random keeps the
        // search from going round in circles where the same answer leads back to the same
        // question.
        if (game.Shows(WindowKind::Message))
            game.Tap(dice() % 2 ? SDLK_RIGHT : SDLK_RETURN);
        else
            game.Tap(Ways[triedHere++ % std::size(Ways)]);
        if (!game.IsExiting() && game.GetManager().GetTop() != screen) triedHere = 0;
    }
    // Leaving the program counts as a way out; using up all the attempts doesn't.
    return game.IsExiting();
}

/// Whenever the monkey has quit, the program is started again with what it has saved.
void LetLoose(const std::function<void(PlayedGame&)>& enterStation) {
    constexpr int FramesPerRound = 500;
    const TemporaryFolder home;
    Complaints complaints;
    int seed = ReadSetting("MONKEY_SEED", 1);
    // The frames of a program that has quit are taken off the budget, and the next one plays the
    // rest with another seed: 1, then 1001, then 2001.
    for (int framesLeft = ReadSetting("MONKEY_FRAMES", 1500); framesLeft > 0; seed += 1000) {
        PlayedGame game({.home = home.Path()});
        enterStation(game);
        Monkey monkey(game, seed);
        while (monkey.CountFrames() < framesLeft && !game.IsExiting()) {
            // After every 500 frames or a little more, play must be within reach again. The frames
            // spent on finding back are not counted.
            const int roundsEnd = monkey.CountFrames() + FramesPerRound;
            while (monkey.CountFrames() < roundsEnd && !game.IsExiting() && !game.HasCrashed()) monkey.Act();
            ASSERT_FALSE(game.HasCrashed()) << "seed " << seed << ", frame " << monkey.CountFrames();
            ASSERT_TRUE(FindsBackToPlay(game)) << DescribeTopScreen();
            ASSERT_EQ(complaints.Take(), std::set<std::string>()) << "seed " << seed;
        }
        ASSERT_FALSE(game.HasCrashed());
        framesLeft -= monkey.CountFrames();
    }
}

TEST(Monkey, BreaksNothingInANewStation) {
    LetLoose([](PlayedGame& game) { game.EnterStage(FirstStage); });
}

TEST(Monkey, BreaksNothingInARichStation) {
    LetLoose(EnterRichStation);
}

}  // namespace
}  // namespace game
