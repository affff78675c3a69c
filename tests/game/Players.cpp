/*
 * Turns a player's actions into raw input of one device, and runs frames after it so that the game
 * can answer. With mouse or finger, an item is looked up among the regions on the screen and
 * tapped where it lies. With keys or a pad, the cursor is moved step by step and read back until
 * it stands where it should. What can't be found or reached raises an error in both.
 */
#include "tests/game/Players.h"

#include <cstdlib>
#include <optional>
#include <string>

#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/windows/GameWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/values/Error.h"

namespace game {
namespace {

using vorel::IntPair;

constexpr int OpeningFrames = 8;  // until a new window listens

Camera& GetPlayCamera() {
    return PlayedGame::GetManager().GetFieldScreen().camera;
}

/// With the mouse or a finger.
class PointingPlayer : public Player {
public:
    PointingPlayer(PlayedGame& game, InputDevice device) : Player(game), device(device) {}

    void Give(CommandLabel label) override { TapAt(game.PlaceOfCommand(label)); }
    // The window's buttons are regions like the items, found by a value made from their key.
    void Press(uint32_t key) override { TapAt(Locate(KeyWidgetValue(key))); }

    void PointAt(int32_t item) override {
        // A tab entry further down may have no region yet. It is scrolled for once; if there is
        // still none, Locate raises the error.
        if (!Find(item) && RegionGroup::Of(item) == RegionGroup::TabCursor) ScrollDown();
        TapAt(Locate(item));
    }

    void Choose(int32_t item) override {
        // Kept to tell whether the first tap was enough: if another screen is on top by then, a
        // second tap would hit that one. Holding the old screen also keeps its address from being
        // used again by a new one.
        const auto screen = game.GetManager().GetTop();
        PointAt(item);
        // In a list the first tap only selects
        if (!game.IsExiting() && game.GetManager().GetTop() == screen) PointAt(item);
    }

    void GoOn() override {
        const IntPair view = GetPlayCamera().GetViewSize();
        TapAt(MainView::GetInstance().LayoutToScreen(view.x / 2, view.y / 2));
    }

    void PlaceAt(IntPair mapPoint) override {
        // The drag starts at the cursor, where the object is. The cursor is read again for the
        // tap, as it may not rest exactly on the point it was dragged to.
        Drag(ToWindow(GetPlayCamera().GetCursor()), ToWindow(mapPoint));
        TapAt(ToWindow(GetPlayCamera().GetCursor()));
    }

private:
    static std::optional<IntPair> Find(int32_t value) {
        // Only the value is known, not the type of region it was drawn as, so the types are tried
        // in order and the first match counts.
        for (int32_t type = 0; type < RegionType::Count; ++type)
            if (PlayedGame::FindRegion(type, value)) return PlayedGame::PlaceOf(type, value);
        return std::nullopt;
    }

    static IntPair Locate(int32_t value) {
        if (const auto place = Find(value)) return *place;
        throw vorel::Error("nothing in " + DescribeTopScreen() + " stands for " + std::to_string(value));
    }

    static IntPair ToWindow(IntPair mapPoint) {
        // Two steps: from the map to the view, which depends on the camera at this moment, then
        // from the layout to the window.
        const IntPair point = GetPlayCamera().MapToView(mapPoint);
        return MainView::GetInstance().LayoutToScreen(point.x, point.y);
    }

    void ScrollDown() {
        // Pulls the fourth entry up to the place of the first, so the list moves on by three, then
        // gives it a second to come to rest.
        Drag(Locate(RegionGroup::TabCursor | 3), Locate(RegionGroup::TabCursor | 0));
        game.Frame(GameScreenManager::FrameRate);
    }

    void Drag(IntPair from, IntPair to) {
        if (device == InputDevice::Mouse) return game.Drag(from, to);
        // SDL gives the place of a finger as fractions of the window, not pixels. With the default
        // 1280 by 720, the place (640, 180) is sent as 0.5 and 0.25.
        const engine::Size size = PlayedGame::Options().size;
        const auto send = [&](uint32_t type, IntPair place) {
            game.Finger(
                type, 1, static_cast<float>(place.x) / size.width, static_cast<float>(place.y) / size.height);
            game.Frame(2);
        };
        send(SDL_FINGERDOWN, from);
        // A stop halfway makes it a movement in steps, each with frames of its own, and not one
        // jump.
        send(SDL_FINGERMOTION, {(from.x + to.x) / 2, (from.y + to.y) / 2});
        send(SDL_FINGERMOTION, to);
        send(SDL_FINGERUP, to);
        game.Frame(OpeningFrames);
    }

    void TapAt(IntPair place) {
        if (device == InputDevice::Mouse)
            game.Click(place);
        else
            game.Touch(place);
        game.Frame(OpeningFrames);
    }

    const InputDevice device;
};

/// With the keyboard or a pad.
class SteeringPlayer : public Player {
public:
    SteeringPlayer(PlayedGame& game, InputDevice device) : Player(game), device(device) {}

