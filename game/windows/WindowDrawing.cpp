/*
 * Draws the pieces that windows have in common, from buttons and panels to pictures of goods,
 * objects and rewards. A button paints itself and then lays a touch widget over its area through
 * MainView, so drawing and input are set up in the same call. Header buttons build on
 * DrawHeaderBar, and pictures of objects end in DrawObjectImage, which the callers hand a position
 * and a scale. Season, wallet and record tables are read from GameContext at the moment of
 * drawing. Drawing is not free of effects: DrawGoodsIcon writes to the goods it shows, and
 * DrawWorksScene moves the origin.
 */
#include "game/windows/WindowDrawing.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/messages/Reward.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::Text;

namespace {

constexpr Text NothingListed = u"There is nothing here yet.";
constexpr Text HalfPriceNow = u"{0}: half price";
constexpr Text UpperFloor = u"Floor {0}", LowerFloor = u"Floor B{0}";

constexpr int GoodsIconSize = 32, GoodsPerRow = 10;

void AddTouch(Graphics2D& g, const std::optional<Touch>& touch, const IntRect& area) {
    if (touch) touch->AddTo(g, area);
}

int32_t GetCurrencyPicture(Currency currency) {
    // Listed in the order of the Currency values, which index the array; a change of order there
    // has to be made here too.
    constexpr EnumArray<Currency, int32_t, CurrencyCount> Pictures = {
        InterfacePicture::Goodwill, InterfacePicture::Coin, InterfacePicture::Token};
    return Pictures[currency];
}

/// Large, with its amount beneath.
void DrawSumOnShow(Graphics2D& g, Currency currency, int32_t amount, int x, int y) {
    constexpr int Percent = 250, DigitsPercent = 150;
    const int32_t picture = GetCurrencyPicture(currency);
    const IntRect box = GetPackEntry(Sheet::Interface, picture).GetPartBox(0, vorel::AnimationTrack(0));
    // The middle of the picture, not its corner, has to land on (x, y + 27), so the middle is
    // scaled like the picture and taken off. For a 16 x 16 box at the origin it is 8, scaled 20,
    // and drawing starts at (x - 20, y + 7).
    const IntPair middle = {box.x + box.width / 2, box.y + box.height / 2};
    DrawSpriteFrame(g,
                    GetPack(Sheet::Interface),
                    x - middle.x * Percent / 100,
                    y + 27 - middle.y * Percent / 100,
                    picture,
                    0,
                    Percent);
    DrawGroupedNumber(g, amount, DigitFont::Normal, x, y + 48, Anchor::HCenter, DigitsPercent);
}

// The cell counts columns and rows, and the size serves as both step and cut: cell (3, 1) at 32 x
// 32 is taken from (96, 32).
void DrawPanelCell(Graphics2D& g, int32_t image, int x, int y, IntPair cell, IntPair size) {
    g.DrawRegion(
        GetPack(Sheet::Panels).GetImage(image), x, y, {cell.x * size.x, cell.y * size.y, size.x, size.y});
}

/// The rotation in which it faces the viewer.
int GetShownTime(const ObjectDefinition& definition, const vorel::KeyframeSpriteAnimation& picture) {
    if (definition.kind == ObjectKind::Hall) return FacingLeft;
    // Capped at the last time the picture has, since some have fewer rotations: with a period of 1
    // the answer is 0.
    return definition.HasFlag(ObjectFlag::FixedFacing) ? 0 : std::min(FacingLeft, picture.GetPeriod() - 1);
}

}  // namespace

// Buttons

Touch Touch::Key(uint32_t key, int margin) {
    return {RegionType::Button,
            KeyWidgetValue(key),
            margin > 0 ? LayoutOptionPool::Get()->SetPadding(margin, margin, margin, margin) : nullptr};
}

Touch Touch::Choice(int index) {
    // Group and index share one number, which TabbedWindow::HandleWidgetEvent takes apart again
    // with Of and IndexOf. The index must therefore stay clear of the group's bits.
    return {RegionType::Choice, RegionGroup::Cursor | index};
}

void Touch::AddTo(Graphics2D& g, const IntRect& area) const {
    MainView::DrawWidget(g, type, area, value, options);
}

