#include <algorithm>

#include "engine/Clock.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

/// What was queued before the server knew the player is sent with the name that it has given since.
Text WithUser(const Text& address, const Text& userId) {
    const Text readable = WebResourceClient::CanonicalRequestUrl(address).Replace(
        Protocol::QueryMark, Protocol::ParameterSeparator);
    if (readable.Contains(RequestParameter::User)) return address;
    return address + WebResourceClient::EscapeParam(RequestParameter::User, userId);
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

void WebResourceClient::EnqueueDeferred(const Text& path, const Bytes& body, int32_t attemptLimit,
                                        int32_t ageLimit) {
    constexpr int32_t GreatestLimit = 100;
    WebResourceClient& client = GetInstance();
    const Text address = client.ComposeUrl(path, body);
    if (!address.Contains(u"://")) return;  // without a server it could never be sent
    const auto request = MakeRef<DeferredRequest>(DeferredRequest{
        .address = address,
        .body = body.IsNull() ? body : body.Copy(),
        .queuedAt = SyncedClock::GetTimeMillis(),
        .ageLimit = std::min(ageLimit, GreatestLimit),
        .attemptLimit = std::min(attemptLimit, GreatestLimit),
    });
    const std::lock_guard lock(client.mutex);
    client.deferred.push_back(request);
}

int32_t WebResourceClient::DeferredCount() const {
    const std::lock_guard lock(mutex);
    return static_cast<int32_t>(deferred.size());
}

void WebResourceClient::FlushDeferred() {
    if (offline || !IsLoggedIn() || isFlushing.exchange(true)) return;
    const struct Mark {
        std::atomic<bool>& isFlushing;
        ~Mark() { isFlushing = false; }
    } mark{isFlushing};

    while (const Ref<DeferredRequest> request = TakeDeferred()) {
        const bool isSent = SendDeferred(*request);
        const bool isRefused = !isSent && GetLastErrorCode() == Protocol::RefusedForGood;
        const bool isOver = isSent || isRefused || !request->MayTryAgain(SyncedClock::GetTimeMillis());
        {
            const std::lock_guard lock(mutex);
            // Another state may have been loaded meanwhile.
            const bool isStillQueued = std::erase(deferred, request) > 0;
            lastFailure = isSent ? 0 : engine::Clock::SteadyMilliseconds();
            if (!isOver && isStillQueued) deferred.push_back(request);
        }
        if (isOver) NotifyStateChanged();  // or the next start would send it again
        if (!isSent) return;
    }
}

/// The next one to send, or null. It stays in the queue, so that it's saved if the program ends meanwhile.
Ref<DeferredRequest> WebResourceClient::TakeDeferred() {
    const std::lock_guard lock(mutex);
    if (deferred.empty()) return nullptr;
    ++deferred.front()->attempts;
    return deferred.front();
}

bool WebResourceClient::SendDeferred(const DeferredRequest& request) {
    try {
        ExecuteFirstOnContext(WithUser(request.address, GetUserIdText()), request.body);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

void WebResourceClient::FlushDeferredNow() {
    try {
        GetInstance().FlushDeferred();
    } catch (const std::exception&) {
    }
}

void WebResourceClient::StartDeferredWorker() {
    constexpr int64_t PauseAfterFailure = 60'000;
    WebResourceClient& client = GetInstance();
    if (offline || client.isFlushing || !client.IsLoggedIn()) return;
    const std::lock_guard lock(client.mutex);
    const bool isPausing = client.lastFailure != 0 &&
                           engine::Clock::SteadyMilliseconds() - client.lastFailure < PauseAfterFailure;
    if (client.deferred.empty() || isPausing || client.deferredWorker.IsRunning()) return;
    client.deferredWorker = ThreadWrapper([&client] {
        const auto context = client.NewRequestContext();
        client.FlushDeferred();
    });
    client.deferredWorker.Start();
}

}  // namespace vorel
