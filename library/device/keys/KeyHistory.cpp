/*
 * Turns the key reports of the device into frames that can be asked about presses, holds, repeats
 * and double taps. `AdvanceFrame` joins the reports, compares them with the frame before and
 * stores the result in a ring. Holds and presses come from the latest words, repeats and double
 * taps from looking back through the ring.
 */
#include "library/device/keys/KeyHistory.h"

#include <algorithm>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/VirtualKey.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

KeyHistory::~KeyHistory() {
    DeviceKeys::ForgetKeyHistory(*this);
}

void KeyHistory::AdvanceFrame() {
    const uint32_t now = down | pending;
    // Must come before `held` is overwritten, as a press is a bit that the frame before didn't
    // have.
    pressed = now & ~held & ~suppressed;
    held = now;
    pending = suppressed = 0;
    down &= ~(VirtualKey::Soft1 | VirtualKey::Soft2);  // they act once, however long they are held

    back = backPending;
    polled = polledPending;
    backPending = polledPending = false;

    ring[static_cast<size_t>(head)] = now;
    head = (head + 1) % RingSize;
}

void KeyHistory::Reset() {
    ring.fill(0);
    head = 0;
    down = pending = held = pressed = 0;
}

bool KeyHistory::KeyPressed(uint32_t keys) {
    const bool wasPressed = KeyPressedPeek(keys);
    if (keys != VirtualKey::BackRequest) pressed &= ~keys;
    return wasPressed;
}

bool KeyHistory::KeyPressedPeek(uint32_t keys) {
    if (keys != VirtualKey::BackRequest) return (pressed & keys) != 0;
    const bool wasAsked = back;
    back = false;
    return wasAsked;
}

// With a delay of 3, a key pressed in frame 10 answers in frames 10, 13, 14 and so on.
bool KeyHistory::KeyRepeatedAfter(uint32_t keys, int32_t delay) const {
    if (plainRepeat) return KeyHeld(keys);
    if (!(At(0) & keys)) return false;
    if (!(At(1) & keys)) return true;
    for (int32_t i = 2; i <= std::min(delay, RingSize - 1); ++i)
        if (!(At(i) & keys) || (At(i) & ~keys)) return false;
    return true;
}

bool KeyHistory::KeyDoubleTapped(uint32_t keys, int32_t window) const {
    if (!(At(0) & keys) || (At(1) & keys)) return false;
    for (int32_t i = 2; i <= std::min(window + 1, RingSize - 1); ++i) {
        if (At(i) & ~keys) return false;
        if (At(i) & keys) return true;
    }
    return false;
}

Text KeyHistory::ToString() const {
    return u"keys of " + owner + u": " + BoxedInt::ToText(static_cast<int32_t>(pressed));
}

// The newest frame lies just before `head`. Two ring lengths are added so that the remainder isn't
// taken of a negative number.
uint32_t KeyHistory::At(int32_t framesAgo) const {
    return ring[static_cast<size_t>((head + 2 * RingSize - 1 - framesAgo) % RingSize)];
}

}  // namespace vorel
