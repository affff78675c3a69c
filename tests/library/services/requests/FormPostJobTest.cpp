#include <gtest/gtest.h>

#include <array>

#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/requests/FormPostJob.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"

namespace vorel {
namespace {

TEST(FormPostJob, HandsTheAnswerToTheMainThread) {
    const MainThreadGuard mainThread;
    ScriptedWeb web([](const engine::WebMessage& message) -> ScriptedReply {
        if (message.address.ends_with("missing")) return {"a page about the error", "404"};
        return {"an answer"};
    });
    const auto post = [](const Text& url) {
        Text answer;
        const std::array<Text, 2> values = {u"a&b=c", u"ü"};
        FormPostJob::Start(url, values, [&](const Text& text) {
            EXPECT_TRUE(MainThreadInvoker::IsMainThread());
            answer = text;
        });
        EXPECT_TRUE(Eventually([&] { return !answer.IsNull(); }));
        return answer;
    };
    EXPECT_EQ(post(u"https://example.org/user"), u"an answer");
    EXPECT_EQ(post(u"https://example.org/missing"), u"");

    const engine::WebMessage message = web.GetMessages().front();
    EXPECT_EQ(message.timeLimitMs, 10'000);
    EXPECT_EQ(std::string(message.body->begin(), message.body->end()),
              "value1=%61%26%62%3D%63&value2=%C3%BC");
}

}  // namespace
}  // namespace vorel
