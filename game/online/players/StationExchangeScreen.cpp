/*
 * Shows stations shared by other players and lets one replace the running game, or shows a ranking
 * that opens as a child screen. A single cursor runs over the offer rows and then the buttons, and
 * what Confirm does depends on where it stands. Requests go through AskServer, and their callbacks
 * fill the lists that the drawing code reads. A picture left pending makes the next search put up
 * the player's own station before it fetches offers. A takeover saves the own station, loads the
 * other, saves that, and enters the town again from its save.
 */
#include "game/online/players/StationExchangeScreen.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/saving/SavesAside.h"
#include "game/context/values/Formatting.h"
#include "game/drawing/Panels.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/field/painting/MapPainter.h"
#include "game/online/BusyScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/screens/views/MainView.h"
#include "game/windows/messages/MessageWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/EncodedImage.h"

using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;
namespace Anchor = vorel::Anchor;
namespace VirtualKey = vorel::VirtualKey;

namespace game {
namespace {

constexpr Text StationExchangeListTitle = u"Station exchange", ListHeading = u"Take over another's station";
// The order must match the Button enum, since DrawOffers gives the text at i the cursor place
// SearchButton + i.
constexpr Text ExchangeButtons[] = {u"Search", u"Share", u"Ranking"};
constexpr int32_t ButtonCount = std::size(ExchangeButtons);
constexpr Text DateText = u"Year {0}, month {1}", VisitsLabel = u"Visits";
constexpr Text ExchangeRankingTitle = u"The oldest stations";
constexpr Text StationHeading = u"Station", RegionHeading = u"Region", YearHeading = u"Year";
constexpr Text OwnRankText = u"Yours: year {0}, No. {1}";
// Translators: "this station" is the player's own.
constexpr Text ShareQuestion = u"May other players find this station here, and play on in a copy of it?";
constexpr Text SharedText = u"Others can find this station here now.",
               UnsharedText = u"Others no longer find this station here.";
constexpr Text NotSearched = u"Search for stations that others have built in this town.",
               NothingFound = u"There is no other station of this town and age yet.",
               NothingRanked = u"Nobody shares a station yet.";
constexpr Text TakeOverQuestion =
    u"Take over {0}? Your own station makes way, and is set aside among the saves.";
constexpr Text NotTakenOver = u"This station can't be loaded. Your own is as it was.";
constexpr Text NotSaved = u"Your own station can't be saved, so it stays.";

// What the web client keeps with each station
constexpr int32_t WasAskedToShare = 1 << 22, IsShared = 1 << 23;

// A row is 50 pixels high with 1 pixel of space below, so three rows take 51 * 3 - 1 = 152, which
// is also the height of the empty list's box.
constexpr int RowHeight = 51, PictureSide = 144;
constexpr int32_t StationExchangeLeftMiddle = Anchor::Left | Anchor::VCenter,
                  RightMiddle = Anchor::Right | Anchor::VCenter;

// Years count from 0, so year 0 is shown as 1. Widening before the addition keeps the largest
// int32_t from overflowing.
Text FormatYear(const StationEntry& entry) {
    return FormatGrouped(int64_t{entry.year} + 1);
}

void DrawOfferTexts(Graphics2D& g, const StationEntry& entry, const IntRect& cell) {
    const vorel::DrawingGuard font = g.PushFontSize(11);
    const int x = cell.x + 6, right = cell.Right() - 6, y = cell.y + 2;
    DrawTextInBoxColoured(g, entry.name, {x, y, 88, 14}, StationExchangeLeftMiddle, Palette::Blue);
    // The region ends at right - 14 and the badge starts at right - 12, so the two never overlap.
    DrawTextInBoxColoured(g, entry.region, {right - 52, y, 38, 14}, RightMiddle, Palette::Ink);
    DrawTextInBoxColoured(g, entry.badge, {right - 12, y, 12, 14}, RightMiddle, Palette::Green);
    // Both values go in as one text with a tab between them: year 2 and month 0 fill {0} with 3
    // and {1} with 1.
    const Text date =
        FormatLocalized(DateText, FormatYear(entry) + u"\t" + FormatNumber(int64_t{entry.month} + 1));
    DrawTextInBoxColoured(g, date, {x, y + 15, 82, 14}, StationExchangeLeftMiddle, Palette::Ink);
    DrawTextInBox(g, FormatMoney(entry.money), {right - 56, y + 15, 56, 14}, RightMiddle);
    DrawTextColoured(g, VisitsLabel, x, y + 31, Anchor::Left, Palette::Blue);
    DrawTextColoured(g, FormatGrouped(entry.visits), right, y + 31, Anchor::Right, Palette::Ink);
}

/// Null: the row is empty.
void DrawOffer(Graphics2D& g, const StationEntry* entry, const IntRect& row) {
    // The picture's frame covers x 0 to 49 of the row and the cell starts at 51, which leaves a
    // gap of 1 pixel. The cell takes whatever width remains.
    const IntRect frame = {row.x, row.y, 50, 50}, cell = {row.x + 51, row.y, row.width - 51, 50};
    const FrameColors look = entry ? Palette::ListRow : Palette::LockedRow;
    DrawLayeredFrame(g, frame, look);
    DrawLayeredFrame(g, cell, look);
    if (!entry) return;
    // The picture is inset by 1 so that the frame's edge stays visible around it.
    DrawWholeImage(g, entry->picture, Inset(frame, 1));
    DrawOfferTexts(g, *entry, cell);
}

void DrawEmptyList(Graphics2D& g, const Text& reason, const IntRect& box) {
    DrawBevelPanel(g, box);
    DrawTextInBoxColoured(g, reason, Inset(box, 16), Anchor::Center, Palette::Ink, 4);
}

/// False: it doesn't load, or can't be written.
bool TryToAdopt(Saves& saves, int town, const vorel::Bytes& station) {
    // The order matters. Loading comes first, so a station that raises an error there leaves the
    // save files untouched. The copy has to be made before the last save, because until then the
    // town's files still hold the player's own station, which TakeOver has just written.
    try {
        StationExchange::LoadStation(GameContext::Instance(), town, station);
        GameWebClient::Instance().ClearFlags(WasAskedToShare | IsShared);  // that was another's answer
        CopySavesAside(SaveFiles::OfStage(town).GetFiles());
    } catch (const std::exception&) {
        return false;
    }
    return saves.SaveGameWithRetry();
}

}  // namespace

// The list sends no request on opening and waits for a search, while the ranking is fetched at
// once.
bool StationExchangeScreen::Start() {
    OnlineScreen::Start();
    if (mode == Mode::List) {
        cursor = SearchButton;
        // A station that is already shared gets a fresh picture here, so the first search also
        // puts up its present state.
        if (HasOwnStation() && GameWebClient::Instance().HasFlags(IsShared)) SetPendingPicture(TakePicture());
        return true;
    }
    // FetchRankings returns the oldest stations at index 0 and the player's own at index 1.
    const auto show = [this](const std::array<std::vector<StationEntry>, 2>& lists) {
        entries = lists[0];
        ownEntries = lists[1];
    };
    AskServer(StationExchange::FetchRankings, show, [this](const JobFailure& failure) {
        OpenMessageWindow(failure.text);
        CloseChildWindow();
    });
    return true;
}

// The ranking never counts as having an own station, even while a game is running.
bool StationExchangeScreen::HasOwnStation() const {
    return mode == Mode::List && context.game.IsRunning();
}

// Without a picture the result is an empty array and not null. Search tests for null alone, so the
// station is still put up.
vorel::Bytes StationExchangeScreen::TakePicture() const {
    const auto picture = manager.GetFieldScreen().painter.TakePicture(PictureSide);
    return picture ? vorel::EncodeAsPng(*picture) : vorel::Bytes(0);
}

/// Before the first search, and whenever the player wants to change the answer.
void StationExchangeScreen::AskToShare() {
    // The answer now in force is preselected, so confirming without moving changes nothing about
    // sharing.
    const int32_t present = GameWebClient::Instance().HasFlags(IsShared) ? YesButton : NoButton;
    OpenChildWithCallback(CreateSimpleMessageWindow(ShareQuestion, YesNoLabels, present),
                          [weak = WeakSelf(this)](int32_t button) {
                              // The window may answer after this screen is gone, hence the weak
                              // reference. Cancelling sets no flag, so a player who was never
                              // asked gets the question again at the next search.
                              if (const auto self = weak.lock(); self && button != Cancelled)
                                  self->Share(button == YesButton);
                          });
}

// Yes leaves a picture pending and searches, which uploads the station. No from the Search button
// goes on to the search the player wanted. No from the Share button only takes down a station that
// is shared.
void StationExchangeScreen::Share(bool isAllowed) {
    GameWebClient& client = GameWebClient::Instance();
    client.SetFlags(WasAskedToShare);
    // A refusal also drops the picture that Start may have taken, otherwise the next search would
    // put the station up after all.
    SetPendingPicture(isAllowed ? TakePicture() : nullptr);
    hasToConfirmShare = isAllowed;
    if (isAllowed) client.SetFlags(IsShared);
    if (isAllowed || cursor == SearchButton) return Search();
    if (client.HasFlags(IsShared))
        AskServer(StationExchange::TakeDown, [this, &client] {
            // The flag goes only when the server has replied, so after a failed request the
            // station still counts as shared.
            client.ClearFlags(IsShared);
            OpenMessageWindow(UnsharedText);
        });
}

void StationExchangeScreen::UpdateIdle() {
    // Moving comes before confirming, so when both keys arrive in one update, Confirm acts on the
    // new place.
    if (mode == Mode::List) MoveAmongOffers();
    if (mode == Mode::List && device.keys.KeyPressed(VirtualKey::Confirm))
        Confirm();
    else
        CloseOnBack();
}

void StationExchangeScreen::MoveAmongOffers() {
    const int32_t step = device.keys.KeyPressed(VirtualKey::Right) - device.keys.KeyPressed(VirtualKey::Left);
    // Left and right wrap around within the buttons. Left from Search gives 3 + (0 - 1 + 3) % 3 =
    // 5, which is Ranking.
    if (cursor >= SearchButton)
        cursor = SearchButton + (cursor - SearchButton + step + ButtonCount) % ButtonCount;
    if (entries.empty()) return;
    // The buttons are one row
    const int32_t place = cursor, row = cursor = std::min<int32_t>(cursor, SearchButton);
    MoveCursor(SearchButton + 1);
    if (cursor == row) cursor = place;
}

void StationExchangeScreen::Confirm() {
    // True only while a game is running whose player has not yet answered the sharing question.
    const bool isNew = HasOwnStation() && !GameWebClient::Instance().HasFlags(WasAskedToShare);
    // A pending picture means that the station is going up anyway, so the question is skipped.
    if (cursor == SearchButton) return isNew && pendingPicture.IsNull() ? AskToShare() : Search();
    if (cursor == ShareButton && HasOwnStation()) return AskToShare();
    if (cursor == RankingButton) return OpenChild(vorel::MakeRef<StationExchangeScreen>(Mode::Ranking));
    // An empty row does nothing: with two offers, a cursor of 2 fails the test 2 < 2.
    if (cursor < std::ssize(entries)) AskToTakeOver(entries[cursor]);
}

void StationExchangeScreen::AskToTakeOver(const StationEntry& offer) {
    // The offer is copied into both lambdas, because the reference points into entries, which a
    // later search replaces. The bare this is used only after the callback below has locked the
    // screen.
    const auto fetch = [this, offer] {
        AskServer([offer] { return StationExchange::FetchStation(offer); },
                  [this](const vorel::Bytes& station) { TakeOver(station); });
    };
    OpenChildWithCallback(
        CreateSimpleMessageWindow(FormatLocalized(TakeOverQuestion, offer.name), YesNoLabels, NoButton),
        [weak = WeakSelf(this), fetch](int32_t button) {
            if (const auto self = weak.lock(); self && button == YesButton) fetch();
        });
}

void StationExchangeScreen::Search() {
    // Town, year and picture are copied now, so the request doesn't read them from the screen or
    // the context while it runs. Putting up comes first, and an error there skips the fetch.
    const auto fetch = [picture = pendingPicture,
                        town = context.saves.GetCurrentSlot(),
                        year = context.calendar.GetYearIndex()] {
        if (!picture.IsNull()) StationExchange::PutUp(GameContext::Instance(), picture);
        return StationExchange::FetchOffers(town, year);
    };
    AskServer(fetch, [this](std::vector<StationEntry> offers) {
        entries = std::move(offers);
        // The picture is dropped only when the whole request has succeeded. After a failure it
        // stays, together with hasToConfirmShare, and the next search tries the upload again.
        pendingPicture = nullptr;
        hasSearched = true;
        if (std::exchange(hasToConfirmShare, false)) OpenMessageWindow(SharedText);
    });
}

/// Only a station that has loaded whole is written; else the player's own is entered again.
void StationExchangeScreen::TakeOver(const vorel::Bytes& station) {
    Saves& saves = context.saves;
    // This save is what the player falls back on, so nothing else is loaded unless it succeeds.
    if (!saves.SaveGameWithRetry()) return OpenMessageWindow(NotSaved);
    const int town = saves.GetCurrentSlot();
    const bool isTakenOver = TryToAdopt(saves, town, station);
    // Needed after success and failure alike. A failed load may have left the context half
    // changed, and entering from the save replaces that. If even this fails there is no town to
    // show, so the title screen comes up.
    if (Succeeded(saves.EnterStage(town)))
        manager.PushFieldScreen();
    else
        manager.PushTitleScreen();
    if (!isTakenOver) TellPlayer(StationExchangeListTitle, NotTakenOver);
}

// Drawing

void StationExchangeScreen::DrawContent(Graphics2D& g) {
    if (mode == Mode::List)
        DrawOffers(g);
    else
        DrawRanking(g);
    if (IsBusy()) BusyScreen::DrawOverlay(g, *this, updateCount);
}

void StationExchangeScreen::DrawOffers(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{226, 220}, StationExchangeListTitle, {8, 24, 21}}).inner;
    const int width = area.right - area.left;
    DrawTextInBoxColoured(
        g, ListHeading, {area.left, area.top - 18, width, 16}, Anchor::Center, Palette::Blue);
    // Once there are offers, all three rows are drawn. With two offers the third appears as an
    // empty, locked row.
    const int32_t rows = entries.empty() ? 0 : StationExchange::OfferCount;
    if (rows == 0)
        DrawEmptyList(g,
                      hasSearched ? NothingFound : NotSearched,
                      {area.left + 2, area.top + 2, width - 4, RowHeight * StationExchange::OfferCount - 1});
    for (int32_t i = 0; i < rows; ++i) {
        const IntRect row = {area.left + 2, area.top + 2 + RowHeight * i, width - 4, RowHeight - 1};
        const bool hasStation = i < std::ssize(entries);
        DrawOffer(g, hasStation ? &entries[i] : nullptr, row);
        if (i == cursor) DrawLayeredFrame(g, row, {Palette::BrassShade, Palette::Brass, {}});
        // An empty row gets no widget, and neither does any row while a request is running. The
        // cursor's frame above is drawn in both cases.
        if (!hasStation || IsBusy()) continue;
        MainView::DrawWidget(g,
                             RegionType::GridCell,
                             row,
                             RegionGroup::Cursor | i,
                             vorel::LayoutOptionPool::GetOfKind(RegionOption::SelectFirst));
    }
    // The buttons stand 70 apart, at x 50, 120 and 190.
    for (int32_t i = 0; i < ButtonCount; ++i)
        DrawChoice(g, ExchangeButtons[i], {50 + 70 * i, area.bottom + 3}, SearchButton + i);
}

