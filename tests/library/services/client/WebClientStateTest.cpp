/*
 * These tests keep requests and upload times in the preferences through WebClientState and read
 * them back. Nothing is held between the calls except what the preferences store, so the fixture
 * empties it after each test. The first test also overwrites the stored text with damaged ones,
 * which must load as no requests.
 */
#include <gtest/gtest.h>

#include "engine/program/Clock.h"
#include "library/foundation/program/GameConfig.h"
#include "library/services/client/WebClientState.h"
#include "library/services/client/WebResourceClient.h"
#include "library/storage/files/PrefsStore.h"

namespace vorel {
namespace {

class WebClientStateTest : public testing::Test {
protected:
    void TearDown() override { PrefsStore::DeleteAll(); }
};

TEST_F(WebClientStateTest, KeepsRequestsForTheNextStart) {
    EXPECT_TRUE(WebClientState::LoadRequests().empty());
    const PrefetchEntry requests[] = {
        {.address = u"https://host/a", .key = u"a", .body = nullptr, .answer = nullptr},
        {.address = u"https://host/b", .key = u"b", .body = {1, 2}, .answer = {3}},
    };
    WebClientState::SaveRequests(requests);

    const std::vector<PrefetchEntry> loaded = WebClientState::LoadRequests();
    ASSERT_EQ(loaded.size(), 2u);
    EXPECT_EQ(loaded[0].address, u"https://host/a");
    EXPECT_TRUE(loaded[0].body.IsNull());
    EXPECT_EQ(loaded[1].key, u"b");
    EXPECT_EQ(loaded[1].body[1], 2);
    EXPECT_TRUE(loaded[1].answer.IsNull()) << "answers are asked for anew";

    // The first text isn't base64. The others decode to the bytes 7F FF FF FF, to 00 00 00 02 with
    // nothing after them, and to only two bytes.
    for (const Text& damaged : {Text(u"no base64!"), Text(u"f////w=="), Text(u"AAAAAg=="), Text(u"AAA=")}) {
        PrefsStore::SetString(u"web-requests", damaged);
        EXPECT_TRUE(WebClientState::LoadRequests().empty()) << damaged;
    }
}

TEST_F(WebClientStateTest, KnowsWhenASnapshotWasSent) {
    EXPECT_TRUE(WebClientState::GetSendSwitch());
    EXPECT_EQ(WebClientState::GetLastUploadTime(), 0);
    EXPECT_EQ(WebClientState::GetLastUploadCheck(), -1);

    // The time ends in 999 ms to show the rounding: the upload time comes back in milliseconds
    // with whole seconds, the upload check in seconds.
    const engine::ManualClock clock(1'800'000'000'999);
    WebClientState::RequestUpload();
    EXPECT_TRUE(WebClientState::IsUploadDue());
    WebClientState::MarkUploaded();
    EXPECT_FALSE(WebClientState::IsUploadDue());
    EXPECT_EQ(WebClientState::GetLastUploadTime(), 1'800'000'000'000);
    EXPECT_EQ(WebClientState::GetLastUploadCheck(), 1'800'000'000);
}

}  // namespace
}  // namespace vorel
