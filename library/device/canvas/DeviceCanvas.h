#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "library/device/keys/KeyBindings.h"
#include "library/device/keys/KeyHistory.h"
#include "library/device/keys/VirtualKey.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/storage/files/InputRecording.h"

namespace engine {
enum class Key : int16_t;
}

namespace vorel {

class DeviceDrawing;
class Graphics2D;
class InputLayer;
class LibraryScreen;
struct PointerSample;

/// What a command label means to the player, whatever it says: the keys for going back and for the menu press
/// the command whose label has that meaning.
enum class LabelRole { Back, Menu, Count };

/// The device that the game runs on, as a phone would be: its keys, pointer and pad, the labels of its
/// command keys, its screen, and what lies beyond the program. The host makes the only one. Main thread only,
/// but for `OpenUrl`, `ReleaseInput` and the size.
class DeviceCanvas {
public:
    DeviceCanvas();
    ~DeviceCanvas();
    DeviceCanvas(const DeviceCanvas&) = delete;
    DeviceCanvas& operator=(const DeviceCanvas&) = delete;

    /// Null before the host makes it.
    static DeviceCanvas* GetInstance();

    ColorArgb backgroundColor;  // for `Graphics2D::FillBackground`

    // Keys, for whoever has the key focus: `VirtualKey`s joined by |, or one button of the pad. All answer
    // false while input is locked.
    bool KeyPressed(uint32_t keys);  // takes the press away; a button of the pad counts when it is let go
    bool KeyPressedPeek(uint32_t keys);
    bool KeyHeld(uint32_t keys);
    /// True on the press, and again in each frame once the key was held for so many (-1: the usual delay).
    bool KeyRepeated(uint32_t keys, int32_t delay = -1);
    bool KeyDoubleTapped(uint32_t keys, int32_t window = -1);  // frames between the taps; -1: as usual
    uint32_t GetHeldKeys() { return GetKeyHistory().GetHeldKeys(); }
    uint32_t GetKeyStateFlags() { return GetKeyHistory().GetKeyStateFlags(); }
    bool GetLastKeySource() { return GetKeyHistory().GetLastKeySource(); }
    bool AnyKeyHeld() const { return heldKeyCount > 0; }
    void SetPadRepeatDelay(int32_t frames) { padRepeatDelay = frames; }  // of keys too
    void SetDoubleTapWindow(int32_t frames) { doubleTapWindow = frames; }
    int32_t GetDoubleTapWindow() const { return doubleTapWindow; }

    // The keyboard, by the key codes of the engine
    /// The number of the bit in the virtual keys, by the player's choice of command keys; -1: none.
    static int32_t KeyCodeToBit(int32_t keyCode);
    // As if the player had done it. Without a history: the device's own.
    void OnKeyDown(int32_t keyCode, KeyHistory* history = nullptr);
    void OnKeyUp(int32_t keyCode, KeyHistory* history = nullptr);
    void SetIgnoredKeys(uint32_t keys);             // only the program can press these
    void HoldDigit4(bool on) { holdsDigit4 = on; }  // that digit is held whatever the player does
    // What comes in between has the device's own look at keys and pad as its source
    void BeginInjecting() { injecting = true; }
    void EndInjecting() { injecting = false; }

    // Keys pressed by the program. `VirtualKey::None` does nothing.
    void InjectKey(uint32_t keys);      // for one frame, the next
    void InjectPressed(uint32_t keys);  // at once, until the next frame
    /// Until `ReleaseKeys`. Without `countsAsPress` they are held, but nobody sees them pressed.
    void PressKeys(uint32_t keys, bool countsAsPress = true);
    void ReleaseKeys(uint32_t keys);

    // Key focus
    KeyHistory& GetKeyHistory() { return focusedHistory ? *focusedHistory : ownHistory; }
    /// Where keys go: to the node that takes them, else to the device's own.
    KeyHistory& FindFocusedKeyHistory();
    /// From now on the questions go to this history; null: to the device's own. Returns the one before.
    KeyHistory* SetFocusedKeyHistory(KeyHistory* history);
    static void ForgetKeyHistory(const KeyHistory& history);  // called by each at its end

    // Locks: no key, button or click counts
    bool IsInputLocked();
    bool IsInputLockedForFrame();  // the pad alone
    void LockInputFor(int64_t milliseconds);
    void LockUntilKeysReleased() { lockedWhileKeyHeld = true; }
    void LockUntilPadReleased() { lockedWhilePadHeld = true; }
    void SetPadInputBlocked(bool blocked) { padInputBlocked = blocked; }