void StationExchangeScreen::DrawRanking(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{226, 220}, ExchangeRankingTitle, {8, 24, 21}, InnerArea::Sunk}).inner;
    // While the request is still running the list is empty too, so the message waits until it is
    // over.
    if (entries.empty() && !IsBusy())
        return DrawEmptyList(g, NothingRanked, {area.left, area.top, area.GetWidth(), area.GetHeight()});
    DrawTextColoured(g, StationHeading, area.left + 32, area.top - 16, Anchor::Left, Palette::Blue);
    // Centred at 146, the middle of the region column below, which starts at 122 and is 48 wide.
    g.DrawString(RegionHeading, area.left + 146, area.top - 16, Anchor::HCenter);
    g.DrawString(YearHeading, area.right - 8, area.top - 16, Anchor::Right);

    for (int32_t i = 0; i < StationExchange::RankCount; ++i) {
        const int y = area.top + 9 + 21 * i;
        FillRectColor(g, {area.left + 8, y + 14, area.GetWidth() - 17, 1}, Palette::Parchment);
        // The line under the row is already drawn, so a short ranking still shows all seven rules.
        if (i >= std::ssize(entries)) continue;
        const StationEntry& entry = entries[i];
        // Stations of equal rank show the number once: ranks 1, 1, 3 read "1.", a blank and "3.".
        if (i == 0 || entry.rank != entries[i - 1].rank)
            DrawTextColoured(
                g, FormatNumber(entry.rank) + u".", area.left + 25, y, Anchor::Right, Palette::Blue);
        DrawTextInBoxColoured(
            g, entry.name, {area.left + 32, y - 1, 88, 14}, StationExchangeLeftMiddle, Palette::Ink);
        DrawTextInBoxColoured(
            g, entry.region, {area.left + 122, y - 1, 48, 14}, Anchor::Center, Palette::Blue);
        DrawTextColoured(g, FormatYear(entry), area.right - 10, y, Anchor::Right, Palette::Ink);
    }
    // Without an own station in the ranking, the line below the box is left out. Otherwise only
    // the first own entry is shown.
    if (ownEntries.empty()) return;
    const StationEntry& own = ownEntries.front();
    const Text line = FormatLocalized(OwnRankText, FormatYear(own) + u"\t" + FormatGrouped(own.rank));
    DrawTextColoured(g, line, Middle, area.bottom + 4, Anchor::HCenter, Palette::Ink);
}

}  // namespace game
