/*
 * Plays pad and mouse input into a test device, advances it frame by frame, and checks the
 * resulting keys, vibration, pictures and screens. The fixture registers a fake platform client
 * whose public fields the tests set to choose the kind of pad and what an action is bound to.
 * Button pictures are files in the client's temporary folder, written by the test that needs them.
 * Tests about real pad properties attach a virtual SDL joystick, run a frame and detach it again
 * before they end.
 */
#include <gtest/gtest.h>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Files.h"
#include "engine/program/PlatformClient.h"
#include "library/device/pad/AchievementTestScreen.h"
#include "library/device/pad/PadInput.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/CommonPack.h"
#include "tests/TemporaryFolder.h"
#include "tests/library/device/TestDevice.h"
#include "tests/library/graphics/MakePng.h"

namespace vorel {
namespace {

class PadTest : public Device {
protected:
    struct Client : engine::PlatformClient {
        // Registers itself for the length of one test. The destructor takes the pointer back, so
        // that no later test reaches a client that is gone.
        Client() { Set(this); }
        ~Client() override { Set(nullptr); }

        bool OpenOverlayPage(const std::string& /*address*/) override { return true; }
        void ShowBindingPanel() override { ++panels; }
        bool IsControllerConnected() const override { return kind != 0; }
        int GetPadKind() const override { return kind; }
        // The answer is the same for whichever action is asked. No value means that the action is
        // bound to nothing.
        std::optional<int> FindOrigin(std::string_view /*action*/) const override { return origin; }
        std::filesystem::path GetGlyphFile(int number) const override { return File("light", number); }
        std::filesystem::path GetStandardGlyphFile(int button) const override {
            // Standard pictures start at 400, so button 0 is the file 400.png in the folder of the
            // light look.
            return File("light", 400 + button);
        }
        std::filesystem::path File(const char* look, int number) const {
            return folder.Path() / look / (std::to_string(number) + ".png");
        }

        TemporaryFolder folder;
        int panels = 0, kind = 0;
        std::optional<int> origin;
    } client;
    const CommonPack pack;
};

// Both events arrive before the frame, so the button is already up when it is looked at. It still
// has to count as pressed, held and released in that frame, or quick presses would get lost.
TEST_F(PadTest, TheShortestPressCounts) {
    Pad(SDL_CONTROLLER_BUTTON_A, true);
    Pad(SDL_CONTROLLER_BUTTON_A, false);
    Frame();
    EXPECT_TRUE(NamedKeyInput::Pressed("0") && NamedKeyInput::Held("0") && NamedKeyInput::Released("0"));
    // Names that are no number, or a number without a button, are simply not held. They don't
    // throw, unlike the negative index in the next test.
    EXPECT_FALSE(NamedKeyInput::Held("") || NamedKeyInput::Held("0x") || NamedKeyInput::Held("99"));
    Frame();
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Confirm));
}

TEST_F(PadTest, ButtonsCanBeSwappedBlockedAndForgotten) {
    device.pad.SetConfirmCancelSwapped(true);
    Pad(SDL_CONTROLLER_BUTTON_B, true);
    Frame(3);
    // An index that is higher by PadButtonCount is accepted as well. The three frames are counted
    // exactly: held for 3 is true, for 4 it is not.
    EXPECT_TRUE(device.pad.PadButtonHeldFor(1 + PadButtons::PadButtonCount, 3));
    EXPECT_FALSE(device.pad.PadButtonHeldFor(1, 4));
    EXPECT_THROW(device.pad.PadButtonHeld(-1), IndexError);
    device.pad.SetPadInputBlocked(true);
    EXPECT_FALSE(device.pad.PadButtonHeld(1));
    // Blocking hides the button from PadButtonHeld but leaves its count of frames alone, so the
    // button isn't new when the block ends.
    EXPECT_EQ(device.pad.PadButtonHeldFrames(1), 3);
    device.pad.SetPadInputBlocked(false);
    Pad(SDL_CONTROLLER_BUTTON_B, false);
    Frame();
    // With the two buttons swapped, B gives the confirm key.
    EXPECT_TRUE(device.keys.KeyPressed(VirtualKey::Confirm));

    Pad(SDL_CONTROLLER_BUTTON_A, true);
    Frame();
    // A stands for going back while swapped. Once its press is forgotten, letting go of it must
    // not count as a back key.
    device.pad.ResetPadButtons();
    Pad(SDL_CONTROLLER_BUTTON_A, false);
    Frame();
    EXPECT_EQ(screen->backKeys, 0);
}

