/*
 * Shows the player's standing on one board, by score or by money, and the pages of its ranking.
 * Start sends the best result and TakeSummary writes the answer into the profile; RequestPage
 * fetches a page of the list and changes the view when it has arrived. In between, UpdateIdle
 * reads the keys and DrawContent draws, both by the current view. The two modes serve as indexes
 * throughout, so the order of RankingMode matters to the standings, the menu and the drawing
 * alike.
 */
#include "game/online/players/RankingScreen.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/EnumArray.h"
#include "game/drawing/Panels.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;
namespace Anchor = vorel::Anchor;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

constexpr EnumArray<RankingScreen::Board, Text, 2> RankingTitles = {u"Ranking: best score",
                                                                    u"Ranking: most money"};
// Translators: {0} is "Recent" or "All time".
constexpr EnumArray<RankingScreen::Board, Text, 2> RankingListTitles = {u"Best score: {0}",
                                                                        u"Most money: {0}"};
constexpr EnumArray<RankingMode, Text, 2> ModeNames = {u"Recent", u"All time"};
constexpr Text RecordLabel = u"Your record", StandingsLabel = u"Where you stand",
               ListButton = u"See the list";
// Translators: about the best score.
constexpr Text NotSentMark = u"(not sent yet)", RestoredHolder = u"From the server";
constexpr Text StandingText = u"No. {0} of {1}", NoStanding = u"No rank yet";
constexpr Text RiseText = u"up {0}", FallText = u"down {0}";
constexpr Text ModeQuestion = u"Which list would you like to see?",
               NobodyRanked = u"Nobody is on this list yet.";

// Further rows of a reply are not drawn. At 14 units a row, twelve take up 168.
constexpr size_t RowsShown = 12;
constexpr ColorArgb Medals[] = {Palette::Brass, {200, 208, 206}, {222, 160, 108}};  // of the first three

const Text& NameOf(RankingMode mode) {
    return ModeNames[mode];
}

/// A tap above or below the list turns its page.
void DrawPageArrow(Graphics2D& g, int y, uint32_t key) {
    // The sign turns the triangle over: for Up the base is at y + 3 and the tip at y - 3.
    const int tip = key == VirtualKey::Up ? -3 : 3;
    g.FillTriangleColored(114, y - tip, 126, y - tip, 120, y + tip, Palette::Green);
    // The touch area is much larger than the arrow and stands for the same key, so UpdateList
    // handles both alike.
    MainView::DrawWidget(g, RegionType::Button, {30, y - 14, 180, 28}, KeyWidgetValue(key));
}

}  // namespace

const Text& RankingScreen::GetTitle(Board of) {
    return RankingTitles[of];
}

int64_t& RankingScreen::GetBest() const {
    // A reference into the profile: assigning to it changes the record itself, which lasts only
    // once StoreProfile has run.
    return context.profile[board == Board::Score ? ProfileLong::BestScore : ProfileLong::MoneyRecord];
}

int64_t& RankingScreen::GetHeld() const {
    // The best result the server had at the last summary. While it is below GetBest, the record
    // counts as not sent.
    return context
        .profile[board == Board::Score ? ProfileLong::ServerBestScore : ProfileLong::ServerMoneyRecord];
}

Text& RankingScreen::GetHolder() const {
    return context
        .profile[board == Board::Score ? ProfileText::BestScoreHolder : ProfileText::MoneyRecordHolder];
}

/// 0: none is known.
int64_t& RankingScreen::GetLastRank(RankingMode of) const {
    const bool isRecent = of == RankingMode::Recent;
    if (board == Board::Score)
        return context.profile[isRecent ? ProfileLong::RecentRank : ProfileLong::AllTimeRank];
    return context.profile[isRecent ? ProfileLong::RecentMoneyRank : ProfileLong::AllTimeMoneyRank];
}

