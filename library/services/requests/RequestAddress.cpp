#include "library/services/requests/RequestAddress.h"

#include <algorithm>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/text/HashText.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/packing/XorScrambler.h"

namespace vorel {
namespace {

Text Scramble(const Text& query) {
    const Bytes bytes = StringUtil::ToUtf8Bytes(query);
    XorScrambler::Apply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    return Base64Util::Encode(bytes);
}

Text Unscramble(const Text& scrambled) {
    const Bytes bytes = Base64Util::Decode(scrambled);
    if (bytes.IsNull()) throw FormatError("web: the parameters of an address aren't Base64");
    XorScrambler::Unapply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    return StringCodec::DecodeUtf8(bytes);
}

}  // namespace

Text RequestAddress::EscapeParam(const Text& name, const Text& value) {
    if (value.IsNullOrEmpty()) return u"";
    const Text cleaned = value.Replace(Protocol::RemovedFromValues, u"");
    Text start = name;
    if (!start.StartsWith(Protocol::ParameterSeparator)) start = Protocol::ParameterSeparator + start;
    if (!start.EndsWith(Protocol::Assignment)) start += Protocol::Assignment;
    return start + UrlEncoder::EncodeWithCharset(cleaned, Protocol::Charset);
}

Text RequestAddress::EscapeIntParam(const Text& name, int64_t value) {
    return EscapeParam(name, BoxedLong::ToText(value));
}

Text RequestAddress::ScrambleQuery(const Text& query) {
    const Text scrambled = Scramble(query);
    return Protocol::QueryMark + RequestParameter::ScrambledQuery.Substring(1) +
           UrlEncoder::Encode(scrambled) + RequestParameter::QueryDigest +
           HashText::Md5Hex(StringUtil::ToUtf8Bytes(scrambled));
}

Text RequestAddress::CanonicalRequestUrl(const Text& address) {
    constexpr Text ChangingParameters[] = {
        RequestParameter::QueryDigest, RequestParameter::Version, RequestParameter::Time};
    Text whole = address;
    const Text opening = RequestParameter::ScrambledQuery.Substring(1);
    if (const int32_t start = whole.IndexOf(opening); start >= 0) {
        const int32_t end = whole.IndexOf(Protocol::ParameterSeparator, start);
        const Text value = end < 0 ? whole.Substring(start + opening.Length())
                                   : whole.Substring(start + opening.Length(), end);
        whole = whole.Substring(0, start) + Unscramble(UrlEncoder::Decode(value)) +
                (end < 0 ? Text(u"") : whole.Substring(end));
    }
    whole = UrlEncoder::Decode(whole);

    const int32_t mark = whole.IndexOf(Protocol::QueryMark);
    if (mark < 0) throw FormatError("web: an address without parameters has no key");
    std::vector<Text> kept;
    for (const Text& piece : TextTools::SplitText(whole.Substring(mark + 1), Protocol::ParameterSeparator)) {
        const Text named = Protocol::ParameterSeparator + piece;
        const auto isOf = [&](const Text& parameter) { return named.StartsWith(parameter); };
        if (std::ranges::find(kept, piece) == kept.end() && std::ranges::none_of(ChangingParameters, isOf))
            kept.push_back(piece);
    }
    return whole.Substring(0, mark) + (kept.empty() ? Text(u"") : Protocol::QueryMark) +
           TextTools::Join(Protocol::ParameterSeparator, Array<Text>::Of(kept));
}

Text RequestAddress::ScrambleTestText(const Text& text) {
    if (!GameConfig::DevelopmentMode) return u"";
    const Bytes bytes = StringUtil::ToUtf8Bytes(Base64Util::Encode(StringUtil::ToUtf8Bytes(text)));
    XorScrambler::Apply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    const Array<Text> numbers(bytes.Length());
    std::ranges::transform(bytes, numbers.begin(), [](int32_t byte) { return BoxedInt::ToText(byte); });
    return TextTools::Join(Protocol::ListSeparator, numbers);
}

Text RequestAddress::UnscrambleTestText(const Array<int32_t>& numbers) {
    const Bytes bytes(numbers.Length());
    std::ranges::transform(
        numbers, bytes.begin(), [](int32_t number) { return static_cast<uint8_t>(number); });
    XorScrambler::Unapply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    const Bytes text = Base64Util::Decode(StringCodec::DecodeUtf8(bytes));
    if (text.IsNull()) throw FormatError("web: these numbers are no scrambled text");
    return StringCodec::DecodeUtf8(text);
}

}  // namespace vorel
