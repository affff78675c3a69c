#pragma once

#include <cstdint>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"
#include "library/foundation/Vectors.h"

namespace vorel {

/// What the library asks of the platform that it runs on. A desktop offers little of it.
class PlatformFacade {
public:
    static void LogOnMainThread(const Text& line);

    /// The language of the platform's client, by the client's own name; null without a client.
    static Text GetClientLanguage();
    /// What the platform's host calls this program; empty without a host.
    static Text GetCachedHostValue();
    /// Whom the platform's client has signed in; 0 without a client.
    static uint64_t GetUserId();

    /// Whether the platform keeps the clock that is synchronised with the server.
    static bool StartPlatformClock();
    static int64_t GetTimeMillis();

    // The screen, in pixels. Any thread: others than the main one get what that saw last.
    static IntPair GetScreenSize();
    /// The part of the screen that is drawn on: never narrower than 4:3, nor wider than 5:2 where the host
    /// limits it.
    static IntPair GetCanvasSize();
    /// In percent, so that an area of this size fits the canvas when it is drawn a third wider.
    static float GetLayoutScale(int32_t width, int32_t height);
    static bool IsFullScreen();

    /// A desktop has nothing to shake.
    static void Vibrate(int64_t /*milliseconds*/) {}

    // The platform's own storage of small files
    static void WritePlatformFile(const Text& name, const Bytes& bytes);
    static Bytes ReadPlatformFile(const Text& name);  // null: no such file
    static void DeletePlatformFile(const Text& name);
    static Array<Text> ListPlatformFiles();
};

}  // namespace vorel