bool RankingScreen::Start() {
    OnlineScreen::Start();
    // Without a result there is nothing to send, so no summary is asked for and the standings read
    // as no rank yet.
    if (GetBest() <= 0) return true;
    // The address is built here, so the job works on a finished copy and doesn't touch the
    // profile.
    const Text address =
        BuildRankingSubmitUrl(FormatNumber(static_cast<int>(board)), FormatNumber(GetBest()), u"0");
    AskServer([address] { return RankingSummary::Parse(GameWebClient::Get(address)); },
              [this](const RankingSummary& fetched) { TakeSummary(fetched); });
    return true;
}

void RankingScreen::TakeSummary(const RankingSummary& fetched) {
    summary = fetched;
    GetHeld() = fetched.heldValue;
    // The server may know a better result than this profile. It is then taken over, along with a
    // new holder, so that after a summary the local best is at least the server's.
    if (GetBest() < fetched.heldValue) {
        GetBest() = fetched.heldValue;
        GetHolder() = Localize(RestoredHolder);
    }
    for (const RankingMode each : RankingModes) {
        const auto index = static_cast<size_t>(each);
        // The exchange stores the new rank and hands out the old one, so the next summary is
        // compared with this one.
        const int64_t rank = fetched.standings[index].rank, last = std::exchange(GetLastRank(each), rank);
        // A smaller rank is better, so going from 15 to 12 gives 3, a rise. With no former rank
        // there is nothing to compare, and the change isn't set.
        if (last != 0) rankChanges[index] = last - rank;
    }
    // Stored once, after the held value, the best, the holder and the ranks have all been updated.
    context.saves.StoreProfile();
}

void RankingScreen::RequestPage(RankingMode wanted, int32_t number) {
    const Text address = BuildRankingListUrl(
        FormatNumber(static_cast<int>(board)), FormatNumber(GetServerMode(wanted)), FormatNumber(number));
    AskServer([address] { return RankingPage::Parse(AskPlainly(address)); },
              [this, wanted](const RankingPage& fetched) {
                  // Page, mode and view change together when the reply is here; until then the
                  // former ones stay. MarkOwnRow comes last because it needs the page.
                  page = fetched;
                  mode = wanted;
                  view = View::List;
                  MarkOwnRow();
              });
}

/// Others may have the same result, or the same name.
void RankingScreen::MarkOwnRow() {
    // The name is made fit to be shown just as ParseRow does with those of the rows, or the two
    // might not match.
    const Text name = AsShownName(GameWebClient::Instance().queries.GetUserKey());
    const auto own = std::ranges::find_if(
        page->rows, [&](const RankingPage::Row& row) { return row.value == GetBest() && row.name == name; });
    // At most one row is marked, the first that fits. If the best result isn't on this page, none
    // is.
    if (own != page->rows.end()) own->isOwn = true;
}

OnlineScreen::Labels RankingScreen::GetIdleLabels() const {
    if (view != View::List) return OnlineScreen::GetIdleLabels();
    if (!page) return {CommandLabel::Loading, CommandLabel::Back};
    // The label names the other mode, the one that a press would switch to.
    return {mode == RankingMode::Recent ? CommandLabel::AllTime : CommandLabel::Recent, CommandLabel::Back};
}

void RankingScreen::UpdateIdle() {
    if (view == View::List) UpdateList();
    // The cursor is moved before confirm is read, so both keys in one frame choose the new line.
    if (view == View::ModeMenu) MoveCursor(std::size(RankingModes));

    const bool offersList = view == View::Summary || view == View::ModeMenu;
    // The summary leads straight to the recent list. In the menu the cursor is cast to a mode, so
    // the lines must stand in the order of RankingMode. Both start at page 0.
    if (offersList && device.keys.KeyPressed(VirtualKey::Confirm))
        RequestPage(view == View::Summary ? RankingMode::Recent : static_cast<RankingMode>(cursor), 0);
    else if (view == View::Summary)
        CloseOnBack();
    else if (BackPressed())
        view = View::Summary;
}

