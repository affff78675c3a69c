/*
 * Serves HTTP on the loopback address with one accepting thread and a thread for each connection.
 * `Serve` reads requests one after another, hands each to the handler and lets `Answer` send what
 * comes back, faults included, until the line is of no more use. The connection list belongs to
 * the accepting thread until the destructor has joined it. A connection's socket is closed only
 * after its thread is joined, so that its number can't pass to another connection while still in
 * use.
 */
#include "tests/server/HttpServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <optional>
#include <string_view>
#include <system_error>
#include <utility>

namespace {

// Reads `errno`, so it has to come straight after the call that failed.
[[noreturn]] void Fail(const char* what) {
    throw std::system_error(errno, std::generic_category(), what);
}

/// Takes a request off the line; what comes after it stays in the buffer.
std::optional<HttpRequest> ReadRequest(int socket, std::string& buffer, size_t& bytesLeft) {
    constexpr std::string_view HeadEnd = "\r\n\r\n", LengthName = "\r\ncontent-length: ";
    const auto receive = [&] {
        char block[16384];
        // A used-up allowance looks just like an asker who has gone.
        const ssize_t count = bytesLeft > 0 ? recv(socket, block, std::min(sizeof block, bytesLeft), 0) : 0;
        if (count <= 0) return false;
        buffer.append(block, static_cast<size_t>(count));
        bytesLeft -= static_cast<size_t>(count);
        return true;
    };
    size_t headEnd;
    while ((headEnd = buffer.find(HeadEnd)) == buffer.npos)
        if (!receive()) return std::nullopt;

    std::string head = buffer.substr(0, headEnd + 2);
    buffer.erase(0, headEnd + HeadEnd.size());
    const size_t methodEnd = head.find(' ');
    HttpRequest request{head.substr(0, methodEnd), "", {}};
    // Between the first two spaces: "GET /a?b=1 HTTP/1.1" gives "/a?b=1".
    request.target = head.substr(methodEnd + 1, head.find(' ', methodEnd + 1) - methodEnd - 1);

    // Header names may come in any case. The method and target are copied out before, so they keep
    // theirs.
    std::transform(head.begin(), head.end(), head.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? letter + 32 : letter;
    });
    size_t length = 0;
    if (const size_t found = head.find(LengthName); found != head.npos)
        std::from_chars(head.data() + found + LengthName.size(), head.data() + head.size(), length);
    while (buffer.size() < length)
        if (!receive()) return std::nullopt;
    request.body.assign(buffer.begin(), buffer.begin() + static_cast<std::ptrdiff_t>(length));
    buffer.erase(0, length);
    return request;
}

bool Send(int socket, std::string_view data) {
    while (!data.empty()) {
        // `send` may take only part of the data. Without `MSG_NOSIGNAL` a closed line would raise
        // a signal that by default ends the process.
        const ssize_t count = send(socket, data.data(), data.size(), MSG_NOSIGNAL);
        if (count <= 0) return false;
        data.remove_prefix(static_cast<size_t>(count));
    }
    return true;
}

void SendWithoutEnd(int socket) {
    const std::string block(1 << 16, 'x');
    bool isHeard = Send(socket, "HTTP/1.1 200 Told\r\n\r\nOK\n");
    while (isHeard) isHeard = Send(socket, block);
}

}  // namespace

HttpServer::HttpServer(Handler handler, uint16_t port)
    : handler(std::move(handler)), listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    constexpr int Backlog = 128;
    if (listener < 0) Fail("socket");
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    place.sin_port = htons(port);
    const int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    socklen_t size = sizeof place;
    auto* const general = reinterpret_cast<sockaddr*>(&place);
    // `getsockname` puts the port that the system chose into `place`; for port 0 the address below
    // depends on it.
    if (bind(listener, general, size) != 0 || listen(listener, Backlog) != 0 ||
        getsockname(listener, general, &size) != 0)
        Fail("server");
    address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/";
    acceptor = std::thread([this] { Accept(); });
}

HttpServer::~HttpServer() {
    // Has to be set before the shutdown wakes `accept4`, or the woken thread would take another
    // turn.
    isEnding = true;
    shutdown(listener, SHUT_RDWR);
    acceptor.join();
    close(listener);
    for (Connection& connection : connections) {
        // Wakes a thread that waits in `recv`, `send` or `poll`; joining it first could take
        // forever.
        shutdown(connection.socket, SHUT_RDWR);
        connection.thread.join();
        close(connection.socket);
    }
}

void HttpServer::Accept() {
    for (;;) {
        const int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (isEnding) {
            if (socket >= 0) close(socket);
            return;
        }
        std::erase_if(connections, [](Connection& each) {
            if (!each.hasEnded) return false;
            each.thread.join();
            close(each.socket);
            return true;
        });
        if (socket < 0) continue;
        const int on = 1;
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // A list keeps its elements in place, so the thread's reference holds while others come
        // and go.
        Connection& connection = connections.emplace_back(socket);
        connection.thread = std::thread([this, &connection] { Serve(connection); });
    }
}

void HttpServer::Serve(Connection& connection) {
    std::string buffer;
    // Counts for the whole connection, not for each request.
    size_t bytesLeft = readLimit;
    while (const std::optional<HttpRequest> request = ReadRequest(connection.socket, buffer, bytesLeft)) {
        ++requestCount;
        if (!Answer(connection.socket, handler(*request))) break;
    }
    shutdown(connection.socket, SHUT_RDWR);  // closed by whoever joins the thread
    // Comes last: from now on the accepting thread may join, close and erase this connection.
    connection.hasEnded = true;
}

bool HttpServer::Answer(int socket, const HttpAnswer& answer) {
    if (answer.isNever) return WaitForEnd(socket, -1);
    if (answer.delayMs > 0 && !WaitForEnd(socket, answer.delayMs)) return false;
    if (answer.isEndless) {
        SendWithoutEnd(socket);
        return false;
    }

    std::string data = answer.raw;
    if (data.empty()) {
        // With a body of 10 and `announcedMore` 5 the head says 15, and the asker waits for the
        // rest until the line closes.
        data = "HTTP/1.1 " + std::to_string(answer.status) +
               " Told\r\nContent-Length: " + std::to_string(answer.body.size() + answer.announcedMore) +
               "\r\n";
        if (!answer.location.empty()) data += "Location: " + answer.location + "\r\n";
        data += "\r\n";
        data.append(answer.body.begin(), answer.body.end());
    }
    // After a raw, short or cut answer the asker might not be able to tell where the next one
    // starts, so the line ends.
    const bool isWhole = answer.raw.empty() && answer.announcedMore == 0 && answer.cutAfter >= data.size();
    return Send(socket, std::string_view(data).substr(0, answer.cutAfter)) && isWhole;
}

/// False when the asker has gone before the time (-1: no limit) has passed.
bool HttpServer::WaitForEnd(int socket, int milliseconds) const {
    // Only the asker's leaving is watched for, so a next request already sent doesn't end the
    // wait. `poll` gives 0 only when the time is up.
    pollfd line{socket, POLLRDHUP, 0};
    return poll(&line, 1, milliseconds) == 0;
}
