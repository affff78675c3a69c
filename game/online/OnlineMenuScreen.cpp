/*
 * Lists what the player can do on the server and opens the chosen row. GetRows builds the list
 * afresh from the client's state, and the update, the drawing and the cursor all count in it, so
 * its order decides what an index means. Two jobs are at work: the one of OnlineScreen, which
 * blocks the menu while a gift or a withdrawal is under way, and `letters`, which runs unseen from
 * Start and is dropped as soon as a row is opened.
 */
#include "game/online/OnlineMenuScreen.h"

#include <algorithm>

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/online/notices/ServerSyncScreen.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/players/StationExchangeScreen.h"
#include "game/online/server/AccountIdStore.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/transfer/CodeTransferScreen.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/services/questions/StoredFiles.h"
#include "library/services/requests/Protocol.h"

using vorel::Graphics2D;
using vorel::IntRect;
using vorel::MakeRef;
using vorel::Text;

namespace game {
namespace {

constexpr Text OnlineMenuTitle = u"Online";
constexpr Text GiftRow = u"Today's gift", PostOfficeRow = u"The post office";
constexpr Text ExchangeRow = u"Station exchange", TransferRow = u"Move to another computer";
constexpr Text WithdrawRow = u"Withdraw the code", DismissRow = u"Play on here";
constexpr Text WithdrawQuestion = u"Withdraw the code and play on here?";

constexpr int OnlineRowHeight = 20, CodeHeight = 44;

}  // namespace

OnlineMenuScreen::OnlineMenuScreen() : OnlineScreen(ScreenId::Hub), client(GameWebClient::Instance()) {}

std::vector<OnlineMenuScreen::Row> OnlineMenuScreen::GetRows() const {
    std::vector rows = {Row::PostOffice, Row::BestScore, Row::MostMoney, Row::Exchange, Row::Transfer};
    // The gift goes in front and so shifts the other rows by one; the code must come last, since
    // DrawContent looks for it only at the back and leaves room for it there.
    if (client.sync.IsDue()) rows.insert(rows.begin(), Row::Gift);
    if (client.noticePanel.IsActive()) rows.push_back(Row::TransferCode);
    return rows;
}

/// Looks who has written meanwhile, if the player has a name there.
bool OnlineMenuScreen::Start() {
    OnlineScreen::Start();
    // This job is not the one IsBusy asks about, so the menu stays usable meanwhile, and a failure
    // is dropped without a word. It is polled only while the menu is idle.
    if (client.queries.IsReady())
        letters.Start(
            ServerQueryApi::FetchRecordLists,
            [this](FriendLists lists) { client.queries.Collect(std::move(lists)); },
            [](const JobFailure&) {});
    return true;
}

bool OnlineMenuScreen::Release() {
    // Both jobs can have callbacks that point to this screen, so both are cancelled: this one
    // here, the other by the base.
    letters.Cancel();
    return OnlineScreen::Release();
}

void OnlineMenuScreen::UpdateIdle() {
    letters.Poll();
    client.noticePanel.Update();
    const std::vector<Row> rows = GetRows();
    const auto count = static_cast<int32_t>(rows.size());
    // The list can have become shorter since the last update, for instance once the gift is no
    // longer due. With five rows a cursor of 5 drops to 4, so rows[cursor] stays in range.
    cursor = std::min(cursor, count - 1);
    MoveCursor(count);
    if (device.keys.KeyPressed(vorel::VirtualKey::Confirm))
        Open(rows[cursor]);
    else
        CloseOnBack();
}

void OnlineMenuScreen::Open(Row row) {
    letters.Cancel();  // what comes later may be older than what is fetched now
    switch (row) {
        case Row::Gift:
            return FetchGift();
        case Row::PostOffice:
            return OpenChild(client.queries.CreateHubScreen());
        case Row::BestScore:
            return OpenRanking(RankingScreen::Board::Score);
        case Row::MostMoney:
            return OpenRanking(RankingScreen::Board::Money);
        case Row::Exchange:
            return OpenChild(MakeRef<StationExchangeScreen>());
        case Row::Transfer:
            return OpenChild(MakeRef<CodeTransferScreen>());
        case Row::TransferCode:
            return WithdrawCode();
    }
}

/// First of all it asks for the name under which others see the player there.
void OnlineMenuScreen::OpenRanking(RankingScreen::Board board) {
    if (client.queries.IsReady()) return OpenChild(MakeRef<RankingScreen>(board));
    // The second call finds IsReady true and goes straight to the ranking; if it is still false
    // after the page, nothing opens. The screen is held weakly, as it may be gone by the time the
    // page answers.
    OpenChildWithCallback(MakeRef<PagedMainScreen>(HubPage::Rename),
                          [weak = WeakSelf(this), board](int32_t /*result*/) {
                              if (const auto self = weak.lock(); self && self->client.queries.IsReady())
                                  self->OpenRanking(board);
                          });
}

/// The login makes the account that the gift is for.
void OnlineMenuScreen::FetchGift() {
    const auto logIn = [] {
        GameWebClient::Instance().Login(false);
        return GameWebClient::Instance().GetUserIdText();
    };
    AskServer(logIn, [this](const Text& id) {
        AccountIdStore::SetAccountId(id);
        OpenChild(MakeRef<ServerSyncScreen>());
    });
}

/// A code that was used, or that the server has forgotten, is only put away.
void OnlineMenuScreen::WithdrawCode() {
    NoticePanel& panel = client.noticePanel;
    if (panel.state == CodeState::Used) return panel.TakeState(CodeState::None);

    // The panel belongs to the client and not to this screen; the worker gets a copy of the code,
    // taken when the withdrawal starts.
    const auto withdraw = [this, &panel] {
        AskServer([code = panel.code] { return vorel::StoredFiles::WithdrawStoredFile(code); },
                  [&panel](int32_t state) { panel.TakeState(state); },
                  [this, &panel](const JobFailure& failure) {
                      if (failure.refusal == vorel::Protocol::NothingStored)
                          panel.TakeState(CodeState::None);
                      else
                          OpenMessageWindow(failure.text);
                  });
    };
    if (panel.cancelsUnasked) return withdraw();
    // `withdraw` points to this screen, so after the question it may run only while the weak
    // reference still finds it.
    OpenChildWithCallback(CreateSimpleMessageWindow(WithdrawQuestion, YesNoLabels, NoButton),
                          [weak = WeakSelf(this), withdraw](int32_t button) {
                              if (const auto self = weak.lock(); self && button == YesButton) withdraw();
                          });
}

// Drawing

Text OnlineMenuScreen::GetLabel(Row row) const {
    switch (row) {
        case Row::Gift:
            return GiftRow;
        case Row::PostOffice:
            return PostOfficeRow;
        case Row::BestScore:
            return RankingScreen::GetTitle(RankingScreen::Board::Score);
        case Row::MostMoney:
            return RankingScreen::GetTitle(RankingScreen::Board::Money);
        case Row::Exchange:
            return ExchangeRow;
        case Row::Transfer:
            return TransferRow;
        case Row::TransferCode:
            break;
    }
    return client.noticePanel.state == CodeState::Used ? DismissRow : WithdrawRow;
}

void OnlineMenuScreen::DrawContent(Graphics2D& g) {
    const std::vector<Row> rows = GetRows();
    const bool hasCode = rows.back() == Row::TransferCode;
    // Five rows without a code take 20 * 5 + 31 = 131; with gift and code it is 20 * 7 + 44 + 31 =
    // 215, which still fits the layout of 240.
    const int height = OnlineRowHeight * static_cast<int>(rows.size()) + (hasCode ? CodeHeight : 0) + 31;
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{206, height}, OnlineMenuTitle, {6, 6, 6}, InnerArea::Sunk}).inner;

    IntRect box = {area.left + 3, area.top + 3, area.GetWidth() - 6, OnlineRowHeight - 2};
    for (int32_t i = 0; i < std::ssize(rows); ++i, box.y += OnlineRowHeight) {
        // The code is drawn above its own row, so the box moves down by its height before the row
        // is drawn.
        if (rows[i] == Row::TransferCode) {
            client.noticePanel.Draw(g, {box.x, box.y, box.width, CodeHeight - 2});
            box.y += CodeHeight;
        }
        DrawRow(g, i, box);
    }
    if (IsBusy()) BusyScreen::DrawOverlay(g, *this, updateCount);
}

void OnlineMenuScreen::DrawRow(Graphics2D& g, int32_t index, const IntRect& box) const {
    const Row row = GetRows()[index];
    DrawLayeredFrame(g, box, index == cursor ? Palette::ChosenRow : Palette::ListRow);
    DrawTextInBoxColoured(g, GetLabel(row), box, vorel::Anchor::Center, Palette::Ink);
    if (row == Row::PostOffice && client.queries.HasNews())
        DrawInterfacePicture(g, box.x + 1, box.y + 1, InterfacePicture::NewMark, updateCount);
    // A row is 18 high in steps of 20; one unit of padding above and below closes the gap between
    // the touch areas.
    OfferChoice(g, box, index, {0, 0, 1, 1});
}

}  // namespace game
