/*
 * Converts texts to and from percent-encoded form in a given charset. Encoding splits a text into
 * the few units kept or turned into "+" and the runs between them, whose bytes become hexadecimal
 * pairs, letters and digits included: "a b" gives "%61+%62". Decoding gathers the bytes of the
 * whole text before it decodes them.
 */
#include "library/foundation/text/UrlEncoder.h"

#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {

Text UrlEncoder::EncodeWithCharset(const Text& text, const Text& charset) {
    constexpr std::u16string_view Digits = u"0123456789ABCDEF";
    std::u16string result;
    std::u16string_view rest = text.View();
    while (!rest.empty()) {
        if (rest[0] == u' ' || rest[0] == u'*' || rest[0] == u'-' || rest[0] == u'.' || rest[0] == u'_') {
            result += rest[0] == u' ' ? u'+' : rest[0];
            rest.remove_prefix(1);
            continue;
        }
        // A run is encoded as a whole, so the halves of a surrogate pair stay together. Without a
        // further special unit it reaches to the end.
        const std::u16string_view run = rest.substr(0, rest.find_first_of(u" *-._"));
        for (const uint8_t byte : StringUtil::GetBytes(Text(run), charset))
            result += {u'%', Digits[byte >> 4], Digits[byte & 0xF]};
        rest.remove_prefix(run.size());
    }
    return Text(result);
}

Text UrlEncoder::DecodeWithCharset(const Text& text, const Text& charset) {
    // Must come before the escapes are read, so that "%2B" still yields a plus sign.
    const Text spaced = text.Replace(u"+", u" ");
    std::vector<uint8_t> bytes;
    int32_t position = 0;
    while (position < spaced.Length()) {
        if (spaced[position] == u'%') {
            const Text digits = spaced.Substring(position + 1, position + 3);
            bytes.push_back(static_cast<uint8_t>(BoxedByte::ParseRadix(digits.Trim(), 16)));
            position += 3;
            continue;
        }
        const int32_t found = spaced.IndexOf(u'%', position);
        const int32_t end = found < 0 ? spaced.Length() : found;
        // Plain text joins the escaped bytes in the same charset, because one character may be
        // spread over several escapes.
        const Bytes plain = StringUtil::GetBytes(spaced.Substring(position, end), charset);
        bytes.insert(bytes.end(), plain.begin(), plain.end());
        position = end;
    }
    const Bytes all = Bytes::Of(bytes);
    return StringCodec::DecodeRangeWithCharset(all, 0, all.Length(), charset);
}

}  // namespace vorel