void DrawHeaderBar(Graphics2D& g, int x, int y, int width) {
    constexpr int Cap = 2;
    const vorel::KeyframeSpriteAnimation& bar = GetPackEntry(Sheet::Interface, InterfacePicture::Button);
    bar.DrawAtTime(g, x, y, 0);
    // Only the middle part is stretched; the ends keep their shape. At a width of 94 it covers 90
    // from x + 2, and the right end starts at x + 92. The width has to exceed both ends together,
    // which is 4.
    DrawImageParts(g, x + Cap, y, bar, 1, width - 2 * Cap, ButtonHeight);
    bar.DrawAtTime(g, x + width - Cap, y, 2);
}

void DrawHeader(Graphics2D& g, const Text& title, int x, int y, int width,
                const std::optional<Touch>& touch) {
    DrawHeaderBar(g, x, y, width);
    // The text call is handed only the outline's colour, so the ink is set on g beforehand.
    g.SetColor(Palette::ButtonInk);
    DrawSplitOutlinedText(
        g, title, x + width / 2, y + ButtonHeight / 2, Palette::ButtonOutline, Anchor::Center);
    AddTouch(g, touch, {x, y, width, ButtonHeight});
}

void DrawHeaderWithPortrait(Graphics2D& g, const Text& title, int x, int y, int width,
                            const CharacterDefinition& character, const std::optional<Touch>& touch) {
    DrawHeader(g, title, x, y, width, touch);
    // The face goes 10 left of where the centred title begins, so the title is measured in the
    // font that is set now. With a width of 94 and a title of 50 the title begins at x + 22 and
    // the face is centred on x + 12.
    const int faceX = x + (width - g.StringWidth(title)) / 2 - 10;
    // The figure stands at y + 30, below the button's lower edge; the clip leaves only the 14 x 15
    // piece around its head. It has to be in force before the figure is drawn.
    const DrawingGuard clip = ClipTo(g, {faceX - 8, y + 5, 14, 15});
    DrawCompositeSpriteOf(g, faceX, y + 30, Pose::Stand + FacingRight, 0, character);
}

void DrawValueBar(Graphics2D& g, const Text& text, int32_t tokens, int x, int y,
                  const std::optional<Touch>& touch, int width) {
    DrawHeaderBar(g, x, y, width);
    DrawInterfacePicture(g, x + 4, y + 6, InterfacePicture::Token);
    DrawNumberBox(g, tokens, DigitFont::Dark, x + 18, y + 7);
    // Pushed 13 right of the middle, because the token and its amount take up the left end.
    DrawTextOutlined(
        g, text, x + width / 2 + 13, y + 12, Anchor::Center, Palette::ButtonInk, Palette::ButtonOutline);
    AddTouch(g, touch, {x, y, width, ButtonHeight});
}

void DrawValueHeader(Graphics2D& g, const Text& text, int x, int y, uint32_t key) {
    const IntRect button = {x, y, ButtonWidth, ButtonHeight};
    DrawHeaderBar(g, x, y, ButtonWidth);
    DrawTextOutlinedInBox(g, text, button, Anchor::Center, Palette::Ink, Palette::ButtonOutline);
    // The widget brings its own key and the flash, so this button takes no Touch and can always be
    // pressed.
    MainView::DrawBoxWidget(
        g, 0, button, {.sheet = Sheet::Interface, .animation = InterfacePicture::ButtonFlash, .key = key});
}

void DrawTextPanel(Graphics2D& g, const Text& text, int x, int y, int32_t entry, ColorArgb color,
                   const std::optional<Touch>& touch) {
    const IntPair size = GetEntrySize(Sheet::Interface, entry);
    DrawInterfacePicture(g, x, y, entry);
    // The text keeps 4 clear above and below: in a picture 24 high it gets 16.
    DrawTextInBoxColoured(g, text, {x, y + 4, size.x, size.y - 8}, Anchor::Center, color, 2);
    AddTouch(g, touch, {x, y, size.x, ButtonHeight});
}

