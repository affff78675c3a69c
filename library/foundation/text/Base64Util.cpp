/*
 * Converts between bytes and Base64 in groups: three bytes of 8 bits make four digits of 6 bits.
 * One template decodes both UTF-16 texts and byte arrays, gathering digits in `bits` and writing
 * three bytes after each fourth digit. Whatever the padding announces is settled after the loop,
 * and malformed input gives null rather than an error.
 */
#include "library/foundation/text/Base64Util.h"

#include <algorithm>
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/text/StringUtil.h"

namespace vorel {

namespace {

constexpr std::u16string_view Alphabet = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr int8_t NoDigit = -1;

// The reverse of `Alphabet`, built at compile time. 128 entries suffice because the alphabet is
// ASCII; larger units are caught before the lookup.
constexpr std::array<int8_t, 128> Digits = [] {
    std::array<int8_t, 128> digits;
    digits.fill(NoDigit);
    for (size_t i = 0; i < Alphabet.size(); ++i) digits[Alphabet[i]] = static_cast<int8_t>(i);
    return digits;
}();

template <typename Unit>
Bytes DecodeUnits(std::span<const Unit> units) {
    std::vector<uint8_t> bytes;
    bytes.reserve(units.size() / 4 * 3);
    uint32_t bits = 0;
    size_t digits = 0;
    size_t padding = 0;
    for (const Unit unit : units) {
        if (unit == ' ' || unit == '\t' || unit == '\r' || unit == '\n') continue;
        if (unit == '=') {
            ++padding;
            continue;
        }
        const int8_t digit = unit < Digits.size() ? Digits[unit] : NoDigit;
        // After the first '=' only more padding or white space may follow.
        if (digit == NoDigit || padding > 0) return nullptr;
        // `bits` is never cleared: old digits move out at the top, and only the low 24 bits are
        // used.
        bits = bits << 6 | static_cast<uint32_t>(digit);
        if (++digits % 4 != 0) continue;
        for (const int shift : {16, 8, 0}) bytes.push_back(static_cast<uint8_t>(bits >> shift));
    }
    // Digits and padding together must fill whole groups, so "TWE" without its '=' is refused.
    if (padding > 2 || (digits + padding) % 4 != 0) return nullptr;

    // Two digits hold 12 bits, of which the last 4 are dropped: "TQ==" gives 19 and 16, together
    // 1232, and 1232 >> 4 is 77, 'M'.
    if (padding == 2) bytes.push_back(static_cast<uint8_t>(bits >> 4));
    // Three digits hold 18 bits: two bytes and 2 bits to drop.
    if (padding == 1) {
        bytes.push_back(static_cast<uint8_t>(bits >> 10));
        bytes.push_back(static_cast<uint8_t>(bits >> 2));
    }
    return Bytes::Of(bytes);
}

}  // namespace

Text Base64Util::Encode(const Bytes& bytes) {
    std::span<const uint8_t> rest = bytes.Span();
    std::u16string text;
    text.reserve((rest.size() + 2) / 3 * 4);
    for (; !rest.empty(); rest = rest.subspan(std::min<size_t>(3, rest.size()))) {
        uint32_t group = 0;
        for (size_t i = 0; i < 3; ++i) group = group << 8 | (i < rest.size() ? rest[i] : 0);
        // A group of n bytes needs n + 1 digits. One byte gives two digits and "==", with zeros
        // standing in for the absent bytes.
        for (size_t i = 0; i < 4; ++i) text += i <= rest.size() ? Alphabet[group >> (18 - 6 * i) & 63] : u'=';
    }
    return Text(text);
}

Text Base64Util::EncodeText(const Text& text) {
    return Encode(StringUtil::ToUtf8Bytes(text));
}

Bytes Base64Util::Decode(const Text& text) {
    return DecodeUnits(std::span(text.View()));
}

Bytes Base64Util::DecodeBytes(const Bytes& text) {
    return DecodeUnits(std::span<const uint8_t>(text.Span()));
}

}  // namespace vorel