    // Pad: 24 buttons; the directions of its sticks are buttons too
    static constexpr int32_t PadButtonCount = 24;
    /// The button that a code of `VirtualKey::PadButton` or `PadStick` names, or -1.
    static int32_t PadIndexForKey(uint32_t key);
    bool PadButtonClicked(int32_t button);   // let go in this frame
    bool PadButtonRepeated(int32_t button);  // as `KeyRepeated`
    bool PadButtonHeld(int32_t button);
    bool PadButtonHeldFor(int32_t button, int32_t frames);
    bool PadAxisPositive(int32_t axis, bool deadZone = false);
    // Whatever is locked
    int32_t PadButtonHeldFrames(int32_t button) const;
    bool ReadPadButton(int32_t button) const;                  // now, not as last polled
    float PadAxis(int32_t axis, bool deadZone = false) const;  // about -1 to 1
    int32_t GetPadButtonKeyCode(int32_t button) const;         // what it types; 0: nothing
    void SetPadButtonKeyCodes(int32_t code8, int32_t code9) { padKeyCodes = {code8, code9}; }
    bool IsConfirmCancelSwapped() const { return confirmCancelSwapped; }
    void SetConfirmCancelSwapped(bool swapped) { confirmCancelSwapped = swapped; }
    int32_t GetConfirmPadButton() const { return confirmCancelSwapped ? 1 : 0; }
    int32_t GetCancelPadButton() const { return confirmCancelSwapped ? 0 : 1; }
    /// The left stick's direction and length; null when it is not pushed far enough.
    std::optional<FloatVector3> GetStickVector(bool applyThreshold = true) const;
    void SetStickThreshold(float threshold) { stickThreshold = threshold; }
    void SamplePadButtons();  // as each poll does after `ClearPadEdges`
    void ClearPadEdges();     // no button is clicked or repeats
    void ResetPadButtons();   // nor has any been held

    // Pointer that the pad moves over the screen
    bool IsCursorPointer() const { return cursorShown; }
    void CycleCursorMode();  // shows or hides it
    void SetCursorPosition(float x, float y);
    void ClickCursorAt(float x, float y);  // only shows a click
    std::optional<FloatVector2> GetCursorPosition() const;
    void ResetCursorState();  // in the corner, and not pressed

    // Pointer
    void SetInputLayer(InputLayer* layer) { inputLayer = layer; }
    InputLayer* GetInputLayer() const { return inputLayer; }
    void DispatchPointerSample(const PointerSample& sample);
    int32_t GetTouchCount() const;  // fingers on the screen
    bool HasTouches() const { return GetTouchCount() > 0; }
    bool HasPointerActivity() const;  // a key, a button or a finger is down
    /// The right button of the mouse, or Control in its place.
    bool IsDesktopPointerHeld() const;
    /// Where the mouse rests, in pixels of the screen; nothing since the player last used keys, pad or
    /// fingers.
    std::optional<FloatVector2> GetHoverPoint() const { return hoverPoint; }

    // Command labels, each with a key of its own. Null: no key; empty: a key that does nothing.
    static constexpr int32_t CommandLabelCount = 4;
    void SetCommandLabels(const Text& first, const Text& second, const Text& third, const Text& fourth);
    void SetCommandLabel(int32_t index, const Text& label);  // applies all
    void ApplyCommandLabels();                               // shows those set last
    const Text& GetCommandLabel(int32_t index) const;        // from 0
    const Text& GetFirstCommandLabel() const { return shownLabels[0]; }
    const Text& GetSecondCommandLabel() const { return shownLabels[1]; }
    /// Such a label is also known in capitals and in the player's language.
    void AddLabelText(LabelRole role, const Text& text);
    void RemoveLabelText(LabelRole role, const Text& text);
    /// The key of the first or the second label, if that has this meaning; else `VirtualKey::None`.
    uint32_t FindLabelKey(LabelRole role) const { return labelKeys[static_cast<size_t>(role)]; }

    // Drawing
    /// The whole screen, for this frame. Null while it is being drawn on.
    DeviceDrawing BeginScreenDraw();
    /// A layer's content, from the start. `batch`: the only mesh batch to draw anew; -1: all.
    DeviceDrawing BeginDraw(Graphics2D& g, int32_t batch = -1);
    /// The same, but what the batches hold stays.
    DeviceDrawing BeginViewDraw(Graphics2D& g, int32_t batch = -1);
    void PlaceButtonPrompt(int32_t button, float x, float y, int32_t id = -1, int32_t scalePercent = 100);
    void HideButtonPrompts();         // before each frame, which places its own again
    void RestorePromptFades();        // of buttons that the player has used, and needs no prompt for any more
    void ResetPromptState();          // prompts, stick and style as at the start
    void DrawOverlay(Graphics2D& g);  // cursor and prompts
    void AddTouchMarker(float x, float y);
    void DrawTouchMarkers(Graphics2D& g);
    /// One of three looks, for applications that have them; F6 takes the next.
    int32_t GetStyleIndex() const { return styleIndex; }
    void CycleStyleIndex() { styleIndex = (styleIndex + 1) % 3; }

