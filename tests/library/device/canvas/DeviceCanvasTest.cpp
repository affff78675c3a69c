/*
 * Feeds made-up SDL events for keys, mouse, wheel, fingers and a virtual pad to a device and
 * checks what screens and views get from them. A test queues events, lets Frame take them in, then
 * asks device.keys or reads the pointer events that TakeSamples returns as text. Keys, locks and
 * pointers carry over from frame to frame, so the order of events, frames and questions is part of
 * what is expected. Further tests cover recorded runs, opening of web pages and, without the
 * device, how the canvas fits a window.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include <fstream>
#include <string>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/program/PlatformClient.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/keys/KeyBindings.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/Display.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/ScopedValue.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/host/AppHost.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/TextResources.h"
#include "tests/CommonPack.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/library/device/TestDevice.h"

namespace vorel {

// A press is handed out once: the first KeyPressed, whose mask only needs one matching bit, takes
// it, and the second in the same frame gets nothing. KeyRepeated before it does not use it up.
TEST_F(Device, KeysArePressedOnceThenHeldAndRepeated) {
    Key(SDLK_w, true);
    Frame();
    EXPECT_TRUE(device.keys.KeyRepeated(VirtualKey::Up));
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Up | VirtualKey::Confirm));
    EXPECT_FALSE(device.keys.KeyPressed(VirtualKey::Up));

    Key(SDLK_UP, true);  // the same to the device
    for (int frame = 1; frame < 10; ++frame) {
        Frame();
        EXPECT_FALSE(device.keys.KeyPressed(VirtualKey::Up) || device.keys.KeyRepeated(VirtualKey::Up))
            << frame;
    }
    // Nine frames without a repeat have gone by since the press, so this tenth one brings the
    // first repeat.
    Frame();
    EXPECT_TRUE(device.keys.KeyRepeated(VirtualKey::Up));

    // Two keys share one bit here, so Up stays held until the last of them is released.
    Key(SDLK_w, false);
    Frame();
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Up));
    Key(SDLK_UP, false);
    Frame();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Up));

    Key(SDLK_w, true);
    Frame();
    EXPECT_TRUE(device.keys.KeyDoubleTapped(VirtualKey::Up));
}

// The second argument of PressKeys decides whether the bit also counts as a press. With false, Up
// is held from the start but KeyPressed never sees it.
TEST_F(Device, KeysThatTheProgramPressesAreHeldUntilItLetsGo) {
    device.keys.PressKeys(VirtualKey::Left);
    device.keys.PressKeys(VirtualKey::Up, false);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Left));
    EXPECT_FALSE(device.keys.KeyPressed(VirtualKey::Up));
    Frame(3);
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Left) && device.keys.KeyHeld(VirtualKey::Up));

    // Bits are let go one by one: Up was pressed by the program too and must outlast the release
    // of Left.
    device.keys.ReleaseKeys(VirtualKey::Left);
    Frame(2);
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Left));
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Up));
}

// A deflection of 500 out of 32767, about 1.5 percent, yields no vector at all rather than a tiny
// one. SDL counts the vertical axis downwards, so a push down gives a positive y.
TEST_F(Device, TheLeftStickCountsOnceItIsPushedFarEnough) {
    const auto pushDown = [this](int16_t distance) {
        SDL_Event event = {.type = SDL_CONTROLLERAXISMOTION};
        event.caxis.axis = SDL_CONTROLLER_AXIS_LEFTY;
        event.caxis.value = distance;
        Push(event);
        Frame(2);
        return device.pad.GetStickVector();
    };
    EXPECT_FALSE(pushDown(500));
    const std::optional<FloatVector3> stick = pushDown(32767);
    ASSERT_TRUE(stick);
    EXPECT_EQ(stick->x, 0);
    EXPECT_GT(stick->y, 0.9f);
}

// At scale 300 a view 720 high has 720 / 3 = 240 logical units. To fit 300 units the scale must
// fall to 240, since 720 / 2.4 = 300. The heights noted on the way show when each guard takes
// effect and when its end restores what was there before.
TEST_F(Device, AViewFitsALargerLayoutForAWhile) {
    view->SetSize(1280, 720);
    view->SetScale(300);
    std::vector<int32_t> heights;
    view->draw = [&](Graphics2D& g) {
        const auto note = [&] { heights.push_back(view->GetLogicalHeight()); };
        g.SetZoom(view->GetScale());
        {
            const FitScaleGuard fit(*view, g, 240, 300);
            note();
            {
                const FitScaleGuard fitsAlready(*view, g, 240, 240);  // must not take the other one back
            }
            note();
            {
                // Suspends the fit around it for one block: the height goes back to 240 inside and
                // to 300 afterwards.
                const UnfittedGuard plain(*view, g);
                note();
            }
            note();
        }
        note();
    };
    ShowFrames(1);
    // In order: inside the fit, after the guard that had nothing to do, inside the unfitted block,
    // after that block, and after the fit.
    EXPECT_EQ(heights, (std::vector<int32_t>{300, 300, 240, 300, 240}));
}

// The digits have neighbouring bits from Num0 upwards, so 5 is Num0 shifted by five, from either
// the main row or the keypad.
TEST_F(Device, EveryKeyReachesItsPlace) {
    const struct {
        SDL_Keycode key;
        uint32_t expected;
    } cases[] = {
        {SDLK_5, VirtualKey::Num0 << 5},
        {SDLK_KP_5, VirtualKey::Num0 << 5},
        {SDLK_a, VirtualKey::Left},
        {SDLK_RIGHT, VirtualKey::Right},
        {SDLK_SPACE, VirtualKey::Confirm},
        {SDLK_RETURN, VirtualKey::Confirm},
        {SDLK_q, VirtualKey::Soft1},
        {SDLK_e, VirtualKey::Soft2},
        {SDLK_z, VirtualKey::Soft3},
        {SDLK_c, VirtualKey::Soft4},
        {SDLK_BACKSPACE, VirtualKey::Clear},
        {SDLK_KP_MULTIPLY, VirtualKey::Star},
        {SDLK_HASH, VirtualKey::Pound},
        {SDLK_LCTRL, VirtualKey::Soft1},
    };
    // Control is no button unless the preference says so. The last row of the table needs it
    // turned on, and the end of the test checks that clearing the preference takes it away again.
    EXPECT_FALSE(KeyBindings::ControlKeysAsButtons());
    PrefsStore::SetString(u"ControlKeys", u"on");
    for (const auto& [key, expected] : cases) {
        SCOPED_TRACE(SDL_GetKeyName(key));
        Key(key, true);
        // Down and up arrive before the same Frame. The bit must still show for that one frame and
        // be gone in the next, or quick taps would get lost.
        Key(key, false);  // a short tap is a press too
        Frame();
        EXPECT_EQ(device.keys.GetHeldKeys(), expected);
        EXPECT_TRUE(device.keys.KeyPressed(expected));
        Frame();
        EXPECT_EQ(device.keys.GetHeldKeys(), 0u);
    }
    PrefsStore::DeleteAll();
    Key(SDLK_LCTRL, true);
    Frame();
    EXPECT_FALSE(device.keyGroups.AnyKeyHeld());
}

// Shift also serves to type other characters, so it may count as Soft1 only if no other key joins
// in. The third call checks that a combination does not spoil the next lone Shift.
TEST_F(Device, ShiftPressesOnlyByItself) {
    const auto isPressedBy = [&](std::initializer_list<SDL_Keycode> keys) {
        uint32_t pressed = 0;
        // All keys go down in turn, then up in the same order. Held bits are gathered over all
        // these frames, so it doesn't matter whether Soft1 comes with the press or with the
        // release.
        for (const bool down : {true, false}) {
            for (const SDL_Keycode key : keys) {
                Key(key, down);
                Frame();
                pressed |= device.keys.GetHeldKeys();
            }
        }
        // Lets the last tap run out, so that the next call starts without held keys.
        Frame();
        return pressed == VirtualKey::Soft1;
    };
    EXPECT_TRUE(isPressedBy({SDLK_LSHIFT}));
    EXPECT_FALSE(isPressedBy({SDLK_LSHIFT, SDLK_EQUALS})) << "that is a plus";
    EXPECT_TRUE(isPressedBy({SDLK_LSHIFT}));
}

// The three columns are the expected bits with Shift off and Control on, with Shift on and Control
// off, and with both on; -1 means no bit. For example, 'z' gives 21 while the commands are on
// letters, but 20 once Shift is a command key, and 304 then takes over 21. The last row guards
// against cutting codes to 16 bits: 65536 + 8 would turn into 8 and wrongly give 31.
TEST_F(Device, TheChoiceOfCommandKeysDecidesWhatACodeMeans) {
    const struct {
        int32_t code;
        int32_t letters, shift, shiftAndControl;
    } cases[] = {
        {'z', 21, 20, 20},
        {'x', 22, -1, -1},
        {304, -1, 21, 21},
        {305, -1, -1, 22},
        {'e', 24, 24, 24},
        {13, 20, 20, 20},
        {'5', -1, -1, -1},
        {265, 9, 9, 9},
        {8, 31, 31, 31},
        {65536 + 8, -1, -1, -1},
    };
    // Sets both preferences before each lookup, so no column depends on the one before it.
    // KeyCodeToBit has to follow a changed preference at once.
    const auto bitWith = [](const Text& shift, const Text& control, int32_t code) {
        PrefsStore::SetString(u"ShiftKeys", shift);
        PrefsStore::SetString(u"ControlKeys", control);
        return DeviceKeys::KeyCodeToBit(code);
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.code);
        EXPECT_EQ(bitWith(u"off", u"on", c.code), c.letters);
        EXPECT_EQ(bitWith(u"on", u"off", c.code), c.shift);
        EXPECT_EQ(bitWith(u"on", u"on", c.code), c.shiftAndControl);
    }
}

TEST_F(Device, SomeKeysDoOtherThingsThanPress) {
    Key(SDLK_HOME, true);
    Key(SDLK_F6, true);
    Frame();
    // Two keys went down, but the view gets a single key code and neither key sets a bit.
    EXPECT_EQ(view->keyCodes, std::vector{278});
    EXPECT_EQ(device.keys.GetHeldKeys(), 0u);
    EXPECT_FALSE(KeyPoll::IsHeld(511));

    Key(SDLK_F6, false);
    Frame();
    device.PollPadButtons();  // as for a new screen, in the same frame
    EXPECT_EQ(device.GetStyleIndex(), 2);
}

// Ignoring a bit works on keys that are already down as well as on later ones: D is dropped and
// Space never arrives. InjectKey goes past the filter, and its press shows up with the next frame.
TEST_F(Device, IgnoredKeysAreLetGoButCanStillBeInjected) {
    Key(SDLK_d, true);
    Frame();
    device.keys.SetIgnoredKeys(VirtualKey::Right | VirtualKey::Confirm);
    Key(SDLK_SPACE, true);
    Frame();
    EXPECT_EQ(device.keys.GetHeldKeys(), 0u);
    device.keys.InjectKey(VirtualKey::Confirm);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Confirm));
}

// Escape looks for a command whose label leads back. Here that is "CLOSE", the third, so Soft3 is
// pressed and the screen itself gets no request to go back. M finds "Menu", the fourth, in the
// same way.
TEST_F(Device, EscapePressesTheCommandThatLeadsBack) {
    device.labels.SetCommandLabels(u"Build", nullptr, u"CLOSE", u"Menu");
    device.labels.ApplyCommandLabels();
    Key(SDLK_ESCAPE, true);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::BackRequest));
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Soft3));
    EXPECT_EQ(screen->backKeys, 0);
    // Escape is still down, yet Soft3 is gone: the command gets a tap of one frame, not a hold.
    Frame();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Soft3));

    Key(SDLK_m, true);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Soft4));
    Key(SDLK_m, false);
    Key(SDLK_x, true);
    Frame();
    Key(SDLK_x, false);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Soft4)) << "X stands in for a button of the pad";

    // Now no label leads back. Escape and the right mouse button each ask the screen itself
    // instead, which makes two requests, and Clear is pressed. Escape has to come up first, as
    // only a new press counts.
    device.labels.SetCommandLabels(u"Build", u"", nullptr, nullptr);
    device.labels.ApplyCommandLabels();
    Key(SDLK_ESCAPE, false);
    Frame();
    Key(SDLK_ESCAPE, true);
    Mouse(SDL_BUTTON_RIGHT, true, 0, 0);
    Frame();
    EXPECT_EQ(screen->backKeys, 2);
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Clear));
}

// Once another window has the focus, the releases of these keys and buttons never arrive. The
// device must end them by itself, and the view gets a cancel at the last position, not a release
// that would look like a click.
TEST_F(Device, NothingHangsWhenTheFocusGoesInTheMiddle) {
    Key(SDLK_d, true);
    Mouse(SDL_BUTTON_LEFT, true, 10, 20);
    Mouse(SDL_BUTTON_RIGHT, true, 10, 20);
    Frame(2);  // one for each button
    MoveMouse(30, 20);
    Frame(2);
    EXPECT_EQ(view->TakeSamples(), "press 10:20, drag 30:20");
    EXPECT_EQ(device.keys.GetHeldKeys(), VirtualKey::Right | VirtualKey::Clear);

    TurnToAnotherWindow();
    Frame();
    EXPECT_EQ(view->TakeSamples(), "cancel 30:20");
    EXPECT_EQ(device.keys.GetHeldKeys(), 0u);
    EXPECT_FALSE(device.keyGroups.AnyKeyHeld() || device.HasPointerActivity());
}

// While a screen names a taker, keys go into that history and not into device.keys. The taker
// advances its own frames, so a new state shows only after AdvanceFrame.
TEST_F(Device, KeysGoToWhoeverHasTheFocusAndHangNowhere) {
    {
        KeyHistory node;
        screen->taker = &node;
        Key(SDLK_d, true);
        Frame();
        node.AdvanceFrame();
        EXPECT_TRUE(node.KeyPressed(VirtualKey::Right));
        EXPECT_FALSE(device.keys.KeyPressed(VirtualKey::Right));

        // D stays down throughout. Without the focus the node must lose the key all the same, or
        // it would hold it for ever.
        screen->taker = nullptr;
        Frame();
        node.AdvanceFrame();
        EXPECT_FALSE(node.KeyHeld(VirtualKey::Right));
        screen->taker = &node;
        // Hands the node to the device directly as well. The node ends with this block while D is
        // still down, and the Frame after it must neither reach for it nor pass the held key on to
        // device.keys.
        device.keys.SetFocusedKeyHistory(&node);
        Frame();
        screen->taker = nullptr;
    }
    Frame();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Right));
}

// A lock for held keys hides them at once and ends in the frame after the last one comes up. A
// timed lock ends by the clock, with no call to lift it.
TEST_F(Device, LocksEndByThemselves) {
    Key(SDLK_d, true);
    Frame();
    device.inputLock.LockUntilKeysReleased();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Right));
    Key(SDLK_d, false);
    Frame();
    EXPECT_FALSE(device.inputLock.IsInputLocked());

    Key(SDLK_d, true);
    Key(SDLK_d, false);
    Frame();
    device.inputLock.LockUntilKeysReleased();
    EXPECT_FALSE(device.keys.KeyPressed(VirtualKey::Right)) << "the shortest tap is locked out too";
    // Ends the lock of the tap before the timed one starts, so that the next checks concern the
    // time alone.
    Frame();

    device.inputLock.LockInputFor(100);
    Frame();
    EXPECT_TRUE(device.inputLock.IsInputLocked());
    Frame();
    EXPECT_FALSE(device.inputLock.IsInputLocked());

    // A lock with that much time left is taken as none, so a jump of the clock cannot shut out
    // input for long.
    device.inputLock.LockInputFor(15'000);  // as after the clock was set back
    EXPECT_FALSE(device.inputLock.IsInputLocked());
}

// Enter is still down after ReleaseInput, and later frames must not bring it back, or one press
// would act on two screens. It takes a release and a new press to count again.
TEST_F(Device, AChangeOfScreensLetsGoOfAllKeys) {
    Key(SDLK_RETURN, true);
    Frame();
    device.ReleaseInput();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Confirm));
    Frame(2);
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Confirm));

    Key(SDLK_RETURN, false);
    Frame();
    Key(SDLK_RETURN, true);
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Confirm));
}

TEST_F(Device, TheWheelStandsForTheArrowsThatScreensAskFor) {
    // The answer doesn't matter; the question itself tells the device that this screen listens for
    // Up, so the wheel stands for Up and Down.
    device.keys.KeyRepeated(VirtualKey::Up);
    for (int step = 0; step < 2; ++step) {  // each step counts, without the delay of keys
        Wheel(1);
        Frame();
        EXPECT_TRUE(device.keys.KeyRepeated(VirtualKey::Up));
    }
    Frame();
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Up));

    // Without a question since the last frame the wheel turns sideways, and -1 means Right. That
    // choice then sticks: asking for Up afterwards no longer changes it.
    Frame();  // nobody has asked for Up
    Wheel(-1);
    Frame();
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Right));
    device.keys.KeyHeld(VirtualKey::Up);
    Wheel(-1);
    Frame();
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Right));  // stays so as long as this screen is on top

    // Another screen on top starts afresh. It asks for Up before the wheel turns, so -1 is Down
    // here.
    stack.Push(MakeRef<ListeningScreen>());
    device.keys.KeyHeld(VirtualKey::Up);
    Wheel(-1);
    Frame();
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Down));
}

// Forty turns of 0.02 add up to 0.8 and have to give four steps, one for about every ten turns.
// The remainder must therefore be kept between frames instead of being rounded away.
TEST_F(Device, SmallTurnsOfTheWheelAddUpToSteps) {
    int steps = 0;
    for (int frame = 0; frame < 40; ++frame) {
        device.keys.KeyHeld(VirtualKey::Up);  // asks for it
        SDL_Event turn = {.type = SDL_MOUSEWHEEL};
        turn.wheel.preciseY = 0.02f;  // as touch pads do
        Push(turn);
        Frame();
        steps += device.keys.KeyRepeated(VirtualKey::Up);
    }
    EXPECT_EQ(steps, 4);
}

// One wheel step acts as a pinch: a finger at 512, a second one 500 to its right, which then moves
// out to 540. No arrow key may come of it.
TEST_F(Device, TheWheelMovesTwoFingersApartWhereItZooms) {
    view->wheelUse = WheelUse::Zoom;
    Wheel(1);
    Frame();
    EXPECT_EQ(view->TakeSamples(), "press 512:1, added 512:1 1012:1, drag 512:1 1052:1");
    EXPECT_EQ(device.keys.GetHeldKeys(), 0u);
    device.PollPadButtons();  // as for a new screen, in the same frame
    // The two fingers stay down for nine more frames without a sound and lift in the tenth.
    Frame(9);
    EXPECT_EQ(view->TakeSamples(), "");
    Frame();
    EXPECT_EQ(view->TakeSamples(), "removed 512:1 1052:1");
}

// The window is only 480 wide, less than the 500 between the two fingers in the test before, so
// the pinch has to find room in another way.
class SmallDevice : public Device {
protected:
    SmallDevice() : Device({.size = {480, 360}, .visible = false}) {}
};

TEST_F(SmallDevice, TheWheelZoomsHereToo) {
    view->wheelUse = WheelUse::Zoom;
    view->SetScale(150);
    // At scale 150 the region of 320 by 240 units covers the whole window of 480 by 360. Drawing
    // is what registers it, so frames are shown before the wheel turns.
    view->draw = [&](Graphics2D&) { view->AddTouchRegion(19, 0, 0, 320, 240, 0); };
    ShowFrames(2);
    Wheel(1);
    ShowFrames(1);
    EXPECT_EQ(std::ranges::count(view->events, Text(u"pinch on 19:0")), 1);
}

// Over a blocking region the right button reaches the view as a press of its own and must not also
// ask the screen to go back.
TEST_F(Device, TheRightButtonIsALeftOneOverBlockingRegions) {
    view->draw = [&](Graphics2D&) {
        view->AddTouchRegion(1, 0, 0, 50, 50, 0, LayoutOptionPool::GetOfKind(LayoutOptions::Blocking));
    };
    ShowFrames(1);
    Click(SDL_BUTTON_RIGHT, 10, 10);
    EXPECT_EQ(view->TakeSamples(), "press right 10:10, release 10:10");
    EXPECT_EQ(screen->backKeys, 0);

    // Elsewhere it opens the menu for who has the commands on letters, if one of the first two is that.
    PrefsStore::SetString(u"ShiftKeys", u"off");
    for (const int32_t label : {1, 2}) {
        // Clears all four labels first, so that "Menu" from the round before is gone. Labels count
        // from 0: number 1 is among the first two and gives Soft2, number 2 is not and leaves the
        // button at Clear.
        device.labels.SetCommandLabels(u"", u"", u"", u"");
        device.labels.SetCommandLabel(label, u"Menu");
        Mouse(SDL_BUTTON_RIGHT, true, 60, 10);
        Frame();
        EXPECT_EQ(device.keys.GetHeldKeys(), label == 1 ? VirtualKey::Soft2 : VirtualKey::Clear);
        EXPECT_TRUE(device.mouse.IsDesktopPointerHeld());
        Mouse(SDL_BUTTON_RIGHT, false, 60, 10);
        Frame();
    }
}

// Shift is down for both clicks and only the preference changes between them. It takes both
// together to keep the mouse from the view.
TEST_F(Device, TheViewsGetNoMouseWhileALayoutIsMeasured) {
    Key(SDLK_LSHIFT, true);
    Click(SDL_BUTTON_LEFT, 10, 10);
    EXPECT_EQ(view->TakeSamples(), "press 10:10, release 10:10");
    PrefsStore::SetString(u"ControlKeys", u"on");
    Click(SDL_BUTTON_LEFT, 10, 10);
    EXPECT_EQ(view->TakeSamples(), "");
}

TEST_F(Device, ViewsKnowWhereTheMouseRestsUntilAKeyIsUsed) {
    view->SetOrigin(100, 0);
    view->SetScale(200);
    // The arguments are the corner of the content, the answer to give once keys are in use, the
    // scroll offset and the scale of the content in percent.
    const auto inContent = [&] { return view->GetMousePointInContent({10, 10}, {-1, -1}, {1000, 0}, 50); };
    MoveMouse(160, 40);
    Frame();
    // The view starts at 100 and has scale 200, so the mouse at 160:40 is at (160 - 100) / 2 = 30
    // and 40 / 2 = 20.
    EXPECT_EQ(view->GetMousePoint(), (IntPair{30, 20}));
    // From 30:20 the corner 10:10 is taken off, the rest is divided by 0.5 and the offset added:
    // 20 / 0.5 + 1000 = 1040 and 10 / 0.5 + 0 = 20.
    EXPECT_EQ(inContent(), (IntPair{1040, 20}));

    Key(SDLK_d, true);
    Frame();
    EXPECT_EQ(inContent(), (IntPair{-1, -1}));
    // While a button is held there is no resting point, not even the one given for keys.
    Mouse(SDL_BUTTON_LEFT, true, 160, 40);
    Frame();
    EXPECT_FALSE(inContent());
}

class Phone : public Device {
protected:
    Phone() : Device({.size = {2436, 1125}}) {}
};

TEST_F(Phone, ViewsKeepClearOfTheNotchWhichAClickMoves) {
    const CommonPack pack;
    // The side of the cutout is static and a click below changes it, so the guard puts the old
    // value back for later tests.
    const ScopedValue<int32_t> side(Display::cutoutSide, Display::CutoutLeft);
    const auto margins = [&] {
        const auto [left, top, right, bottom] = view->GetSafeMargins();
        return std::vector{left, top, right, bottom};
    };
    view->SetScale(450);
    // One pixel short of the window's height. The side margin applies only to a view that reaches
    // down to the edge, while the bottom margin applies in both cases.
    view->SetSize(2436, 1124);
    EXPECT_EQ(margins(), (std::vector{0, 0, 0, 14})) << "ends above the edge";
    view->SetHeight(1125);
    EXPECT_EQ(margins(), (std::vector{20, 0, 0, 14}));

    // 562 is half the height, where the notch sits. At that height x = 70 is just outside it and
    // 69 just inside, and 10:100 is too far up. Only the click inside moves the cutout to the
    // other side.
    Click(SDL_BUTTON_LEFT, 70, 562);
    Click(SDL_BUTTON_LEFT, 10, 100);
    EXPECT_EQ(view->GetCutoutSide(), Display::CutoutLeft) << "both beside it";
    Click(SDL_BUTTON_LEFT, 69, 562);
    EXPECT_EQ(margins(), (std::vector{0, 0, 20, 14}));

    // A white view makes whatever is painted over it show up as dark, so reading the red channel
    // alone is enough.
    view->draw = [](Graphics2D& g) { g.ClearTarget(ColorArgb(255, 255, 255)); };
    ShowFrames(1);
    const auto isCovered = [&](int x, int y) {
        uint8_t pixel[4];
        application.GetWindow().GetRenderer().ReadPixels(nullptr, {x, y, x + 1, y + 1}, pixel);
        return pixel[0] < 128;
    };
    // The notch now on the right, two of the rounded corners and the bar at the bottom. The points
    // that must stay clear are where the notch was before and just beside where it is now.
    EXPECT_TRUE(isCovered(2400, 562) && isCovered(10, 10) && isCovered(2425, 1115) && isCovered(1218, 1090));
    EXPECT_FALSE(isCovered(30, 562) || isCovered(2436 - 90, 562));
}

TEST_F(Device, ThePadPressesKeysAndMovesAPointer) {
    const int index = SDL_JoystickAttachVirtual(
        SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX, SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(index, 0) << SDL_GetError();
    // Lets the device notice the new pad before any button is pressed.
    Frame();
    SDL_Joystick* pad = SDL_JoystickOpen(index);
    const auto press = [&](int button, bool down) {
        SDL_JoystickSetVirtualButton(pad, button, down);
        Frame();
    };

    press(SDL_CONTROLLER_BUTTON_A, true);
    // A counts as held as soon as it is down, but as pressed only once it comes up. The D-pad
    // below counts as pressed at once.
    EXPECT_TRUE(device.keys.KeyHeld(0x1001));
    EXPECT_FALSE(device.keys.KeyPressed(0x1001));
    press(SDL_CONTROLLER_BUTTON_A, false);
    EXPECT_TRUE(device.keys.KeyPressed(0x1001));
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Confirm));
    press(SDL_CONTROLLER_BUTTON_DPAD_DOWN, true);
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Down));
    press(SDL_CONTROLLER_BUTTON_DPAD_DOWN, false);

    const TemporaryFolder folder;
    // Lines without a value, with a number out of range or with no number must not spoil the rest,
    // nor may blanks and a carriage return. The stream is a temporary, so the file is closed
    // before the bindings read it.
    std::ofstream(folder / "buttons") << "nonsense\nup = 99\nsoft1=4\r\n confirm =x";
    const KeyBindings bindings(folder / "buttons");
    press(SDL_CONTROLLER_BUTTON_Y, true);
    EXPECT_TRUE(bindings.IsHeld(static_cast<int32_t>(engine::Key::LeftShift)));
    EXPECT_FALSE(bindings.IsHeld(static_cast<int32_t>(engine::Key::KeypadEnter)));
    press(SDL_CONTROLLER_BUTTON_Y, false);

    // Start turns the cursor on. From here on the D-pad moves it instead of pressing arrows, and A
    // clicks.
    press(SDL_CONTROLLER_BUTTON_START, true);
    press(SDL_CONTROLLER_BUTTON_START, false);
    ASSERT_TRUE(device.cursor.IsCursorPointer());
    press(SDL_CONTROLLER_BUTTON_DPAD_RIGHT, true);
    EXPECT_EQ(device.cursor.GetCursorPosition()->x, 640 + 12);
    EXPECT_FALSE(device.keys.KeyHeld(VirtualKey::Right));
    // The D-pad is still down, so this frame moves the cursor by another 12, from 652 to 664, and
    // the press lands there.
    press(SDL_CONTROLLER_BUTTON_A, true);
    press(SDL_CONTROLLER_BUTTON_DPAD_RIGHT, false);
    press(SDL_CONTROLLER_BUTTON_A, false);
    EXPECT_EQ(view->TakeSamples(), "press 664:360, release 664:360");

    press(SDL_CONTROLLER_BUTTON_A, true);
    // The cursor goes away while A is down. The view must still get its release, as the later one
    // of the button no longer belongs to a pointer.
    device.cursor.CycleCursorMode();
    Frame();
    EXPECT_EQ(view->TakeSamples(), "press 664:360, release 664:360");
    press(SDL_CONTROLLER_BUTTON_A, false);
    device.cursor.CycleCursorMode();

    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MAX);
    // Long enough to run into the lower edge, where the cursor stops 8 pixels short of the height
    // of 720.
    Frame(20);
    EXPECT_EQ(device.cursor.GetCursorPosition()->y, 720 - 8);

    // A press that the lock hides still ends.
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_JOYSTICK_AXIS_MAX);
    Frame();
    EXPECT_TRUE(device.keys.KeyHeld(VirtualKey::Num0));
    // The trigger comes up while the lock is on. When the lock has run out, Num0 must not turn up
    // as still held.
    device.inputLock.LockInputFor(60);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERLEFT, 0);
    Frame(3);
    EXPECT_EQ(device.keys.GetHeldKeys(), 0u);

    SDL_JoystickClose(pad);
    SDL_JoystickDetachVirtual(index);
}

// Goes through three starts: one that records, one that does neither, and one that replays. The
// save slot holds 1 while recording and is set to 2 before the replay, which shows whose files
// each run sees.
TEST_F(Device, ARecordedRunPlaysAgain) {
    const StoragePaths saves(DataKind::Saves);
    saves.WriteBytes(u"folder/slot", {1});
    /// What screens see of a run: the pointer, the keys held and the requests to go back, frame by frame.
    const auto play = [&](const std::function<void(int frame)>& act) {
        // The screen lives on from the recorded run to the replayed one, so requests to go back
        // are counted from the start of each.
        const int backKeysBefore = screen->backKeys;
        std::vector<std::string> seen;
        for (int frame = 0; frame < 12; ++frame) {
            act(frame);
            Frame();
            seen.push_back(view->TakeSamples() + "; " + std::to_string(device.keys.GetHeldKeys()) + "; " +
                           std::to_string(screen->backKeys - backKeysBefore));
        }
        return seen;
    };

    PrefsStore::SetString(u"recorder.record", u"on");
    InputRecordReplay::Init();
    EXPECT_EQ(RandomSource().NextInt(), RandomSource(0).NextInt()) << "the same in each run";
    Frame();  // before the first screen nothing is recorded
    InputRecordReplay::OnScreenPushed(typeid(*screen));
    // A drag from frame 1 to 3, a right click from 5 to 7 and a wheel step in 9. Frames without
    // events in between check that the timing is kept too.
    const auto recorded = play([&](int frame) {
        if (frame == 1 || frame == 3) Mouse(SDL_BUTTON_LEFT, frame == 1, 10 * frame, 20);
        if (frame == 2) MoveMouse(25, 21);
        if (frame == 5 || frame == 7) Mouse(SDL_BUTTON_RIGHT, frame == 5, 30, 20);
        if (frame == 9) Wheel(-1);
    });
    EXPECT_EQ(recorded[1], "press 10:20; 0; 0");
    EXPECT_EQ(recorded[5], "; " + std::to_string(VirtualKey::Clear) + "; 1");
    EXPECT_EQ(recorded[9], "; " + std::to_string(VirtualKey::Right) + "; 1");
    ASSERT_TRUE(InputRecordReplay::Finish());

    InputRecordReplay::Init();
    EXPECT_EQ(InputRecordReplay::GetActiveMode(), InputRecordReplay::Off) << "asked for one run only";
    saves.WriteBytes(u"folder/slot", {2});

    PrefsStore::SetString(u"recorder.replay", u"latest");
    InputRecordReplay::Init();
    // Made after the replay has begun, so it leads to the files as they were when recording. The
    // older "saves" still leads to the real ones.
    const StoragePaths replayed(DataKind::Saves);
    EXPECT_EQ(replayed.ReadBytes(u"folder/slot")[0], 1);
    InputRecordReplay::OnScreenPushed(typeid(*screen));
    // No events are sent this time; all that is seen must come from the recording.
    EXPECT_EQ(play([](int) {}), recorded);
    // Changes made during a replay stay in its own copy. The real slot keeps its 2, both through
    // the old paths and through paths made after Finish.
    replayed.WriteBytes(u"folder/slot", {3});
    replayed.Delete(u"folder/slot");
    EXPECT_FALSE(InputRecordReplay::Finish());
    EXPECT_EQ(saves.ReadBytes(u"folder/slot")[0], 2);
    EXPECT_EQ(StoragePaths(DataKind::Saves).ReadBytes(u"folder/slot")[0], 2);

    PrefsStore::DeleteAll();
    InputRecordReplay::Init();
    saves.Delete(u"folder/slot");
}

// This form starts straight with the number of frames. Each frame then has five floats, the third
// and fourth being the pointer's position, and three flag bytes, the first of which says that the
// pointer is down.
TEST_F(Device, ARecordingOfTheFirstFormWaitsForTheStartUpToEnd) {
    constexpr int32_t FrameCount = 11;
    ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, FrameCount);
    for (int32_t frame = 0; frame < FrameCount; ++frame) {
        for (const float value : {0, 0, 10, 20, 0}) BinarySerializer::WriteSingle(output, value);
        for (const int32_t flag : {frame == 0, false, false}) output.WriteByte(flag);
    }
    engine::Files::Write(engine::Folders::State() / "recordings/old.input", output.ToByteArray().Span());
    GameConfig::DevelopmentMode = true;
    GameConfig::DebugLanguageLabel = true;
    PrefsStore::SetString(u"recorder.replay", u"old");
    InputRecordReplay::Init();

    // Twenty frames on this screen are more than the recording's eleven. If they used it up,
    // nothing would be left when the next screen comes, so the replay may begin only there.
    struct BootScreen : ListeningScreen {};
    InputRecordReplay::OnScreenPushed(typeid(BootScreen));
    Frame(20);
    EXPECT_EQ(view->TakeSamples(), "");
    EXPECT_FALSE(InputRecordReplay::IsReplayOver());
    InputRecordReplay::OnScreenPushed(typeid(*screen));
    Frame(FrameCount);
    EXPECT_EQ(view->TakeSamples(), "press 10:20, release 10:20");
    EXPECT_TRUE(InputRecordReplay::IsReplayOver());

    InputRecordReplay::Finish();
    PrefsStore::DeleteAll();
    InputRecordReplay::Init();
}

// Positions of fingers are fractions of the window of 1280 by 720, so 0.25 is 320 and 0.75 is 960.
// The first finger presses and the second is only added to it, even if both come in the same
// frame.
TEST_F(Device, FingersPressAloneAndJoinTogether) {
    Finger(SDL_FINGERDOWN, 1, 0.5f, 0.5f);
    Finger(SDL_FINGERDOWN, 2, 0.25f, 0.5f);
    Frame();
    EXPECT_EQ(view->TakeSamples(), "press 640:360, added 320:360");

    Finger(SDL_FINGERMOTION, 1, 0.75f, 0.5f);
    Finger(SDL_FINGERUP, 2, 0.25f, 0.5f);
    Frame();
    EXPECT_EQ(view->TakeSamples(), "drag 960:360, removed 320:360");

    // The cancel names both fingers, also the one lifted in this very frame. After it the late
    // release of the first finger must not reach the view.
    device.ReleaseInput();
    EXPECT_EQ(view->TakeSamples(), "cancel 960:360 320:360");
    Finger(SDL_FINGERUP, 1, 0.75f, 0.5f);
    Frame();
    EXPECT_EQ(view->TakeSamples(), "");

    Frame();
    Finger(SDL_FINGERDOWN, 1, 0.5f, 0.5f);
    Frame();
    Finger(SDL_FINGERUP, 1, 0.5f, 0.5f);
    Frame();
    EXPECT_EQ(view->TakeSamples(), "press 640:360, release 640:360");
}

TEST_F(Device, OpensPagesOfTheWebAndNothingElse) {
    const TemporaryFolder folder;
    const std::filesystem::path browser = folder / "xdg-open", opened = folder / "opened";
    // Stands in for the system's browser and notes the address it gets. It writes to another name
    // and renames the result, so the wait below never finds a half-written file. A path goes into
    // a stream in quotes, which keeps it one word for the shell.
    std::ofstream(browser) << "#!/bin/sh\nprintf %s \"$1\" > " << opened << ".new\nmv " << opened << ".new "
                           << opened << "\n";
    std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
    // The folder comes first so that this script is found before any real one; the rest of the
    // path is still needed for mv.
    const std::string path = folder.Path().string() + ":" + getenv("PATH");
    const EnvironmentGuard withBrowser("PATH", path.c_str());

    // Refused are an empty address, other schemes or none, blanks and line breaks, and a scheme
    // without a host. The screen must not hear of them either.
    for (const Text& address : {Text(u""),
                                Text(u"file:///etc/passwd"),
                                Text(u"example.org"),
                                Text(u"https://a b"),
                                Text(u"http://a\n"),
                                Text(u"javascript:alert(1)"),
                                Text(u"https://")})
        EXPECT_FALSE(device.webPages.OpenUrl(address)) << address;
    EXPECT_TRUE(screen->openedPage.IsNull());

    // The $(b) has to arrive as it is, so no shell may expand it on the way. The screen is told
    // the address as given, while the browser's copy gets the language added to the query, ahead
    // of the fragment.
    EXPECT_TRUE(device.webPages.OpenUrl(u"https://example.org/help?id=1&a=$(b)#top"));
    EXPECT_EQ(screen->openedPage, u"https://example.org/help?id=1&a=$(b)#top");
    // The browser runs as a process of its own, so this waits for its file, up to 500 times 10 ms,
    // or about 5 seconds.
    for (int i = 0; i < 500 && !std::filesystem::exists(opened); ++i) SDL_Delay(10);
    std::string address;
    std::getline(std::ifstream(opened), address);
    EXPECT_EQ(address, "https://example.org/help?id=1&a=$(b)&lang=en#top");
}

// The link comes from the table row for the address's host: a row in the player's own language
// wins over another one, and the first with a link wins among equals. If there is no row or no
// table, nothing opens.
TEST_F(Device, BuildsOfKind3TakeTheLinksOfTheTable) {
    struct : engine::PlatformClient {
        bool OpenOverlayPage(const std::string& /*address*/) override { return true; }
    } overlay;
    struct : WebResourceClient {
        Array<LocalTableRow> GetTableRows(bool, bool) override {
            if (fails) throw IoError("no table");
            const auto row = [](const Text& language, const Text& host, const Text& link) {
                LocalTableRow made;
                made.language = language, made.secondIdentifier = host, made.link = link;
                return made;
            };
            // Chosen by the current language, so that the test holds whichever one is set.
            const Text own = TextResources::IsBaseLanguage() ? Text(u"ja") : Text(u"en");
            const Text other = TextResources::IsBaseLanguage() ? Text(u"en") : Text(u"ja");
            return {row(own, u"a.org", u""),
                    row(other, u"a.org", u"1"),
                    row(own, u"A.ORG", u"2"),
                    row(own, u"a.org", u"3"),
                    row(other, u"b.org", u"4")};
        }
        bool fails = false;
    } client;
    engine::PlatformClient::Set(&overlay);
    GameConfig::BuildKind = 3;
    GameConfig::SiteAddress = u"https://example.org/";

    // The port is not part of the host to look up. For a.org the first row has no link and the
    // second is in the other language, so "A.ORG" with 2 wins regardless of case, ahead of 3.
    EXPECT_TRUE(device.webPages.OpenUrl(u"https://a.org:80/x"));
    EXPECT_TRUE(screen->openedPage.StartsWith(u"https://example.org/store/") &&
                screen->openedPage.EndsWith(u"/2"));
    // b.org has a row in the other language only, which is better than none.
    EXPECT_TRUE(device.webPages.OpenUrl(u"https://b.org"));
    EXPECT_TRUE(screen->openedPage.EndsWith(u"/4"));
    EXPECT_FALSE(device.webPages.OpenUrl(u"https://c.org"));
    EXPECT_TRUE(MessageDialog::GetCurrent());
    // An error while loading the table must end in a plain refusal and not leave OpenUrl as an
    // exception.
    client.fails = true;
    EXPECT_FALSE(device.webPages.OpenUrl(u"https://a.org"));

    MessageDialog::Drop();
    // The overlay is a local of this test, so the global pointer to it has to go before the test
    // ends.
    engine::PlatformClient::Set(nullptr);
}

