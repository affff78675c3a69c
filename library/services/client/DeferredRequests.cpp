#include "library/services/client/DeferredRequests.h"

#include <algorithm>

#include "engine/program/Clock.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

/// What was queued before the server knew the player is sent with the name that it has given since.
Text WithUser(const Text& address, const Text& userId) {
    const Text readable = RequestAddress::CanonicalRequestUrl(address).Replace(Protocol::QueryMark,
                                                                               Protocol::ParameterSeparator);
    if (readable.Contains(RequestParameter::User)) return address;
    return address + RequestAddress::EscapeParam(RequestParameter::User, userId);
}

}  // namespace

void DeferredRequest::Write(OutputStream& output) const {
    BinarySerializer::WriteString(output, address);
    BinarySerializer::WriteByte(output, body.IsNull() ? 0 : 1);
    if (!body.IsNull()) BinarySerializer::WriteByteArray(output, body);
    BinarySerializer::WriteInt64(output, queuedAt);
    BinarySerializer::WriteByte(output, attempts);
    BinarySerializer::WriteByte(output, ageLimit);
    BinarySerializer::WriteByte(output, attemptLimit);
}

void DeferredRequest::Read(InputStream& input) {
    address = BinarySerializer::ReadString(input);
    body = BinarySerializer::ReadBoolean(input) ? BinarySerializer::ReadByteArray(input) : nullptr;
    queuedAt = BinarySerializer::ReadInt64(input);
    attempts = BinarySerializer::ReadByte(input);
    ageLimit = BinarySerializer::ReadByte(input);
    attemptLimit = BinarySerializer::ReadByte(input);
}

bool DeferredRequest::MayTryAgain(int64_t now) const {
    constexpr int64_t Day = 86'400'000;
    return (ageLimit == NoLimit || (now - queuedAt) / Day < ageLimit) &&
           (attemptLimit == NoLimit || attempts < attemptLimit);
}

void DeferredRequests::Write(OutputStream& output) const {
    const std::lock_guard lock(mutex);
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(queue.size()));
    for (const Ref<DeferredRequest>& request : queue) request->Write(output);
}

DeferredRequests::Queue DeferredRequests::Read(InputStream& input) {
    Queue requests;
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        requests.push_back(MakeRef<DeferredRequest>());
        requests.back()->Read(input);
    }
    return requests;
}

void DeferredRequests::SetQueue(Queue newQueue) {
    const std::lock_guard lock(mutex);
    queue = std::move(newQueue);
}

void DeferredRequests::EnqueueDeferred(const Text& path, const Bytes& body, int32_t attemptLimit,
                                       int32_t ageLimit) {
    constexpr int32_t GreatestLimit = 100;
    const Text address = client.ComposeUrl(path, body);
    if (!address.Contains(u"://")) return;  // without a server it could never be sent
    const auto request = MakeRef<DeferredRequest>(DeferredRequest{
        .address = address,
        .body = body.IsNull() ? body : body.Copy(),
        .queuedAt = SyncedClock::GetTimeMillis(),
        .ageLimit = std::min(ageLimit, GreatestLimit),
        .attemptLimit = std::min(attemptLimit, GreatestLimit),
    });
    const std::lock_guard lock(mutex);
    queue.push_back(request);
}

int32_t DeferredRequests::DeferredCount() const {
    const std::lock_guard lock(mutex);
    return static_cast<int32_t>(queue.size());
}

void DeferredRequests::FlushDeferred() {
    if (WebResourceClient::IsOffline() || !client.IsLoggedIn() || isFlushing.exchange(true)) return;
    const struct Mark {
        std::atomic<bool>& isFlushing;
        ~Mark() { isFlushing = false; }
    } mark{isFlushing};

    while (const Ref<DeferredRequest> request = TakeFirst()) {
        // The profile may be another player's, and hold whatever its maker wants to have sent from here.
        if (!client.IsOwnAddress(request->address)) {
            const std::lock_guard lock(mutex);
            std::erase(queue, request);
            continue;
        }
        const bool isSent = Send(*request);
        const bool isRefused = !isSent && client.contexts.GetLastErrorCode() == Protocol::RefusedForGood;
        const bool isOver = isSent || isRefused || !request->MayTryAgain(SyncedClock::GetTimeMillis());
        {
            const std::lock_guard lock(mutex);
            // Another state may have been loaded meanwhile.
            const bool isStillQueued = std::erase(queue, request) > 0;
            lastFailure = isSent ? 0 : engine::Clock::SteadyMilliseconds();
            if (!isOver && isStillQueued) queue.push_back(request);
        }
        if (isOver) client.NotifyStateChanged();  // or the next start would send it again
        if (!isSent) return;
    }
}

/// The next one to send, or null. It stays in the queue, so that it's saved if the program ends meanwhile.
Ref<DeferredRequest> DeferredRequests::TakeFirst() {
    const std::lock_guard lock(mutex);
    if (queue.empty()) return nullptr;
    ++queue.front()->attempts;
    return queue.front();
}

bool DeferredRequests::Send(const DeferredRequest& request) {
    return RunAndLogErrors([&] {
        client.ExecuteFirstOnContext(WithUser(request.address, client.GetUserIdText()), request.body);
    });
}

void DeferredRequests::FlushDeferredNow() {
    RunAndLogErrors([this] { FlushDeferred(); });
}

void DeferredRequests::StartDeferredWorker() {
    constexpr int64_t PauseAfterFailure = 60'000;
    if (WebResourceClient::IsOffline() || isFlushing || !client.IsLoggedIn()) return;
    const std::lock_guard lock(mutex);
    const bool isPausing =
        lastFailure != 0 && engine::Clock::SteadyMilliseconds() - lastFailure < PauseAfterFailure;
    if (queue.empty() || isPausing || worker.IsRunning()) return;
    worker = ThreadWrapper([this] {
        const auto context = client.contexts.NewRequestContext();
        FlushDeferred();
    });
    worker.Start();
}

}  // namespace vorel
