/*
 * Decodes bytes into texts along three routes, chosen by the normalised name of the encoding.
 * UTF-8 goes straight to `Text`, code page 932 through a table with one entry per code, and the
 * rest through `CharsetConverter` with a replacement character for each fault. The table is itself
 * filled by that converter on first use. Methods for a range keep a leading UTF-8 byte order mark,
 * which `DecodeUtf8` drops.
 */
#include "library/foundation/text/StringCodec.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/text/CharsetConverter.h"
#include "library/foundation/values/Error.h"

namespace vorel {

namespace {

std::string_view Chars(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string_view WithoutMark(std::string_view bytes) {
    return bytes.substr(bytes.starts_with("\xEF\xBB\xBF") ? 3 : 0);
}

Text FromUnits(std::string_view bytes) {
    std::u16string units(bytes.size() / 2, u'\0');
    // Copied as bytes because the source need not be aligned for `char16_t`. The order stays as it
    // is, so the units come out right on a little-endian machine.
    std::copy_n(bytes.data(), units.size() * 2, reinterpret_cast<char*>(units.data()));
    return Text(units);
}

/// A fault takes so many bytes with it: with fewer, all that follows would be read from the wrong place.
size_t UnitSize(const std::string& encoding) {
    if (encoding.starts_with("UTF-32")) return 4;
    return encoding.starts_with("UTF-16") ? 2 : 1;
}

Text Decode(std::string_view bytes, const std::string& encoding) {
    if (encoding == "UTF-8") return Text::FromUtf8(bytes);

    CharsetConverter converter(encoding, CharsetConverter::Units);
    std::string units;
    converter.Convert(bytes, units);
    while (!bytes.empty()) {
        // U+FFFD, the replacement character, in UTF-16LE. `Convert` stopped at a fault, so one
        // unit is dropped and the conversion resumes behind it; each round removes at least one
        // byte, which ends the loop.
        units += "\xFD\xFF";
        bytes.remove_prefix(std::min(UnitSize(encoding), bytes.size()));
        converter.Convert(bytes, units);
    }
    return FromUnits(units);
}

bool IsShiftJisLead(uint8_t byte) {
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xEA) || byte == 0xED || byte == 0xEE ||
           (byte >= 0xFA && byte <= 0xFC);
}

Text DecodeShiftJis(std::string_view bytes) {
    std::u16string units;
    units.reserve(bytes.size());
    for (size_t i = 0; i < bytes.size(); ++i) {
        uint16_t code = static_cast<uint8_t>(bytes[i]);
        if (IsShiftJisLead(static_cast<uint8_t>(code))) {
            // The index moves on to the second byte here; a lead byte at the very end has none.
            if (++i == bytes.size()) throw IndexError("text: Shift_JIS that ends within a character");
            // The bytes 82 A0 form the code 0x82A0, which is U+3042.
            code = static_cast<uint16_t>(code << 8 | static_cast<uint8_t>(bytes[i]));
        }
        units += StringCodec::LookupShiftJis(code);
    }
    return Text(units);
}

std::vector<char16_t> MakeShiftJisTable() {
    // Has an entry for each 16-bit value, so a lookup needs no range check. Codes without a
    // character stay 0.
    std::vector<char16_t> table(0x10000);
    CharsetConverter converter("CP932", CharsetConverter::Units);
    const auto add = [&](std::string_view bytes, int code) {
        std::string units;
        converter.Convert(bytes, units);
        // Only a code that was consumed whole and gave exactly one UTF-16 unit is entered. `bytes`
        // is the lambda's own view, which `Convert` shortens.
        if (bytes.empty() && units.size() == 2) table[static_cast<size_t>(code)] = FromUnits(units)[0];
    };
    for (int lead = 0x01; lead <= 0xFF; ++lead) {
        const char first = static_cast<char>(lead);
        if (!IsShiftJisLead(static_cast<uint8_t>(lead))) {
            // Characters of a single byte: ASCII and the half-width katakana from 0xA1 to 0xDF.
            if (lead < 0x80 || (lead > 0xA0 && lead < 0xE0)) add({&first, 1}, lead);
            continue;
        }
        // Second bytes lie between 0x40 and 0xFC; pairs that don't exist are sorted out by `add`.
        for (int trail = 0x40; trail <= 0xFC; ++trail) {
            const char both[] = {first, static_cast<char>(trail)};
            add({both, 2}, lead << 8 | trail);
        }
    }
    return table;
}

}  // namespace

Text StringCodec::DecodeUtf8(const Bytes& bytes) {
    return Text::FromUtf8(WithoutMark(Chars(bytes.Span())));
}

Text StringCodec::DecodeUtf8Range(const Bytes& bytes, int32_t offset, int32_t count) {
    return Text::FromUtf8(Chars(bytes.Range(offset, count)));
}

Text StringCodec::DecodeWithCharset(const Bytes& bytes, const Text& charset) {
    const std::string encoding = CharsetConverter::EncodingName(charset);
    // "Shift_JIS" arrives here as "CP932" too, since `EncodingName` maps it.
    if (encoding == "CP932") return DecodeShiftJis(Chars(bytes.Span()));
    return Decode(WithoutMark(Chars(bytes.Span())), encoding);
}

Text StringCodec::DecodeRangeWithCharset(const Bytes& bytes, int32_t offset, int32_t count,
                                         const Text& charset) {
    const std::string encoding = CharsetConverter::EncodingName(charset);
    const std::string_view slice = Chars(bytes.Range(offset, count));
    return encoding == "CP932" ? DecodeShiftJis(slice) : Decode(slice, encoding);
}

Text StringCodec::ShiftJisDecode(const Bytes& bytes, int32_t offset, int32_t count) {
    return DecodeShiftJis(Chars(bytes.Range(offset, count)));
}

char16_t StringCodec::LookupShiftJis(uint16_t code) {
    // Built once, at the first lookup; C++ makes other threads wait for it, and afterwards it is
    // only read.
    static const std::vector<char16_t> table = MakeShiftJisTable();
    return table[code];
}

}  // namespace vorel
