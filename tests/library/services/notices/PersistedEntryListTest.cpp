/*
 * PersistedEntryList keeps waiting requests as text in the preferences, and a worker thread sends
 * them in order. An entry is forgotten once it has been sent, and a failure ends the run, so later
 * entries wait for the next one. The tests load a prepared list, run the worker against a scripted
 * web and compare the text that is left.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <string>

#include "engine/program/Thread.h"
#include "library/foundation/program/GameConfig.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/storage/files/PrefsStore.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"

namespace vorel {
namespace {

constexpr Text Key = u"requests.waiting";

TEST(PersistedEntryList, SendsInOrderAndForgetsOnlyWhatArrived) {
    const MainThreadGuard mainThread;
    std::atomic<bool> isBroken = true;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        const bool isSecond = message.address.find("/b") != std::string::npos;
        return isSecond && isBroken ? ScriptedReply{"", "broken"} : ScriptedReply{"whatever"};
    });
    GameConfig::DesktopMode = false;
    // Each line holds an address and two numbers, of which the first counts failed attempts. The
    // last line has "x" for it and is dropped.
    PrefsStore::SetString(Key,
                          u"1http://server/a\t0\t5\nhttp://server/b\t1\t6\nhttp://server/c\t0\t7\nbad\tx\t0");
    PersistedEntryList::Unload();
    PersistedEntryList::Load();  // stops at the bad line, and starts nothing
    EXPECT_EQ(engine::Thread::RunningCount(), 0);
    PersistedEntryList::StartWorker();
    AwaitThreads();
    // The first entry has gone, the second went from 1 attempt to 2, and the third wasn't tried,
    // which makes two messages.
    EXPECT_EQ(PrefsStore::GetString(Key), u"1http://server/b\t2\t6\nhttp://server/c\t0\t7");
    EXPECT_EQ(web.GetMessages().size(), 2u);

    isBroken = false;
    PersistedEntryList::StartWorker();
    AwaitThreads();
    EXPECT_EQ(PrefsStore::GetString(Key), u"1");
    EXPECT_EQ(web.GetMessages().size(), 4u);

    PrefsStore::DeleteKey(Key);
    PersistedEntryList::Unload();
    // Loading without a stored text writes the empty list, "1".
    PersistedEntryList::Load();
    EXPECT_EQ(PrefsStore::GetString(Key), u"1");
    PersistedEntryList::Unload();
}

TEST(PersistedEntryList, MakesTextsForAddresses) {
    EXPECT_EQ(PersistedEntryList::EscapeText(u"a-Z_0.~ é/*"), u"a-Z_0.~%20%C3%A9%2F%2A");
    const Text id = PersistedEntryList::NewIdText();
    EXPECT_EQ(id.Length(), 36);
    // In the 36 characters of a UUID, index 14 is the version digit, and 4 marks a random one.
    EXPECT_EQ(id[14], u'4');
    EXPECT_NE(id, PersistedEntryList::NewIdText());
}

}  // namespace
}  // namespace vorel