    // Drawing for developers; the last two only while `GameConfig::DevelopmentMode` is on
    /// A line of text on a box, which lies left of x with `Anchor::Right`, else right of it.
    static void DrawTextBox(Graphics2D& g, const Text& text, int32_t x, int32_t y, int32_t height,
                            ColorArgb textColor, ColorArgb boxColor, int32_t anchor);
    void DrawDebugScreenInfo(Graphics2D& g) const;
    static void DrawDebugScreenList(Graphics2D& g);  // the open screens with their first two labels

    // Size of the screen in pixels, as the game lays it out
    static int32_t GetWidth();
    int32_t GetHeight() const;
    void SetHeightScale(int32_t width, int32_t height);  // the height follows the width in this ratio
    void ClearHeightScale() { heightScale.reset(); }
    bool IsFullScreen() const;

    // Beyond the program
    /// Shows a page of the web in the player's browser. False: the address is none for that, or nothing
    /// opened it. Any thread.
    bool OpenUrl(const Text& url);
    // Nothing on the desktop; elsewhere the pad does it. Any thread.
    void VibrateFor(int64_t milliseconds = 100);
    void VibratePattern(std::span<const int64_t> pattern);  // pauses and pulses, felt as one
    /// When a page was last opened, in the host's frames; -1: never.
    int32_t GetLastUrlFrame() const { return lastUrlFrame; }

    // For the host and the stack
    /// Once a frame: reads the pad, then everything else.
    void PollPadButtons();
    void HandleTouches();
    /// Lets go of all keys and fingers; after each change of screens. Any thread; waits for the main one.
    void ReleaseInput();
    /// For developers: with the next update the screens go on, and pictures of them are taken.
    void RequestResume() { resumeRequested = true; }

private:
    friend class DeviceDrawing;

    struct TouchMarker {
        float x, y;
        int32_t age;  // frames
    };
    struct ButtonPrompt {
        int32_t button, id;
        int32_t scalePercent;
        int32_t fade;         // up to `FullFade`
        bool active = false;  // placed in this frame
        float x = 0, y = 0;
    };
    static constexpr int32_t ClickFrames = 12;
    static constexpr int32_t FullFade = 4;
    static constexpr int32_t FirstStyle = 1;
    static constexpr float UsualStickThreshold = 0.1f;

    /// Two fingers that the wheel or the pad moves apart and together.
    struct Pinch {
        bool active = false;
        FloatVector2 first, second;
        int64_t lastStep = 0;  // in `Clock::SteadyNanoseconds`
    };

    // KeyQueries.cpp
    bool IsAnswering(uint32_t keys);

    // KeyEvents.cpp
    void UpdateKeyTaker();
    uint32_t KeyForCode(int32_t keyCode) const;
    void RequestBack(LabelRole role, bool quit);
    void TapInLayer(uint32_t keys);

    // KeyGroups.cpp
    void UpdateKeyGroups();
    bool IsKeyDown(engine::Key key);
    bool IsWheelTurnedFor(engine::Key arrow);
    void UpdateWheelDirection();
    bool IsPadDownFor(engine::Key key);

    // PadButtons.cpp
    bool IsPadAnswering();
    void UpdatePadKeys();

    // DeviceUpdate.cpp
    void Update();
    bool DoesWheelZoom() const;
    void UpdateDevelopmentSwitch();
    void ResetInput();

    // PadCursor.cpp
    /// Whether pad and keys move the pointer; the host's dialog takes them for itself.
    bool SteersCursor() const;
    void UpdateCursor();
    bool MoveCursor();
    bool PressCursor();
    FloatVector2 GetMargin() const;

    // Overlay.cpp
    void DrawCursor(Graphics2D& g) const;
    void DrawButtonPrompts(Graphics2D& g) const;
    std::optional<LabelRole> FindSecondLabelRole() const;
    int32_t GetFade(const ButtonPrompt& prompt) const;
    void FadeLabelPrompt(LabelRole role);

    // MouseInput.cpp
    void ReadMouse();
    void UpdateRecording();
    void TakePictures();
    void UpdateMouse();
    void UpdateLeftButton(bool held, bool byRightButton);
    void UpdateRightButton(bool held, bool overBlocking);
    void PressMenuWithMouse(uint32_t menuKey);
    void UpdateZoomKeys();
    void UpdateWheelPinch();
    void StepPinch(float change, FloatVector2 first, FloatVector2 second);
    void EndPinchAfterPause();
    static int32_t GetReleaseKind();
    void DispatchMouse(int32_t kind, FloatVector2 point, bool byRightButton = false);
    void DispatchPinch(int32_t kind);

    // CommandLabels.cpp
    void UpdateLabelKeys();
    uint32_t MatchLabels(LabelRole role, size_t labelCount) const;

