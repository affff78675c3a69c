/*
 * Plays a whole game against a small server run by the test, and checks that an account opens only
 * to its secret id. The fixture starts the game with the server's address and a home folder, names
 * the player and visits the online menu, after which GetNumber gives the player's number.
 * Hand-made questions run in a background job and hand their outcome back through captured locals.
 * The tests compare that outcome with the server's store, which they also fill directly.
 * Restarting replaces only the game, so what lies in the home folder carries over.
 */
#include <gtest/gtest.h>

#include <functional>
#include <optional>
#include <string>

#include "game/context/saving/RecordSlots.h"
#include "game/online/BackgroundJobScreen.h"
#include "game/online/OnlineMenuScreen.h"
#include "game/online/players/ServerQueryApi.h"
#include "game/online/players/StationExchange.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/online/transfer/SaveTransfer.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/questions/RecordStore.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"

// Who is let in by the server, and what others can do.

using vorel::ServerRecord;
using vorel::Text;

namespace game {
namespace {

constexpr int Ann = 11, Ben = 12;
constexpr int32_t Yes = 0;

// The job gets its own copy of work, but what work captures by reference stays with the caller.
// Callers read those locals as soon as this returns, so the visit must not end before the job has.
void OnWorker(PlayedGame& game, std::function<void()> work) {
    Visit<BackgroundJobScreen>(
        game, [work](BackgroundJobRecord&) { work(); }, nullptr);
}

/// A player with a name, who has looked for letters.
class Accounts : public testing::Test {
protected:
    Accounts() { Start(server); }

    // A later start uses the same home folder, so only SiteAddress tells the game which of its
    // accounts is meant.
    void Start(const SmallServer& nextServer) {
        game.reset();
        game.emplace(
            PlayedGame::Options{.home = home.Path(), .settings = {{"SiteAddress", nextServer.GetAddress()}}});
        game->EnterStage(0);
        SkipLessons(game->GetContext());
        CloseWindows(*game);
        // The name has to be set before the menu is visited, since the server may learn of the
        // player there. A second server is later expected to know the new account as Zoe.
        GetClient().queries.SetUserKey(u"Zoe");
        Visit<OnlineMenuScreen>(*game);
    }
    static GameWebClient& GetClient() { return GameWebClient::Instance(); }
    static int GetNumber() { return GetClient().GetUserNumberValue(); }

    /// What the server answers a game that has been changed to call itself so.
    int32_t AskAs(const Text& id, const Text& path) {
        // Stays 0 when the request throws nothing, so 0 means that the server accepted the
        // question.
        int32_t code = 0;
        OnWorker(*game, [&] {
            const Text address =
                GetClient().ComposeUrlFrom(DataVersion, id, vorel::GameConfig::BaseAddress, path, nullptr);
            try {
                vorel::ServerRequest::ExecuteFirst(address, nullptr);
            } catch (const vorel::LibraryException&) {
                // Read inside the job, right where the request failed, before another request can
                // replace the last error.
                code = vorel::ServerRequest::GetLastErrorCode();
            }
        });
        return code;
    }
    /// Whether the server took it.
    bool Store(const ServerRecord& record) {
        // Set only after StoreRecord has returned. A refusal throws past the assignment, so the
        // result stays false, and the exception is left to the job's screen.
        bool isStored = false;
        OnWorker(*game, [&] {
            vorel::RecordStore::StoreRecord(record);
            isStored = true;
        });
        return isStored;
    }

