/*
 * Draws the pages of the pen friends screen, and a card of the latest player. DrawContent chooses
 * the method by page, and several pages share one, with small differences in words and layout.
 * Buttons and fields are offered as choices while they are drawn, so what isn't drawn can't be
 * chosen, and the cursor decides which of them is highlighted. Offers and results build up by the
 * frames counter, while looping pictures run on updateCount. Positions are in layout units, with
 * 120 as the middle across.
 */
#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/HubPicture.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/online/BusyScreen.h"
#include "game/online/players/PagedMainScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;
namespace Anchor = vorel::Anchor;

namespace game {
namespace {

constexpr Text HubTitle = u"Pen friends", PostTitle = u"The post office";
constexpr Text TimeText = u"{0}h {1}m", PlayedText = u"has played for {0}";

constexpr Text WelcomeText = u"Welcome to the post office!", NameQuestion = u"What shall others call you?";
constexpr Text RenameQuestion = u"What is your new name?", NamePlaceholder = u"Your name";
constexpr Text NameNote = u"Other players will see it.", SubmitText = u"That's me";
constexpr Text OwnNumberLabel = u"Your own number", FriendNumberLabel = u"Your friend's number";
constexpr Text NumberPlaceholder = u"000,000,000", SearchText = u"Search";

constexpr Text ListTitle = u"{0} ({1})", FriendsLabel = u"Friends", TotalLabel = u"So far";
// Translators: rows of the list of friends.
constexpr Text FreeSlotText = u"Find a friend", ApplicantText = u"has written to you",
               LetterText = u"{0} has written to you", InvitedText = u"{0} hasn't answered yet",
               MoreText = u"+{0} more";
constexpr Text AboutText = u"About", MyNumberText = u"My number";

constexpr Text IntroTitle = u"About pen friends", CloseText = u"Close";
constexpr Text IntroText =
    u"Swap numbers with up to {0} other stationmasters. Each new friend sends you tokens, and the time that "
    u"your friends play brings you more.";

constexpr Text PointsHeading = u"A token for every {0} minutes", PointsText = u"Your friends played {0}";
constexpr Text ArrivalsHeading = u"There is post for you!", ArrivalsText = u"New pen friends: {0}";
// Translators: about the tokens that friends have brought.
constexpr Text LimitText = u"(the most)", CollectText = u"Collect", LaterText = u"Later";
constexpr Text AcceptedHeading = u"A new friend", AcceptedText = u"{0} is your pen friend now.";
constexpr Text FriendNote = u"Their play brings you tokens.";
constexpr Text TokensHeading = u"For you!", ArrivalText = u"Tokens from {0}: {1}",
               PointsDoneText = u"Tokens from your friends: {0}";
constexpr Text NewestLabel = u"New at the post office";

/// What a page asks about a player.
struct Question {
    Text text, yes, no;
};

// Of the pages that DrawContent sends to DrawQuestion, only Record ends up at the default. There
// the kind of the record decides: a friend can be parted with, anyone else turned down.
Question GetQuestion(HubPage page, const ServerQueryRecord& record) {
    switch (page) {
        case HubPage::SearchResult:
            return {u"Ask to be their pen friend?", u"Write", u"No"};
        case HubPage::RequestSent:
            return {u"Your letter is on its way.", MyNumberText, CloseText};
        case HubPage::Pending:
            return {u"Be their pen friend?", u"Agree", u"Decline"};
        case HubPage::RemoveConfirm:
            return {u"Are you sure? Their play will bring you no more tokens.", u"Stop", u"Keep"};
        default:
            if (record.kind == ServerQueryRecord::Friend) return {FriendNote, u"Say goodbye", CloseText};
            return {u"Turn them down?", u"Yes", u"No"};
    }
}

constexpr int32_t LeftMiddle = Anchor::Left | Anchor::VCenter;

Text FormatTime(int32_t minutes) {
    // The values for {0} and {1} travel as one text with a tab between them, in that order. 135
    // minutes are split into 2 and 15.
    return FormatLocalized(TimeText, FormatNumber(minutes / 60) + u"\t" + FormatNumber(minutes % 60));
}

Text InGroupsOfThree(Text number) {
    // Goes from the end to the start, so that a comma put in doesn't shift the places still to
    // come. 1234567 gets one at 4 and then at 1, and becomes 1,234,567. Stopping above 0 keeps a
    // comma from leading the number, and three digits or fewer stay as they are.
    for (int32_t at = number.Length() - 3; at > 0; at -= 3)
        number = number.Substring(0, at) + u"," + number.Substring(at);
    return AsShownName(number);
}

/// Around the middle of the layout, and made to fit.
void DrawLine(Graphics2D& g, const Text& text, int y, int width, ColorArgb color) {
    // A width of 200 gives a box from 20 to 220. The box begins one unit above the y that the
    // callers name.
    DrawTextInBoxColoured(g, text, {120 - width / 2, y - 1, width, 14}, Anchor::Center, color);
}

void DrawForm(Graphics2D& g, ScreenBase& screen) {
    screen.DrawCaptionBox(g, {{216, 160}, PostTitle, {5, 6, 7}, InnerArea::Sunk});
}

void DrawGoOnMark(Graphics2D& g, int x, int y, int32_t frames) {
    DrawInterfacePicture(g, x, y, InterfacePicture::NextArrow, frames);
}

/// Comes in from the left edge of the view, in eight frames.
IntRect SlideIn(const Graphics2D& g, IntRect box, int32_t frames) {
    // The start is reckoned from the edge of the view and not of the layout, so the box begins
    // wholly out of sight even when the view is wider. With an origin of 40, a box 164 wide that
    // belongs at 38 travels from -204 to 38.
    box.x = vorel::IntCurveMath::EaseValue(-g.GetOriginX() - box.width, box.x, 8, frames, 80);
    return box;
}

}  // namespace

void PagedMainScreen::DrawContent(Graphics2D& g) {
    // While this holds, nothing of the page is drawn, so none of its choices is offered either.
    if (IsBusy() || awaitsNextApplicant) return BusyScreen::DrawOverlay(g, *this, updateCount);
    // Relies on the order of HubPage: a page placed after Points gets this backdrop too, and one
    // moved before it loses it.
    if (page >= HubPage::Points && context.settings.IsLightingOff()) FillView(g, Palette::Black, 48);
    switch (page) {
        case HubPage::Register:
        case HubPage::Rename:
            return DrawNameForm(g);
        case HubPage::Search:
            return DrawSearchForm(g);
        case HubPage::List:
            return DrawList(g);
        case HubPage::SearchResult:
        case HubPage::RequestSent:
        case HubPage::Pending:
        case HubPage::Record:
        case HubPage::RemoveConfirm:
            return DrawQuestion(g);
        case HubPage::Error:
            return DrawError(g);
        case HubPage::Intro:
            return DrawIntro(g);
        case HubPage::Points:
        case HubPage::Arrivals:
            return DrawOffer(g);
        case HubPage::Accepted:
        case HubPage::PointsDone:
        case HubPage::Arrival:
            return DrawResult(g);
    }
}

void PagedMainScreen::DrawPicture(Graphics2D& g, int32_t entry, int x, int y, int32_t time) const {
    // The pictures may be absent. Then nothing is drawn here, and the pages make do with their
    // frames and words.
    if (pictures) DrawSpriteFrame(g, *pictures, x, y, entry, time, 100);
}

void PagedMainScreen::DrawTokens(Graphics2D& g, int32_t count, int x, int y) const {
    // The digits of the interface sheet stand in until the pictures are there, so the count can be
    // read even when the token beside it is missing.
    const vorel::KeyframeSpriteAnimation* glyphs = &GetPackEntry(Sheet::Interface, DigitFont::Normal);
    if (pictures) glyphs = &GetEntry(*pictures, HubPicture::Digits);
    const GlyphStyle digits = {*glyphs, DigitFont::Normal};
    DrawPicture(g, HubPicture::Token, x, y);
    DrawNumberBoxOnSheet(g, count, digits, x + 28, y + 2, Anchor::HCenter);
    DrawPicture(g, HubPicture::Gained, x + 40, y + 2);
}

void PagedMainScreen::DrawAnswers(Graphics2D& g, const Text& yes, const Text& no, int y) const {
    DrawChoice(g, yes, {Middle - 50, y}, Yes);
    DrawChoice(g, no, {Middle + 50, y}, No);
}

// The name and the search

void PagedMainScreen::DrawField(Graphics2D& g, int y, const Text& placeholder) const {
    const IntRect box = {35, y, 170, 24};
    DrawLayeredFrame(g, box, {cursor == Field ? Palette::BrassShade : Palette::Sand, Palette::White});
    // The placeholder gives way as soon as there is one character. Both are drawn at the same
    // place.
    if (text.IsEmpty())
        DrawLine(g, placeholder, y + 6, 160, Palette::Faint);
    else
        DrawLine(g, AsShownName(text), y + 6, 160, Palette::Ink);
    OfferChoice(g, box, Field, {5, 5, 5, 5});
}

void PagedMainScreen::DrawSubmit(Graphics2D& g, const Text& label) const {
    const int width = g.StringWidth(label);
    DrawChoice(g, label, {Middle, 166}, Submit);
    // Half of the label's width and 15 more keep the pointer clear of the label however long it
    // is. A label 60 wide puts it 45 to the right of the middle.
    if (cursor == Submit) DrawPicture(g, HubPicture::Pointer, Middle + width / 2 + 15, 172, updateCount);
}

void PagedMainScreen::DrawNameForm(Graphics2D& g) {
    DrawForm(g, *this);
    const bool isFirst = page == HubPage::Register;
    if (isFirst) DrawLine(g, WelcomeText, 70, 200, Palette::Ink);
    // The question about a new name needs both the Rename page and a client that is ready;
    // otherwise the player is asked as if for the first time.
    const Text& question = isFirst || !client.IsReady() ? NameQuestion : RenameQuestion;
    // Without the welcome line above it, the question moves up by 8.
    DrawLine(g, question, isFirst ? 88 : 80, 200, Palette::Blue);
    DrawField(g, 107, NamePlaceholder);
    DrawLine(g, NameNote, 139, 200, Palette::Ink);
    DrawSubmit(g, SubmitText);
}

void PagedMainScreen::DrawSearchForm(Graphics2D& g) {
    DrawForm(g, *this);
    DrawLine(g, OwnNumberLabel, 68, 200, Palette::Ink);
    const IntRect own = {35, 83, 170, 24};
    DrawLayeredFrame(g, own, Palette::LockedRow);
    DrawLine(g, InGroupsOfThree(ServerQueryClient::GetClientAccountText()), 89, 160, Palette::Ink);
    OfferChoice(g, own, OwnNumber, {5, 5, 5, 5});
    DrawLine(g, FriendNumberLabel, 115, 200, Palette::Ink);
    DrawField(g, 131, NumberPlaceholder);
    DrawSubmit(g, SearchText);
}

// The list

void PagedMainScreen::DrawList(Graphics2D& g) {
    const Text title = FormatLocalized(
        ListTitle, AsShownName(client.GetUserKey()) + u"\t" + FormatTime(client.GetMinutes()));
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{224, 224}, title, {11, 2, 21}, InnerArea::Flat, listPage, CountListPages()})
            .inner;
    // Rows are counted from 0, so a count above LetterRow means that this row exists.
    const bool hasLetterRow = CountRows() > LetterRow;  // which needs the heading's room
    if (!hasLetterRow) DrawListHeading(g, area);

    // The heading takes up 18 units. When the letter row is there, the heading is left out and the
    // rows start that much higher, so that one more fits in.
    const int top = area.top + (hasLetterRow ? 2 : 20);
    // The rows are 32 apart and 31 high, which leaves one unit between them. The letter row has a
    // single line and needs only 20.
    for (int32_t row = 0; row < CountRows(); ++row)
        DrawSlot(g, row, {area.left + 3, top + 32 * row, 196, row == LetterRow ? 20 : 31});
    DrawChoice(g, AboutText, {Middle - 50, area.bottom + 2}, AboutButton);
    DrawChoice(g, MyNumberText, {Middle + 50, area.bottom + 2}, ShareButton);
}

