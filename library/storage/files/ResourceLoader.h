#pragma once

#include <atomic>
#include <memory>

#include "library/foundation/lists/Array.h"
#include "library/foundation/streams/InputStream.h"
#include "library/foundation/text/Text.h"

namespace engine {
class KeptFile;
}

namespace vorel {

/// The files shipped with the program, by names whose parts '/' joins. A file can come in variants for the
/// display and the language, in folders beside it. Any thread may ask; it waits for the main thread.
class ResourceLoader {
public:
    /// The names under which the file and its variants may be found, the best first.
    static Array<Text> ResolveLanguagePath(const Text& name);

    /// Whether there is a file of this very name, whatever its variants.
    static bool Exists(const Text& name);

    // The best variant; null when there is none

    static Bytes LoadResourceBytes(const Text& name);
    /// To be read piece by piece, and never unscrambled.
    static std::shared_ptr<const engine::KeptFile> KeepResource(const Text& name);
    static Bytes LoadResourceBytesIn(const Text& folder, const Text& name);
    /// Null unless a file of this very name exists.
    static std::unique_ptr<InputStream> OpenResourceStream(const Text& name);

    // The file of this very name, with its ending or stored without it; null when there is none

    static Bytes LoadBytesOnMainThread(const Text& name);
    static std::shared_ptr<const engine::KeptFile> KeepOnMainThread(const Text& name);

    /// Whether `LoadResourceBytes` unscrambles the files whose names mark them as scrambled.
    static void SetOptions(bool descramble) { descrambles = descramble; }

    // Nothing asks for these now

    // The best variant
    static std::unique_ptr<InputStream> OpenLocalizedStream(const Text& name);

    // The file of this very name, with its ending or stored without it
    static std::unique_ptr<InputStream> OpenStream(const Text& name);

private:
    static inline std::atomic<bool> descrambles = false;
};

}  // namespace vorel
