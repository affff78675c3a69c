#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"

namespace vorel {

/// Scrambles bytes in place with a key that repeats; doing it again restores them.
///
/// The application installs the program's current key at its start. It is shared by all threads, so change it
/// only while no other thread scrambles.
class XorScrambler {
public:
    /// Returns the length of the data.
    static int32_t Apply(const Bytes& data, const Bytes& key);
    static int32_t Unapply(const Bytes& data, const Bytes& key) { return Apply(data, key); }

    // With the current key
    static int32_t ApplyDefault(const Bytes& data);
    static int32_t UnapplyDefault(const Bytes& data) { return ApplyDefault(data); }

    /// Takes the caller's array itself as the key, and forgets the keys that were pushed.
    static void SetKey(const Bytes& key);

    // Nothing asks for these now

    static Bytes GetKey();
    static void SetKeyCopy(const Bytes& key) { SetKey(key.Copy()); }
    static void PushKey(const Bytes& key);
    static void PushKeyCopy(const Bytes& key) { PushKey(key.Copy()); }
    /// Back to the key before the last push, if there was one.
    static void PopKey();
    static void SaveKey();
    /// Back to the saved key, if there is one.
    static void RestoreKey();
};

}  // namespace vorel