    void Give(CommandLabel label) override {
        const vorel::DeviceCanvas& canvas = *vorel::DeviceCanvas::GetInstance();
        if (canvas.labels.GetFirstCommandLabel() == GetLabelText(label)) return Tap(LeftCorner);
        if (canvas.labels.GetSecondCommandLabel() == GetLabelText(label)) return Tap(RightCorner);
        throw vorel::Error("no command is labelled " + GetLabelText(label).ToUtf8());
    }

    void PointAt(int32_t item) override {
        constexpr int MostSteps = 6;
        // Compares the index at which the top screen's cursor stands in the item's group. The
        // screen is asked for again each time, as steps can open and close windows.
        const auto isThere = [&] {
            return game.GetManager().GetTopScreen()->GetSettingById(RegionGroup::Of(item)) ==
                   RegionGroup::IndexOf(item);
        };
        const bool beginsSideways = RegionGroup::Of(item) == RegionGroup::TabCursor;
        if (beginsSideways && !isThere()) Tap(Right);
        // Down is tried first, then right, six steps each at most. From place 0 to place 2 of a
        // plain list it takes two steps down, and the turn to the right then does nothing.
        for (const Button& direction : {Down, Right})
            for (int step = 0; step < MostSteps && !isThere(); ++step) {
                Tap(direction);
                while (game.Shows(WindowKind::DialogText)) GoOn();  // a lesson on what is pointed at
            }
        if (!isThere())
            throw vorel::Error("the cursor of " + DescribeTopScreen() + " doesn't get to " +
                               std::to_string(item));
    }

    void Choose(int32_t item) override {
        PointAt(item);
        Tap(Confirm);
    }

    // Only the primary button has a key of its own here; any other is taken as Confirm.
    void Press(uint32_t key) override { Tap(key == ButtonKey::Primary ? Extra : Confirm); }
    void GoOn() override { Tap(Confirm); }

    void PlaceAt(IntPair mapPoint) override {
        constexpr int Near = 3, MostSteps = 400;
        for (int step = 0; step < MostSteps; ++step) {
            // The way is measured anew at each step, across before down. With (-10, 5) left, it
            // goes left until 3 or less remain, then down until the same holds, then confirms.
            // Should a step down shift the cursor sideways, the next one mends that first.
            const IntPair way = mapPoint - GetPlayCamera().GetCursor();
            if (std::abs(way.x) > Near)
                Nudge(way.x < 0 ? Left : Right);
            else if (std::abs(way.y) > Near)
                Nudge(way.y < 0 ? Up : Down);
            else
                return Tap(Confirm);
        }
        throw vorel::Error("the cursor doesn't get to its cell");
    }

private:
    // The same action on both devices; Nudge picks the half that fits.
    struct Button {
        SDL_Keycode key;
        uint8_t ofPad;
    };
    static constexpr Button Up = {SDLK_UP, SDL_CONTROLLER_BUTTON_DPAD_UP};
    static constexpr Button Down = {SDLK_DOWN, SDL_CONTROLLER_BUTTON_DPAD_DOWN};
    static constexpr Button Left = {SDLK_LEFT, SDL_CONTROLLER_BUTTON_DPAD_LEFT};
    static constexpr Button Right = {SDLK_RIGHT, SDL_CONTROLLER_BUTTON_DPAD_RIGHT};
    static constexpr Button Confirm = {SDLK_RETURN, SDL_CONTROLLER_BUTTON_A};
    static constexpr Button Extra = {SDLK_x, SDL_CONTROLLER_BUTTON_X};
    static constexpr Button LeftCorner = {SDLK_q, SDL_CONTROLLER_BUTTON_LEFTSHOULDER};
    static constexpr Button RightCorner = {SDLK_e, SDL_CONTROLLER_BUTTON_RIGHTSHOULDER};

    void Nudge(const Button& button) {
        // Press and release get a frame each, so the game sees the button held before it is let
        // go.
        for (const bool down : {true, false}) {
            if (device == InputDevice::Keys)
                game.Key(button.key, down);
            else
                game.Pad(button.ofPad, down);
            game.Frame();
        }
    }

    void Tap(const Button& button) {
        Nudge(button);
        game.Frame(OpeningFrames + 4);
    }

    const InputDevice device;
};

}  // namespace

std::string DescribeTopScreen() {
    const GameScreenManager& manager = PlayedGame::GetManager();
    // A screen with the id 5 and two windows reads "screen 5", then the text of each window after
    // a comma.
    std::string text = manager.GetTop() ? "screen " + std::to_string(manager.GetTop()->GetId()) : "no screen";
    for (const auto& window : manager.GetWindows()) text += ", " + window->ToString().ToUtf8();
    return text;
}

std::unique_ptr<Player> Player::With(InputDevice device, PlayedGame& game) {
    // The player keeps a reference to the game, so the game must outlive it.
    if (device == InputDevice::Mouse || device == InputDevice::Touch)
        return std::make_unique<PointingPlayer>(game, device);
    return std::make_unique<SteeringPlayer>(game, device);
}

}  // namespace game
