/*
 * Splits, joins, pads and decodes texts. `Split` does the work for the other splitting methods:
 * lines from packs and streams are decoded as UTF-8 and cut at line feeds, numbers are cut,
 * trimmed and then parsed. The padding methods all end in `Pad`, which measures in UTF-8 bytes.
 * `DecodeText` tries UTF-8 first and asks `DetectEncoding` for a charset only when that leaves
 * replacement characters. No state is kept between calls.
 */
#include "library/storage/files/TextTools.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/streams/InputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourcePack.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

namespace {

std::u16string Unescaped(std::u16string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'\\') {
            result += text[i];
            continue;
        }
        if (++i == text.size()) break;
        if (text[i] == u'\\') result += u'\\';
        if (text[i] == u't') result += u'\t';
        if (text[i] == u'n') result += u'\n';
    }
    return result;
}

// Cuts units up to U+0020 only, so the wide space U+3000 stays. The result points into the
// argument's characters, which must outlive it.
std::u16string_view Trimmed(std::u16string_view text) {
    while (!text.empty() && text.front() <= u' ') text.remove_prefix(1);
    while (!text.empty() && text.back() <= u' ') text.remove_suffix(1);
    return text;
}

// Backslashes pair up from the left, so only an odd run leaves one to escape what follows: `a\`
// escapes a separator, `a\\` doesn't.
bool EndsInOddBackslashes(std::u16string_view text) {
    const size_t last = text.find_last_not_of(u'\\');
    return (text.size() - (last + 1)) % 2 == 1;  // `npos` + 1 is 0
}

bool IsUtf8(const Bytes& bytes) {
    const std::string_view all(reinterpret_cast<const char*>(bytes.begin()), bytes.Span().size());
    // Malformed bytes decode to U+FFFD, which encodes back as EF BF BD and so differs from the
    // input. Only a genuine U+FFFD survives the round trip.
    const Text decoded = Text::FromUtf8(all);
    return decoded.IndexOf(u'\xFFFD') < 0 || decoded.ToUtf8() == all;  // the character itself may stand there
}

bool IsShiftJis(const Bytes& bytes) {
    try {
        StringCodec::ShiftJisDecode(bytes, 0, bytes.Length());
        return true;
    } catch (const IndexError&) {
        return false;
    } catch (const FormatError&) {  // the system lacks this character set
        return false;
    }
}

}  // namespace

Array<Text> TextTools::Split(const Text& text, const Text& separator, SplitOptions options) {
    std::vector<Text> parts;
    std::u16string_view rest = text.ViewOrEmpty();
    const std::u16string_view mark = separator.View();
    std::u16string carried;  // of the current part, up to its last escaped separator
    // `more` tells whether a separator came before, not whether text is left: `a,b,` has a third,
    // empty part, and `,` has two.
    bool more = !rest.empty();
    while (more) {
        const size_t found = mark.empty() ? rest.npos : rest.find(mark);
        more = found != rest.npos;
        std::u16string_view part = rest.substr(0, found);
        if (more) rest.remove_prefix(found + mark.size());

        if (more && options.escapes && EndsInOddBackslashes(part)) {
            // One backslash goes, the separator becomes text, and the part continues: `a\,b,c`
            // gives `a,b` and `c`. Other backslashes stay for `Unescaped`.
            carried += part.substr(0, part.size() - 1);
            carried += mark;
            continue;
        }
        if (options.escapes) {
            carried += part;
            // Comes before trimming, so a `\t` at either end of the part is trimmed away too.
            carried = Unescaped(carried);
            part = carried;
        }
        if (options.trim) part = Trimmed(part);
        if (!part.empty() || !options.removeEmpty) parts.emplace_back(part);
        // `part` may point into `carried`, so this has to wait until the part is stored.
        carried.clear();
    }
    return Array<Text>::Of(parts);
}

Array<Text> TextTools::SplitText(const Text& text, const Text& separator) {
    return Split(text, separator, {.trim = true});
}

Array<Text> TextTools::SplitWithFlag(const Text& text, const Text& separator, bool removeEmpty) {
    return Split(text, separator, {.trim = true, .removeEmpty = removeEmpty});
}

Array<int32_t> TextTools::SplitInts(const Text& text, const Text& separator) {
    const Array<Text> parts = SplitWithFlag(text, separator, true);
    Array<int32_t> numbers(parts.Length());
    std::transform(parts.begin(), parts.end(), numbers.begin(), BoxedInt::Parse);
    return numbers;
}

Array<Text> TextTools::ReadStreamLines(InputStream& stream) {
    return ReadLinesFromStream(stream, false);
}

Array<Text> TextTools::ReadLinesFromStream(InputStream& stream, bool removeEmpty) {
    // Closes the stream also when reading or decoding throws.
    const struct Closer {
        InputStream& stream;
        ~Closer() { stream.Close(); }
    } closer{stream};
    const Text lines = StringCodec::DecodeUtf8(BinarySerializer::ReadToEnd(stream));
    return Split(lines, u"\n", {.removeEmpty = removeEmpty});
}