void PagedMainScreen::DrawListHeading(Graphics2D& g, const CaptionLayout::Area& area) const {
    DrawTextColoured(g, FriendsLabel, area.left + 6, area.top + 5, Anchor::Left, Palette::Ink);
    const Text total = FormatTime(client.GetPointsAtLoad());
    g.DrawString(total, area.right - 5, area.top + 5, Anchor::Right);
    // Placed by the width of the total, so that the two can't overlap. A total 40 wide reaches
    // from 45 to 5 units before the area's right edge, and the label ends at 51, which is a gap of
    // 6.
    DrawTextColoured(
        g, TotalLabel, area.right - 11 - g.StringWidth(total), area.top + 5, Anchor::Right, Palette::Blue);
}

void PagedMainScreen::DrawSlot(Graphics2D& g, int32_t row, const IntRect& box) const {
    const Slot slot = GetSlot(row);
    // The cursor is asked first, so a free row under it looks chosen and not locked.
    const FrameColors look = row == cursor ? Palette::ChosenRow
                             : slot.record ? Palette::ListRow
                                           : Palette::LockedRow;
    DrawLayeredFrame(g, box, look);
    OfferChoice(g, box, row, {5, 5, 0, 0});
    const int textX = box.x + 28, feet = box.Bottom() - 3;
    // This row consists of letters alone. Its record is used without a check, so GetSlot has to
    // supply one for this row whenever CountRows includes it.
    if (row == LetterRow)
        return DrawLetters(
            g, FormatLocalized(LetterText, slot.record->name), slot.letters, {box.x + 7, box.y + 3, 182, 14});

    const int y = box.y + (slot.letters.empty() ? 10 : 3);
    // The line ends 7 units before the row's right edge: in a row 196 wide it starts at 28 and has
    // 161 left.
    const IntRect letters = {textX, y + 13, box.Right() - 7 - textX, 14};
    if (!slot.record) {
        DrawInterfacePicture(g, box.x + 15, feet, InterfacePicture::EmptyStaff);
        DrawTextColoured(g, FreeSlotText, textX, y, Anchor::Left, Palette::Blue);
        // In a row without a record, the letters are read as invitations still to be answered. The
        // first is named, and DrawLetters counts the rest.
        if (!slot.letters.empty())
            DrawLetters(g, FormatLocalized(InvitedText, slot.letters.front().name), slot.letters, letters);
        return;
    }
    DrawPicture(g, row % 2 == 0 ? HubPicture::LeftGreeter : HubPicture::RightGreeter, box.x + 15, feet);
    DrawTextInBoxColoured(g, slot.record->name, {textX, y - 1, 105, 14}, LeftMiddle, Palette::Ink);
    g.DrawString(FormatTime(slot.record->minutes), box.Right() - 7, y, Anchor::Right);
    if (slot.IsApplicant()) DrawLetters(g, ApplicantText, slot.letters, letters);
}

