#include <algorithm>
#include <iterator>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/text/HashText.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/ServerAddresses.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/text/languages/LanguageCatalog.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

/// Cuts the host and folders off a whole address and returns them; empty when it is a path.
Text TakeAbsolutePrefix(Text& path) {
    if (!path.StartsWith(Protocol::PlainScheme) && !path.StartsWith(Protocol::SecureScheme)) return u"";
    const int32_t end = path.LastIndexOf(Protocol::PathSeparator) + 1;
    const Text prefix = path.Substring(0, end);
    path = path.Substring(end);
    return prefix;
}

/// With its scheme, and the "/" behind it; empty when there is none.
Text HostOf(const Text& address) {
    constexpr Text SchemeEnd = u"://";
    const Text whole = address + Protocol::PathSeparator;
    const int32_t scheme = whole.IndexOf(SchemeEnd);
    if (scheme < 0) return u"";
    return whole.Substring(0, whole.IndexOf(Protocol::PathSeparator, scheme + SchemeEnd.Length()) + 1);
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
    if (!query.Contains(parameter)) query += RequestAddress::EscapeParam(parameter, value);
}

}  // namespace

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

    address += RequestAddress::ScrambleQuery(query.Substring(1));
    if (!body.IsNull()) address += RequestParameter::BodyDigest + HashText::Md5Hex(body);
    address += RequestParameter::Language + BaseLanguages[TextResources::IsBaseLanguage() ? 0 : 1].code;
    address += RequestParameter::Command + BoxedInt::ToText(GetCommandNumber(command));
    address += RequestParameter::Host + host;
    if (query.Contains(RequestAddress::EscapeParam(RequestParameter::Action, ServerAction::Ranking)))
        address += ServerPath::UncachedMark;
    return address;
}

bool WebResourceClient::IsOwnAddress(const Text& address) {
    const Text host = HostOf(address);
    const Text own[] = {GetSession().baseAddress, GetApiBase(), ChooseAltHost()};
    return !host.IsEmpty() && std::ranges::find(own, host, HostOf) != std::end(own);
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