    // Members are destroyed from the last to the first, so the game ends while its home folder and
    // its server still exist.
    SmallServer server;
    const TemporaryFolder home;
    std::optional<PlayedGame> game;
};

TEST_F(Accounts, AreOpenedByASecretThatNoFriendIsTold) {
    const int own = GetNumber();
    // Ann's number is 11 and her secret is a separate, longer string. Her two friends are what the
    // removal below tries to reduce.
    server.Change([&](auto& store) {
        store.players[Ann] = {.name = "Ann", .id = "470081154700"};
        store.players[Ann].friends = {own, Ben};
        store.players[own].friends = {Ann};
    });
    const Text removal = GamePath::Remove + GameParameter::Player + vorel::BoxedInt::ToText(Ben);
    EXPECT_EQ(AskAs(vorel::BoxedInt::ToText(Ann), removal), vorel::Protocol::UnknownUser);
    EXPECT_EQ(server.GetStore().players[Ann].friends.size(), 2u);
    EXPECT_EQ(AskAs(u"", removal), vorel::Protocol::UnknownUser);
    // Logging in with an unknown id is no error but opens another account. The player, Ann and
    // this newcomer make three; Ben is only a number in Ann's list and has no entry.
    EXPECT_EQ(AskAs(vorel::BoxedInt::ToText(Ann), vorel::ServerPath::Login), 0);
    EXPECT_EQ(server.GetStore().players.size(), 3u) << "that is a new player";

    std::string told;
    server.Watch(
        [&](const GameRequest&, HttpAnswer& answer) { told.append(answer.body.begin(), answer.body.end()); });
    // The player is a friend of Ann, so these lists have to mention her. Finding her number first
    // shows that the answers were really caught, and only then does the missing secret mean
    // something.
    OnWorker(*game, [] { ServerQueryApi::FetchRecordLists(); });
    EXPECT_NE(told.find("11\t"), told.npos) << "her number";
    EXPECT_EQ(told.find("470081154700"), told.npos);
    // The same path succeeds with the secret, so the refusals above were due to the id and not to
    // the question.
    EXPECT_EQ(AskAs(u"470081154700", removal), 0);
}

TEST_F(Accounts, LetNobodyWriteToAnothersStation) {
    const SmallServer::Record station = {{"year", "3"}, {"name", "Halt"}, {"visits", "7"}};
    server.Change([&](auto& store) { store.stations[Ann] = station; });
    // The first argument is the number of the player whose station is written to. Only the last
    // record carries the sender's own.
    ServerRecord theft(Ann, 0), visit(Ann, 0), noStation(Ben, 0), own(GetNumber(), 0);
    theft.SetText(StationKey::Name, u"Mine");
    visit.SetText(StationKey::Visits, StationKey::OneMore);
    noStation.SetText(StationKey::Visits, StationKey::OneMore);
    own.SetText(StationKey::Name, u"Mine");

    // Another player's station accepts one kind of change, a visit more. A new name is refused and
    // leaves the record as it was, while OneMore turns 7 visits into 8.
    EXPECT_FALSE(Store(theft));
    EXPECT_EQ(server.GetStore().stations[Ann], station);
    EXPECT_TRUE(Store(visit));
    EXPECT_EQ(server.GetStore().stations[Ann]["visits"], "8");
    // Counting a visit must not create a station: Ben has none before and none after.
    EXPECT_FALSE(Store(noStation));
    EXPECT_FALSE(server.GetStore().stations.contains(Ben)) << "others would be offered it";
    EXPECT_TRUE(Store(own));
}

TEST_F(Accounts, AreNotFetchedWithTheSavesThatOthersHaveSent) {
    // Known to the test because it goes into the upload itself, so it can serve as a guess that
    // must fail.
    const Text stamp = u"2026-12-28 12:00:00";
    std::string told;
    server.ListenForUploads([&](const std::string& code) { told = code; });
    OnWorker(*game, [&] { SaveUpload(TransferMode::AllFiles, u"", stamp).Run(); });
    // Takes the delay off the answers, so that the wrong guesses below cost no waiting.
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.delayMs = 0; });
    // A download that throws never reaches the assignment, and one that brings nothing has length
    // 0. Both count as not fetched.
    const auto canFetch = [&](const Text& code) {
        bool hasCome = false;
        OnWorker(*game, [&] {
            SaveDownload download(code);
            download.Run();
            hasCome = download.GetReceived().Length() > 0;
        });
        return hasCome;
    };
    for (const Text& guess : {Text(u""), TransferDataPart, stamp}) EXPECT_FALSE(canFetch(guess)) << guess;
    // Only the code that the server gave out works, which also proves that there was something to
    // fetch.
    EXPECT_TRUE(canFetch(Text::FromUtf8(told)));
}

TEST_F(Accounts, AreKeptForEachServer) {
    const int own = GetNumber();
    // Leaves a transfer code waiting on the first server, so that the notice panel has something
    // that belongs to this server alone.
    Visit<CodeTransferScreen>(*game);
    Choose(*game, 0);
    Choose(*game, Yes);
    const Text code = GetClient().noticePanel.code;
    ASSERT_FALSE(code.IsEmpty());

    OnWorker(*game, [] { StationExchange::FetchOffers(0, 0); });  // the next start would ask that ahead

    // Declared before the second server, whose watcher writes to it, and so destroyed after it.
    std::string asked;
    // Both servers must draw different numbers and secrets. With equal draws, the second server's
    // own secret would turn up in what it was asked and look like the first one's.
    SmallServer second(
        0, [] { return SmallServer::Now; }, SmallServer::DrawAtRandom);
    second.Watch([&](const GameRequest& request, HttpAnswer&) {
        for (const auto& [name, value] : request.parameters) asked += value + "\n";
        asked.append(request.body.begin(), request.body.end());
    });
    // Taken from the first server's store, because the game itself shows only the number.
    const std::string secret = server.GetStore().players.at(own).id;
    Start(second);
    EXPECT_NE(GetNumber(), own);
    EXPECT_FALSE(GetClient().noticePanel.IsActive());
    EXPECT_EQ(second.GetStore().players.at(GetNumber()).name, "Zoe");
    EXPECT_EQ(asked.find(secret), asked.npos);
    EXPECT_EQ(asked.find(server.GetAddress().ToUtf8()), asked.npos);
    const int onSecond = GetNumber();

    // Going back must find the old number and the old code again. One player in the store proves
    // that no new account was opened for this.
    Start(server);
    EXPECT_EQ(GetNumber(), own);
    EXPECT_EQ(GetClient().noticePanel.code, code);
    EXPECT_EQ(server.GetStore().players.size(), 1u);
    Start(second);
    EXPECT_EQ(GetNumber(), onSecond);
}

}  // namespace
}  // namespace game