TEST_F(PadTest, VibratesForAsLongAsItIsAsked) {
    int strength = 0;
    SDL_VirtualJoystickDesc description = {};
    description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    description.naxes = SDL_CONTROLLER_AXIS_MAX;
    description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    // SDL hands this pointer to the Rumble callback, which writes the strength it is asked for
    // through it.
    description.userdata = &strength;
    description.Rumble = [](void* noted, Uint16 low, Uint16 /*high*/) {
        *static_cast<int*>(noted) = low;
        // Zero reports success to SDL.
        return 0;
    };
    const int index = SDL_JoystickAttachVirtualEx(&description);
    ASSERT_GE(index, 0) << SDL_GetError();
    // Gives the device a frame to notice the new joystick before it is asked to vibrate.
    Frame();

    device.VibrateFor();
    EXPECT_EQ(strength, 0) << "the desktop keeps still";
    GameConfig::DesktopMode = false;
    device.VibratePattern(std::array<int64_t, 2>{50, 100});
    // The motor runs after the second frame of the pattern and is still after the third, without
    // being told to stop.
    Frame(2);
    EXPECT_GT(strength, 0);
    Frame();
    EXPECT_EQ(strength, 0);

    // Without a duration the vibration goes on, here for 20 frames, until Shutdown ends it.
    PadInput::Vibrate();
    Frame(20);
    EXPECT_GT(strength, 0);
    PadInput::Shutdown();
    EXPECT_EQ(strength, 0);
    // The joystick holds a pointer to the local `strength`, so it has to go before the test
    // returns.
    SDL_JoystickDetachVirtual(index);
}

// The vendor and product numbers are all that differs between the descriptions. For each pad the
// icons of two buttons are drawn, each followed by the frame of the key pattern that it should
// equal: A gives frame 0 on the first pad, 36 on the second and 1 on the third.
TEST_F(PadTest, PromptsShowWhatIsPrintedOnThePad) {
    const struct {
        const char* name;
        uint16_t vendor, product;
        int32_t confirm, bumper;
    } pads[] = {
        {"letters", 0x045e, 0x028e, 0, 6},
        {"shapes", 0x054c, 0x09cc, 36, 40},
        {"crossed letters", 0x057e, 0x2009, 1, 44},
    };
    for (const auto& pad : pads) {
        SCOPED_TRACE(pad.name);
        SDL_VirtualJoystickDesc description = {};
        description.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        description.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
        description.naxes = SDL_CONTROLLER_AXIS_MAX;
        description.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
        description.vendor_id = pad.vendor;
        description.product_id = pad.product;
        const int index = SDL_JoystickAttachVirtualEx(&description);
        ASSERT_GE(index, 0) << SDL_GetError();
        Frame();

        engine::RecordingRenderer renderer;
        Graphics2D g(renderer);
        const KeyframeSpriteAnimation& keys = *AnchoredImageDrawing::GetPattern(CommonPattern::Keys);
        AnchoredImageDrawing::DrawIcon(g, 100, 100, PadButton::A, 0, true);
        keys.DrawAtTime(g, 100, 100, pad.confirm);
        AnchoredImageDrawing::DrawIcon(g, 100, 100, PadButton::LeftBumper, 0, true);
        keys.DrawAtTime(g, 100, 100, pad.bumper);
        const auto calls = renderer.Calls();
        // Calls 0 and 2 are the icons, 1 and 3 the expected frames. The test stops here on another
        // count, as the comparisons below index into the list.
        ASSERT_EQ(calls.size(), 4u);
        const auto place = [&](size_t i) {  // in the picture of all icons
            // All icons share one picture, so the same texture coordinates at the first corner
            // mean the same icon.
            return std::pair(calls[i].vertices.at(0).u, calls[i].vertices.at(0).v);
        };
        EXPECT_EQ(place(0), place(1));
        EXPECT_EQ(place(2), place(3));
        SDL_JoystickDetachVirtual(index);
        // The device has to see that this pad is gone before the next one is attached, so that
        // there is just one at a time.
        Frame();
    }
}

TEST_F(PadTest, TakesThePicturesOfItsButtonsFromTheClient) {
    // Each is as wide as its number.
    for (const int number : {153, 165, 193, 225, 400})
        engine::Files::Write(client.File("light", number), MakePng(number, 1).Span());
    // This picture is 1 wide instead of 165, so a width of 1 tells that the dark look was taken
    // although a light one exists.
    engine::Files::Write(client.File("dark", 165), MakePng(1, 1).Span());
    const auto width = [](const Ref<ImageTexture>& image) { return image ? image->GetDisplayWidth() : 0; };
    ControllerAction& a = PadInput::GetAction(PadInput::A);
    EXPECT_FALSE(a.GetGlyph()) << "the client isn't used";

    GameConfig::SteamEnabled = true;
    // A width of 0 stands for no picture. Without a pad the button falls back to the standard
    // picture, 400 + 0. On kind 10, origin 153 is replaced by 193, while 165 keeps its number and
    // is found in the dark look. The order matters: the unbound case expects the picture that the
    // case before it has loaded.
    const struct {
        const char* name;
        int kind;
        std::optional<int> origin;
        int button, stick, icon;
    } cases[] = {
        {"no pad", 0, {}, 400, 0, 0},
        {"bound", 4, 153, 153, 0, 0},
        {"a pad with crossed buttons", 10, 153, 193, 193, 225},
        {"not crossed, and in the dark look", 10, 165, 1, 1, 225},
        {"unbound: the last one stays", 10, {}, 1, 1, 225},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        client.kind = c.kind;
        client.origin = c.origin;
        EXPECT_EQ(width(a.GetGlyph()), c.button);
        EXPECT_EQ(width(PadInput::GetAction(PadInput::LeftStick).GetGlyph()), c.stick);
        EXPECT_EQ(width(PadInput::GetControllerIcon()), c.icon);
    }
    client.origin = 165;
    const Ref<ImageTexture> known = a.GetGlyph();
    EXPECT_EQ(a.GetGlyph(), known) << "read once";
    client.origin = 7;
    // An origin without a file is an error that reaches the caller, not an empty picture.
    EXPECT_THROW(a.GetGlyph(), IoError);
}

