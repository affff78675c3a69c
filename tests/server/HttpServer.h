#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// What was asked of an `HttpServer`.
struct HttpRequest {
    std::string method;
    std::string target;  // the path with its parameters
    std::vector<uint8_t> body;
};

/// An answer, good or with everything that can go wrong on its way.
struct HttpAnswer {
    std::vector<uint8_t> body = {};
    int status = 200;
    std::string location = "";  // where the asker is sent on to
    int delayMs = 0;
    size_t announcedMore = 0;                              // bytes that the head tells of and that never come
    size_t cutAfter = std::numeric_limits<size_t>::max();  // bytes, with the head; then the line is dead
    std::string raw = "";                                  // sent in place of everything else
    bool isNever = false;
    bool isEndless = false;  // more comes until the asker goes
};

/// A server on the loopback address, for as long as it lives. The handler is called on several threads at
/// once.
class HttpServer {
public:
    using Handler = std::function<HttpAnswer(const HttpRequest&)>;

    /// Port 0: the system chooses one.
    explicit HttpServer(Handler handler, uint16_t port = 0);
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

    /// Such as "http://127.0.0.1:40123/".
    const std::string& GetAddress() const { return address; }
    int GetRequestCount() const { return requestCount; }
    /// New lines are dead once so many bytes have come on them.
    void CutRequestsAfter(size_t bytes) { readLimit = bytes; }

private:
    struct Connection {
        int socket;
        std::atomic<bool> hasEnded = false;
        std::thread thread;
    };

    void Accept();
    void Serve(Connection& connection);
    bool Answer(int socket, const HttpAnswer& answer);  // false: nothing more comes on this line
    bool WaitForEnd(int socket, int milliseconds) const;

    Handler handler;
    std::string address;
    int listener;
    std::atomic<bool> isEnding = false;
    std::atomic<int> requestCount = 0;
    std::atomic<size_t> readLimit = std::numeric_limits<size_t>::max();
    std::list<Connection> connections;  // of the accepting thread, and at last of the destructor
    std::thread acceptor;
};
