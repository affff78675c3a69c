/*
 * Sends requests for the calling thread and remembers the latest request of each thread, so that
 * its outcome can be read after the call. `Execute` opens a `BusyContext`, which puts a new
 * request into the thread's context, then sends it and waits; when the scope ends, the context
 * turns idle but keeps the request. The static getters find that request again through
 * `FindCurrentRequest`. All threads share one list of contexts, and its mutex is held for the
 * bookkeeping, not during the wait for a reply.
 */
#include "library/services/requests/ServerRequest.h"

#include <algorithm>
#include <atomic>
#include <list>
#include <mutex>
#include <string_view>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Ref.h"
#include "library/services/requests/Protocol.h"

namespace vorel {
namespace {

struct RequestContext {
    ThreadWrapper thread;
    Ref<RequestObject> request;
    bool isBusy = false;
};

struct Contexts {
    std::mutex mutex;  // guards the list and what it holds, but not the requests; never held while one runs
    std::list<RequestContext> list;  // the latest used first
};

Contexts& GetContexts() {
    static Contexts& contexts = *new Contexts;  // never destroyed: workers may outlive the statics
    return contexts;
}

std::atomic<bool> flagNetworkFailures = false;

/// Gives the calling thread's context a new request for as long as it lives.
class BusyContext {
public:
    // The flag is read once, when the request is made, so changing it later doesn't touch a
    // request that is under way.
    BusyContext() : request(MakeRef<RequestObject>(flagNetworkFailures)) {
        constexpr size_t MostContexts = 20;
        Contexts& contexts = GetContexts();
        const std::lock_guard lock(contexts.mutex);
        const auto found =
            std::ranges::find(contexts.list, ThreadWrapper::GetCurrent(), &RequestContext::thread);
        if (found == contexts.list.end())
            contexts.list.push_front({ThreadWrapper::GetCurrent(), nullptr});
        else
            contexts.list.splice(contexts.list.begin(), contexts.list, found);
        own = contexts.list.begin();
        own->request = request;
        own->isBusy = true;

        // Beyond 20 contexts, the idle one that was used longest ago goes, one at most for each
        // new request. Busy ones have to stay because their `own` points into the list; if all are
        // busy, the list grows past the limit for a while.
        if (contexts.list.size() <= MostContexts) return;
        const auto idle = std::find_if(contexts.list.rbegin(),
                                       contexts.list.rend(),
                                       [](const RequestContext& each) { return !each.isBusy; });
        // The base of a reverse iterator is the element behind the one it shows, hence the step
        // back.
        if (idle != contexts.list.rend()) contexts.list.erase(std::prev(idle.base()));
    }
    // Runs when sending raises an error too, so the context doesn't stay busy for good. The
    // request remains in it for the getters, and its end counts as a use, which moves it to the
    // front.
    ~BusyContext() {
        Contexts& contexts = GetContexts();
        const std::lock_guard lock(contexts.mutex);
        contexts.list.splice(contexts.list.begin(), contexts.list, own);
        own->isBusy = false;
    }
    BusyContext(const BusyContext&) = delete;
    BusyContext& operator=(const BusyContext&) = delete;

    RequestObject& GetRequest() { return *request; }

private:
    Ref<RequestObject> request;
    std::list<RequestContext>::iterator own;
};

/// Null before any request.
Ref<RequestObject> FindCurrentRequest() {
    Contexts& contexts = GetContexts();
    const std::lock_guard lock(contexts.mutex);
    if (contexts.list.empty()) return nullptr;
    auto found = std::ranges::find(contexts.list, ThreadWrapper::GetCurrent(), &RequestContext::thread);
    // The thread's own context comes first, then the idle one used last, and if all are busy, the
    // front one. The returned reference keeps the request alive after the lock is gone, even if
    // its context is dropped meanwhile.
    if (found == contexts.list.end())
        found = std::ranges::find(contexts.list, false, &RequestContext::isBusy);
    return found == contexts.list.end() ? contexts.list.front().request : found->request;
}

}  // namespace

Array<Bytes> ServerRequest::Execute(const Text& address, const Bytes& body, ReplyStatus status,
                                    ReplyParts parts) {
    BusyContext context;
    if (GameConfig::DevelopmentMode && MainThreadInvoker::IsMainThread())
        PlatformFacade::LogOnMainThread(u"web: the main thread waits for " + WithoutParameters(address));
    return context.GetRequest().SendAndWait(address, body, status, parts);
}

Bytes ServerRequest::ExecuteFirst(const Text& address, const Bytes& body, ReplyStatus status) {
    // Relies on the reply having at least one part.
    return Execute(address, body, status, ReplyParts::One)[0];
}

// The lock is held while the requests are told to stop, so `Abort` must not come back to the
// contexts on this thread: the mutex can't be locked twice.
void ServerRequest::AbortAll() {
    Contexts& contexts = GetContexts();
    const std::lock_guard lock(contexts.mutex);
    for (const RequestContext& each : contexts.list)
        if (each.isBusy) each.request->Abort();
}

Text ServerRequest::RewriteUrl(const Text& address) {
    if (!GameConfig::RewriteAddresses) return address;
    Text result = address;
    // Each rewrite works on the result of the one before, so their order in the table counts.
    for (const AddressRewrite& rewrite : AddressRewrites) result = result.Replace(rewrite.from, rewrite.to);
    return result;
}

Text ServerRequest::WithoutParameters(const Text& address) {
    constexpr std::u16string_view SchemeEnd = u"://";
    std::u16string_view place = address.View();
    // The parameters go first, so that a `://` or `@` inside them isn't taken for a part of the
    // address. From `u:p@h/a?b=1` this leaves `u:p@h/a`, and in the end `h/a`.
    place = place.substr(0, place.find_first_of(u"?&"));
    if (const size_t scheme = place.find(SchemeEnd); scheme != place.npos)
        place.remove_prefix(scheme + SchemeEnd.size());
    const size_t name = place.find(u'@');  // with the password of whoever asks
    return Text(name == place.npos ? place : place.substr(name + 1));
}

bool ServerRequest::GetFlagNetworkFailures() {
    return flagNetworkFailures;
}
void ServerRequest::SetFlagNetworkFailures(bool on) {
    flagNetworkFailures = on;
}

// Each of these getters looks the request up anew. On a thread that never asked, two calls in a
// row may therefore speak of different requests.
int32_t ServerRequest::GetLastErrorCode() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->GetStatusCode() : 0;
}
int32_t ServerRequest::TakeLastErrorCode() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->TakeStatusCode() : 0;
}

Text ServerRequest::GetLastErrorText() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->GetErrorText() : u"";
}
Text ServerRequest::TakeLastErrorText() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->TakeErrorText() : u"";
}

Text ServerRequest::GetLastErrorMessage() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->GetLastErrorMessage() : u"";
}
Text ServerRequest::TakeLastErrorMessage() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->TakeLastErrorMessage() : u"";
}

Text ServerRequest::GetLastReplyText() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->GetReplyText() : u"";
}

Text ServerRequest::GetLastPlace() {
    const Ref<RequestObject> request = FindCurrentRequest();
    return request ? request->GetPlace() : u"";
}

}  // namespace vorel