/// What is said of the first one, and how many there are besides.
void PagedMainScreen::DrawLetters(Graphics2D& g, const Text& text, std::span<const ServerQueryRecord> letters,
                                  IntRect box) {
    if (letters.size() > 1) {
        // The first letter is the one the text speaks of, so it is taken off the count: three
        // letters give +2.
        const Text more = FormatLocalizedNumber(MoreText, std::ssize(letters) - 1);
        DrawTextColoured(g, more, box.Right(), box.y + 1, Anchor::Right, Palette::Blue);
        // The count keeps its full width at the right, and the text has to fit into what remains,
        // less a gap of 6. The box is the method's own copy, so the caller's stays as it was.
        box.width -= g.StringWidth(more) + 6;
    }
    DrawTextInBoxColoured(g, text, box, LeftMiddle, Palette::Blue);
}

// Cards

CaptionLayout::Area PagedMainScreen::DrawCard(Graphics2D& g, const Text& above, const Text& below) {
    // The letter on its way and the error speak for the post office. The other questions come
    // under the title of the hub.
    const bool isOfPost = page == HubPage::RequestSent || page == HubPage::Error;
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{212, 124}, isOfPost ? PostTitle : HubTitle, {5, 6, 7}, InnerArea::Sunk}).inner;
    DrawPicture(g, HubPicture::Postcard, area.left + 7, area.top + 12);
    DrawPicture(g, HubPicture::Postcard, area.right - 28, area.top + 12);
    DrawTextInBoxColoured(g, above, {50, area.top + 5, 140, 35}, Anchor::Center, Palette::Ink, 4);
    FrameDraw::DashedLine(g, {area.left + 7, area.top + 43}, {area.right - 7, area.top + 43}, Palette::Sand);
    DrawTextInBoxColoured(g, below, {26, area.top + 46, 188, 28}, Anchor::Center, Palette::Ink, 2);
    // The callers need this area to place their answers, or the mark for going on, from its lower
    // edge.
    return area;
}

