/*
 * Decodes bytes to UTF-16 texts and encodes texts to bytes, by three routes. UTF-8 goes through
 * `Text` itself; decoding code page 932 looks each code up in a table; the rest, and encoding to
 * code page 932, runs through iconv. The table is itself filled by iconv on first use. `Convert`
 * stops at a fault and leaves the rest in its input, so the callers replace the faulty part, step
 * over it and call again with the same converter.
 */
#include "library/foundation/StringCodec.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/Error.h"

namespace vorel {

namespace {

/// The C library's converter from one encoding to another.
class Converter {
public:
    Converter(const std::string& from, const std::string& to) : handle(iconv_open(to.c_str(), from.c_str())) {
        // A throw here leaves the object unfinished, so the destructor never runs and the failed
        // handle isn't closed.
        if (handle == reinterpret_cast<iconv_t>(-1))
            throw FormatError("text: can't convert from the encoding \"" + from + "\" to \"" + to + "\"");
    }
    ~Converter() { iconv_close(handle); }
    Converter(const Converter&) = delete;
    Converter& operator=(const Converter&) = delete;

    /// Takes from `input` what can be converted: what is left begins with a fault.
    void Convert(std::string_view& input, std::string& output) {
        char* position = const_cast<char*>(input.data());  // only read
        size_t left = input.size();
        Run(&position, &left, output);
        input.remove_prefix(input.size() - left);
    }
    /// Writes what ends a text in encodings that shift between character sets.
    void Finish(std::string& output) { Run(nullptr, nullptr, output); }

private:
    void Run(char** position, size_t* left, std::string& output) {
        char buffer[1024];
        bool more = true;
        while (more) {
            char* end = buffer;
            size_t room = sizeof(buffer);
            // `E2BIG` means only that the buffer is full: iconv has moved `position` and `left`
            // on, and the next round goes on from there with an empty buffer. Other errors end the
            // loop with the rest unread.
            more = iconv(handle, position, left, &end, &room) == static_cast<size_t>(-1) && errno == E2BIG;
            output.append(buffer, end);
        }
    }

    iconv_t handle;
};

constexpr const char* Units = "UTF-16LE";  // the texts' own form

std::string_view Chars(std::span<const uint8_t> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

std::string_view WithoutMark(std::string_view bytes) {
    return bytes.substr(bytes.starts_with("\xEF\xBB\xBF") ? 3 : 0);
}

// The bytes are copied as they lie, which fits the little-endian units only on a little-endian
// machine. An odd last byte is dropped.
Text FromUnits(std::string_view bytes) {
    std::u16string units(bytes.size() / 2, u'\0');
    std::copy_n(bytes.data(), units.size() * 2, reinterpret_cast<char*>(units.data()));
    return Text(units);
}

// In capitals, as the C library knows it.
std::string EncodingName(const Text& charset) {
    std::string name = charset.ToUtf8();
    for (char& letter : name)
        if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
    if (name.empty()) throw FormatError("text: an encoding without a name");  // would be the user's own
    return name == "SHIFT_JIS" ? "CP932" : name;
}

Text Decode(std::string_view bytes, const std::string& encoding) {
    if (encoding == "UTF-8") return Text::FromUtf8(bytes);

    Converter converter(encoding, Units);
    std::string units;
    converter.Convert(bytes, units);
    // Each byte that can't be decoded becomes U+FFFD, whose little-endian bytes are FD FF. A round
    // takes at least one byte away, so the loop ends.
    while (!bytes.empty()) {
        units += "\xFD\xFF";
        bytes.remove_prefix(1);
        converter.Convert(bytes, units);
    }
    return FromUnits(units);
}

// Bytes from 0xF0 to 0xF9 aren't leads here, and the table has nothing for them alone: F0 40 gives
// U+0000 and then "@".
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
            if (++i == bytes.size()) throw IndexError("text: Shift_JIS that ends within a character");
            // The bytes 82 A0 become 0x82A0, the code of U+3042.
            code = static_cast<uint16_t>(code << 8 | static_cast<uint8_t>(bytes[i]));
        }
        units += StringCodec::LookupShiftJis(code);
    }
    return Text(units);
}

std::vector<char16_t> MakeShiftJisTable() {
    // One entry for each `uint16_t`, so that no lookup can miss the table; what isn't filled below
    // stays 0.
    std::vector<char16_t> table(0x10000);
    Converter converter("CP932", Units);
    const auto add = [&](std::string_view bytes, int code) {
        std::string units;
        converter.Convert(bytes, units);
        // Counts only a code that is used up whole and gives one UTF-16 unit; pairs that iconv
        // rejects keep their 0.
        if (bytes.empty() && units.size() == 2) table[static_cast<size_t>(code)] = FromUnits(units)[0];
    };
    for (int lead = 0x01; lead <= 0xFF; ++lead) {
        const char first = static_cast<char>(lead);
        if (!IsShiftJisLead(static_cast<uint8_t>(lead))) {
            if (lead < 0x80 || (lead > 0xA0 && lead < 0xE0)) add({&first, 1}, lead);
            continue;
        }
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
    const std::string encoding = EncodingName(charset);
    if (encoding == "CP932") return DecodeShiftJis(Chars(bytes.Span()));
    return Decode(WithoutMark(Chars(bytes.Span())), encoding);
}

// Doesn't strip a byte-order mark itself, unlike `DecodeWithCharset`: a slice may begin anywhere
// in the array.
Text StringCodec::DecodeRangeWithCharset(const Bytes& bytes, int32_t offset, int32_t count,
                                         const Text& charset) {
    const std::string encoding = EncodingName(charset);
    const std::string_view slice = Chars(bytes.Range(offset, count));
    return encoding == "CP932" ? DecodeShiftJis(slice) : Decode(slice, encoding);
}

Bytes StringCodec::EncodeWithCharset(const Text& text, const Text& charset) {
    const std::string encoding = EncodingName(charset);
    std::string bytes;
    if (encoding == "UTF-8") {
        bytes = text.ToUtf8();
    } else {
        const std::u16string_view units = text.View();
        std::string_view input(reinterpret_cast<const char*>(units.data()), units.size() * 2);
        Converter converter(Units, encoding == "UTF-16" ? Units : encoding);  // without a mark at the head
        converter.Convert(input, bytes);
        while (!input.empty()) {
            // One UTF-16 unit, "?", sent through the converter so that it arrives in the target's
            // encoding and shift state. Only one unit is then skipped, so an inexpressible
            // character made of a surrogate pair leaves two question marks.
            std::string_view replacement("?\0", 2);
            converter.Convert(replacement, bytes);
            input.remove_prefix(2);
            converter.Convert(input, bytes);
        }
        // Must come last: ISO-2022-JP text that ends in Japanese needs its return to ASCII here.
        converter.Finish(bytes);
    }
    return Bytes::Of(std::span(reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()));
}

Text StringCodec::ShiftJisDecode(const Bytes& bytes, int32_t offset, int32_t count) {
    return DecodeShiftJis(Chars(bytes.Range(offset, count)));
}

char16_t StringCodec::LookupShiftJis(uint16_t code) {
    static const std::vector<char16_t> table = MakeShiftJisTable();
    return table[code];
}

}  // namespace vorel
