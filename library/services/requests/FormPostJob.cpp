/*
 * Encodes texts as a form and posts them from a thread of its own. That thread polls until the
 * request is done, then passes the answer to the main thread, where the reply runs. A failed
 * request is logged and answered with the empty text, so the caller hears of it in the same way.
 */
#include "library/services/requests/FormPostJob.h"

#include <string>
#include <utility>

#include "engine/web/Web.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/requests/ServerRequest.h"

namespace vorel {
namespace {

std::string EncodeForm(std::span<const Text> values) {
    std::string form;
    int number = 0;
    for (const Text& value : values) {
        // The number is raised only below, so the first field gets no separator: "a" and "b" give
        // "value1=a&value2=b".
        if (number > 0) form += '&';
        form += "value" + std::to_string(++number) + "=" + UrlEncoder::Encode(value).ToUtf8();
    }
    return form;
}

Text WaitForAnswer(const engine::WebMessage& message) {
    constexpr int32_t PollMs = 20;
    const auto request = engine::Web::Get().Start(message);
    while (!request->IsDone()) ThreadWrapper::Sleep(PollMs);
    if (const std::string error = request->GetError(); !error.empty()) {
        DebugLog::Log(u"a form got no answer: " + Text::FromUtf8(error));
        return u"";
    }
    const std::vector<uint8_t> answer = request->TakeBytes();
    return Text::FromUtf8({reinterpret_cast<const char*>(answer.data()), answer.size()});
}

}  // namespace

void FormPostJob::Start(const Text& url, std::span<const Text> values, Reply reply) {
    const std::string form = EncodeForm(values);
    // Holds its own copy of the form, so the caller's values needn't outlive the call.
    const engine::WebMessage message = {.address = ServerRequest::RewriteUrl(url).ToUtf8(),
                                        .body = std::vector<uint8_t>(form.begin(), form.end()),
                                        .bodyType = "application/x-www-form-urlencoded",
                                        .timeLimitMs = 10'000};
    ThreadWrapper([message, reply = std::move(reply)] {
        const Text answer = WaitForAnswer(message);
        // Copies the reply and the answer, since the worker doesn't wait and may have ended before
        // this runs.
        MainThreadInvoker::Run([=] { reply(answer); }, Wait::No);
    }).Start();
}

}  // namespace vorel
