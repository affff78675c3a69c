#pragma once

#include <algorithm>
#include <cstdint>

#include "library/foundation/streams/BigEndian.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/NullableValue.h"
#include "library/foundation/values/Numbers.h"

namespace vorel {

/// A colour with channels of 0 to 1.
struct FloatColor {
    float r = 0, g = 0, b = 0, a = 0;

    friend bool operator==(const FloatColor&, const FloatColor&) = default;
};

/// A colour packed into 32 bits, 0xAARRGGBB. Whatever packs or unpacks a colour does it here.
class ColorArgb {
public:
    constexpr ColorArgb() = default;  // transparent black
    constexpr explicit ColorArgb(int32_t argb) : value(argb) {}
    /// Channels outside 0 to 255 become the nearest that is allowed.
    constexpr ColorArgb(int32_t r, int32_t g, int32_t b, int32_t a = 255)
        : value(Clamp(a) << 24 | Clamp(r) << 16 | Clamp(g) << 8 | Clamp(b)) {}
    constexpr explicit ColorArgb(const FloatColor& color)
        : ColorArgb(FromFloat(color.r), FromFloat(color.g), FromFloat(color.b), FromFloat(color.a)) {}

    constexpr int32_t Value() const { return value; }
    constexpr FloatColor ToFloats() const { return {R() / 255.0f, G() / 255.0f, B() / 255.0f, A() / 255.0f}; }

    constexpr int32_t A() const { return Channel(24); }
    constexpr int32_t R() const { return Channel(16); }
    constexpr int32_t G() const { return Channel(8); }
    constexpr int32_t B() const { return Channel(0); }
    // Only the low 8 bits count
    constexpr void SetA(int32_t a) { SetChannel(24, a); }
    constexpr void SetR(int32_t r) { SetChannel(16, r); }
    constexpr void SetG(int32_t g) { SetChannel(8, g); }
    constexpr void SetB(int32_t b) { SetChannel(0, b); }

    /// Alpha first.
    Text ToString() const { return TextOfComponents(A(), R(), G(), B()); }
    void Write(OutputStream& output) const { WriteBigEndian<int32_t>(output, value); }
    void Read(InputStream& input) { value = ReadBigEndian<int32_t>(input); }

    friend constexpr bool operator==(ColorArgb, ColorArgb) = default;

private:
    static constexpr int32_t Clamp(int32_t channel) { return std::clamp(channel, 0, 255); }
    /// A little more than the product, for channels that lie just below a whole number.
    static constexpr int32_t FromFloat(float channel) { return TruncateToInt(channel * 255 + 0.001f); }

    constexpr int32_t Channel(int shift) const { return value >> shift & 0xFF; }
    constexpr void SetChannel(int shift, int32_t channel) {
        value = (value & ~(0xFF << shift)) | (channel & 0xFF) << shift;
    }

    int32_t value = 0;
};

}  // namespace vorel
