#pragma once

#include <functional>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Hands what the player reports to the platform: a text, an address, and perhaps a picture of the screen.
/// Main thread only, where nothing else is said.
class ReportSender {
public:
    // The text is translated, and "\n" in it breaks the line. Null texts count as empty.
    static void SendText(const Text& text, const Text& url);
    /// Deletes the pictures of earlier reports first. `onCaptured` comes also without a picture, with which
    /// the report isn't sent.
    static void SendWithCapture(const Text& text, const Text& url, std::function<void()> onCaptured);
    /// The size and the name of that picture, for `ScreenStack::RequestScreenshots`.
    static Array<Text> GetCaptureArguments();
    /// Hands the texts over as they are, with a picture (null: none) as soon as its file is there.
    static void StartSend(const Text& text, const Text& url, const Text& image);

    /// Two seconds later. Any thread.
    static void RunLaterOnMainThread(std::function<void()> action);
};

}  // namespace vorel
