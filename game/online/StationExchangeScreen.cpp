/*
 * Lets the player take over another's station, in one class with two modes. As a list it offers
 * stations, which Search fetches and Confirm loads; as a ranking, opened from the list, it fetches
 * its entries at once in Start and takes nothing but Back. Requests go through AskServer, and the
 * lists they bring end up in `entries`. A chosen station passes from Confirm to TakeOver, which
 * saves the player's own game first, tries the new one and then enters the slot anew.
 */
#include "game/online/StationExchangeScreen.h"

#include <algorithm>

#include "game/context/Calendar.h"
#include "game/context/Formatting.h"
#include "game/context/GameContext.h"
#include "game/context/Saves.h"
#include "game/context/SavesAside.h"
#include "game/drawing/Panels.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/MainView.h"
#include "game/screens/PlayerMessages.h"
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

constexpr Text StationExchangeListTitle = u"Station exchange", ListHeading = u"Take over another's station";
constexpr Text StationExchangeSearchText = u"Search", RankingText = u"Ranking";
constexpr Text DateText = u"Year {0}, month {1}", VisitsLabel = u"Visits";
constexpr Text ExchangeRankingTitle = u"The oldest stations";
constexpr Text StationHeading = u"Station", RegionHeading = u"Region", YearHeading = u"Year";
constexpr Text OwnRankText = u"Yours: year {0}, No. {1}";
constexpr Text NotTakenOver = u"This station can't be loaded. Your own is as it was.";
constexpr Text NotSaved = u"Your own station can't be saved, so it stays.";

constexpr int RowHeight = 51;
constexpr int32_t StationExchangeLeftMiddle = Anchor::Left | Anchor::VCenter,
                  RightMiddle = Anchor::Right | Anchor::VCenter;

Text FormatYear(const StationEntry& entry) {
    // Years count from zero, so 0 reads as 1. The value is widened before the one is added, which
    // keeps the largest 32-bit year from overflowing.
    return FormatGrouped(int64_t{entry.year} + 1);
}

void DrawOfferTexts(Graphics2D& g, const StationEntry& entry, const IntRect& cell) {
    const vorel::DrawingGuard font = g.PushFontSize(11);
    const int x = cell.x + 6, right = cell.Right() - 6, y = cell.y + 2;
    DrawTextInBoxColoured(g, entry.name, {x, y, 88, 14}, StationExchangeLeftMiddle, Palette::Blue);
    DrawTextInBoxColoured(g, entry.region, {right - 52, y, 38, 14}, RightMiddle, Palette::Ink);
    DrawTextInBoxColoured(g, entry.badge, {right - 12, y, 12, 14}, RightMiddle, Palette::Green);
    // The tab parts the arguments for {0} and {1}. Year 4 and month 6, both counted from zero,
    // read as year 5, month 7.
    const Text date =
        FormatLocalized(DateText, FormatYear(entry) + u"\t" + FormatNumber(int64_t{entry.month} + 1));
    DrawTextInBoxColoured(g, date, {x, y + 15, 82, 14}, StationExchangeLeftMiddle, Palette::Ink);
    DrawTextInBox(g, FormatAmountDefaultUnit(entry.money), {right - 56, y + 15, 56, 14}, RightMiddle);
    DrawTextColoured(g, VisitsLabel, x, y + 31, Anchor::Left, Palette::Blue);
    DrawTextColoured(g, FormatGrouped(entry.visits), right, y + 31, Anchor::Right, Palette::Ink);
}

/// Null: the row is empty.
void DrawOffer(Graphics2D& g, const StationEntry* entry, const IntRect& row) {
    const IntRect frame = {row.x, row.y, 50, 50}, cell = {row.x + 51, row.y, row.width - 51, 50};
    const FrameColors look = entry ? Palette::ListRow : Palette::LockedRow;
    DrawLayeredFrame(g, frame, look);
    DrawLayeredFrame(g, cell, look);
    if (!entry) return;
    DrawWholeImage(g, entry->picture, Inset(frame, 1));
    DrawOfferTexts(g, *entry, cell);
}

/// False: it doesn't load, or can't be written.
bool TryToAdopt(Saves& saves, int town, const vorel::Bytes& station) {
    try {
        // The order matters: data that doesn't load throws before a file is copied or written
        // here, and the old files are copied aside before SaveGameWithRetry writes over them.
        saves.LoadGame(town, station);
        CopySavesAside(SaveFiles::OfStage(town).GetFiles());
    } catch (const std::exception&) {
        return false;
    }
    return saves.SaveGameWithRetry();
}

}  // namespace

