#include <algorithm>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/text/HashText.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/ServerAddresses.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/text/LanguageCatalog.h"
#include "library/text/TextResources.h"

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

/// Cuts the host and folders off a whole address and returns them; empty when it is a path.
Text TakeAbsolutePrefix(Text& path) {
    if (!path.StartsWith(Protocol::PlainScheme) && !path.StartsWith(Protocol::SecureScheme)) return u"";
    const int32_t end = path.LastIndexOf(Protocol::PathSeparator) + 1;
    const Text prefix = path.Substring(0, end);
    path = path.Substring(end);
    return prefix;
}

Text CommandName(const Text& path) {
    int32_t end = path.IndexOf(Protocol::QueryMark);
    if (end < 0) end = path.IndexOf(Protocol::ParameterSeparator);
    const Text whole = end < 0 ? path : path.Substring(0, end);
    return end < 0 ? whole : whole.Substring(whole.LastIndexOf(Protocol::PathSeparator) + 1);
}

/// Cuts the parameters off the path; not empty, they begin with the separator.
Text TakeQuery(Text& path) {
    int32_t start = path.IndexOf(Protocol::QueryMark);
    if (start < 0) start = path.IndexOf(Protocol::ParameterSeparator);
    if (start < 0) return u"";
    const Text query = path.Substring(start + 1);
    path = path.Substring(0, start);
    return query.IsEmpty() ? query : Protocol::ParameterSeparator + query;
}

void AddMissing(Text& query, const Text& parameter, const Text& value) {
    if (!query.Contains(parameter)) query += WebResourceClient::EscapeParam(parameter, value);
}

}  // namespace

Text WebResourceClient::EscapeParam(const Text& name, const Text& value) {
    if (value.IsNullOrEmpty()) return u"";
    const Text cleaned = value.Replace(Protocol::RemovedFromValues, u"");
    Text start = name;
    if (!start.StartsWith(Protocol::ParameterSeparator)) start = Protocol::ParameterSeparator + start;
    if (!start.EndsWith(Protocol::Assignment)) start += Protocol::Assignment;
    return start + UrlEncoder::EncodeWithCharset(cleaned, Protocol::Charset);
}

Text WebResourceClient::EscapeIntParam(const Text& name, int64_t value) {
    return EscapeParam(name, BoxedLong::ToText(value));
}

Text WebResourceClient::ComposeUrl(const Text& path, const Bytes& body) const {
    const Session now = GetSession();
    return ComposeUrlFrom(now.versionNumber, now.userId, now.baseAddress, path, body);
}

Text WebResourceClient::ComposeUrlFrom(int32_t versionNumber, const Text& userId, const Text& baseAddress,
                                       const Text& path, const Bytes& body) const {
    Text rest = path;
    const Text prefix = TakeAbsolutePrefix(rest);
    const Text command = CommandName(rest);
    const Text host = PlatformFacade::GetCachedHostValue();

    Text query = TakeQuery(rest);
    AddMissing(query, RequestParameter::Application, BoxedInt::ToText(GameConfig::TitleNumber));
    AddMissing(query, RequestParameter::Version, BoxedInt::ToText(versionNumber));
    AddMissing(query, RequestParameter::User, userId);
    AddMissing(query, RequestParameter::Host, host);
    // Paths may end with "?" or "&" before their first parameter.
    query = query.Replace(Protocol::ParameterSeparator + Protocol::ParameterSeparator,
                          Protocol::ParameterSeparator);

    Text address;
    if (!prefix.IsEmpty()) {
        address = prefix + rest;
    } else if (const Text other = ChooseAltHost();
               !other.IsNullOrEmpty() && rest.Contains(ServerPath::OtherHostMarker)) {
        address = other + Protocol::PathSeparator + rest;
    } else {
        address = baseAddress;
        if (!rest.StartsWith(ServerPath::Shared)) {
            if (GameConfig::BuildKind == 2 || GameConfig::BuildKind == 3) address += ServerPath::Mobile;
            address +=
                ServerPath::TitlePrefix + BoxedInt::ToText(GameConfig::TitleNumber) + ServerPath::TitleSuffix;
        }
        address = RewriteUrl(address + rest, rest);
    }

    const Text scrambled = Scramble(query.Substring(1));
    address += Protocol::QueryMark + RequestParameter::ScrambledQuery.Substring(1) +
               UrlEncoder::Encode(scrambled) + RequestParameter::QueryDigest +
               HashText::Md5Hex(StringUtil::ToUtf8Bytes(scrambled));
    if (!body.IsNull()) address += RequestParameter::BodyDigest + HashText::Md5Hex(body);
    address += RequestParameter::Language + BaseLanguages[TextResources::IsBaseLanguage() ? 0 : 1].code;
    address += RequestParameter::Command + BoxedInt::ToText(GetCommandNumber(command));
    address += RequestParameter::Host + host;
    if (query.Contains(EscapeParam(RequestParameter::Action, ServerAction::Ranking)))
        address += ServerPath::UncachedMark;
    return address;
}