void RankingScreen::UpdateList() {
    if (!page) return;
    // Pages count from 0. The way forward uses the number the server gave, not number + 1, and is
    // closed if there was none.
    if (page->number > 0 && device.keys.KeyPressed(VirtualKey::Up))
        RequestPage(mode, page->number - 1);
    else if (page->next && device.keys.KeyPressed(VirtualKey::Down))
        RequestPage(mode, *page->next);
    else if (InputPressed(CommandLabel::AllTime))
        RequestPage(RankingMode::AllTime, 0);
    else if (InputPressed(CommandLabel::Recent))
        RequestPage(RankingMode::Recent, 0);
}

// Drawing

Text RankingScreen::FormatValue(int64_t value) const {
    // Scores get their unit and money its own format; the summary and the list both rely on this.
    return board == Board::Score ? FormatAmountWithUnit(PointsUnit, value) : FormatMoney(value);
}

Text RankingScreen::DescribeStanding(RankingMode of) const {
    if (!summary) return NoStanding;
    const auto [rank, players] = summary->standings[static_cast<size_t>(of)];
    // Both numbers travel in one argument, parted by a tab, and fill {0} and {1}: rank 3 of 50
    // reads "No. 3 of 50".
    return FormatLocalized(StandingText, FormatGrouped(rank) + u"\t" + FormatGrouped(players));
}

void RankingScreen::DrawContent(Graphics2D& g) {
    switch (view) {
        case View::Summary:
            return DrawSummary(g);
        case View::ModeMenu:
            return DrawModeMenu(g);
        case View::List:
            return DrawList(g);
        case View::ModeTable:
            return DrawModeTable(g);
    }
}

void RankingScreen::DrawBusy(Graphics2D& g, int y) const {
    g.SetColor(Palette::Ink);
    BusyScreen::DrawCaption(g, BusyScreen::Caption, Middle, y, updateCount);
}

void RankingScreen::DrawSummary(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{214, 196}, GetTitle(board), {6, 6, 24}, InnerArea::Sunk}).inner;
    Text holder = Localize(GetHolder());
    // The mark follows the holder's name, after a space except in the base language. With no
    // holder it stands alone, without a leading space.
    if (GetHeld() < GetBest())
        holder += (IsBaseLanguage() || holder.IsEmpty() ? Text(u"") : Text(u" ")) + Localize(NotSentMark);
    DrawTextInBoxColoured(g, holder, {26, area.top + 5, 188, 14}, Anchor::Center, Palette::Ink);
    DrawLayeredFrame(g, {26, area.top + 22, 188, 26}, Palette::ChosenRow);
    DrawTextColoured(g, RecordLabel, 36, area.top + 29, Anchor::Left, Palette::Blue);
    DrawTextColoured(g, FormatValue(GetBest()), 204, area.top + 29, Anchor::Right, Palette::Ink);

    DrawTextColoured(g, StandingsLabel, Middle, area.top + 57, Anchor::HCenter, Palette::Ink);
    FillRectColor(g, {28, area.top + 73, 184, 1}, Palette::Sand);
    // While a request runs, the standings and the list button are left out and the busy caption
    // takes their place.
    if (IsBusy()) return DrawBusy(g, area.top + 104);
    for (const RankingMode each : RankingModes)
        DrawStanding(g, each, area.top + 81 + 33 * static_cast<int>(each));
    DrawChoice(g, ListButton, {Middle, area.bottom + 6}, 0);
}

void RankingScreen::DrawStanding(Graphics2D& g, RankingMode of, int y) const {
    DrawTextColoured(g, NameOf(of), 33, y, Anchor::Left, Palette::Blue);
    DrawTextColoured(g, DescribeStanding(of), 208, y, Anchor::Right, Palette::Ink);
    const int64_t change = GetRankChange(of);
    // 0 stands for no change as well as for no former rank, and neither gets a line.
    if (change == 0) return;
    // The words carry the direction, so the number goes in without its sign: -4 reads "down 4".
    const Text text = FormatLocalizedNumber(change > 0 ? RiseText : FallText, std::abs(change));
    DrawTextColoured(g, text, 208, y + 14, Anchor::Right, change > 0 ? Palette::Blue : Palette::Red);
}

