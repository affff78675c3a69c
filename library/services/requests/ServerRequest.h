#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/services/requests/RequestObject.h"

namespace vorel {

/// Where workers ask the server. Every thread has a request of its own, and reads there what became of it.
class ServerRequest {
public:
    /// Waits for the reply; errors as in `RequestObject::SendAndWait`.
    static Array<Bytes> Execute(const Text& address, const Bytes& body, ReplyStatus status, ReplyParts parts);
    static Bytes ExecuteFirst(const Text& address, const Bytes& body,
                              ReplyStatus status = ReplyStatus::Leading);

    /// The address as it is sent, where `GameConfig` says that it has to be rewritten.
    static Text RewriteUrl(const Text& address);
    /// What may be logged of an address: the rest names the player.
    static Text WithoutParameters(const Text& address);

    /// Whether new requests note failures of the network.
    static bool GetFlagNetworkFailures();
    static void SetFlagNetworkFailures(bool on);

    // What became of the calling thread's last request. A thread that never asked reads about another's;
    // before any, nothing has happened and all texts are empty. To take is to read and forget.
    static int32_t GetLastErrorCode();
    static Text GetLastErrorText();     // for the player
    static Text GetLastErrorMessage();  // null: no error

    // Nothing asks for these now

    static void AbortAll();

    // What became of the calling thread's last request
    static int32_t TakeLastErrorCode();
    static Text TakeLastErrorText();
    static Text TakeLastErrorMessage();
    static Text GetLastReplyText();
    static Text GetLastPlace();  // the address, as far as it may be logged
};

}  // namespace vorel
