#pragma once

#include <array>
#include <cstdint>
#include <utility>

#include "library/foundation/text/Text.h"

namespace vorel {

/// The keys of one taker of key input over the last 60 frames: what is held, what was just pressed, what
/// repeats. What the device reports counts from the next `AdvanceFrame` on.
class KeyHistory {
public:
    explicit KeyHistory(Text owner = u"device") : owner(std::move(owner)) {}
    ~KeyHistory();
    KeyHistory(const KeyHistory&) = delete;
    KeyHistory& operator=(const KeyHistory&) = delete;

    void AdvanceFrame();
    void Reset();

    // Keys joined by |: any of them will do
    bool KeyPressed(uint32_t keys);      // takes the press away
    bool KeyPressedPeek(uint32_t keys);  // leaves it, but takes a `VirtualKey::BackRequest`
    bool KeyHeld(uint32_t keys) const { return (held & keys) != 0; }
    /// True in the frame of the press, and after `delay` frames in each one, while no other key is held.
    bool KeyRepeatedAfter(uint32_t keys, int32_t delay) const;
    uint32_t GetKeyStateFlags() const { return down; }  // as reported since the last frame

    /// While the wheel stands for a key, each of its steps counts.
    static inline bool plainRepeat = false;

    // Nothing asks for these now

    /// Pressed in this frame, and let go at most `window` frames ago, with no other key in between.
    bool KeyDoubleTapped(uint32_t keys, int32_t window) const;
    uint32_t GetHeldKeys() const { return held; }
    /// Whether the last report came from the device's own look at keys and pad.
    bool GetLastKeySource() const { return polled; }
    Text ToString() const;  // for logs: whose it is, and what is pressed

private:
    friend class DeviceKeys;

    static constexpr int32_t RingSize = 60;
    uint32_t At(int32_t framesAgo) const;

    const Text owner;
    std::array<uint32_t, RingSize> ring = {};  // what was held in each frame
    int32_t head = 0;                          // where the next frame goes

    // Reported by the device
    uint32_t down = 0;
    uint32_t pending = 0;     // held for one frame
    uint32_t suppressed = 0;  // held without having been pressed
    bool backPending = false;
    bool polledPending = false;

    // In this frame
    uint32_t held = 0;
    uint32_t pressed = 0;
    bool back = false;
    bool polled = false;
};

}  // namespace vorel
