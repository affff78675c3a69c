/*
 * XORs bytes in place with a repeating key, and keeps one program-wide current key for callers
 * that pass none. Beside it sit a stack for nested changes and a separate saved slot, all in one
 * static object without a lock.
 */
#include "library/storage/packing/XorScrambler.h"

#include <span>
#include <vector>

#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

struct KeyStack {
    Bytes current = {0x5A};  // until the application installs its own
    Bytes saved;
    std::vector<Bytes> pushed;
};

KeyStack& GetKeys() {
    static KeyStack keys;
    return keys;
}

}  // namespace

int32_t XorScrambler::Apply(const Bytes& data, const Bytes& key) {
    const std::span<const uint8_t> keyBytes = key.Span();
    // An empty key is accepted only with empty data, where the loop never indexes it.
    if (keyBytes.empty() && data.Length() > 0) throw FormatError("scrambler: the key is empty");

    size_t next = 0;
    for (uint8_t& byte : data) {
        byte ^= keyBytes[next];
        // With a key of 3 bytes, data byte 3 meets key byte 0 again.
        if (++next == keyBytes.size()) next = 0;
    }
    return data.Length();
}

int32_t XorScrambler::ApplyDefault(const Bytes& data) {
    return Apply(data, GetKeys().current);
}

Bytes XorScrambler::GetKey() {
    return GetKeys().current;
}

void XorScrambler::SetKey(const Bytes& key) {
    GetKeys().current = key;
    GetKeys().pushed.clear();
}

void XorScrambler::PushKey(const Bytes& key) {
    GetKeys().pushed.push_back(GetKeys().current);
    GetKeys().current = key;
}

void XorScrambler::PopKey() {
    KeyStack& keys = GetKeys();
    if (keys.pushed.empty()) return;
    keys.current = keys.pushed.back();
    keys.pushed.pop_back();
}

void XorScrambler::SaveKey() {
    GetKeys().saved = GetKeys().current;
}

// The saved key stays in its slot, so this can be repeated; pushed keys are untouched.
void XorScrambler::RestoreKey() {
    if (!GetKeys().saved.IsNull()) GetKeys().current = GetKeys().saved;
}

}  // namespace vorel
