#include "library/services/WebResourceClient.h"

#include <atomic>
#include <string>

#include "library/foundation/Error.h"

namespace vorel {
namespace {

std::atomic<WebResourceClient*> instance = nullptr;

}  // namespace

WebResourceClient::WebResourceClient() {
    instance = this;
}
WebResourceClient::~WebResourceClient() {
    WebResourceClient* expected = this;
    instance.compare_exchange_strong(expected, nullptr);
}

WebResourceClient& WebResourceClient::GetInstance() {
    if (WebResourceClient* const current = instance) return *current;
    static WebResourceClient withoutServer;
    return withoutServer;
}

void WebResourceClient::SyncServerTime() {
    throw IoError(std::string("web: can't ask for the time, ") + NoServer);
}

}  // namespace vorel
