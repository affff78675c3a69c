#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "tests/server/HttpServer.h"

/// A request of the game, with its parameters readable and its marks checked and taken off.
struct GameRequest {
    std::string path;                               // such as "title/25/records"
    std::map<std::string, std::string> parameters;  // by the names of `RequestParameter`, without "&" and "="
    std::vector<uint8_t> body;
    bool hasBody = false;

    /// Empty when there is none. The name as in `RequestParameter`.
    std::string Get(const vorel::Text& parameter) const;
};

/// A small server of our own that speaks the game's protocol. What isn't signed as it should be is refused
/// with `BadRequest`, and the handler never sees it.
class GameServer {
public:
    using Handler = std::function<HttpAnswer(const GameRequest&)>;
    static constexpr int BadRequest = 400;

    /// `plainHandler` gets the requests that have no signature at all; without it they are refused too.
    explicit GameServer(Handler handler, Handler plainHandler = nullptr, uint16_t port = 0);

    /// For the client's base address.
    vorel::Text GetAddress() const { return vorel::Text::FromUtf8(http.GetAddress()); }
    int GetRequestCount() const { return http.GetRequestCount(); }
    void CutRequestsAfter(size_t bytes) { http.CutRequestsAfter(bytes); }

    /// One that came within another. Raises an error when it isn't signed as it should be.
    static GameRequest ReadInner(const vorel::Text& address, const vorel::Bytes& body);

    // Good answers, which the test can then spoil
    static HttpAnswer Payload(std::string_view payload);
    static HttpAnswer Parts(std::span<const std::string> parts);
    static HttpAnswer Refusal(int code, std::string_view message);

private:
    HttpServer http;
};
