/*
 * Takes the bytes after the first either as a request address to bring into canonical form or as a
 * server reply to parse. The parts of a reply are added up and must not exceed those bytes.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/foundation/values/Error.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/RequestObject.h"

using namespace vorel;

/// The first byte chooses the form of the reply, or an address in its place.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const int32_t length = static_cast<int32_t>(size) - 1;
    try {
        // This bit wins over the other two. Without it, a first byte of 5 means several parts and
        // no status, and 0 means one part behind a leading status.
        if (data[0] & 2) {
            RequestAddress::CanonicalRequestUrl(
                Text::FromUtf8({reinterpret_cast<const char*>(data) + 1, size - 1}));
            return 0;
        }
        const ReplyParts form = data[0] & 1 ? ReplyParts::Several : ReplyParts::One;
        const ReplyStatus status = data[0] & 4 ? ReplyStatus::None : ReplyStatus::Leading;
        const ServerReply reply = RequestObject::ParseReply(Bytes::Of({data + 1, size - 1}), status, form);
        if (reply.parts.IsNull()) return 0;

        int32_t total = 0;
        // Several parts count 4 bytes more each: parts of 3 and 5 bytes need at least 16 bytes of
        // reply.
        for (const Bytes& part : reply.parts) total += part.Length() + (form == ReplyParts::Several ? 4 : 0);
        if (total > length) std::abort();
    } catch (const Error&) {
    }
    return 0;
}
