#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "library/foundation/Array.h"
#include "library/foundation/ColorArgb.h"
#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"

namespace vorel {

class ImageTexture;
class SelectionListScreen;
class TextDialog;

/// What the library asks of the platform that it runs on. A desktop lacks some of it, and answers so.
class PlatformFacade {
public:
    /// Into the log, also when `GameConfig::LoggingEnabled` is off. Any thread.
    static void LogOnMainThread(const Text& line);

    static bool IsDesktop();
    /// The digits of the engine's version as one number: 600 for "6.0.0".
    static int32_t GetEngineVersionNumber();

    // The platform's client and host. Any thread.

    /// The language of the client, by its own name; null without a client.
    static Text GetClientLanguage();
    /// Whom the client has signed in; 0 without a client.
    static uint64_t GetUserId();
    /// What the host calls this program.
    static Text GetCachedHostValue() { return u""; }

    // As in `HostBridge`, which is asked on the main thread
    static Text GetHostText();
    static Text GetEnvironmentText();
    static Array<Text> ExchangeWithHost(const Text& record, int32_t number);

    /// False: the platform takes no reports.
    static bool SubmitEnvironment(const Text& /*report*/, int32_t /*mode*/, int32_t /*value*/) {
        return false;
    }

    // The screen, in pixels. Any thread: others than the main one get what that saw last.

    static IntPair GetScreenSize();
    /// The part of the screen that is drawn on: never narrower than 4:3, nor wider than 5:2 where the host
    /// limits it.
    static IntPair GetCanvasSize();
    /// In percent, so that an area of this size fits the canvas when it is drawn a third wider.
    static float GetLayoutScale(int32_t width, int32_t height);
    static bool IsFullScreen();

    // A window with as many pixels as a phone of 2436 x 1125 plays that phone, whose screen has a cutout.
    // Screenshots are taken without it. Main thread only.

    static constexpr int32_t NoCutout = 0, CutoutLeft = 1, CutoutTop = 2, CutoutRight = 3;
    static inline int32_t cutoutSide = CutoutLeft;  // while the phone lies on its side
    static bool HasDisplayCutout();
    static int32_t GetCutoutSide();
    /// Left, top, right and bottom: the pixels that nothing of importance is to be in. Null without a cutout.
    static Array<int32_t> GetSafeAreaInsets();

    static void Vibrate(int64_t milliseconds);  // with the pad, and not on the desktop

    // Texts as pictures, in the font of the language. Sizes are in points, of which three make four pixels.
    // Only a desktop paints them; elsewhere, and for a text that takes no room, they are null. Any thread.

    static Ref<ImageTexture> RenderTextImage(const Text& text, ColorArgb color, int32_t size);
    /// Only the outline, which adds its thickness in pixels on every side. `innerRings` fill it.
    static Ref<ImageTexture> RenderOutlinedTextImage(const Text& text, ColorArgb color, int32_t size,
                                                     int32_t thickness, int32_t innerRings);
    /// In pixels. A `NullError` where nothing paints texts.
    static FloatVector2 MeasureText(const Text& text, int32_t size);
    /// A text that the platform has painted: width, height, and the rows of colours from the top, all in 32
    /// bits. Null for no bytes. Main thread only.
    static Ref<ImageTexture> DecodeTextImage(const Bytes& bytes);

    // Choosing the language from a list. Main thread only.

    /// Opens the list over all screens. An error while `GameConfig::PlatformSwitchC` is off: a desktop has no
    /// list of its own.
    static void ShowListDialog(std::vector<Text> items, int32_t selected);
    /// For the screen that opened it, which steps again only once the list has closed.
    static bool IsListDialogDone();
    /// The place of what was chosen, the first time it is asked for; nothing when the player went back.
    static std::optional<int32_t> GetListDialogResult();

    // The platform's own storage of small files, beside the disk

    static void WritePlatformFile(const Text& name, const Bytes& bytes);
    static Bytes ReadPlatformFile(const Text& /*name*/) { return nullptr; }  // null: no such file
    static void DeletePlatformFile(const Text& /*name*/) {}
    static Array<Text> ListPlatformFiles() { return Array<Text>(0); }

    // Files for the player. Any thread.

    /// Keeps an encoded picture in the folder for screenshots, where each language but the base language has
    /// a folder of its own, and returns the file. A name without " - " gets the time before it; "{time}"
    /// stands for the time too. Null: this is no desktop, and nothing is kept.
    static Text SaveScreenshot(const Text& fileName, const Bytes& bytes);
    static Text SaveScreenshotPlain(const Text& fileName, const Bytes& bytes);  // the same for all languages
    /// Deletes the pictures that were made for reports.
    static void DeleteReportFolder();

    // Typing a text, for `GamepadTextEntry`. Main thread only.

    /// Null: there is no dialog to type in, and every entry is cancelled at once.
    static void SetTextDialog(TextDialog* dialog) { textDialog = dialog; }
    static void BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                      const Text& cancelLabel);
    /// Would wait until the player has typed. No platform can, and all raise an error.
    [[noreturn]] static void BeginGamepadTextInputModal();
    static bool IsGamepadTextInputDone();
    static Text GetGamepadTextInputResult();  // null: cancelled
    static void CancelGamepadTextInput();
    /// Lets the player change the text in the platform's own field. A desktop has none and returns it as it
    /// is.
    static Text InputTextNative(const Text& text);

private:
    static inline Ref<SelectionListScreen> listDialog;  // until its result is taken
    static inline TextDialog* textDialog = nullptr;
};

}  // namespace vorel
