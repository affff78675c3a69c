#include <set>

#include "game/context/saving/Records.h"
#include "game/online/BackgroundJobScreen.h"
#include "game/online/OnlineMenuScreen.h"
#include "game/online/languages/LanguageScreen.h"
#include "game/online/notices/ServerNoticeScreen.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/players/RankingScreen.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/online/server/AccountIdStore.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/online/transfer/SaveTransferScreen.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/storage/files/ResourcePack.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/OnlinePlay.h"

using vorel::MakeRef;
using vorel::Text;

namespace game {
namespace {

constexpr const char* Names[] = {"Mrs Tibbet", "Old Sleeper", "Wilhelmina W.", "Buffer", "Signal Sam"};
constexpr int Own = SmallServer::FirstPlayer;

vorel::Bytes GetSamplePicture() {
    return vorel::ResourcePack::OpenShipped(u"hub.pack").ReadBytes(u"scene.png");
}

void Populate(SmallServer::Store& store) {
    for (int i = 0; i < 5; ++i) store.players[i + 1] = {Names[i], 95 + 410 * i};
    for (int i = 0; i < 30; ++i) {
        store.players.try_emplace(i + 1, Names[i % 5]);
        store.boards[0][i + 1] = 98'000 - 3'100 * i;
    }
    for (int i = 0; i < 6; ++i) {
        const std::string year = std::to_string(5 - i / 2 * 2);
        store.stations[i == 5 ? Own : i + 1] = {{"town", i < 2 ? "0" : "1"},
                                                {"year", year},
                                                {"name", std::string(Names[i % 5]) + " Halt"},
                                                {"summary", year + ",3,1,184300"},
                                                {"picture", '\0' + ToString(GetSamplePicture())},
                                                {"reply", "North"},
                                                {"visits", "12"}};
    }
}

/// Lies beneath an exhibit, and keeps a server for it on which five others play.
class ServerStand : public ScreenBase {
public:
    ServerStand() : ScreenBase(ScreenId::Busy) {
        server.Change(Populate);
        visit.emplace(server);
    }

    SmallServer server;
    std::function<void(vorel::Graphics2D&)> draw;

private:
    void Draw(vorel::Graphics2D& g) override {
        if (draw) draw(g);
    }
    bool Release() override {
        visit.reset();
        return true;
    }

