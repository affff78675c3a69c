/*
 * Sends a snapshot from a source that the program sets, on a worker thread of its own.
 * MaybeStartUploadWorker has to be called repeatedly: it follows the schedule and starts a worker
 * once an upload is due. The due mark and the time of the last check are in WebClientState, the
 * running interval is in PrefsStore, and the mutex guards the source and the usual interval. A
 * worker makes one attempt, may set the mark again if that fails, and then sleeps to hold back the
 * next one.
 */
#include "library/services/questions/SnapshotUpload.h"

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
#include "library/services/questions/ServerQuestions.h"
#include "library/services/questions/StoredFiles.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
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
    // The anchors make the pattern cover the whole answer: a host with a port passes, but one with
    // a scheme, a path or a user name is refused.
    static const Pattern PlainHost(u"^[A-Za-z0-9.-]+(:[0-9]+)?$");
    if (host.IsEmpty()) return host;
    if (!PlainHost.IsIn(host)) throw FormatError("snapshot: the server named no host to send it to");
    return Protocol::SecureScheme + host + Protocol::PathSeparator;
}

int32_t ToSeconds(int64_t milliseconds) {
    // Caps large values at the limit of int32_t, which the cast alone would not do.
    return static_cast<int32_t>(std::min<int64_t>(milliseconds / 1000, std::numeric_limits<int32_t>::max()));
}

/// Notes when the time until the next snapshot begins, and when it is over.
void FollowSchedule(int64_t interval) {
    const int32_t now = ToSeconds(SyncedClock::GetTimeMillis());
    const int32_t last = WebClientState::GetLastUploadCheck();
    // At -1 no start has been noted yet. A time before the noted one means that the clock went
    // back, and the waiting begins anew.
    if (last == -1 || now < last) {
        WebClientState::SetLastUploadCheck(now);
    } else if (now - last > PrefsStore::GetInt(IntervalKey, ToSeconds(interval))) {
        // With a stored interval of 259200 seconds, three days, this is reached from 259201 on.
        // Once the key is gone, the next round uses the given interval unless a new one is stored.
        WebClientState::SetUploadDue();
        PrefsStore::DeleteKey(IntervalKey);
        WebClientState::SetLastUploadCheck(now);
    }
}

}  // namespace

void SnapshotUpload::SetUploadSource(SnapshotSource newSource) {
    // Three days and a random part of up to four more. The sum stays within 604'800'000, which
    // fits an int32_t.
    SetUploadSourceWithInterval(std::move(newSource), 3 * Day + RandomSource().NextIntBelow(4 * Day));
}

void SnapshotUpload::SetUploadSourceWithInterval(SnapshotSource newSource, int64_t newInterval) {
    // A stored interval is kept, so setting the source again after a restart doesn't draw another.
    // Zero or less stores none, and MaybeStartUploadWorker then skips the schedule.
    if (newInterval > 0 && !PrefsStore::HasKey(IntervalKey)) {
        PrefsStore::SetInt(IntervalKey, ToSeconds(newInterval));
        PrefsStore::Save();
    }
    const std::lock_guard lock(mutex);
    source = std::move(newSource);
    interval = newInterval;
}

void SnapshotUpload::MaybeStartUploadWorker() {
    int64_t usual;
    {
        const std::lock_guard lock(mutex);
        if (WebResourceClient::IsOffline() || !source || !client.startup.IsFinished() || worker.IsRunning())
            return;
        usual = interval;
    }
    if (usual > 0 && WebClientState::GetSendSwitch()) FollowSchedule(usual);
    // The mark alone decides, so one left by a failed attempt starts a worker even without an
    // interval.
    if (!WebClientState::IsUploadDue()) return;
    const std::lock_guard lock(mutex);
    worker = ThreadWrapper([this] { RunWorker(); });
    worker.Start();
}

void SnapshotUpload::RunWorker() {
    const auto tryAgainLater = [] {
        if (WebClientState::GetSendSwitch()) WebClientState::SetUploadDue();
    };
    int32_t pause = PauseAfterSuccess;
    try {
        // Cleared before the attempt, so that a mark set while it runs isn't wiped out afterwards.
        WebClientState::ClearUploadDue();
        if (TryUpload()) {
            failures = 0;
        } else {
            tryAgainLater();
            pause = PauseAfterFailure;
        }
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
        tryAgainLater();
        // The first error gives 5 minutes, the next ones 10, 30 and then 60 each time; a success
        // starts again at 5.
        pause = 60'000 * PausesAfterErrors[std::min(failures++, std::size(PausesAfterErrors) - 1)];
    }
    ThreadWrapper::Sleep(pause);  // no other begins meanwhile
}

bool SnapshotUpload::TryUpload() {
    try {
        SnapshotSource current;
        {
            const std::lock_guard lock(mutex);
            // The source is called on this copy, outside the lock, so a slow one doesn't block
            // SetUploadSource.
            current = source;
        }
        const Bytes snapshot = current ? current() : nullptr;
        if (snapshot.IsNull() || WebResourceClient::IsOffline()) return false;
        UploadSnapshot(snapshot);
        WebClientState::MarkUploaded();
        client.OnStateChanged();
        return true;
    } catch (const std::exception& error) {
        DebugLog::LogObject(error);
        return false;
    }
}

Bytes SnapshotUpload::UploadSnapshot(const Bytes& snapshot) {
    // This needs its own statement: inside the call below, C++ wouldn't fix whether the id is read
    // before or after it.
    const Text prefix =
        HostPrefix(ServerQuestions::FetchServerText());  // first: its login may bring the user's id
    return WebResourceClient::Post(
        prefix + ServerPath::Snapshot +
            RequestAddress::EscapeParam(RequestParameter::Action, ServerAction::Upload) +
            RequestAddress::EscapeParam(RequestParameter::Host, PlatformFacade::GetCachedHostValue()) +
            RequestAddress::EscapeParam(RequestParameter::User, client.GetUserIdText()),
        StoredFiles::PackIfSmaller(snapshot));
}

}  // namespace vorel