void DrawLabelButton(Graphics2D& g, const Text& text, int x, int y, Chosen chosen,
                     std::optional<Touch> touch) {
    const bool isChosen = chosen == Chosen::Yes;
    DrawInterfacePicture(g, x, y, InterfacePicture::WideButton, isChosen ? 0 : 1);
    DrawTextColoured(g, text, x + 48, y + 15, Anchor::Center, isChosen ? Palette::Ink : Palette::White);
    // Replaces whatever options the touch came with. The parameter is a copy, so the caller's own
    // touch stays as it was.
    if (touch) touch->options = LayoutOptionPool::Get()->SetPadding(10, 10, 2, 10);
    AddTouch(g, touch, {x, y, 96, 30});
}

void DrawCloseButton(Graphics2D& g, int x, int y, uint32_t key) {
    DrawInterfacePicture(g, x, y, InterfacePicture::CloseButton);
    // The margin makes the small cross easier to hit: 20 on each side turn 22 x 22 into 62 x 62.
    // Other widgets that close to it would compete for the same taps.
    Touch::Key(key, 20).AddTo(g, {x, y, 22, 22});
}

void ConfirmByAnyTap() {
    MainView::DrawFullScreenWidget(RegionType::Confirm);
}

void ConfirmByFreeTap() {
    MainView::DrawFullScreenWidget(
        RegionType::Confirm, 0, LayoutOptionPool::GetOfKind(vorel::LayoutOptions::Beneath));
}

void DrawGoOnArrow(Graphics2D& g, int x, int y, bool isWhole) {
    if (isWhole) DrawInterfacePicture(g, x, y, InterfacePicture::NextArrow);
    MainView::DrawFullScreenWidget(isWhole ? RegionType::Confirm : RegionType::SilentHold);
}

// Panels and frames

void DrawTitledPanel(Graphics2D& g, const Text& text, const IntRect& box, int frames, int32_t anchor,
                     int narratorDy) {
    // Bob is added to the balloon alone. The narrator below is placed from the unmoved box and
    // stands still while the balloon moves.
    DrawTitledFrame(
        g, text, Palette::Ink, {box.x, box.y + Bob(frames), box.width, box.height}, {box.width - 18}, anchor);
    DrawImageTile(g,
                  box.Right() - 11,
                  box.Bottom() + 19 + narratorDy,
                  PanelPicture::StandLeft,
                  frames,
                  PanelImage::Narrator);
}

void DrawNoticePanel(Graphics2D& g, int x, int y, int frames) {
    DrawTitledPanel(g, NothingListed, {x, y, 217, 41}, frames, Anchor::VCenter);
}

void DrawBanner(Graphics2D& g, const Text& text, int x, int y) {
    DrawLayeredFrame(g, {x, y, 222, 24}, Palette::Footer);
    DrawTextColoured(g, text, x + 48, y + 12, Anchor::VCenter, Palette::White);
    const Season season = GameContext::Instance().calendar.GetSeason();
    // Drawn last, at the same corner as the frame, so it lies on top of it; the text starts at x +
    // 48 to leave it room. The season's index is the picture's frame, so the frames must follow
    // the order of Season.
    DrawInterfacePicture(g, x, y, InterfacePicture::SeasonBanner, ToIndex(season));
}

void DrawSeasonBanner(Graphics2D& g, int x, int y) {
    DrawBanner(
        g, FormatLocalized(HalfPriceNow, GetSeasonName(GameContext::Instance().calendar.GetSeason())), x, y);
}

// Takes no position: strip and text lie at fixed places from the current origin, so call it while
// the window's own origin is in force.
void DrawFootnote(Graphics2D& g, const Text& text) {
    const DrawingGuard font = g.PushFontSize(10);
    DrawPackEntry(g, 2, 241, Sheet::Marks, Mark::MessageStrip);
    DrawTextInBoxColoured(g, text, {8, 241, 220, 26}, Anchor::Center, Palette::Ink);
}

void DrawBlinkFrame(Graphics2D& g, const IntRect& box, int frames) {
    constexpr ColorArgb Green = Palette::Green, Hollow;
    // The inset follows Bob, which makes the frame swell and shrink. Where Bob is 0 the inset is
    // -1, and the frame lies one pixel outside the box.
    DrawLayeredFrame(g, Inset(box, Bob(frames) - 1), {Green, Green, Hollow});
}

void DrawBubbleText(Graphics2D& g, const Text& text, int x, int y, ColorArgb color) {
    DrawInterfacePicture(g, x, y, InterfacePicture::Bubble);
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextColoured(g, text, x, y - 12, Anchor::Center, color);
}