TEST_F(PadTest, InvertsOnlyPicturesThatAreLightAllOver) {
    const Ref<ImageTexture> image = ImageTexture::LoadFromBytes(MakePng(2, 1, ColorArgb(255, 230, 240)));
    // Green is 229 here, one less than in the other pixel. This single value is enough to keep the
    // whole picture as it is.
    image->SetPixelColor(1, 0, ColorArgb(255, 229, 255));
    ControllerAction::InvertLightGlyph(*image);
    EXPECT_EQ(image->GetPixelColor(0, 0), ColorArgb(255, 230, 240));
    // A fully transparent pixel doesn't count as dark, so the picture is now light all over and
    // gets inverted: 255 - 230 = 25 and 255 - 240 = 15.
    image->SetPixelColor(1, 0, ColorArgb(0, 0, 0, 0));
    ControllerAction::InvertLightGlyph(*image);
    EXPECT_EQ(image->GetPixelColor(0, 0), ColorArgb(0, 25, 15));
}

TEST_F(PadTest, ALinkIsGoneOnceItWasUsed) {
    GameConfig::WebPageAddress = u"https://example.org/25";
    view->draw = [](Graphics2D& g) {
        PadInput::DrawButtonGlyph(g, 100, 100, 7);
        PadInput::DrawLinkButton(g, 300, 200, Anchor::Center, 8);
    };
    ShowFrames(2);
    EXPECT_EQ(view->GetActiveRegionCount(), 2);
    Click(SDL_BUTTON_LEFT, 300, 200);
    EXPECT_EQ(screen->openedPage, u"https://example.org/25/link");
    // The view still calls DrawLinkButton in each picture, but after the click it no longer adds a
    // region. Only the button glyph's region remains.
    EXPECT_EQ(view->GetActiveRegionCount(), 1);
}

TEST_F(PadTest, DevelopersHoldTheSettingsButtonForTheTests) {
    GameConfig::SteamEnabled = true;
    view->draw = [](Graphics2D& g) { PadInput::DrawConfigButton(g, 100, 100, 7); };
    ShowFrames(2);
    // The developer's run comes second because nothing here closes the test screen it opens, and
    // each run expects a single screen at its start.
    for (const bool isDeveloper : {false, true}) {
        GameConfig::DevelopmentMode = isDeveloper;
        Mouse(SDL_BUTTON_LEFT, true, 100, 100);
        ShowFrames(1);
        // The hold is not long enough at the next frame, where the stack still has one screen. One
        // frame later it is, and only for developers.
        clock.Advance(2950);
        ShowFrames(1);
        EXPECT_EQ(stack.GetCount(), 1);
        ShowFrames(1);
        EXPECT_EQ(std::dynamic_pointer_cast<AchievementTestScreen>(stack.GetTop()) != nullptr, isDeveloper);
        Mouse(SDL_BUTTON_LEFT, false, 100, 100);
        ShowFrames(1);
        EXPECT_GE(client.panels, 1);
    }
}

TEST_F(PadTest, ThePromptOfTheMouseFadesForEachOfItsMeanings) {
    GameConfig::SteamEnabled = true;
    // Draws the overlay with the given label for the right mouse button and tells whether anything
    // was drawn. The prompts are hidden first, so that one placed by an earlier call can't be
    // mistaken for this one.
    const auto isShownWith = [&](const Text& label) {
        engine::RecordingRenderer renderer;
        Graphics2D g(renderer);
        device.labels.SetCommandLabel(1, label);
        device.prompts.HideButtonPrompts();
        device.prompts.PlaceButtonPrompt(7, 100, 100);
        device.DrawOverlay(g);
        return !renderer.Calls().empty();
    };
    EXPECT_FALSE(isShownWith(u"Build"));
    // Each click counts for the label that is set at that moment. After four the prompt for "Back"
    // is used up, while "Menu" has a count of its own and still shows.
    for (int click = 0; click < 4; ++click) {
        EXPECT_TRUE(isShownWith(u"Back")) << click;
        Click(SDL_BUTTON_RIGHT, 10, 10);
    }
    EXPECT_FALSE(isShownWith(u"Back"));
    EXPECT_TRUE(isShownWith(u"Menu"));
}

}  // namespace
}  // namespace vorel
