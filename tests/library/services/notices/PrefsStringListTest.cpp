/*
 * The fixture is itself the host bridge: it hands out delivered messages and notes what the list
 * sends back. A list reads its lines from the preferences, fetches new ones from the host while
 * screens run, and saves each change, so that a later list finds them. Other tests follow the
 * switching of the client, the form of posted messages, and the registration of the device, which
 * runs on a thread and is remembered only after it succeeds.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/program/Thread.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/PrefsStore.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"

namespace vorel {
namespace {

constexpr Text Key = u"host.messages", RegisteredKey = u"host.registered";

class PrefsStringListTest : public testing::Test, protected HostBridge {
protected:
    struct List : PrefsStringList {
        void OnChanged() override { ++changes; }
        int changes = 0;
    };

    PrefsStringListTest() { HostBridge::Set(this); }
    ~PrefsStringListTest() override {
        // The host is a static pointer to this fixture, so it must be cleared before the fixture
        // goes.
        HostBridge::Set(nullptr);
        PrefsStore::DeleteKey(Key);
        PrefsStore::DeleteKey(RegisteredKey);
    }

    int32_t GetListValue() override { return 7; }
    Array<Text> TakeDeliveredEntries() override { return delivered; }
    // Until this is called the same messages are delivered again. It is why the second frame below
    // brings no second change.
    void AcknowledgeDeliveredEntries() override { delivered = nullptr; }
    void PostListEntry(int32_t, int32_t, int32_t, const Text& message) override { posted.push_back(message); }
    void SwitchMessages(bool on, bool) override { switches.push_back(on); }
    Text GetEnvironmentText() override { return device; }

    Array<Text> delivered;
    std::vector<Text> posted;
    std::vector<bool> switches;
    Text device = nullptr;
};

TEST_F(PrefsStringListTest, KeepsWhatTheHostBringsUntilItIsRemoved) {
    // Empty lines don't count, so the list starts with two entries.
    PrefsStore::SetString(Key, u"\na\n\nb\n");
    {
        List list;
        EXPECT_EQ(list.GetHostMode(), 7);
        ASSERT_EQ(list.GetCount(), 2);
        list.FetchFromHost();  // nothing new
        EXPECT_EQ(list.changes, 0);

        delivered = {u"c", u"d"};
        ScreenStack stack;
        // Nobody calls the list here: running the screen's frames is what makes it fetch.
        stack.Push(MakeRef<LibraryScreen>(1));
        stack.RunFrame();
        stack.RunFrame();
        EXPECT_EQ(list.changes, 1);
        // Of a, b, c and d this removes a and c. The second 0 doesn't take b as well, and -1 and 4
        // lie outside the list.
        const int32_t unwanted[] = {0, 2, 0, -1, 4};
        list.RemoveAt(unwanted);
    }
    // A new list, so b and d must come from the preferences.
    const List list;
    EXPECT_EQ(list.GetCount(), 2);
    EXPECT_EQ(list.Get(0), u"b");
    EXPECT_EQ(list.Get(1), u"d");
    EXPECT_TRUE(list.Get(-1).IsNull() && list.Get(2).IsNull());
}

TEST_F(PrefsStringListTest, TellsTheHostWhenTheClientIsSwitchedOn) {
    WebResourceClient client;
    client.SetEnabled(true);
    client.SetEnabled(false);
    // While no list exists, the host isn't told of the switching.
    EXPECT_TRUE(switches.empty());

    const List list;
    client.SetEnabled(true);
    // Switching on what is already on tells the host nothing, which leaves a single entry.
    client.SetEnabled(true);
    client.SetEnabled(false);  // the server doesn't know the player, so nothing is to be ended
    EXPECT_EQ(switches, std::vector{true});
}

TEST_F(PrefsStringListTest, MarksTheTextOfAMessageOnce) {
    PrefsStringList::PostToHost(1, 2, 3, u"Hello");
    // A message that already begins with "text:" doesn't get the mark a second time.
    PrefsStringList::PostToHost(1, 2, 3, u"text:Hello");
    PrefsStringList::PostToHostWithExtra(1, 2, 3, u"x", 5);
    const std::vector<Text> expected = {
        u"number=0,text:Hello", u"number=0,text:Hello", u"number=0,number=5,extra=x"};
    EXPECT_EQ(posted, expected);
}

TEST_F(PrefsStringListTest, RegistersADeviceThatHasAName) {
    const MainThreadGuard mainThread;
    bool isBroken = true;
    const ScriptedWeb web([&](const engine::WebMessage&) {
        return isBroken ? ScriptedReply{"", "broken"} : ScriptedReply{"OK"};
    });
    GameConfig::ReportAddress = u"http://server/reports/";
    const auto registerDevice = [] {
        PrefsStringList::StartRegistration();
        AwaitThreads();
        // The switch for sending reports is on after each attempt, whether it was skipped, failed
        // or succeeded.
        EXPECT_TRUE(GameConfig::SendEnvironmentReport);
    };

    registerDevice();
    // The device has no name yet, so nothing is sent.
    EXPECT_TRUE(web.GetMessages().empty());

    device = u"phone 1";
    registerDevice();
    // A failed attempt leaves no key, and so the next start tries again. That makes two messages
    // in all.
    EXPECT_FALSE(PrefsStore::HasKey(RegisteredKey));

    isBroken = false;
    registerDevice();
    EXPECT_EQ(PrefsStore::GetString(RegisteredKey), device);
    ASSERT_EQ(web.GetMessages().size(), 2u);
    const engine::WebMessage message = web.GetMessages().back();
    EXPECT_TRUE(message.address.starts_with("http://server/reports/device?")) << message.address;
    const std::string body(message.body->begin(), message.body->end());
    const Text parameter = RequestAddress::EscapeParam(u"device", device);
    EXPECT_TRUE(body.starts_with(parameter.ToUtf8())) << body;
}

}  // namespace
}  // namespace vorel
