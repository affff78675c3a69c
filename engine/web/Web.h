#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// What is asked of a server.
struct WebMessage {
    std::string address;
    std::optional<std::vector<uint8_t>> body = std::nullopt;  // none: the address is only read
    std::string bodyType = "application/octet-stream";
    int64_t timeLimitMs = 60'000;         // for all of it, with the reply
    size_t sizeLimit = size_t{64} << 20;  // bytes of the reply
};

/// An exchange with a server, under way or done. Any thread may use it at any time; its end aborts it.
class WebRequest {
public:
    virtual ~WebRequest() = default;

    virtual bool IsDone() const = 0;
    /// Ends it with an error, unless it is done.
    virtual void Abort() = 0;

    // Once it is done

    /// Empty after a success. Tells nothing of the address or what was sent, and can be shown and logged.
    virtual std::string GetError() const = 0;
    /// Empty after a failure, and when they were taken before.
    virtual std::vector<uint8_t> TakeBytes() = 0;
};

/// Speaks with servers by http and https, and nothing else, wherever they send it on. Nothing here makes its
/// caller wait. Any thread.
class Web {
public:
    static Web& Get();
    /// Puts another in place of the program's own, for tests; null takes it away again.
    static void Replace(Web* other);

    Web() = default;
    virtual ~Web() = default;
    Web(const Web&) = delete;
    Web& operator=(const Web&) = delete;

    /// What goes wrong is told by the request, also at the start.
    virtual std::unique_ptr<WebRequest> Start(WebMessage message) = 0;
    /// Whether this machine is part of any network.
    virtual bool IsReachable() = 0;
};

}  // namespace engine
