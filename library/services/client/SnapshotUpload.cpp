#include <algorithm>
#include <iterator>
#include <limits>

#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/values/Error.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/PrefsStore.h"

namespace vorel {
namespace {

constexpr Text IntervalKey = u"web-upload-interval";  // seconds; gone once a snapshot is due
constexpr int32_t Day = 86'400'000;                   // milliseconds

constexpr int32_t PauseAfterSuccess = 180'000;  // milliseconds
constexpr int32_t PauseAfterFailure = 30'000;
constexpr int32_t PausesAfterErrors[] = {5, 10, 30, 60};  // minutes; the last one repeats

/// Where the server wants the snapshot; empty: it takes it itself.
Text HostPrefix(const Text& host) {
    static const Pattern PlainHost(u"^[A-Za-z0-9.-]+(:[0-9]+)?$");
    if (host.IsEmpty()) return host;
    if (!PlainHost.IsIn(host)) throw FormatError("snapshot: the server named no host to send it to");
    return Protocol::SecureScheme + host + Protocol::PathSeparator;
}

int32_t ToSeconds(int64_t milliseconds) {
    return static_cast<int32_t>(std::min<int64_t>(milliseconds / 1000, std::numeric_limits<int32_t>::max()));
}

/// Notes when the time until the next snapshot begins, and when it is over.
void FollowSchedule(int64_t interval) {
    const int32_t now = ToSeconds(SyncedClock::GetTimeMillis());
    const int32_t last = WebClientState::GetLastUploadCheck();
    if (last == -1 || now < last) {
        WebClientState::SetLastUploadCheck(now);
    } else if (now - last > PrefsStore::GetInt(IntervalKey, ToSeconds(interval))) {
        WebClientState::SetUploadDue();
        PrefsStore::DeleteKey(IntervalKey);
        WebClientState::SetLastUploadCheck(now);
    }
}

}  // namespace

void WebResourceClient::SetUploadSource(SnapshotSource source) {
    SetUploadSourceWithInterval(std::move(source), 3 * Day + RandomSource().NextIntBelow(4 * Day));
}

void WebResourceClient::SetUploadSourceWithInterval(SnapshotSource source, int64_t interval) {
    if (interval > 0 && !PrefsStore::HasKey(IntervalKey)) {
        PrefsStore::SetInt(IntervalKey, ToSeconds(interval));
        PrefsStore::Save();
    }
    const std::lock_guard lock(mutex);
    uploadSource = std::move(source);
    uploadInterval = interval;
}

void WebResourceClient::MaybeStartUploadWorker() {
    int64_t interval;
    {
        const std::lock_guard lock(mutex);
        if (offline || !uploadSource || !isQueueFinished || uploadWorker.IsRunning()) return;
        interval = uploadInterval;
    }
    if (interval > 0 && WebClientState::GetSendSwitch()) FollowSchedule(interval);
    if (!WebClientState::IsUploadDue()) return;
    const std::lock_guard lock(mutex);
    uploadWorker = ThreadWrapper([this] { UploadWorker(); });
    uploadWorker.Start();
}

void WebResourceClient::UploadWorker() {
    const auto tryAgainLater = [] {
        if (WebClientState::GetSendSwitch()) WebClientState::SetUploadDue();
    };
    int32_t pause = PauseAfterSuccess;
    try {
        WebClientState::ClearUploadDue();
        if (TryUploadSnapshot()) {
            uploadFailures = 0;
        } else {
            tryAgainLater();
            pause = PauseAfterFailure;
        }
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
        tryAgainLater();
        pause = 60'000 * PausesAfterErrors[std::min(uploadFailures++, std::size(PausesAfterErrors) - 1)];
    }
    ThreadWrapper::Sleep(pause);  // no other begins meanwhile
}

bool WebResourceClient::TryUploadSnapshot() {
    try {
        SnapshotSource source;
        {
            const std::lock_guard lock(mutex);
            source = uploadSource;
        }
        const Bytes snapshot = source ? source() : nullptr;
        if (snapshot.IsNull() || offline) return false;
        UploadSnapshot(snapshot);
        WebClientState::MarkUploaded();
        OnStateChanged();
        return true;
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
        return false;
    }
}

Bytes WebResourceClient::UploadSnapshot(const Bytes& snapshot) {
    const Text prefix = HostPrefix(FetchServerText());  // first: its login may bring the user's id
    return Post(prefix + ServerPath::Snapshot + EscapeParam(RequestParameter::Action, ServerAction::Upload) +
                    EscapeParam(RequestParameter::Host, PlatformFacade::GetCachedHostValue()) +
                    EscapeParam(RequestParameter::User, GetUserIdText()),
                PackIfSmaller(snapshot));
}

}  // namespace vorel
