/*
 * Moves saves between games in three ways: as an upload, under a transfer code and through the
 * station exchange. Sender and receiver mostly run one after the other against one SmallServer,
 * and the points set by SaveStation tell whose station is in play. Watch lets a test record
 * requests or spoil answers on the way. After a failure the tests compare the saves with a copy
 * taken before, since nothing may have changed; after a success the replaced files must still be
 * in the folder, set aside.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "engine/pictures/ImageFile.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/packs/DataFile.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/StageRecords.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/online/transfer/SaveTransferBlock.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/records/BinarySerializer.h"
#include "tests/FaultyDisk.h"
#include "tests/UnreadableFiles.h"
#include "tests/game/OnlinePlay.h"
#include "tests/game/RichStation.h"
#include "tests/game/SaveFolder.h"

using vorel::Text;

namespace game {
namespace {

constexpr int32_t SendRow = 0, FetchRow = 1, Yes = 0, No = 1;
constexpr int32_t SendersPoints = 7, ReceiversPoints = 3;  // by which a station is known again

PlayedGame::Options WithServer(const SmallServer& server, const std::filesystem::path& home = {}) {
    return {.home = home, .settings = {{"SiteAddress", server.GetAddress()}, {"DevelopmentMode", true}}};
}

// Puts the points into the station and adds them to the wallet, so that both can be checked after
// a move. Tokens add up over several calls, while the station's points are set. Saving the same
// stage twice also leaves it a second copy.
void SaveStation(PlayedGame& game, int32_t points, int stage = 0) {
    game.EnterStage(stage);
    SkipLessons(game.GetContext());
    CloseWindows(game);
    game.GetContext().game[GameInt::Points] = points;
    game.GetContext().wallet.AddTokens(points);
    ASSERT_TRUE(game.GetContext().saves.SaveGameWithRetry());
}

void ReturnToTitle(PlayedGame& game) {
    game.GetManager().PushTitleScreen();
    game.Frame(3);
}

// Leaves exactly one upload, on which the callers rely when they take uploads.begin(). A failed
// ASSERT ends this helper alone, not the test that called it.
void SendSaves(SmallServer& server) {
    PlayedGame sender(WithServer(server));
    SaveStation(sender, SendersPoints);
    Visit<SaveTransferScreen>(sender);
    Choose(sender, SendRow);
    Choose(sender, Yes);
    ASSERT_TRUE(sender.ShowsMessage());
    ASSERT_EQ(server.GetStore().uploads.size(), 1u);
    server.Change([](auto& store) {  // under the code that the receiver proposes
        store.uploads.begin()->second.code = TransferDataPart.ToUtf8();
    });
}

// The field already holds the proposed code and the text is typed behind it, so an empty one
// accepts the proposal as it stands.
void Fetch(PlayedGame& game, const char* afterProposedCode = "") {
    Choose(game, FetchRow);
    Enter(game, afterProposedCode);
}

void ExpectToContinue(PlayedGame& game, int32_t points) {
    ASSERT_EQ(game.GetContext().saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(game.GetContext().game[GameInt::Points], points);
    // The tokens that a fresh profile starts with are taken off, because SaveStation adds the
    // points on top of them.
    EXPECT_EQ(game.GetContext().wallet.GetTokens() - Profile::MakeFresh()->Ints()[int(ProfileInt::Tokens)],
              points);
}

// Fetches twice, first with a full disk and then with a working one, and starts the game again to
// see that the fetched station is what the disk holds.
TEST(SaveTransfer, LetsASecondGameContinueTheStationOfTheFirst) {
    SmallServer server;
    SendSaves(server);
    EXPECT_TRUE(server.GetStore().uploads.begin()->second.info.ends_with("all files"));

    const TemporaryFolder home;
    {
        PlayedGame receiver(WithServer(server, home.Path()));
        SaveStation(receiver, ReceiversPoints);
        ReturnToTitle(receiver);
        Visit<SaveTransferScreen>(receiver);
        const SaveFolder before;
        {
            // Each write fails from the first one on, but just for this fetch; the fault ends with
            // the block.
            const FaultyDisk full(FaultyDisk::Fault::FromThenOn, 0);
            Fetch(receiver);
        }
        ASSERT_TRUE(receiver.ShowsMessage());
        receiver.Tap(SDLK_RETURN);
        EXPECT_TRUE(SaveFolder() == before);
        Fetch(receiver);
        ASSERT_TRUE(receiver.ShowsMessage());
        // The receiver's own files are kept beside the fetched ones, so a fetch can be undone.
        EXPECT_TRUE(SaveFolder().HoldsAllOf(before));
        receiver.GetContext().saves.StoreProfile();  // must not bring the old one back
        receiver.Tap(SDLK_RETURN);
        // The running game still has the old saves in memory, so it closes once the message is
        // read.
        EXPECT_TRUE(receiver.FrameUntil([&] { return receiver.IsExiting(); }, 50));
    }
    // This game is given no server address: all it continues with has to come from the folder.
    PlayedGame again({.home = home.Path()});
    again.GoToTitle();
    ExpectToContinue(again, SendersPoints);
}

// Goes through stored blocks that are broken and sound blocks whose answers are spoilt. Each must
// end back on the transfer screen with the saves as they were, which is also where the next case
// starts.
TEST(SaveTransfer, KeepsEverySaveWhateverTheServerAnswers) {
    SmallServer server;
    SendSaves(server);
    const std::string block = server.GetStore().uploads.begin()->second.block;
    PlayedGame game(WithServer(server));
    SaveStation(game, ReceiversPoints);
    ReturnToTitle(game);
    const std::vector<std::string> before = ReadAllSaves();
    Visit<SaveTransferScreen>(game);

    const std::string page = "<html><body>Service unavailable</body></html>";
    // Replaces the whole body and leaves the status alone, so the answer looks like a success.
    const auto says = [](std::string text) {
        return [=](HttpAnswer& answer) { answer.body = {text.begin(), text.end()}; };
    };
    const struct {
        const char* name;
        // What the server holds as the upload. Cases without an action fail by this alone.
        std::string stored;
        Text action = nullptr;  // whose answer is spoilt
        std::function<void(HttpAnswer&)> spoil = nullptr;
    } cases[] = {
        {"nothing", ""},
        {"an error page in place of a save", page},
        {"half a block", block.substr(0, block.size() / 2)},
        {"a block without its last file", block.substr(0, block.size() - 4)},
        {"an error page as the one station", "save0\4" + std::string("\0\0\0\0\3<p>", 8)},
        {"an error page for the size", block, GameAction::Size, says(page)},
        {"a size below nothing", block, GameAction::Size, says("-5")},
        {"a size without end", block, GameAction::Size, says("9000000000")},
        {"a piece too short", block, GameAction::Range, [](HttpAnswer& answer) { answer.body.pop_back(); }},
        {"a piece too long", block, GameAction::Range, [](HttpAnswer& answer) { answer.body.push_back(0); }},
        {"a line that breaks in the head",
         block,
         GameAction::Range,
         [](HttpAnswer& answer) { answer.cutAfter = 9; }},
        {"and in the body", block, GameAction::Range, [](HttpAnswer& answer) { answer.cutAfter = 999; }},
        {"a failing server", block, GameAction::Range, [](HttpAnswer& answer) { answer.status = 500; }},
        {"a code that is gone", block, GameAction::Range, says("NG\n-200\ngone")},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        server.Change([&](auto& store) { store.uploads.begin()->second.block = c.stored; });
        server.Watch([&](const GameRequest& request, HttpAnswer& answer) {
            if (c.spoil && request.Get(u"&act=") == c.action.ToUtf8()) c.spoil(answer);
        });
        Fetch(game);
        // A failure either ends with a message or asks whether to try again; No leads back from
        // the question.
        if (game.ShowsMessage()) {
            game.Tap(SDLK_RETURN);
        } else {
            ASSERT_TRUE((GetShownMessage() + u"").EndsWith(u"Try again?"));
            Choose(game, No);
        }
        Settle(game);
        ASSERT_TRUE(game.Shows(ScreenId::SaveTransfer));
        ASSERT_TRUE(ReadAllSaves() == before);
    }
}

TEST(SaveTransfer, GoesOnWithThePartThatFailed) {
    SmallServer server;
    PlayedGame game(WithServer(server));
    SaveStation(game, SendersPoints);
    std::vector<std::string> parts;
    server.Watch([&](const GameRequest& request, HttpAnswer& answer) {
        parts.push_back(request.Get(u"&file=") + request.Get(u"&chunk="));
        // The second request, the first piece of the save, fails once; later ones get through.
        if (parts.size() == 2) answer.status = 503;
    });
    Visit<SaveTransferScreen>(game);
    // Written before sending, so that the pieces put together on the server can be compared with
    // the whole.
    const std::string block = ToString(SaveTransferBlock::Write(TransferMode::AllFiles));
    Choose(game, SendRow);
    Choose(game, Yes);
    // The first Yes starts the sending, this one answers the question after the failure.
    Choose(game, Yes);

    ASSERT_TRUE(game.ShowsMessage());
    ASSERT_GE(parts.size(), 3u);
    // "info" isn't sent again: the retry takes up the failed piece, and what had arrived stays.
    EXPECT_EQ((std::vector(parts.begin(), parts.begin() + 3)),
              (std::vector<std::string>{"info0", "save0", "save0"}));
    EXPECT_TRUE(server.GetStore().uploads.begin()->second.block == block);
}

TEST(SaveTransfer, RunsItsFramesWhileTheServerIsSilentAndCanBeLeftThen) {
    SmallServer server;
    PlayedGame game(WithServer(server));
    game.GoToTitle();
    // No request gets an answer, so the screen has to give up by itself or be left.
    server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    const auto screen = Visit<SaveTransferScreen>(game);
    // Returns once the request has reached the server and the screen is waiting for it. The loop
    // also stops when the screen is no longer busy, so a request that is never made fails the
    // check instead of hanging.
    const auto send = [&] {
        const int requests = server.GetRequestCount();
        game.Frame(12);
        game.Tap(SDLK_RETURN);
        while (server.GetRequestCount() == requests && screen->IsBusy()) game.Frame();
        ASSERT_TRUE(screen->IsBusy());
    };
    Choose(game, SendRow);
    send();
    // 61 seconds counted in frames, by which time the request must have been given up.
    game.Frame(61 * GameScreenManager::FrameRate);
    Settle(game);
    EXPECT_TRUE((GetShownMessage() + u"").StartsWith(u"The server can't be reached"));

    // Return now answers the question left by the failure and so sends again; this time the player
    // leaves with the request still open.
    send();
    ReturnToTitle(game);
    Settle(game);
    EXPECT_TRUE(game.Shows(ScreenId::Title));

    Visit<SaveTransferScreen>(game);
    Choose(game, SendRow);
    game.Frame(12);
    game.Tap(SDLK_RETURN);  // and the program ends meanwhile
}

// A block and a bare station file are both accepted, and either gives one file at index 0, the
// first slot.
TEST(SaveTransferBlock, CarriesOneStationIntoTheFirstSlotAndNothingForAReport) {
    PlayedGame game;
    SaveStation(game, SendersPoints);
    const std::string station = ReadAllSaves()[1];
    for (const vorel::Bytes& bytes : {SaveTransferBlock::Write(10), ToBytes(station)}) {
        const SaveTransferBlock block = SaveTransferBlock::Read(bytes, 0);
        ASSERT_EQ(block.files.size(), 1u);
        EXPECT_TRUE(ToString(block.files[0]) == station);
    }
    // A profile without a station has to be refused, or it would be taken for one.
    EXPECT_THROW(SaveTransferBlock::Read(ToBytes(ReadAllSaves()[0]), 0), vorel::Error) << "a profile is none";
    EXPECT_EQ(ToString(SaveTransferBlock::Write(TransferMode::ErrorReport)), "save0\4");
}

/// Answers the code.
std::string IssueCode(PlayedGame& game) {
    // Saves are sent as they are when Yes is chosen. The message with the code stays open for the
    // caller.
    Visit<CodeTransferScreen>(game);
    Choose(game, 0);
    Choose(game, Yes);
    return GameWebClient::Instance().noticePanel.code.ToUtf8();
}

TEST(CodeTransfer, MovesTheGameOnceAndRestartsIt) {
    SmallServer server;
    std::string code;
    {
        PlayedGame sender(WithServer(server));
        SaveStation(sender, SendersPoints - 1);
        // The file still says 6. The receiver must get 7, so issuing a code has to save the
        // running game first; the wallet likewise goes from 6 to 7.
        sender.GetContext().game[GameInt::Points] = SendersPoints;  // since the last save
        sender.GetContext().wallet.AddTokens(1);
        // A stage that the profile lists without a file must not count as used at the receiver, or
        // it would offer a station that can't load.
        sender.GetContext().profile.GetStage(3)[StageInt::SaveDate] = 101;  // though nothing is saved there
        sender.GetContext().saves.StoreProfile();
        code = IssueCode(sender);
        ASSERT_TRUE(GameWebClient::Instance().noticePanel.IsActive());
        EXPECT_TRUE(GetShownMessage().Contains(Text::FromUtf8(code)));
    }
    PlayedGame receiver(WithServer(server));
    SaveStation(receiver, ReceiversPoints);
    Visit<CodeTransferScreen>(receiver);
    Choose(receiver, 1);
    int delayMs = 0;
    // Notes the delay that the server asks for and sets it to 0, so the test can check it without
    // waiting.
    server.Watch([&](const GameRequest&, HttpAnswer& answer) { delayMs = std::exchange(answer.delayMs, 0); });
    Enter(receiver, "1");
    EXPECT_EQ(GetShownMessage(), u"Nothing is stored under this code.");
    EXPECT_EQ(delayMs, SmallServer::WrongCodeDelayMs) << "guessing must take time";
    Choose(receiver, 0);

    // The answer to this request breaks off after the server has marked the code as used. The
    // receiver already has the game by then and must go on with it.
    server.Watch([](const GameRequest& request, HttpAnswer& answer) {
        if (request.Get(u"&act=") == "numbera") answer.cutAfter = 9;  // the code is used all the same
    });
    Choose(receiver, 1);
    Enter(receiver, code.c_str());
    ASSERT_TRUE(receiver.ShowsMessage());
    receiver.Tap(SDLK_RETURN);
    receiver.GoToTitle();
    ExpectToContinue(receiver, SendersPoints);
    EXPECT_FALSE(receiver.GetContext().stages.IsStageRecordUsed(3));

    EXPECT_EQ(server.GetStore().movedGames.at(code).state, CodeState::Used);
}

// For codes that are expected to work: closing the message restarts the game, which then has to be
// led to the title again.
void TakeGame(PlayedGame& game, const std::string& code) {
    Visit<CodeTransferScreen>(game);
    Choose(game, 1);
    Enter(game, code.c_str());
    ASSERT_TRUE(game.ShowsMessage());
    game.Tap(SDLK_RETURN);
    game.GoToTitle();
}

/// The points of the stations that are in play, by their towns.
std::map<int, int32_t> ListStations(const PlayedGame& game) {
    std::map<int, int32_t> stations;
    for (int stage = 0; stage < SaveSlotCount; ++stage) {
        const std::string station = ReadAllSaves()[stage + 1];
        EXPECT_EQ(game.GetContext().stages.IsStageRecordUsed(stage), !station.empty()) << stage;
        if (!station.empty())
            stations[stage] = GameRecord::Parse(ToBytes(station))->Ints()[int(GameInt::Points)];
    }
    return stations;
}

using Stations = std::map<int, int32_t>;

TEST(CodeTransfer, ReplacesAGameByAllOfTheOtherAndSetsItAsideAsAWhole) {
    SmallServer server;
    std::string code;
    {
        PlayedGame sender(WithServer(server));
        SaveStation(sender, SendersPoints - 1);
        // Saved last, so stage 2 is the one that the receiver must continue with.
        SaveStation(sender, SendersPoints, 2);  // the one that is being played
        code = IssueCode(sender);
    }
    PlayedGame receiver(WithServer(server));
    // Stage 1 has no counterpart at the sender and must disappear. Stage 2 is saved twice so that
    // it has a backup, which must not outlive the move.
    for (const int stage : {0, 1, 2, 2}) SaveStation(receiver, ReceiversPoints, stage);
    ReturnToTitle(receiver);
    std::optional<SaveFolder> before;
    // Takes the copy when the download is asked for, the last moment at which the receiver's files
    // are sure to be untouched.
    server.Watch([&](const GameRequest& request, HttpAnswer&) {
        if (request.Get(u"&act=") == "download") before.emplace();
    });
    TakeGame(receiver, code);

    EXPECT_EQ(ListStations(receiver), (Stations{{0, SendersPoints - 1}, {2, SendersPoints}}));
    EXPECT_TRUE(SaveFolder().HoldsAllOf(before.value()));
    EXPECT_EQ(receiver.GetContext().saves.Continue(), LoadResult::Loaded);
    EXPECT_EQ(receiver.GetContext().saves.GetCurrentSlot(), 2);
    for (const SaveFiles& files : {SaveFiles::OfProfile(), SaveFiles::OfStage(1), SaveFiles::OfStage(2)})
        EXPECT_EQ(files.ReadBackup().Length(), 0) << "it would come back when a newer file is damaged";
}

TEST(CodeTransfer, LeavesTheStationsOfAnAbandonedGameBehind) {
    SmallServer server;
    std::string code;
    {
        PlayedGame sender(WithServer(server));
        for (const int stage : {0, 2}) SaveStation(sender, ReceiversPoints, stage);
        ReturnToTitle(sender);
        const SaveFolder before;
        // The stations of the old game stay on the disk under a new profile that doesn't know
        // them, so a code has to gather stations by the profile and not by the files it finds.
        sender.GetContext().saves.CreateFreshProfile();
        SaveStation(sender, SendersPoints, 1);
        EXPECT_TRUE(SaveFolder().HoldsAllOf(before)) << "the player may want it back";
        code = IssueCode(sender);
    }
    PlayedGame receiver(WithServer(server));
    receiver.GoToTitle();
    TakeGame(receiver, code);
    // Stages 0 and 2 belonged to the abandoned game; just the one started after it may arrive.
    EXPECT_EQ(ListStations(receiver), (Stations{{1, SendersPoints}}));
}

/// So that its checksum no longer fits.
void Damage(int32_t file) {
    const vorel::StoragePaths folder(vorel::DataKind::Saves);
    const Text name = vorel::SaveDataFile::GetFileName(SaveFileKind, file);
    const vorel::Bytes stored = folder.ReadBytes(name);
    // Flips one bit in the middle and keeps the length. The file must exist and hold something.
    stored[stored.Length() / 2] ^= 1;
    folder.WriteBytes(name, stored);
}

// A code for an incomplete game would lose a station on the way, so one that can't be read or is
// damaged stops the sending before the server is asked. A copy that is just as new may stand in
// for a damaged file.
TEST(CodeTransfer, SendsNothingWhenATownWouldStayBehind) {
    SmallServer server;
    PlayedGame game(WithServer(server));
    // Stage 0 is saved twice, which gives it the two files that are damaged in turn below.
    for (const int stage : {0, 0, 1}) SaveStation(game, SendersPoints, stage);
    const SaveFiles station = SaveFiles::OfStage(0);
    // Answers the message and closes it, so that it can be called again.
    const auto issue = [&] {
        Visit<CodeTransferScreen>(game);
        Choose(game, 0);
        Choose(game, Yes);
        const Text message = GetShownMessage() + u"";
        Choose(game, 0);
        return message;
    };
    {
        const auto folder = vorel::StoragePaths::GetDirectory(vorel::DataKind::Saves) / "s_";
        // The file itself is sound but can't be opened for now, which calls for another message
        // than damage does.
        const UnreadableFiles fault({folder / "0001"});
        EXPECT_TRUE(issue().StartsWith(u"The station in Little Dawdle can't be read just now"));
        EXPECT_TRUE(server.GetStore().movedGames.empty());
    }
    Damage(station.GetMainFile());
    EXPECT_TRUE(issue().StartsWith(u"Your transfer code is")) << "the second copy is as good";
    EXPECT_EQ(server.GetStore().movedGames.size(), 1u);
    // The upload goes by the same rule and carries the second copy in place of the damaged file.
    EXPECT_EQ(SaveTransferBlock::Read(SaveTransferBlock::Write(TransferMode::AllFiles), 33).files[1].Length(),
              station.ReadNewest().bytes.Length());

    Damage(station.GetSecondFile());
    const Text problem = u"The station in Little Dawdle is damaged";
    EXPECT_TRUE(issue().StartsWith(problem)) << "what is left is older";
    // Still the one code from before: the refused attempt has added none.
    EXPECT_EQ(server.GetStore().movedGames.size(), 1u);
    Visit<SaveTransferScreen>(game);
    Choose(game, SendRow);
    Choose(game, Yes);
    EXPECT_TRUE(GetShownMessage().StartsWith(problem));
    EXPECT_TRUE(server.GetStore().uploads.empty());
}

// A player who goes back while a new code is being made may have the old or the new one on the
// panel. Whichever it is, the server must still accept it.
TEST(CodeTransfer, LeavesACodeThatCountsWheneverThePlayerGoesBack) {
    SmallServer server;
    PlayedGame game(WithServer(server));
    SaveStation(game, SendersPoints);
    IssueCode(game);
    // One round falls silent while the new game is being sent, the other while the old code is
    // withdrawn.
    for (const Text& silent : {vorel::ServerAction::Upload, vorel::ServerAction::Withdraw}) {
        SCOPED_TRACE(silent.ToUtf8());
        // Set by the watcher and read between frames. Escape must not come before the request has
        // arrived, or nothing would be interrupted.
        std::atomic<bool> isAsked = false;
        server.Watch([&](const GameRequest& request, HttpAnswer& answer) {
            answer.isNever = request.Get(u"&act=") == silent.ToUtf8();
            if (answer.isNever) isAsked = true;
        });
        Visit<CodeTransferScreen>(game);
        Choose(game, 0);
        Press(game, Yes);
        ASSERT_TRUE(game.FrameUntil([&] { return isAsked.load(); }, 20'000));
        game.Tap(SDLK_ESCAPE);
        const NoticePanel& panel = GameWebClient::Instance().noticePanel;
        // at() throws for a code that the server doesn't know, so a panel showing one fails the
        // test too.
        EXPECT_EQ(server.GetStore().movedGames.at(panel.code.ToUtf8()).state, CodeState::Waiting);
    }
}

// The receiver must try all the stations before it replaces a file or uses up the code: here stage
// 0 is broken and stage 1 would load.
TEST(CodeTransfer, ChangesNothingUnlessEveryStationLoads) {
    SmallServer server;
    std::string code;
    {
        PlayedGame sender(WithServer(server));
        for (const int stage : {0, 1}) SaveStation(sender, SendersPoints, stage);
        GameRecord damaged;
        damaged.Install(GameRecord::Parse(ToBytes(ReadAllSaves()[1])));
        damaged[GameBlock::Trains] = ToBytes("\x7F\x7F");
        // Written as a regular save, so unlike after Damage the file is read and sent without
        // complaint; the fault shows when the trains are loaded.
        SaveFiles::OfStage(0).Write(damaged.GetRecord()->ToBytes());
        code = IssueCode(sender);
    }
    PlayedGame receiver(WithServer(server));
    SaveStation(receiver, ReceiversPoints, 1);
    const auto take = [&] {
        Visit<CodeTransferScreen>(receiver);
        Choose(receiver, 1);
        Enter(receiver, code.c_str());
        ASSERT_TRUE(receiver.ShowsMessage());
        receiver.Tap(SDLK_RETURN);
        EXPECT_EQ(ListStations(receiver), (Stations{{1, ReceiversPoints}}));
        // The code stays valid after a refusal, which is why take can be called twice.
        EXPECT_EQ(server.GetStore().movedGames.at(code).state, CodeState::Waiting);
    };
    take();
    EXPECT_TRUE(receiver.Shows(ScreenId::Field)) << "where the player was";
    EXPECT_EQ(receiver.GetContext().game[GameInt::Points], ReceiversPoints);
    // The second try starts from the title, where no station is in play; there the whole folder
    // can be compared as well.
    ReturnToTitle(receiver);
    const SaveFolder before;
    take();
    EXPECT_TRUE(receiver.Shows(ScreenId::Title));
    EXPECT_TRUE(SaveFolder() == before);
}

// Such a game consists of two byte arrays, the profile and one station, without the block around
// them.
TEST(CodeTransfer, TakesTheCodeOfAnOlderGameWithOneStation) {
    SmallServer server;
    PlayedGame game(WithServer(server));
    SaveStation(game, SendersPoints);
    vorel::ByteArrayOutputStream older;
    for (const int32_t file : {0, 1})
        vorel::BinarySerializer::WriteByteArray(older, ToBytes(ReadAllSaves()[file]));
    const std::string code = "470000";
    server.Change([&](auto& store) {
        store.movedGames[code] = {ToString(older.ToByteArray()), CodeState::Waiting};
    });
    // The same game now plays the receiver. Stage 0 must get its earlier points back, and stage 1,
    // which the older game doesn't have, must go.
    for (const int stage : {0, 1}) SaveStation(game, ReceiversPoints, stage);
    TakeGame(game, code);
    EXPECT_EQ(ListStations(game), (Stations{{0, SendersPoints}}));
}

TEST(StationExchange, TakesOverAnothersStationOnlyWhenItLoads) {
    SmallServer server;
    // One column wider than 1024, with four bytes for each pixel.
    const engine::Image tooLarge = {{1025, 1024}, std::vector<uint8_t>(1025 * 1024 * 4)};
    {
        PlayedGame sender(WithServer(server));
        SaveStation(sender, SendersPoints);
        const auto screen = Visit<StationExchangeScreen>(sender);
        screen->SetPendingPicture(vorel::Bytes::Of(engine::EncodePng(tooLarge)));
        Choose(sender, StationExchange::OfferCount);
        // The sender's station is on the server by now, yet the list stays empty.
        EXPECT_TRUE(screen->GetEntries().empty()) << "nobody is offered their own";
    }
    PlayedGame game(WithServer(server));
    SaveStation(game, ReceiversPoints);
    // Puts the file under the sender's number and takes it over from the screen, up to the Yes.
    const auto takeOver = [&](const std::string& file) {
        server.Change([&](auto& store) { store.stations.at(SmallServer::FirstPlayer)["file"] = file; });
        const auto screen = Visit<StationExchangeScreen>(game);
        Choose(game, StationExchange::OfferCount);
        if (!GetShownMessage().IsNull()) Choose(game, No);  // the first time, it asks to share
        ASSERT_EQ(screen->GetEntries().size(), 1u);
        // The picture that was too large must be left out without losing the offer itself.
        EXPECT_EQ(screen->GetEntries()[0].picture, nullptr);
        Choose(game, 0);
        Choose(game, Yes);
    };
    // Kept before the first takeOver writes over it on the server.
    const std::string sound = server.GetStore().stations.at(SmallServer::FirstPlayer).at("file");
    GameRecord damaged;
    damaged.Install(GameRecord::Parse(ToBytes(ReadAllSaves()[1])));
    damaged[GameBlock::Trains] = ToBytes("\x7F\x7F");

    takeOver('\0' + ToString(damaged.GetRecord()->ToBytes()));
    ASSERT_TRUE(game.ShowsMessage());
    // A station that doesn't load leaves the player's own in play.
    EXPECT_EQ(game.GetContext().game[GameInt::Points], ReceiversPoints);
    game.Tap(SDLK_RETURN);

    takeOver(sound);
    EXPECT_FALSE(game.Shows(ScreenId::StationExchange));
    EXPECT_EQ(game.GetContext().game[GameInt::Points], SendersPoints);
    // Both downloads count as visits, also the one that didn't load.
    EXPECT_EQ(server.GetStore().stations.at(SmallServer::FirstPlayer).at("visits"), "2");
}

}  // namespace
}  // namespace game