    // TouchInput.cpp
    void CancelTouches();

    // WebPages.cpp
    bool OpenPage(const Text& url);

    const bool startedInDevelopment;

    // Keys
    KeyHistory ownHistory;
    KeyHistory* focusedHistory = nullptr;  // null: the device's own
    KeyHistory* keyTaker = nullptr;        // where the keys of the last frame went
    KeyBindings keyBindings;
    std::vector<uint8_t> groupsDown;  // one for each group of keys
    uint32_t ignoredKeys = 0;
    bool injecting = false;
    bool holdsDigit4 = false;
    int32_t heldKeyCount = 0;
    int32_t doubleTapWindow = 4;

    // Locks
    int64_t lockedUntil = 0;  // milliseconds; 0: not locked
    bool lockedWhileKeyHeld = false, lockedWhilePadHeld = false;
    bool padInputBlocked = false;
    int32_t padReleaseFrame = -2;  // of the host, when the lock of the pad ended

    // Pad
    std::array<int32_t, PadButtonCount> padHeldFrames = {};
    std::array<bool, PadButtonCount> padFired = {}, padClicked = {};  // in this frame
    std::array<int32_t, 2> padKeyCodes = {256, 260};                  // of buttons 8 and 9: digits 0 and 4
    int32_t padRepeatDelay = 10;
    bool confirmCancelSwapped = false;
    FloatVector3 stick;  // the left one; z: its length
    float stickThreshold = UsualStickThreshold;

    // Cursor
    bool cursorShown = false;
    FloatVector2 cursor;
    std::optional<FloatVector2> cursorPress;  // where it last was while its button is down
    int32_t padSteps = 0;                     // that the directional pad has moved it in a row
    int32_t idleFrames = 0;                   // up to 101
    int32_t clickPulse = 0;                   // frames left of the ring around a click

    // Pointer
    RecordedFrame mouse;  // as it is in this update, or was in a recording
    std::optional<FloatVector2> hoverPoint;
    bool resumeRequested = false;
    InputLayer* inputLayer = nullptr;
    bool touchSuspended = false;  // until all fingers are lifted
    std::vector<TouchMarker> touchMarkers;
    std::optional<FloatVector2> leftPress;   // where the mouse last was while its button is down
    std::optional<FloatVector2> rightPress;  // where it went down
    bool rightOverBlocking = false;
    Pinch pinch;  // by the wheel or the keys for zooming

    // Wheel. It stands for Up and Down when a screen has asked for these since the last update, else for Left
    // and Right, and for these as long as the screen stays on top.
    int32_t verticalQueries = 0;
    bool wheelTurnsSideways = false;
    Weak<LibraryScreen> screenOfWheel;
    bool wheelZooms = false;  // and stands for no keys
    int32_t lastKeyPoll = 0;
    bool isNewPoll = false;  // false: what acts at once has done so, and the device updates again

    // Labels and prompts
    std::array<Text, CommandLabelCount> pendingLabels = {u"", u"", nullptr, nullptr};
    std::array<Text, CommandLabelCount> shownLabels = pendingLabels;
    static constexpr size_t RoleCount = static_cast<size_t>(LabelRole::Count);
    std::array<std::vector<Text>, RoleCount> labelTexts;
    std::array<uint32_t, RoleCount> labelKeys = {VirtualKey::None, VirtualKey::None};
    std::vector<ButtonPrompt> prompts;                                       // each stays for the next time
    int32_t promptBlink = 0;                                                 // frames, from 0 to 191
    std::array<int32_t, RoleCount> labelPromptFades = {FullFade, FullFade};  // as the right button is used
    int32_t styleIndex = FirstStyle;

    // Screen
    TextStyle defaultStyle;
    std::unique_ptr<Graphics2D> screenContext;
    bool screenBusy = false;           // being drawn on
    std::optional<float> heightScale;  // percent of the width
    std::atomic<int32_t> lastUrlFrame = -1;
};

/// A drawing context that the device hands out. The drawing ends when this goes, even by an exception.
class [[nodiscard]] DeviceDrawing {
public:
    DeviceDrawing(DeviceDrawing&& other) noexcept;
    DeviceDrawing& operator=(DeviceDrawing&&) = delete;
    ~DeviceDrawing();

    explicit operator bool() const { return g; }
    Graphics2D& operator*() const { return *g; }
    Graphics2D* operator->() const { return g; }

private:
    friend class DeviceCanvas;
    DeviceDrawing(DeviceCanvas& device, Graphics2D* g, int32_t batch = -1);
    void Finish();

    DeviceCanvas& device;
    Graphics2D* g;
    int32_t batch;      // the only one that is drawn into; -1: all
    Graphics2D* outer;  // current before and after
};

}  // namespace vorel