Array<Text> TextTools::ReadLines(const ResourcePack& pack, const Text& entryName) {
    return ReadPackLines(pack, entryName, false);
}

Array<Text> TextTools::ReadPackLines(const ResourcePack& pack, const Text& entryName, bool removeEmpty) {
    const std::unique_ptr<InputStream> entry = pack.OpenEntryStream(entryName);
    return entry ? ReadLinesFromStream(*entry, removeEmpty) : nullptr;
}

Text TextTools::Unescape(const Text& text) {
    return Text(Unescaped(text.View()));
}

Text TextTools::ReplaceAll(const Text& text, const Text& search, const Text& replacement) {
    if (text.IsNull() || search.IsNullOrEmpty() || replacement.IsNull()) return text;
    return text.Replace(search, replacement);
}

Text TextTools::Join(const Text& separator, const Array<Text>& values) {
    std::u16string result;
    for (const Text& value : values) {
        // Empty values at the front leave no separator: with a comma, the values empty, `a`,
        // empty, `b` give `a,,b`.
        if (!result.empty()) result += separator.ViewOrEmpty();
        result += value.ViewOrEmpty();
    }
    return Text(result);
}

Text TextTools::Pad(const Text& text, int32_t width, char16_t filler, PadSide side) {
    const auto bytes = static_cast<int64_t>(text.ToUtf8().size());
    const auto fillerBytes = static_cast<int64_t>(Text(filler).ToUtf8().size());
    if (bytes >= width) return text;

    // Rounded up, so the result can exceed the width: a text of 3 bytes, padded to 5 with a filler
    // of 3 bytes, gets (5 - 3 + 3 - 1) / 3 = 1 filler and takes 6 bytes.
    const auto count = static_cast<size_t>((width - bytes + fillerBytes - 1) / fillerBytes);
    const Text padding(std::u16string(count, filler));
    return side == PadSide::Left ? padding + text : text + padding;
}

Text TextTools::PadLeft(const Text& text, int32_t width, char16_t filler) {
    return Pad(text, width, filler, PadSide::Left);
}

Text TextTools::PadLeftSpaces(const Text& text, int32_t width) {
    return PadLeft(text, width, u' ');
}

Text TextTools::PadNumber(int64_t number, int32_t width, char16_t filler, PadSide side) {
    // The sign is part of the text: -5 padded on the left to 4 with `0` becomes `00-5`.
    return Pad(BoxedLong::ToText(number), width, filler, side);
}

Text TextTools::PadNumberLeft(int64_t number, int32_t width, char16_t filler) {
    return PadNumber(number, width, filler, PadSide::Left);
}

Text TextTools::PadNumberLeftSpaces(int64_t number, int32_t width) {
    return PadNumberLeft(number, width, u' ');
}

Text TextTools::ToFullWidth(const Text& text) {
    std::u16string result(text.View());
    // `A`, U+0041, becomes U+FF21, and `~`, U+007E, the last in the range, becomes U+FF5E.
    for (char16_t& unit : result)
        if (unit >= u'!' && unit <= u'~') unit = static_cast<char16_t>(unit + 0xFEE0);
    return Text(result);
}

Text TextTools::DetectEncoding(const Bytes& bytes) {
    // The first test that passes decides. Plain ASCII counts as UTF-8, and so do no bytes at all.
    if (IsUtf8(bytes)) return u"UTF-8";
    if (IsShiftJis(bytes)) return u"Shift_JIS";

    // Neither: plain letters with zero bytes between them, or the escapes that begin Japanese letters.
    const std::string_view all(reinterpret_cast<const char*>(bytes.begin()), bytes.Span().size());
    for (size_t i = 0; i + 1 < all.size(); ++i)
        if (all[i] == '\0' && static_cast<uint8_t>(all[i + 1]) < 0x80) return u"UTF-16";
    const auto isBinary = [](char byte) {
        return static_cast<uint8_t>(byte) < 7 || byte == '\x7F' || byte == '\xFF';
    };
    // Comes before the search for escapes, so data with such a byte gets null even if an escape
    // turns up in it.
    if (std::any_of(all.begin(), all.end(), isBinary)) return nullptr;
    for (const char* escape : {"\x1B$@", "\x1B$B", "\x1B(B", "\x1B(I", "\x1B(J", "\x1B$(D", "\x1B&@\x1B$B"})
        if (all.find(escape) != all.npos) return u"ISO-2022-JP";
    return nullptr;
}

Text TextTools::DecodeText(const Bytes& bytes) {
    const Text text = StringCodec::DecodeUtf8(bytes);
    if (text.IndexOf(u'\xFFFD') < 0) return text;  // nearly always, so it is decoded only once
    // Null, or a charset that fails with a `FormatError`, leaves the UTF-8 text with its U+FFFD.
    const Text charset = DetectEncoding(bytes);
    try {
        return charset.IsNull() ? text : StringCodec::DecodeWithCharset(bytes, charset);
    } catch (const FormatError&) {  // the system lacks it, or the bytes only look like it
        return text;
    }
}

}  // namespace vorel