void RankingScreen::DrawList(Graphics2D& g) {
    const Text title = FormatLocalized(RankingListTitles[board], NameOf(mode));
    const CaptionLayout::Area area = DrawCaptionBox(g, {{214, 220}, title, {8, 8, 8}, InnerArea::Sunk}).inner;
    // While the next page is loading, the rows of the former one are hidden.
    if (IsBusy()) return DrawBusy(g, (area.top + area.bottom) / 2 - 6);
    if (!page) return;
    if (page->rows.empty()) {
        const IntRect box = {area.left + 8, area.top, area.GetWidth() - 16, area.GetHeight()};
        return DrawTextInBoxColoured(g, NobodyRanked, box, Anchor::Center, Palette::Ink, 4);
    }

    // The arrows appear under the same conditions as UpdateList checks for its keys, and the two
    // must be kept in step.
    if (page->number > 0) DrawPageArrow(g, area.top + 6, VirtualKey::Up);
    if (page->next) DrawPageArrow(g, area.bottom - 6, VirtualKey::Down);
    int y = area.top + 11;
    for (const RankingPage::Row& row : page->rows | std::views::take(RowsShown)) {
        DrawRow(g, row, {area.left + 3, y, area.GetWidth() - 6, 14});
        y += 14;
    }
}

void RankingScreen::DrawRow(Graphics2D& g, const RankingPage::Row& row, const IntRect& box) const {
    if (row.isOwn)
        DrawLayeredFrame(g, box, Palette::ChosenRow);
    else
        FillRectColor(g, {box.x + 2, box.Bottom() - 1, box.width - 4, 1}, Palette::Parchment);
    // The rank comes from the server and serves as an index, so both ends are checked: ranks 1 to
    // 3 use medals 0 to 2, and any other gets none.
    if (row.rank >= 1 && row.rank <= std::ssize(Medals)) {
        g.SetColor(Medals[row.rank - 1]);
        FillRoundedRect(g, {box.x + 12, box.y + 1, 17, box.height - 3}, 5);
    }
    // Drawn after the medal, so that the number lies on top of it.
    DrawTextColoured(g, FormatGrouped(row.rank), box.x + 20, box.y + 1, Anchor::HCenter, Palette::Quiet);
    DrawTextInBoxColoured(
        g, row.name, {box.x + 36, box.y, 90, box.height}, Anchor::Left | Anchor::VCenter, Palette::Ink);
    DrawTextColoured(g, FormatValue(row.value), box.Right() - 4, box.y + 1, Anchor::Right, Palette::Ink);
}

void RankingScreen::DrawModeMenu(Graphics2D& g) {
    DrawCaptionBox(g, {{180, 130}, GetTitle(board)});
    DrawTextInBoxColoured(g, ModeQuestion, {40, 80, 160, 36}, Anchor::Center, Palette::Ink, 4);
    if (IsBusy()) return DrawBusy(g, 140);
    for (const RankingMode each : RankingModes) {
        const int index = static_cast<int>(each);
        // The index is the place the cursor must have for this line, and UpdateIdle casts it back
        // to the mode.
        DrawChoice(g, NameOf(each), {Middle, 128 + 22 * index}, index);
    }
}

void RankingScreen::DrawModeTable(Graphics2D& g) {
    DrawCaptionBox(g, {{214, 130}, GetTitle(board), {6, 6, 7}, InnerArea::Sunk});
    DrawTextColoured(g, StandingsLabel, Middle, 84, Anchor::HCenter, Palette::Ink);
    FillRectColor(g, {28, 100, 184, 1}, Palette::Sand);
    // The same standings as in the summary, 33 units apart, at 110 and 143, but without a way to
    // the list.
    for (const RankingMode each : RankingModes) DrawStanding(g, each, 110 + 33 * static_cast<int>(each));
    // The whole screen acts as one button for Soft2.
    MainView::DrawFullScreenWidget(RegionType::Button,
                                   KeyWidgetValue(VirtualKey::Soft2),
                                   vorel::LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Beneath));
}

}  // namespace game