void DrawWorksScene(Graphics2D& g, const Text& firstLine, const Text& secondLine) {
    // From here on the origin is the corner of a region of 180 x 80. So 90 is its middle, and the
    // lines at 90 and 105 hang below its lower edge.
    PlaceRegionAtBottom(g, {180, 80});
    DrawPanelPicture(g, 0, 0, PanelPicture::WorksScene);
    DrawTextOutlined(g, firstLine, 90, 90, Anchor::HCenter);
    DrawTextOutlined(g, secondLine, 90, 105, Anchor::HCenter);
}

// Figures and marks

void DrawCurrencyIcon(Graphics2D& g, Currency currency, int x, int y, int32_t anchor) {
    DrawPackEntryAnchored(g, x, y, Sheet::Interface, GetCurrencyPicture(currency), anchor);
}

int DrawAmountWithIcon(Graphics2D& g, Currency currency, int32_t amount, int32_t font, int x, int y,
                       int32_t anchor) {
    // The digits come first because their width decides where the icon goes: with x = 100 and a
    // width of 30, the icon's right edge is at 68. Vertically it is centred on the height of the
    // font's picture.
    const int width = DrawGroupedNumber(g, amount, font, x, y, anchor);
    const int middle = y + GetEntrySize(Sheet::Interface, font).y / 2;
    DrawCurrencyIcon(g, currency, x - width - 2, middle, Anchor::Right | Anchor::VCenter);
    return width;
}

void DrawIndexedMark(Graphics2D& g, Interest interest, int x, int y) {
    // None has no frame of its own, so the indices are shifted by one: index 1 shows frame 0.
    if (interest != Interest::None)
        DrawInterfacePicture(g, x, y, InterfacePicture::InterestMark, ToIndex(interest) - 1);
}

void DrawNumberTag(Graphics2D& g, int x, int y, PassengerGroup group, Gender gender, int value) {
    DrawInterfacePicture(g, x, y, InterfacePicture::NumberTag);
    // Frames come in pairs, one pair for each group with the genders side by side: gender 1 of
    // group 1 is frame 3. A further gender would need another factor than 2.
    DrawInterfacePicture(g, x, y + 8, InterfacePicture::PassengerFace, ToIndex(gender) + 2 * ToIndex(group));
    // The number ends at x + 20 and grows leftwards, and the plus keeps 2 away from it: 12 wide,
    // it begins at x + 8 and the plus ends at x + 6.
    const int width = DrawNumberBox(g, value, DigitFont::Count, x + 20, y + 1, Anchor::Right);
    DrawPackEntryAnchored(
        g, x + 18 - width, y + 1, Sheet::Interface, InterfacePicture::TagPlus, Anchor::Right);
}

void DrawRatingPips(Graphics2D& g, const RatedMapObject* facility, const ObjectDefinition& definition, int x,
                    int y) {
    const int shelves = facility ? facility->ComputeShelves() : definition.GetBaseRating(Rating::Shelves);
    // The cap keeps the index within the goods slots, even if a facility's rating yields more
    // shelves than there are slots. Without a facility the slots are not read and each pip is
    // empty.
    for (int i = 0; i < std::min(shelves, RatedMapObject::GoodsSlotCount); ++i) {
        const bool isFilled = facility && facility->GetGoodsSlots()[i] != RatedMapObject::NoGoods;
        DrawInterfacePicture(g, x + 10 * i, y, InterfacePicture::SlotPip, isFilled ? 1 : 0);
    }
}

void DrawLabelledNumberColumn(Graphics2D& g, std::span<const int32_t> values, std::span<const Text> labels,
                              const Column& column, ColorArgb color) {
    // Stops at the shorter of the two lists: three values with two labels give two rows.
    for (int i = 0; i < std::ssize(values) && i < std::ssize(labels); ++i)
        DrawTextColoured(
            g, labels[i] + FormatGrouped(values[i]), column.x, column.GetY(i), column.anchor, color);
}

void DrawCount(Graphics2D& g, const Text& label, int count, const IntRect& box) {
    // The label is localized before the number is joined to it, as the joined words are no longer
    // the text to look up.
    const Text words = Localize(label) + u" " + FormatNumber(count);
    DrawTextInBoxColoured(g, words, box, Anchor::Center, Palette::Ink);
}