    std::optional<ServerVisit> visit;
};

using Show = std::function<void(PlayedGame&, ServerStand&)>;

Exhibit Online(const std::string& name, Show show) {
    return {"online-" + name, [show](PlayedGame& game) { show(game, *Visit<ServerStand>(game)); }};
}

/// The player has a name. Those who aren't friends have written, or had a letter.
void JoinHubAmong(PlayedGame& game, ServerStand& stand, const std::set<int>& friends,
                  const std::set<int>& applicants, const std::set<int>& invited) {
    ServerQueryClient& client = GameWebClient::Instance().queries;
    client.SetUserKey(u"Dawdler");
    client.TakeIntro();
    Visit<PagedMainScreen>(game, HubPage::List)->Close();  // logs in
    stand.server.Change([&](auto& store) {
        SmallServer::Player& player = store.players[Own];  // who keeps the id from the login
        player.name = "Dawdler";
        player.friends = friends;
        player.applicants = applicants;
        for (const int number : invited) store.players[number].applicants = {Own};
    });
    Visit<PagedMainScreen>(game, HubPage::List);
}

void JoinHub(PlayedGame& game, ServerStand& stand) {
    JoinHubAmong(game, stand, {1, 2, 3}, {4, 5}, {});
}

void ShowFullList(PlayedGame& game, ServerStand& stand) {
    JoinHubAmong(game, stand, {1, 2, 4, 5, 6}, {3, 7}, {});
}

void ShowSentLetters(PlayedGame& game, ServerStand& stand) {
    JoinHubAmong(game, stand, {1, 2}, {}, {3, 4});
}

Exhibit Hub(const std::string& name, HubPage page, int frames = 0) {
    return Online("hub-" + name, [=](PlayedGame& game, ServerStand& stand) {
        JoinHub(game, stand);
        Visit<PagedMainScreen>(game, page, GameWebClient::Instance().queries.GetLists().friends[2]);
        game.Frame(frames);
    });
}

void ShowPointsDone(PlayedGame& game, ServerStand& stand) {
    JoinHub(game, stand);
    Visit<PagedMainScreen>(game, HubPage::Points);
    game.Frame(30);
    Choose(game, YesButton);
    game.Frame(60);
}

void ShowHubError(PlayedGame& game, ServerStand&) {
    game.Open(PagedMainScreen::ShowServerError(HubRefusal::NoRoomThere, u"Buffer"));
}

void ShowBusy(PlayedGame& game, ServerStand& stand) {
    stand.server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    game.Open(MakeRef<StationExchangeScreen>(StationExchangeScreen::Mode::Ranking));
}

void ShowWheel(PlayedGame& game, ServerStand&) {
    game.Open(MakeRef<BackgroundJobScreen>([](auto&) { vorel::ThreadWrapper::Sleep(-1); }, nullptr));
}

void ShowSmallThings(PlayedGame& game, ServerStand& stand) {
    GameWebClient& client = GameWebClient::Instance();
    client.queries.SetUserKey(u"Dawdler");
    Visit<BackgroundJobScreen>(
        game, [&](auto&) { client.Login(false); }, nullptr);
    stand.server.Change([](auto& store) { store.players[Own + 1] = {"Signal Sam", 754}; });
    Visit<BackgroundJobScreen>(
        game, [&](auto&) { client.queries.FetchLatest(); }, nullptr);
    client.noticePanel.state = CodeState::Waiting;
    client.noticePanel.code = u"470012345678";
    stand.draw = [&, pictures = PagedMainScreen::LoadImages()](vorel::Graphics2D& g) {
        client.noticePanel.Draw(g, {15, 160, 210, 44});
        NoticePanel::DrawButton(g, {40, 100});
        AccountIdStore::DrawAccountButton(g, {40, 140});
        PagedMainScreen::DrawLatestRecordCard(g, *pictures, 190, 90);
    };
}

void ShowNotice(PlayedGame& game, ServerStand&) {
    const auto notice = MakeRef<vorel::PromotionItem>();
    notice->title = u"The post office is open! Find pen friends among the other stationmasters.";
    notice->image = vorel::ImageTexture::LoadFromBytes(GetSamplePicture());
    Visit<ServerNoticeScreen>(game, vorel::PromotionBoard::Items{notice});
    game.Frame(45);
}

Exhibit Ranking(const std::string& name, RankingScreen::View view) {
    return Online("ranking-" + name, [=](PlayedGame& game, ServerStand&) {
        const Profile& profile = game.GetContext().profile;
        profile[ProfileLong::BestScore] = 81'250;
        profile[ProfileText::BestScoreHolder] = u"Little Dawdle";
        profile[ProfileLong::RecentRank] = 15;
        profile[ProfileLong::AllTimeRank] = 4;
        GameWebClient::Instance().queries.SetUserKey(u"Dawdler");
        const auto screen = Visit<RankingScreen>(game);
        Choose(game, 0);
        screen->SetView(view);
    });
}

/// Nobody but the player is on its lists.
Exhibit Alone(const std::string& name, const std::function<void(PlayedGame&)>& show) {
    return Online(name, [=](PlayedGame& game, ServerStand& stand) {
        stand.server.Change([](auto& store) { store = {}; });
        show(game);
    });
}

void ShowEmptyRanking(PlayedGame& game) {
    game.GetContext().profile[ProfileLong::BestScore] = 0;
    Visit<RankingScreen>(game);
    Choose(game, 0);
}

void ShowNoOffers(PlayedGame& game) {
    Visit<StationExchangeScreen>(game);
    Choose(game, StationExchange::OfferCount);
    if (game.Shows(ScreenId::Window)) Choose(game, NoButton);
}

void ChangeSharing(PlayedGame& game, int32_t button) {
    Choose(game, StationExchange::OfferCount + 1);
    Choose(game, button);
    game.Frame(12);
}

void ShowSharing(PlayedGame& game) {
    Visit<StationExchangeScreen>(game);
    ChangeSharing(game, YesButton);
}

void ShowEndOfSharing(PlayedGame& game) {
    ShowSharing(game);
    game.Tap(SDLK_RETURN);
    ChangeSharing(game, NoButton);
}

void ShowOffers(PlayedGame& game, ServerStand&) {
    Visit<StationExchangeScreen>(game);
    Choose(game, StationExchange::OfferCount);
}

void ShowTransfer(PlayedGame& game, ServerStand&) {
    const auto screen =
        Visit<SaveTransferScreen>(game, std::make_exception_ptr(vorel::IoError("the disk is gone")));
    screen->AddRow(0, u"Station 1");
}

void ShowSending(PlayedGame& game, ServerStand& stand) {
    stand.server.Watch([](const GameRequest&, HttpAnswer& answer) { answer.isNever = true; });
    Visit<SaveTransferScreen>(game);
    Choose(game, 0);
    game.Frame(12);
    game.Tap(SDLK_RETURN);
}

/// With all that it can list.
void ShowMenu(PlayedGame& game, ServerStand&) {
    GameWebClient& client = GameWebClient::Instance();
    client.queries.SetUserKey(u"Dawdler");
    client.queries.Collect(FriendLists::Parse(ToBytes("7\tAnn\t1\t50")));
    client.noticePanel.state = CodeState::Waiting;
    client.noticePanel.code = u"470012345678";
    game.Open(MakeRef<OnlineMenuScreen>());
}

const Exhibits exhibits = {
    Online("menu", ShowMenu),
    Online("hub-list", JoinHub),
    Online("hub-list-full", ShowFullList),
    Online("hub-list-sent", ShowSentLetters),
    Hub("register", HubPage::Register),
    Hub("rename", HubPage::Rename),
    Hub("search", HubPage::Search),
    Hub("found", HubPage::SearchResult),
    Hub("sent", HubPage::RequestSent),
    Hub("pending", HubPage::Pending),
    Hub("accepted", HubPage::Accepted, 50),
    Hub("friend", HubPage::Record),
    Hub("remove", HubPage::RemoveConfirm),
    Hub("intro", HubPage::Intro),
    Hub("points", HubPage::Points, 30),
    Online("hub-points-done", ShowPointsDone),
    Hub("arrivals", HubPage::Arrivals, 30),
    Hub("arrival", HubPage::Arrival, 60),
    Online("hub-error", ShowHubError),
    Online("busy", ShowBusy),
    Online("wheel", ShowWheel),
    Online("small-things", ShowSmallThings),
    Online("notice", ShowNotice),
    Ranking("summary", RankingScreen::View::Summary),
    Ranking("list", RankingScreen::View::List),
    Alone("ranking-list-empty", ShowEmptyRanking),
    Ranking("menu", RankingScreen::View::ModeMenu),
    Ranking("table", RankingScreen::View::ModeTable),
    Alone("exchange-new", [](PlayedGame& game) { Visit<StationExchangeScreen>(game); }),
    Alone("exchange-empty", ShowNoOffers),
    Alone("exchange-shared", ShowSharing),
    Alone("exchange-unshared", ShowEndOfSharing),
    Online("exchange", ShowOffers),
    Online("exchange-ranking",
           [](PlayedGame& game, auto&) {
               Visit<StationExchangeScreen>(game, StationExchangeScreen::Mode::Ranking);
           }),
    Alone("exchange-ranking-empty",
          [](PlayedGame& game) { Visit<StationExchangeScreen>(game, StationExchangeScreen::Mode::Ranking); }),
    Online("code", [](PlayedGame& game, auto&) { Visit<CodeTransferScreen>(game); }),
    Online("transfer", ShowTransfer),
    Online("sending", ShowSending),
    Online("language", [](PlayedGame& game, auto&) { Visit<LanguageScreen>(game, nullptr); }),
};

}  // namespace
}  // namespace game