void PagedMainScreen::DrawQuestion(Graphics2D& g) {
    const Question question = GetQuestion(page, record);
    const Text player = record.name + u"\n" + FormatLocalized(PlayedText, FormatTime(record.minutes));
    // The card is drawn while the arguments are worked out, so before the answers. They therefore
    // lie on top of it, 17 units above the bottom of its inner area.
    DrawAnswers(g, question.yes, question.no, DrawCard(g, player, question.text).bottom - 17);
}

void PagedMainScreen::DrawError(Graphics2D& g) {
    // The error borrows the member in which the forms keep what is typed, so here it holds the
    // upper half of the message, and secondText the lower.
    const CaptionLayout::Area area = DrawCard(g, text, secondText);
    DrawGoOnMark(g, area.right - 14, area.bottom - 12, updateCount);
    // There are no answers to choose from on this page, so a free tap has to serve for going on.
    ConfirmByFreeTap();
}

void PagedMainScreen::DrawIntro(Graphics2D& g) {
    const CaptionLayout::Area area =
        DrawCaptionBox(g, {{224, 173}, IntroTitle, {10, 5, 25}, InnerArea::Sunk}).inner;
    const IntRect box = {area.left + 8, area.top + 6, area.GetWidth() - 16, 92};
    DrawTextInBoxColoured(
        g, FormatLocalizedNumber(IntroText, client.slotCount), box, Anchor::Center, Palette::Ink, 4);
    DrawPicture(g, HubPicture::LeftGreeter, area.left + 17, area.bottom - 5, updateCount);
    DrawPicture(g, HubPicture::RightGreeter, area.right - 17, area.bottom - 5, updateCount);
    DrawPicture(g, HubPicture::CardCrest, Middle - 33, area.bottom - 22);
    DrawChoice(g, CloseText, {Middle, area.bottom + 7}, 0);
    ConfirmByFreeTap();
}