bool StationExchangeScreen::Start() {
    OnlineScreen::Start();
    // The list starts with the cursor on Search, and asks the server for nothing until the player
    // does.
    if (mode == Mode::List) {
        cursor = SearchButton;
        return true;
    }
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

void StationExchangeScreen::UpdateIdle() {
    if (mode == Mode::List) MoveAmongOffers();
    if (mode == Mode::List && device.keys.KeyPressed(VirtualKey::Confirm))
        Confirm();
    else
        CloseOnBack();
}

void StationExchangeScreen::MoveAmongOffers() {
    // Left and right swap the two buttons and do nothing among the offers, where the cursor is
    // below SearchButton.
    if (cursor >= SearchButton && device.keys.KeyPressed(VirtualKey::Left | VirtualKey::Right))
        cursor = cursor == SearchButton ? RankingButton : SearchButton;
    // Both buttons are one row
    const int32_t place = cursor, row = cursor = std::min<int32_t>(cursor, SearchButton);
    // With the two buttons folded into SearchButton there are SearchButton + 1 places. From
    // RankingButton, up leads to the last offer and down to the first.
    MoveCursor(SearchButton + 1);
    // No move was made, so the button that was folded away is put back; else the cursor would slip
    // from RankingButton to SearchButton on the next update.
    if (cursor == row) cursor = place;
}

void StationExchangeScreen::Confirm() {
    if (cursor == SearchButton) return Search();
    if (cursor == RankingButton) return OpenChild(vorel::MakeRef<StationExchangeScreen>(Mode::Ranking));
    // A row without an entry can hold the cursor, but confirming it does nothing.
    if (cursor >= std::ssize(entries)) return;
    AskServer([chosen = entries[cursor]] { return StationExchange::FetchStation(chosen); },
              [this](const vorel::Bytes& station) { TakeOver(station); });
}

void StationExchangeScreen::Search() {
    // These are read here, before the worker starts, so it needn't reach into the screen. The
    // picture goes up before the offers are fetched.
    const auto fetch = [picture = pendingPicture,
                        town = context.saves.GetCurrentSlot(),
                        year = context.calendar.GetYearIndex()] {
        if (!picture.IsNull()) StationExchange::PutUp(GameContext::Instance(), picture);
        return StationExchange::FetchOffers(town, year);
    };
    AskServer(fetch, [this](std::vector<StationEntry> offers) {
        entries = std::move(offers);
        // Cleared only on success: after a failed search the picture is still pending and goes
        // with the next one.
        pendingPicture = nullptr;
    });
}

/// Only a station that has loaded whole is written; else the player's own is entered again.
void StationExchangeScreen::TakeOver(const vorel::Bytes& station) {
    Saves& saves = context.saves;
    // TryToAdopt loads the other station into the running game, so the player's own has to be on
    // file first; if it can't be, the attempt isn't made.
    if (!saves.SaveGameWithRetry()) return OpenMessageWindow(NotSaved);
    const int town = saves.GetCurrentSlot();
    const bool isTakenOver = TryToAdopt(saves, town, station);
    // This is done after a failure too, since LoadGame may already have changed the running game
    // by then. The message comes last, after the new screen has been pushed.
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
    for (int32_t i = 0; i < StationExchange::OfferCount; ++i) {
        const IntRect row = {area.left + 2, area.top + 2 + RowHeight * i, width - 4, RowHeight - 1};
        const bool hasStation = i < std::ssize(entries);
        DrawOffer(g, hasStation ? &entries[i] : nullptr, row);
        if (i == cursor) DrawLayeredFrame(g, row, {Palette::BrassShade, Palette::Brass, {}});
        if (!hasStation || IsBusy()) continue;
        MainView::DrawWidget(g,
                             RegionType::GridCell,
                             row,
                             RegionGroup::Cursor | i,
                             vorel::LayoutOptionPool::GetOfKind(RegionOption::SelectFirst));
    }
    DrawChoice(g, StationExchangeSearchText, {65, area.bottom + 3}, SearchButton);
    DrawChoice(g, RankingText, {175, area.bottom + 3}, RankingButton);
}

void StationExchangeScreen::DrawRanking(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{226, 220}, ExchangeRankingTitle, {8, 24, 21}, InnerArea::Sunk}).inner;
    DrawTextColoured(g, StationHeading, area.left + 32, area.top - 16, Anchor::Left, Palette::Blue);
    g.DrawString(RegionHeading, area.left + 146, area.top - 16, Anchor::HCenter);
    g.DrawString(YearHeading, area.right - 8, area.top - 16, Anchor::Right);

    for (int32_t i = 0; i < StationExchange::RankCount; ++i) {
        const int y = area.top + 9 + 21 * i;
        FillRectColor(g, {area.left + 8, y + 14, area.GetWidth() - 17, 1}, Palette::Parchment);
        if (i >= std::ssize(entries)) continue;
        const StationEntry& entry = entries[i];
        // Equal ranks show their number once: 1, 2, 2, 4 reads as 1., 2., a blank and 4. The test
        // for i == 0 must come first, as there is no entry before it.
        if (i == 0 || entry.rank != entries[i - 1].rank)
            DrawTextColoured(
                g, FormatNumber(entry.rank) + u".", area.left + 25, y, Anchor::Right, Palette::Blue);
        DrawTextInBoxColoured(
            g, entry.name, {area.left + 32, y - 1, 88, 14}, StationExchangeLeftMiddle, Palette::Ink);
        DrawTextInBoxColoured(
            g, entry.region, {area.left + 122, y - 1, 48, 14}, Anchor::Center, Palette::Blue);
        DrawTextColoured(g, FormatYear(entry), area.right - 10, y, Anchor::Right, Palette::Ink);
    }
    if (ownEntries.empty()) return;
    // Only the first of the player's own entries is shown. Its year is raised by one and its rank
    // isn't: year 11 and rank 240 give "Yours: year 12, No. 240".
    const StationEntry& own = ownEntries.front();
    const Text line = FormatLocalized(OwnRankText, FormatYear(own) + u"\t" + FormatGrouped(own.rank));
    DrawTextColoured(g, line, Middle, area.bottom + 4, Anchor::HCenter, Palette::Ink);
}

}  // namespace game