// Pictures of records

void DrawObjectImage(Graphics2D& g, const ObjectDefinition* definition, int x, int y, int percent) {
    if (!definition) return;
    // This tool is shown as a cell marker from another sheet, at a fixed 60 x 29. It leaves before
    // animationIndex is used, and percent has no effect on it.
    if (definition->HasFlag(ObjectFlag::RemoveTool))
        return DrawImageParts(g, x, y, GetPackEntry(Sheet::Cursors, CursorPicture::CellMarker), 0, 60, 29);

    const vorel::KeyframeSpriteAnimation& picture = GetPackEntry(Sheet::Objects, definition->animationIndex);
    const IntPair size = GetEntrySize(Sheet::Objects, definition->animationIndex);
    DrawImageParts(
        g, x, y, picture, GetShownTime(*definition, picture), size.x * percent / 100, size.y * percent / 100);
}

void DrawObjectPictureClipped(Graphics2D& g, int x, int y, IntPair clipSize, int clipTop,
                              const ObjectDefinition& definition) {
    // An object of a single cell is shown at full size, anything wider or deeper at half.
    const int percent = definition.width <= 1 && definition.depth <= 1 ? 100 : 50;
    const DrawingGuard clip = ClipTo(g, {x - clipSize.x / 2, clipTop, clipSize.x, clipSize.y});
    // Half a cell's width of 60 and its whole height of 29 are scaled and taken off, so the cell
    // is centred on x with its lower edge near y + 67. At 100 percent drawing starts at (x - 30, y
    // + 38), at 50 at (x - 15, y + 53).
    DrawObjectImage(g, &definition, x - 30 * percent / 100, y + 67 - 29 * percent / 100, percent);
}

void DrawObjectPictureWhole(Graphics2D& g, const IntRect& box, const ObjectDefinition& definition) {
    const vorel::KeyframeSpriteAnimation& picture = GetPackEntry(Sheet::Objects, definition.animationIndex);
    // Measured at the same time that DrawObjectImage will show, otherwise scale and place would
    // belong to another rotation.
    const IntRect shown = picture.GetPartBox(GetShownTime(definition, picture), vorel::AnimationTrack(0));
    // Both sides are divisors in the next step.
    if (shown.width <= 0 || shown.height <= 0) return;
    // The tighter side decides, and 100 keeps small pictures from being enlarged. A shown part of
    // 80 x 50 in a box of 40 x 40 gives 50 and 80, so 50 percent.
    const int percent = std::min({100, box.width * 100 / shown.width, box.height * 100 / shown.height});
    // The shown part may begin away from the picture's corner, so its scaled middle and bottom are
    // taken off. If it begins at 10 and is 80 wide, its middle is 50, at 50 percent 25, and a box
    // 40 wide gets the picture at box.x - 5.
    DrawObjectImage(g,
                    &definition,
                    box.x + box.width / 2 - (shown.x + shown.width / 2) * percent / 100,
                    box.Bottom() - shown.Bottom() * percent / 100,
                    percent);
}

void DrawObjectPicture64(Graphics2D& g, int x, int y, const ObjectDefinition& definition) {
    // The clip runs from y + 3 to y + 67, so it ends just where DrawObjectPictureClipped sets the
    // object down.
    DrawObjectPictureClipped(g, x, y, {64, 64}, y + 3, definition);
}

void DrawRewardPicture(Graphics2D& g, const Reward& reward, int x, int y) {
    const MasterDataTables& tables = GameContext::Instance().tables;
    // Sums use the reward's amount; the other types use only its index, which must be valid in the
    // table of that type. A type without a case draws nothing.
    switch (reward.type) {
        case RewardType::Money:
            return DrawSumOnShow(g, Currency::Money, reward.amount, x, y);
        case RewardType::Tokens:
            return DrawSumOnShow(g, Currency::Tokens, reward.amount, x, y);
        case RewardType::Goodwill:
            return DrawSumOnShow(g, Currency::Goodwill, reward.amount, x, y);
        case RewardType::Car:
            return DrawCarTypeImageTile(g, x + 15, y + 57, reward.index, ShownCarFrame, 50);
        case RewardType::Object:
            return DrawObjectPicture64(g, x, y, tables.objects[reward.index]);
        case RewardType::Goods:
            // Half the icon's 32 is taken off x, and y + 19 puts its middle at y + 35, the middle
            // of the clip used for objects. This also updates the goods' wasShown.
            return DrawGoodsIcon(g, tables.goods[reward.index], x - 16, y + 19);
    }
}

