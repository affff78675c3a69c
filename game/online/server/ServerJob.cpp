/*
 * Runs work on a worker thread and gives its outcome to a handler once the owner calls `Poll`.
 * `Launch` stores the handlers beside the worker, and `Poll` takes all three out before it calls
 * anything. Errors of the work, and library errors of the success handler, go through `Describe`,
 * which makes a sentence for the player from the exception and the status of the last request.
 */
#include "game/online/server/ServerJob.h"

#include "game/context/values/Formatting.h"
#include "game/online/server/ServerQueries.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/threads/ThreadJob.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"

using vorel::Text;
using vorel::ThreadJob;

namespace game {
namespace {

constexpr Text NoServer = u"This needs a server, and none is set up.";
constexpr Text NoAnswer = u"The server can't be reached, or its answer can't be read.";
constexpr Text Refused = u"The server has turned this down.";
constexpr Text FilesFailed = u"The game's files can't be read or written.";

JobFailure DescribeRefusal(const std::exception_ptr& error, int32_t code, const Text& words) {
    return {error, words.IsNullOrEmpty() ? Localize(Refused) : WithoutMarkup(words), code};
}

/// `status` is that of the job's last request.
JobFailure Describe(const std::exception_ptr& error, int32_t status) {
    // Throwing the error again is how its type is found out. `ServerRefusal` has to be caught
    // ahead of `LibraryException`, its base class, or its own code would be lost.
    try {
        if (error) std::rethrow_exception(error);
    } catch (const ServerRefusal& refusal) {
        return DescribeRefusal(error, refusal.GetCode(), refusal.GetDetail());
    } catch (const vorel::StorageFileError&) {
        return {error, Localize(FilesFailed), {}};
    } catch (const vorel::LibraryException& refusal) {
        // With status 0 and a detail, the detail is shown as it is. A status such as 404 makes a
        // refusal with the code 404. Status 0 without a detail, and `FailedHere`, go on to the
        // general sentence at the end.
        const bool isOwnProblem = status == 0 && !refusal.GetDetail().IsNullOrEmpty();
        if (isOwnProblem) return {error, refusal.GetDetail(), {}};
        if (status != 0 && status != vorel::Protocol::FailedHere)
            return DescribeRefusal(error, status, refusal.GetDetail());
    } catch (const std::exception& other) {
        // Only its kind: the message may repeat a reply, and with it a code or an id.
        vorel::DebugLog::Write(u"A job has failed: " + vorel::DebugLog::GetShortTypeName(typeid(other)));
    }
    return {error, Localize(vorel::WebResourceClient::IsOffline() ? NoServer : NoAnswer), {}};
}

/// Once more from its beginning when the server has forgotten the player, since the work may have named them.
void RunAsKnownPlayer(const std::function<void()>& work) {
    try {
        return work();
    } catch (const vorel::LibraryException&) {
        if (vorel::ServerRequest::GetLastErrorCode() != vorel::Protocol::UnknownUser) throw;
    }
    vorel::WebResourceClient::GetInstance().ForgetLogin();
    // Outside the `try`, so an error of the second run leaves at once and there is no third.
    work();
}

}  // namespace

void ServerJob::Launch(std::function<void()> work, std::function<void()> then, OnFailure failed) {
    Cancel();
    onDone = std::move(then);
    onFailure = std::move(failed);
    worker = ThreadJob::Start([work = std::move(work)](const ThreadJob&) {
        RunAsKnownPlayer(work);
        return 0;
    });
}

void ServerJob::Poll() {
    if (!worker || !worker->IsFinished()) return;
    // A handler may start the next job
    const vorel::Ref<ThreadJob> ended = std::exchange(worker, nullptr);
    // From here on only locals are used, so a handler may even destroy this job.
    const std::function<void()> then = std::exchange(onDone, nullptr);
    const OnFailure failed = std::exchange(onFailure, nullptr);

    if (ended->GetState() == ThreadJob::State::Failed)
        return failed(Describe(ended->GetError(), ended->GetErrorCode()));
    try {
        then();
    } catch (const vorel::Error&) {
        // No request belongs to this error, hence status 0, with which `Describe` shows the
        // error's own detail.
        failed(Describe(std::current_exception(), 0));
    }
}

void ServerJob::Cancel() {
    // The thread may still run on for a while; without the worker and the handlers, its outcome
    // reaches nobody.
    if (worker) std::exchange(worker, nullptr)->Cancel();
    onDone = nullptr;
    onFailure = nullptr;
}

}  // namespace game