// Tokens

void PagedMainScreen::DrawOffer(Graphics2D& g) const {
    // The offer builds up in steps: the band from the start, the heading from frame 8, the panel
    // from frame 16. The answers are drawn, and so can be chosen, only from IntroDelay on.
    constexpr int32_t HeadingFrame = 8, PanelFrame = 16;
    {
        // The guard has a block of its own, so that the opacity ends with the band and the heading
        // and panel are drawn without it.
        const DrawingGuard glass = g.PushOpacity(224);
        // The band is as wide as the view after 6 frames and 130 high after 10. At frame 3 it
        // covers half the width and is 39 high. Its middle stays put while it grows.
        const int width = GetViewSize().x * std::min(frames, 6) / 6, height = std::min(frames, 10) * 13;
        const IntRect band = {-g.GetOriginX(), Middle - height / 2, width, height};
        FrameDraw::ThickBand(g, band, Palette::Brass, Palette::Ink, Palette::Bottle);
    }
    if (frames < HeadingFrame) return;
    // Each slide counts from its own start. At frame 20 the heading is 12 frames in and has
    // arrived, while the panel is 4 frames in and still on its way.
    const IntRect heading = SlideIn(g, {38, 67, 164, 19}, frames - HeadingFrame);
    DrawLayeredFrame(g, heading, Palette::ChosenRow);
    const Text words = page == HubPage::Points
                           ? FormatLocalizedNumber(PointsHeading, ServerQueryClient::PointsPerToken)
                           : ArrivalsHeading;
    DrawTextInBoxColoured(g, words, Inset(heading, 2), Anchor::Center, Palette::Ink);

    if (frames >= PanelFrame) DrawOfferPanel(g, SlideIn(g, {18, 92, 204, 54}, frames - PanelFrame));
    if (frames >= IntroDelay) DrawAnswers(g, CollectText, LaterText, 156);
}