Text WebResourceClient::CanonicalRequestUrl(const Text& address) {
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

Text WebResourceClient::ScrambleTestText(const Text& text) {
    if (!GameConfig::DevelopmentMode) return u"";
    const Bytes bytes = StringUtil::ToUtf8Bytes(Base64Util::Encode(StringUtil::ToUtf8Bytes(text)));
    XorScrambler::Apply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    const Array<Text> numbers(bytes.Length());
    std::ranges::transform(bytes, numbers.begin(), [](int32_t byte) { return BoxedInt::ToText(byte); });
    return TextTools::Join(Protocol::ListSeparator, numbers);
}

Text WebResourceClient::UnscrambleTestText(const Array<int32_t>& numbers) {
    const Bytes bytes(numbers.Length());
    std::ranges::transform(
        numbers, bytes.begin(), [](int32_t number) { return static_cast<uint8_t>(number); });
    XorScrambler::Unapply(bytes, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    const Bytes text = Base64Util::Decode(StringCodec::DecodeUtf8(bytes));
    if (text.IsNull()) throw FormatError("web: these numbers are no scrambled text");
    return StringCodec::DecodeUtf8(text);
}

Text WebResourceClient::ChooseAltHost() const {
    const bool isReal = !ServerAddresses::UsesTestServer() && GetSession().serverChoice == 1;
    return isReal ? GameConfig::BulkAddress : GameConfig::TestBulkAddress;
}

Text WebResourceClient::GetApiBase() {
    const std::lock_guard lock(mutex);
    if (apiBase.IsNull())
        apiBase = ServerAddresses::UsesTestServer() ? GameConfig::TestApiAddress : GameConfig::ApiAddress;
    return apiBase;
}

Text WebResourceClient::GetServerBase() {
    if (GameConfig::TransferAddress.IsNullOrEmpty()) return u"";
    return GameConfig::TransferAddress +
           (ServerAddresses::UsesTestServer() ? Text(u"/test/") : Text(u"/live/")) +
           BoxedInt::ToText(GameConfig::TitleNumber);
}

void WebResourceClient::SetCommandNumber(const Text& command, int32_t hundreds, int32_t tens, int32_t ones) {
    const auto digit = [](int32_t value, int32_t usual) { return value == -1 ? usual : value; };
    const std::lock_guard lock(mutex);
    commandNumbers[command] = digit(ones, 3) + 10 * (digit(tens, 2) + 10 * digit(hundreds, 2));
}

int32_t WebResourceClient::GetCommandNumber(const Text& command) const {
    const std::lock_guard lock(mutex);
    const auto found = commandNumbers.find(command);
    return found == commandNumbers.end() ? Protocol::DefaultCommand : found->second;
}

}  // namespace vorel
