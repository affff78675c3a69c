#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// The stored settings of this title: the program's preferences behind a prefix of its own. Main thread only.
class PrefsStore {
public:
    /// The key under which a value is really stored.
    static Text BuildKey(const Text& key);

    // A missing key, or one of another type, gives the default.
    static int32_t GetInt(const Text& key, int32_t otherwise = 0);
    static Text GetString(const Text& key, const Text& otherwise = u"");

    static void SetInt(const Text& key, int32_t value);
    static void SetString(const Text& key, const Text& value);

    static bool HasKey(const Text& key);
    static void DeleteKey(const Text& key);

    /// A failure is logged: the next call, or the end of the program, tries again.
    static void Save();

    // Nothing asks for these now

    // A missing key, or one of another type, gives the default
    static float GetFloat(const Text& key, float otherwise = 0);

    static void SetFloat(const Text& key, float value);
    /// Deletes the keys of every title. Refused with an error where titles keep theirs apart.
    static void DeleteAll();
};

}  // namespace vorel
