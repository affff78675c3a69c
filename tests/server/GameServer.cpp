/*
 * Turns raw HTTP requests into game requests with readable parameters and builds the protocol's
 * answers. `Route` first lets `Read` split the target and take the trailer off the body, then lets
 * `CheckSignature` compare the digests and add the scrambled parameters; only then does the signed
 * handler run. Requests without a scrambled query go to the plain handler if there is one.
 * `ReadInner` goes the same way for a request within another, but takes no trailer off.
 */
#include "tests/server/GameServer.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/text/HashText.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/Error.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/packing/XorScrambler.h"

using namespace vorel;

namespace {

// Cuts one mark off either end, so "&id=" becomes "id", the form in which `ReadParameters` stores
// the names.
std::string NameOf(const Text& parameter) {
    return parameter.Substring(1, parameter.Length() - 1).ToUtf8();
}

void ReadParameters(std::string_view query, std::map<std::string, std::string>& parameters) {
    while (!query.empty()) {
        const std::string_view piece = query.substr(0, query.find('&'));
        // The last piece has no "&" behind it: "b=2" would ask for 4 of 3 characters, so the
        // length is held to what is left.
        query.remove_prefix(std::min(piece.size() + 1, query.size()));
        const size_t mark = piece.find('=');
        if (mark == piece.npos) continue;
        const Text value = UrlEncoder::Decode(Text::FromUtf8(piece.substr(mark + 1)));
        // A name that comes again replaces the earlier value, so scrambled parameters win over
        // open ones.
        parameters[std::string(piece.substr(0, mark))] = value.ToUtf8();
    }
}

bool TakeTrailer(std::vector<uint8_t>& body) {
    if (!GameConfig::RequestTrailerEnabled) return true;
    if (body.size() < 4) return false;
    uint32_t trailer = 0;
    for (size_t i = body.size() - 4; i < body.size(); ++i) trailer = trailer << 8 | body[i];
    body.resize(body.size() - 4);
    return trailer == static_cast<uint32_t>(Protocol::BodyTrailer);
}

/// The path with its parameters, as far as they are readable.
GameRequest ReadTarget(std::string_view target) {
    GameRequest result;
    const size_t mark = std::min(target.find('?'), target.size());
    // Leaves out the leading slash: "/title/25?a=1" has its mark at 9, and the 8 characters from 1
    // on are "title/25".
    result.path = target.substr(1, mark - 1);
    if (mark < target.size()) ReadParameters(target.substr(mark + 1), result.parameters);
    return result;
}

/// Nothing: its body is cut.
std::optional<GameRequest> Read(const HttpRequest& request) {
    GameRequest result = ReadTarget(request.target);
    result.hasBody = request.method == "POST";
    result.body = request.body;
    return !result.hasBody || TakeTrailer(result.body) ? std::optional(result) : std::nullopt;
}

/// Makes the scrambled parameters readable. False: a digest is wrong.
bool CheckSignature(GameRequest& request) {
    const Text scrambled = Text::FromUtf8(request.Get(RequestParameter::ScrambledQuery));
    const Text digest = HashText::Md5Hex(StringUtil::ToUtf8Bytes(scrambled));
    const Bytes query = Base64Util::Decode(scrambled);
    if (query.IsNull() || digest.ToUtf8() != request.Get(RequestParameter::QueryDigest)) return false;
    // Works in place, so `query` is readable from here on. The digest above was taken of the text
    // as sent.
    XorScrambler::Unapply(query, StringUtil::ToUtf8Bytes(GameConfig::RequestKey));
    ReadParameters({reinterpret_cast<const char*>(query.begin()), static_cast<size_t>(query.Length())},
                   request.parameters);
    // Looked up only now, since the digest may be among the parameters just read. The trailer is
    // already off the body and isn't part of it.
    return !request.hasBody ||
           HashText::Md5Hex(Bytes::Of(request.body)).ToUtf8() == request.Get(RequestParameter::BodyDigest);
}

HttpAnswer Route(const HttpRequest& sent, const GameServer::Handler& handler,
                 const GameServer::Handler& plainHandler) {
    // An `Error` from a handler ends in the same refusal as a wrong signature.
    try {
        if (std::optional<GameRequest> request = Read(sent)) {
            if (plainHandler && request->Get(RequestParameter::ScrambledQuery).empty())
                return plainHandler(*request);
            if (CheckSignature(*request)) return handler(*request);
        }
    } catch (const Error&) {
    }
    return GameServer::Refusal(GameServer::BadRequest, "not signed as it should be");
}

HttpAnswer Told(std::string_view text) {
    return {.body = {text.begin(), text.end()}};
}

}  // namespace

std::string GameRequest::Get(const Text& parameter) const {
    const auto found = parameters.find(NameOf(parameter));
    return found == parameters.end() ? "" : found->second;
}

GameServer::GameServer(Handler handler, Handler plainHandler, uint16_t port)
    : http([=](const HttpRequest& request) { return Route(request, handler, plainHandler); }, port) {}

GameRequest GameServer::ReadInner(const Text& address, const Bytes& body) {
    const std::string whole = address.ToUtf8();
    GameRequest request = ReadTarget(std::string_view(whole).substr(whole.find('/', whole.find("://") + 3)));
    // Null means no body; an empty one still needs its digest.
    request.hasBody = !body.IsNull();
    if (request.hasBody) request.body.assign(body.begin(), body.end());
    if (!CheckSignature(request)) throw FormatError("server: a request within another isn't signed");
    return request;
}

HttpAnswer GameServer::Payload(std::string_view payload) {
    return Told("OK\n" + std::string(payload));
}

HttpAnswer GameServer::Parts(std::span<const std::string> parts) {
    std::string payload;
    for (const std::string& part : parts) {
        // The length goes ahead in four bytes, highest first: 258 gives 0, 0, 1, 2.
        for (int shift = 24; shift >= 0; shift -= 8) payload += static_cast<char>(part.size() >> shift);
        payload += part;
    }
    return Payload(payload);
}

// The code is only in the text; the HTTP status stays 200.
HttpAnswer GameServer::Refusal(int code, std::string_view message) {
    return Told("NG\n" + std::to_string(code) + "\n" + std::string(message));
}
