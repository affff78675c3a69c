#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

class TextDialog;
enum class TextSelection;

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

    // As in `HostBridge`, which is asked on the main thread
    static Text GetHostText();
    static Text GetEnvironmentText();
    static Array<Text> ExchangeWithHost(const Text& record, int32_t number);

    // The platform's own storage of small files, beside the disk

    static void WritePlatformFile(const Text& name, const Bytes& bytes);
    static Bytes ReadPlatformFile(const Text& /*name*/) { return nullptr; }  // null: no such file

    // Typing a text, for `GamepadTextEntry`. Main thread only.

    /// Null: there is no dialog to type in, and every entry is cancelled at once.
    static void SetTextDialog(TextDialog* dialog) { textDialog = dialog; }
    static void BeginGamepadTextInput(const Text& title, const Text& text, const Text& confirmLabel,
                                      const Text& cancelLabel, TextSelection selection);
    static bool IsGamepadTextInputDone();
    static Text GetGamepadTextInputResult();  // null: cancelled
    static void CancelGamepadTextInput();

    // Nothing asks for these now

    static bool IsDesktop();
    /// False: the platform takes no reports.
    static bool SubmitEnvironment(const Text& /*report*/, int32_t /*mode*/, int32_t /*value*/) {
        return false;
    }

    // The platform's own storage of small files, beside the disk
    static void DeletePlatformFile(const Text& /*name*/) {}
    static Array<Text> ListPlatformFiles() { return Array<Text>(0); }
    /// Deletes the pictures that were made for reports.
    static void DeleteReportFolder();

    // Typing a text, for `GamepadTextEntry`

    /// Would wait until the player has typed. No platform can, and all raise an error.
    [[noreturn]] static void BeginGamepadTextInputModal();

private:
    static inline TextDialog* textDialog = nullptr;
};

}  // namespace vorel
