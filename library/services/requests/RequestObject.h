#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <mutex>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

// The form of a reply. The reply itself doesn't tell: whoever asks has to know.
enum class ReplyStatus { None, Leading };  // whether it begins with "OK" or a refusal
enum class ReplyParts { One, Several };    // several: each behind its length in 32 bits

/// What a reply of the server says.
struct ServerReply {
    Array<Bytes> parts;  // null after a refusal

    // Only of a refusal
    int32_t statusCode = 0;
    Text errorText = nullptr;  // the server's own words for the player; null: none
    Text wholeText = nullptr;
};

/// Exchanges messages with the server for a worker, which waits for each reply. What became of the last one
/// stays readable until the next.
class RequestObject {
public:
    explicit RequestObject(bool flagNetworkFailures = false) : flagNetworkFailures(flagNetworkFailures) {}
    virtual ~RequestObject() = default;
    RequestObject(const RequestObject&) = delete;
    RequestObject& operator=(const RequestObject&) = delete;

    /// Without a body (null) the address is only read. Refusals raise a `LibraryException` with the server's
    /// words, an abort an `InterruptedError`, all that keeps the reply away an `IoError`.
    Array<Bytes> SendAndWait(const Text& address, const Bytes& body, ReplyStatus status, ReplyParts parts);
    /// The only part of the reply.
    Bytes SendFirst(const Text& address, const Bytes& body, ReplyStatus status);

    /// Raises an `IoError` or a `FormatError` when the reply is cut or of another form.
    static ServerReply ParseReply(const Bytes& reply, ReplyStatus status, ReplyParts parts);
    /// The parameter that gives every address its time, so that no reply comes from a cache.
    static Text GetTimeParameter();

    // What became of the last exchange. Any thread; to take is to read and forget.

    int32_t GetStatusCode() const;     // 0: nothing went wrong; `Protocol::FailedHere`; or the server's own
    Text GetErrorText() const;         // for the player, never null
    Text GetLastErrorMessage() const;  // null: none

    // Nothing asks for these now

    /// Ends the exchange that is under way or about to begin. Any thread.
    void Abort();
    bool IsRunning() const { return isRunning; }

    // What became of the last exchange
    int32_t TakeStatusCode();
    Text TakeErrorText();
    Text TakeLastErrorMessage();
    Text GetReplyText() const;  // of a refusal, else null
    Text GetPlace() const;      // its address without what names the player; null before the first
    /// Whether the last exchange failed before the server answered. Noted only while the option is on.
    bool HasNetworkFailed() const { return networkFailed; }
    bool GetFlagNetworkFailures() const { return flagNetworkFailures; }
    void SetFlagNetworkFailures(bool on) { flagNetworkFailures = on; }

private:
    struct Record {
        int32_t statusCode = 0;
        Text errorText = nullptr, lastErrorMessage = nullptr, replyText = nullptr, place = nullptr;
    };

    Bytes Exchange(const Text& address, const Bytes& body);
    void CheckForAbort() const;
    void NoteFailure(const std::exception& error);

    std::atomic<bool> flagNetworkFailures;
    std::atomic<bool> networkFailed = false;
    std::atomic<bool> isAborted = false;
    std::atomic<bool> isRunning = false;
    mutable std::mutex mutex;
    Record record;  // guarded by the mutex
};

}  // namespace vorel
