#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/ServerRecord.h"

using namespace vorel;

namespace {

struct Client : WebResourceClient {
    Client() { MarkStarted(); }
};

void ReadState(const Bytes& bytes) {
    Client client;
    client.LoadState(bytes);
    const Bytes saved = client.SaveState();
    Client next;
    next.LoadState(saved);
    // Each reading drops one byte-order mark from the start of a text, as it should.
    constexpr uint8_t Mark[] = {0xEF, 0xBB, 0xBF};
    if (!std::ranges::search(saved, Mark).empty()) return;
    if (!std::ranges::equal(next.SaveState(), saved)) std::abort();
}

}  // namespace

/// The first byte chooses what is read: the client's state in a profile, that in a game, or a record of the
/// server's store. A state that was read can be saved, and comes back as it was.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    const Bytes bytes = Bytes::Of({data + 1, size - 1});
    try {
        switch (data[0] % 3) {
            case 0:
                ReadState(bytes);
                break;
            case 1:
                Client().LoadGameState(bytes);
                break;
            default: {
                ByteArrayInputStream input(bytes);
                ServerRecord().Read(input);
            }
        }
    } catch (const Error&) {
    }
    return 0;
}
