#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Small questions to the server, and small things that it is told. On workers; errors are those of
/// `WebResourceClient`.
class ServerQuestions {
public:
    static Text FetchServerTimeText();
    /// The host that takes snapshots; empty: this server does.
    static Text FetchServerText();

    // Null: nothing was found
    /// Many requests in one, and a part for each. Null while offline.
    static Array<Bytes> PostToBatchPath(const Bytes& body);

    /// Tells the server this device, as the platform names it.
    static void RegisterDeviceText(const Text& text);

    // Texts that players share with each other

    /// Whether the server lacks the text of this name and these numbers.
    static bool QueryTableFlag(const Text& name, int32_t a, int32_t b);
    static Bytes PostTableText(const Text& name, int32_t a, int32_t b, const Text& text);
    /// Shows the page of one or two of them in the browser.
    static void OpenApiPage(const Text& name, const Text& secondName);

    // Nothing asks for these now

    static Text FetchServerVersionText();

    // Null: nothing was found
    static Bytes FetchOne(const Text& a);
    static Bytes FetchThree(const Text& a, const Text& b, const Text& c);
    static Bytes FetchFour(const Text& a, const Text& b, const Text& c, const Text& d);
    static Array<Text> PostNameQuery(const Text& text);
    static Array<Bytes> QueryByLocale();
    static Array<Bytes> QueryByTwoTexts(const Text& text, const Text& locale);

    /// Tells the server a text by which it can find the player's account.
    static void RegisterAccountText(const Text& text);
    /// A message from the game, of which the server keeps the last one of each name.
    static void SendTextReport(const Text& name, const Text& text, const Text& secondText);
};

}  // namespace vorel