// The scale in percent is the smaller of width / 320 and height / 240. 1024 by 768 gives 3.2 both
// ways, thus 320. The upright 768 by 1024 is limited by its width to 2.4, and its canvas is cut to
// 240 * 2.4 = 576 high. Wide windows keep their full width unless the cap is on, which ends it at
// 2.5 times the height: 1080 * 2.5 = 2700.
TEST(Display, TheCanvasFitsEveryWindow) {
    const struct {
        engine::Size window;
        bool cap;
        int32_t width, height;
        float scale;
    } cases[] = {
        {{1920, 1080}, false, 1920, 1080, 450},
        {{1024, 768}, false, 1024, 768, 320},
        {{768, 1024}, false, 768, 576, 240},
        {{3440, 1080}, false, 3440, 1080, 450},
        {{3440, 1080}, true, 2700, 1080, 450},
        {{480, 360}, false, 480, 360, 150},
    };
    AppHost host;
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message()
                     << c.window.width << " x " << c.window.height << (c.cap ? ", cut" : ""));
        // A new window for each round, gone at its end, while the host is shared by all of them.
        const engine::Application application({.size = c.window, .visible = false});
        Display::SetCapCanvasWidth(c.cap);
        EXPECT_EQ(Display::GetCanvasWidth(), c.width);
        EXPECT_EQ(Display::GetCanvasHeight(), c.height);
        EXPECT_EQ(Display::GetLayoutScale(), c.scale);
    }
    // The cap is a static setting and would otherwise stay for the tests that follow.
    Display::SetCapCanvasWidth(false);
}

}  // namespace vorel