void DrawGoodsIcon(Graphics2D& g, GoodsDefinition& goods, int x, int y, const GoodsMarks& marks) {
    // Icons are numbered row by row, ten to a row: icon 23 is column 3, row 2.
    const IntPair cell = {goods.icon % GoodsPerRow, goods.icon / GoodsPerRow};
    DrawPanelCell(g, PanelImage::Goods, x, y, cell, {GoodsIconSize, GoodsIconSize});
    if (marks.count)
        DrawTextBoxDefaultFont(
            g, u"x" + FormatNumber(goods.GetCount()), DigitFont::Count, x + 31, y + 24, Anchor::Right);

    // Either reason is enough, and each counts only if the caller asked for it; the wallet is not
    // consulted otherwise.
    const bool isShaded =
        (marks.shadeWhenNone && goods.GetCount() == 0) ||
        (marks.shadeWhenTooDear && !GameContext::Instance().wallet.CanAffordGoodwill(goods.GetCost()));
    if (isShaded) ShadeRect(g, {x, y, GoodsIconSize, GoodsIconSize});
    if (marks.newMark && goods.HasArrived())
        DrawSpriteCurrentFrame(g, GetPack(Sheet::Interface), x, y, InterfacePicture::NewMark, 60);
    // Written whichever marks were asked for, so even a plain icon changes the record, and a count
    // of 0 sets it back to false. HasArrived is asked before this.
    goods.wasShown = goods.GetCount() > 0;  // else its arrival is still to come
}

void DrawGoodsHeader(Graphics2D& g, int x, int y, GoodsDefinition& goods, std::span<const Text> extraTexts) {
    DrawLayeredFrame(g, {x, y, 213, 34}, Palette::GoodsBox);
    // One pixel in from the frame, whose height of 34 is the icon's 32 and a pixel on either side.
    DrawGoodsIcon(g, goods, x + 1, y + 1);

    const DrawingGuard font = g.PushFontSize(10);
    // Only the name is localized here; the further texts are joined on as they come.
    Text words = Localize(goods.name);
    for (const Text& extra : extraTexts) words = words + u"    " + extra;
    DrawTextInBoxColoured(g, words, {x + 36, y + 4, 174, 13}, Anchor::VCenter, Palette::Ink);

    // Laid over the first font guard, so it applies to the description alone. The description is
    // centred on x + 124, the middle of the space between the icon and the right edge.
    const DrawingGuard smaller = g.PushFontSize(IsSecondLanguage() ? 9 : 10);
    DrawTextColoured(g, goods.description, x + 124, y + 18, Anchor::HCenter, {52, 110, 104});
}

void DrawCarTypeIcon(Graphics2D& g, int x, int y, int carType) {
    const CarTypeDefinition& car = GameContext::Instance().tables.cars[carType];
    // Column and row are stored in the record, not worked out from a number as for goods: column
    // 2, row 1 is cut from (80, 24).
    DrawPanelCell(g, PanelImage::CarIcons, x, y, {car.iconColumn, car.iconRow}, {40, 24});
}

void DrawTilePair(Graphics2D& g, int x, int y, int spacing, PairPose pose, int time, int32_t host) {
    const bool cheers = pose == PairPose::Cheering;
    // The left figure takes the picture that faces right and the other the one that faces left, so
    // they look at each other. Halving rounds down on both sides: a spacing of 31 sets them 30
    // apart. Both get the same time and so move in step.
    DrawImageTile(
        g, x - spacing / 2, y, cheers ? PanelPicture::CheerRight : PanelPicture::StandRight, time, host);
    DrawImageTile(
        g, x + spacing / 2, y, cheers ? PanelPicture::CheerLeft : PanelPicture::StandLeft, time, host);
}

Text FloorCaption(int floor) {
    // The map goes along with the floor number, so a caption belongs to the map that was current
    // when it was made.
    return FloorCaptionFromTexts(GameContext::Instance().FirstMap(), floor, UpperFloor, LowerFloor);
}

}  // namespace game