void PagedMainScreen::DrawOfferPanel(Graphics2D& g, const IntRect& box) const {
    DrawLayeredFrame(g, box, {Palette::Ink, Palette::Brass, Palette::Paper});
    const bool cheers = frames >= IntroDelay;
    // The time starts again at 0 when the figures change, so that the cheering plays from its
    // beginning.
    const int32_t time = cheers ? frames - IntroDelay : frames;
    const int floor = box.Bottom() - 4;
    DrawPicture(g, cheers ? HubPicture::LeftCheerer : HubPicture::LeftGreeter, box.x + 17, floor, time);
    DrawPicture(
        g, cheers ? HubPicture::RightCheerer : HubPicture::RightGreeter, box.Right() - 17, floor, time);

    const auto arrivals = static_cast<int32_t>(client.GetArrivals().size());
    const bool isOfPoints = page == HubPage::Points;
    const Text reason = isOfPoints ? FormatLocalized(PointsText, FormatTime(client.GetPoints()))
                                   : FormatLocalizedNumber(ArrivalsText, arrivals);
    DrawTextInBoxColoured(g, reason, {box.x + 8, box.y + 5, 188, 14}, Anchor::Center, Palette::Ink);

    const int32_t offered =
        isOfPoints ? client.GetExchangeUnits() : arrivals * ServerQueryClient::TokensPerArrival;
    // Tested for equality, so this counts on GetExchangeUnits stopping at MostTokens. Arrivals
    // never show the note, whatever they add up to.
    const bool isAtLimit = isOfPoints && offered == ServerQueryClient::MostTokens;
    // At the limit the tokens move 33 units to the left, which clears the space from 100 on for
    // the note.
    DrawTokens(g, offered, box.x + (isAtLimit ? 45 : 78), box.y + 28);
    if (isAtLimit) DrawTextInBox(g, LimitText, {box.x + 100, box.y + 28, 70, 14}, LeftMiddle);
}

