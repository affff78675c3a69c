#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "engine/program/Thread.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/client/ClientIdentity.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/ScriptedWeb.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

TEST(ClientIdentity, ComesFromTheBrowser) {
    const TemporaryFolder folder;
    const std::filesystem::path opened = folder / "opened";
    std::ofstream(folder / "xdg-open") << "#!/bin/sh\n: > " << opened << "\n";
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = folder.Path().string() + ":" + getenv("PATH");
    const EnvironmentGuard withBrowser("PATH", path.c_str());

    const MainThreadGuard mainThread;
    const DeviceCanvas device;
    std::string ticket, userId;
    const ScriptedWeb web([&](const engine::WebMessage& message) {
        return ScriptedReply{message.address.ends_with("signin") ? ticket : userId};
    });
    enum class Outcome { None, Unknown, Known, Failed } outcome;
    const auto signIn = [&](const std::string& newTicket, const std::string& newUserId) {
        ticket = newTicket;
        userId = newUserId;
        outcome = Outcome::None;
        ThreadWrapper worker([&] {
            try {
                outcome = ClientIdentity::RequestUserIdAndWait() ? Outcome::Known : Outcome::Unknown;
            } catch (const LibraryException&) {
                outcome = Outcome::Failed;
            }
        });
        worker.Start();
        while (worker.IsRunning() && !std::filesystem::exists(opened)) MainThreadInvoker::Drain();
        std::filesystem::remove(opened);
        // The player comes back from the page.
        ClientIdentity::ResumeUserIdFetch();
        AwaitThreads();
        return outcome;
    };
    EXPECT_THROW(ClientIdentity::RequestUserIdAndWait(), Error);
    EXPECT_EQ(signIn("ticket", "815"), Outcome::Failed) << "there is no server";
    GameConfig::FormPostAddress = u"http://server/";
    EXPECT_EQ(signIn("", "815"), Outcome::Failed);
    EXPECT_EQ(signIn("ticket", ""), Outcome::Unknown);
    EXPECT_EQ(signIn("ticket", "815"), Outcome::Known);
    EXPECT_EQ(ClientIdentity::GetUserId(), u"815");

    userId = "816";
    for (const bool isBusy : {false, true}) {
        ClientIdentity::SetBusy(isBusy);
        ClientIdentity::ResumeUserIdFetch();
        AwaitThreads();
        MainThreadInvoker::Drain();
        EXPECT_EQ(ClientIdentity::GetUserId(), isBusy ? Text(u"816") : Text(u"815"));
        EXPECT_FALSE(ClientIdentity::IsBusy());
    }

    const Text install = ClientIdentity::GetInstallId();
    EXPECT_EQ(install.Length(), 12);
    EXPECT_EQ(ClientIdentity::GetInstallId(), install);
}

}  // namespace
}  // namespace vorel
