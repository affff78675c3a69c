#pragma once

#include <cstdint>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"

namespace vorel {

class TextDialog;

/// What the library asks of the platform that it runs on. A desktop lacks some of it, and answers so.
class PlatformFacade {
public:
    /// Into the log, also when `GameConfig::LoggingEnabled` is off. Any thread.
    static void LogOnMainThread(const Text& line);

    // The platform's client and host. Any thread.

    /// The language of the client, by its own name; null without a client.
    static Text GetClientLanguage();
    /// Whom the client has signed in; 0 without a client.
    static uint64_t GetUserId();
    /// What the host calls this program.
    static Text GetCachedHostValue() { return u""; }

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

    static void Vibrate(int64_t /*milliseconds*/) {}

    // The platform's own storage of small files, beside the disk

    static void WritePlatformFile(const Text& name, const Bytes& bytes);
    static Bytes ReadPlatformFile(const Text& /*name*/) { return nullptr; }  // null: no such file
    static void DeletePlatformFile(const Text& /*name*/) {}
    static Array<Text> ListPlatformFiles() { return Array<Text>(0); }

    // Files for the player. Any thread.

    /// Keeps an encoded picture in the folder for screenshots, where each language but the base language has
    /// a folder of its own, and returns the file. A name without " - " gets the time before it; "{time}"
    /// stands for the time too.
    static Text SaveScreenshot(const Text& fileName, const Bytes& bytes);
    static Text SaveScreenshotPlain(const Text& fileName, const Bytes& bytes);  // the same for all languages
    /// Deletes the pictures that were made for reports.
    static void DeleteReportFolder();

    // Typing a text, for `GamepadTextEntry`. Main thread only.

    /// Null: there is no dialog to type in, and every entry is cancelled at once.
    static void SetTextDialog(TextDialog* dialog) { textDialog = dialog; }
    static void BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                      const Text& cancelLabel);
    static bool IsGamepadTextInputDone();
    static Text GetGamepadTextInputResult();  // null: cancelled
    static void CancelGamepadTextInput();

private:
    static inline TextDialog* textDialog = nullptr;
};

}  // namespace vorel