void PagedMainScreen::DrawResult(Graphics2D& g) {
    const bool isFriend = page == HubPage::Accepted;
    // A new friend's box is 14 higher, and its lower margin grows by the same 14. The inner area
    // thus keeps its size, and FriendNote gets its line beneath it.
    const CaptionLayout layout = DrawCaptionBox(
        g, {{214, isFriend ? 132 : 118}, PostTitle, {6, 6, isFriend ? 21 : 7}, InnerArea::Sunk});
    const int x = layout.inner.left, y = layout.inner.top;
    const int32_t sinceGlint = frames - GlintFrame;

    DrawPicture(g, HubPicture::Scene, x + 4, y + 6);
    // The courier is held at time 0 until the glint begins, since the difference is negative up to
    // then.
    DrawPicture(g, HubPicture::Courier, x + 46, y + 76, std::max(sinceGlint, 0));
    if (!isFriend) DrawTokens(g, tokens, x + 22, y + 14);
    // The glint lasts 16 frames, and the division holds each of its times, 0 to 3, for four of
    // them: 9 frames in, it is at 2.
    if (sinceGlint >= 0 && sinceGlint < 16)
        DrawPicture(g, HubPicture::Glint, x + (isFriend ? 46 : 29), y + 21, sinceGlint / 4);

    DrawPicture(g, HubPicture::Postcard, x + 94, y + 9);
    DrawTextInBoxColoured(
        g, isFriend ? AcceptedHeading : TokensHeading, {x + 119, y + 13, 80, 14}, LeftMiddle, Palette::Blue);
    {
        // Uncovers the news from the top, one unit a frame, until the 44 units of its box are
        // free. The block ends the clipping, which would otherwise cut off the note and the mark
        // below.
        const DrawingGuard reveal = ClipTo(g, {x + 92, y + 34, 106, std::min(frames, 46)});
        const Text news = isFriend ? FormatLocalized(AcceptedText, record.name)
                          : page == HubPage::Arrival
                              ? FormatLocalized(ArrivalText, record.name + u"\t" + FormatNumber(tokens))
                              : FormatLocalizedNumber(PointsDoneText, tokens);
        DrawTextInBoxColoured(g, news, {x + 92, y + 34, 106, 44}, Anchor::Center, Palette::Ink, 3);
    }
    if (isFriend) DrawLine(g, FriendNote, layout.inner.bottom + 4, 200, Palette::Ink);
    // Only the mark waits for its frame; ConfirmByFreeTap is called every time the page is drawn.
    if (frames >= (isFriend ? IntroDelay : RevealFrames))
        DrawGoOnMark(g, layout.inner.right - 13, layout.inner.bottom - 10, updateCount);
    ConfirmByFreeTap();
}

// Draws the card centred on x with its top at y, and answers its rectangle for the caller to work
// with. If there is no latest player it draws nothing and answers nothing. It uses no state of the
// screen: the pictures come from the caller, and the player from the queries of the web client.
// With x at 120 the card reaches from 45 to 195.
std::optional<IntRect> PagedMainScreen::DrawLatestRecordCard(Graphics2D& g, const vorel::ImagePack& pictures,
                                                             int x, int y) {
    const std::optional<ServerQueryRecord>& latest = GameWebClient::Instance().queries.GetLatest();
    if (!latest) return std::nullopt;
    const IntRect card = {x - 75, y, 150, 53};
    DrawLayeredFrame(g, card, Palette::Notice);
    DrawTextInBoxColoured(g, latest->name, {x - 70, y + 4, 140, 14}, Anchor::Center, Palette::White);
    DrawTextInBox(g, FormatTime(latest->minutes), {x - 50, y + 19, 100, 14}, Anchor::Center);
    {
        // The block confines the font size to this label.
        const DrawingGuard font = g.PushFontSize(9);
        DrawTextColoured(g, NewestLabel, x, y + 38, Anchor::HCenter, Palette::BrassLight);
    }
    DrawSpriteFrame(g, pictures, x - 71, y + 50, HubPicture::CardFigure, 2, 100);
    DrawSpriteFrame(g, pictures, x + 54, y + 50, HubPicture::CardFigure, 1, 100);
    DrawSpriteFrame(g, pictures, x - 33, y - 11, HubPicture::CardCrest, 0, 100);
    return card;
}

}  // namespace game
