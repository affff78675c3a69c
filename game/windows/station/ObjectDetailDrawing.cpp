/*
 * Paints the detail window from the state that the input half of the class keeps. DrawKind draws
 * the title and the description, then either one plain panel or one of two pages picked by
 * `pageIndex`. The figures, caption and marks ask FindObject afresh and fall back to the
 * definition's own values when it gives null, so the same code serves a placed facility and a mere
 * type. Nothing here recalculates the rating rows: they come from `sources`, `shelfGains` and
 * `previewGains`, which have to be filled beforehand.
 */
#include "game/context/GameContext.h"
#include "game/context/values/DigitText.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/Pose.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/station/ObjectDetailWindow.h"
#include "game/windows/station/Stars.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::Text;

namespace {

constexpr Text ObjectDetailTitle = u"Details";
constexpr Text LevelText = u"Lv {0}", ObjectDetailSerialText = u"#{0}", PriceText = u"{0} a visit";
// Translators: between one coin or goodwill and the pennies that make it.
constexpr Text TakingsLabel = u"for every";
constexpr Text NoShelves = u"It has no shelves for goods.";
constexpr Text FreeShelf = u"Free", LostShelf = u"Shut";
constexpr Text GainsHeading = u"Goods";
constexpr Text TopLevelNote = u"It has reached its top level.";
constexpr Text LevelNote = u"Visits by {0} until the next level: {1}";
constexpr Text SourcesHeading = u"What changes its ratings", NoSources = u"Nothing, so far.";
constexpr Text ChangeTenantLabel = u"New tenant";

constexpr ColorArgb Dark = Palette::Blackboard, Slate = Palette::Bottle, FigureGreen = Palette::Mint;
// DrawShelf takes the second colour for a shelf that the object does not have, so that its place
// blends with the frame around it.
constexpr ColorArgb LowerBox[] = {Palette::Paper, Palette::Parchment};

// The value is anchored by its right edge at 221, so the digits of the three rows line up whatever
// their length.
void DrawFigure(Graphics2D& g, Rating rating, const Text& value, int y) {
    DrawTextColoured(g, GetRatingName(rating), 110, y, Anchor::LeftTop, FigureGreen);
    DrawTextBoxDefaultFont(g, value, DigitFont::Normal, 221, y, Anchor::Right);
}

void DrawTakings(Graphics2D& g, const ObjectDefinition& definition) {
    DrawLayeredFrame(g, {107, 92, 116, 20}, {Palette::Blackboard});
    // The frame is drawn before this return, so an object without income keeps an empty strip and
    // the layout stays the same.
    if (definition.incomeKind == IncomeKind::None) return;
    DrawPackEntryAtTimeAnchored(
        g, 117, 102, Sheet::Marks, Mark::IncomeIcon, ToIndex(definition.incomeKind), Anchor::Center);
    DrawTextColoured(g, TakingsLabel, 128, 102, Anchor::VCenter, FigureGreen);
    DrawTextColoured(g,
                     FormatAmountDefaultUnit(definition.takingsPerUnit),
                     220,
                     102,
                     Anchor::Right | Anchor::VCenter,
                     Palette::White);
}

// The panel ends at y 184 and the rows begin at 136, 12 apart, so four rows (136, 148, 160, 172)
// fill it exactly. ListGains gives four at most; a fifth raised rating would need more room here.
void DrawGains(Graphics2D& g, const std::vector<RatingGain>& gains) {
    DrawLayeredFrame(g, {167, 119, 57, 65}, {Palette::Paper, Palette::Mist});
    DrawTextColoured(g, GainsHeading, 195, 122, Anchor::HCenter, Dark);
    // Pushed after the heading, which therefore keeps the size set in DrawKind.
    const DrawingGuard font = g.PushFontSize(8);
    for (int y = 136; const RatingGain& gain : gains) {
        DrawTextColoured(g, gain.rating, 169, y, Anchor::LeftTop, Palette::Blue);
        DrawTextColoured(g, gain.amount, 222, y, Anchor::Right, Dark);
        y += 12;
    }
}

void DrawGoodsPreviewBox(Graphics2D& g, GoodsDefinition& goods, const std::vector<RatingGain>& gains, int x,
                         int y) {
    const IntRect box = {x, y, 221, 52};
    DrawLayeredFrame(g, box, {Palette::White, Dark});
    DrawGoodsIcon(g, goods, x + 3, y + 10, {.newMark = true});
    DrawTextInBoxColoured(g, goods.name, {x + 38, y + 4, 70, 44}, Anchor::VCenter, Palette::White, 2);
    // Centres the lines on the middle of the box, y + 26. With y = 185 and two gains they stand at
    // 205 and 217, with four at 193 to 229; both sets have their middle at 211.
    for (int lineY = y + 32 - 6 * static_cast<int>(gains.size()); const RatingGain& gain : gains) {
        g.DrawString(gain.rating, x + 112, lineY, Anchor::VCenter);
        g.DrawString(gain.amount, x + 184, lineY, Anchor::Right | Anchor::VCenter);
        lineY += 12;
    }
    DrawCloseButton(g, x + 194, y + 15, vorel::VirtualKey::Soft1);
}

// Shows the primary key, which UpdateRatedObject answers with ChangeTenant. Both sides ask
// ShowsTenant first, so a change to the key or to the condition has to be made in both places.
void DrawFacilityButton(Graphics2D& g, int32_t price, int x, int y) {
    DrawValueHeader(g, u"", x, y, ButtonKey::Primary);
    DrawInterfacePicture(g, x + 3, y + 5, InterfacePicture::Goodwill, 0);
    DrawNumberBox(g, price, GetPriceFont(price, PriceGround::Light, Currency::Goodwill), x + 16, y + 7);
    DrawTextInBoxColoured(g, ChangeTenantLabel, {x + 32, y, 59, ButtonHeight}, Anchor::Center, Palette::Ink);
    DrawPadPrompt(g, x, y, PadButton::X);
}

}  // namespace

void ObjectDetailWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(
        g, HasRatings() ? WithPageNumber(ObjectDetailTitle) : ObjectDetailTitle, TitleFlag::CloseButton);
    // Holds for all that is drawn below, in the called methods too, until this method returns.
    // Those that need another size push their own.
    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, definition.description, {4, 223, 228, 14}, Anchor::Center, Dark);
    // A plain object has no pages, so it gets neither the page controls nor the tenant button.
    if (!HasRatings()) return DrawPlainObject(g);

    pageIndex == Shelves ? DrawShelvesPage(g) : DrawSourcesPage(g);
    DrawPageControls(g);
    // Drawn on both pages, as the key for it works on both.
    if (ShowsTenant()) DrawFacilityButton(g, TenantChangePrice, 0, 241);
}

void ObjectDetailWindow::DrawPicture(Graphics2D& g, int width) const {
    const IntRect box = {4, 29, width, 85};
    const int middle = box.x + width / 2;
    DrawGradientBox(g, box, {Palette::Sand}, {Palette::Paper, Palette::Parchment});
    // Two pixels narrower than the box, which leaves its side borders visible. The middle is 54
    // for a width of 100 and 118 for the full 228.
    DrawObjectPictureClipped(g, middle, 35, {width - 2, 83}, 30, definition);
    DrawTextOutlined(g, GetPictureCaption(), middle, 101, Anchor::HCenter, Palette::Ink, Palette::White);
}

/// The level, by turns with the price.
Text ObjectDetailWindow::GetPictureCaption() const {
    const Text level = FormatLocalizedNumber(LevelText, definition.level);
    // A plain object has no price to take turns with, so its caption is constant and carries the
    // name.
    if (!HasRatings()) return Localize(definition.name) + u"  " + level;

    const auto facility = FindObject();
    // A placed facility works out its present price; a type alone can only show its base price.
    const int32_t price = facility ? facility->ComputePrice() : definition.GetBaseRating(Rating::Price);
    const bool hasPrice = definition.incomeKind == IncomeKind::Money && price > 0;
    // Changes every 40 frames: 0 to 39 show the price, 40 to 79 the level, and so on. Without a
    // money price the level stays.
    return hasPrice && frameCount / 40 % 2 == 0 ? FormatLocalized(PriceText, FormatAmountDefaultUnit(price))
                                                : level;
}

void ObjectDetailWindow::DrawPictureMarks(Graphics2D& g) const {
    const auto facility = FindObject();
    DrawIndexedMark(g, definition.interest, 6, 31);
    // As with the price, the value of the placed facility goes before that of its type. The number
    // is left out at 0 or when there is no interest for it to belong to.
    const int32_t strength = facility ? facility->ComputeDwellValue() : definition.interestStrength;
    if (definition.interest != Interest::None && strength > 0)
        DrawNumberBox(g, strength, DigitFont::Dark, 23, 35);
    // The attachment may be null, so it is tested before its stars are read.
    if (facility && facility->GetAttachment())
        DrawDotGauge(g, 68, 33, facility->GetAttachment()->stars, TenantStars);
}

void ObjectDetailWindow::DrawPlainObject(Graphics2D& g) const {
    DrawPicture(g, 228);
    DrawLayeredFrame(g, {4, 115, 228, 107}, Palette::ListRow);
    const DrawingGuard font = g.PushFontSize(12);
    const Text name = Localize(definition.name);
    // The floor label is empty when the window was opened without a cell; the name then stands
    // alone, with no gap before it.
    DrawTextColoured(
        g, floorLabel.IsEmpty() ? name : floorLabel + u"  " + name, 118, 140, Anchor::HCenter, Palette::Ink);
    DrawTextColoured(g, NoShelves, 118, 173, Anchor::HCenter, Palette::Quiet);
}

void ObjectDetailWindow::DrawFigures(Graphics2D& g) const {
    const auto facility = FindObject();
    // Reads the current rating of a placed facility, or the base rating of the type.
    const auto get = [&](Rating rating) {
        return facility ? facility->GetRating(rating) : definition.GetBaseRating(rating);
    };
    DrawLayeredFrame(g, {105, 29, 120, 85}, {Palette::Parchment, Palette::Bottle});
    Text heading = Localize(definition.name);
    if (facility) heading = floorLabel + u" " + heading;
    // Only serial numbers above 0 are shown, as in "#2" after the name.
    if (facility && facility->GetSerialNumber() > 0)
        heading = heading + u" " + FormatLocalizedNumber(ObjectDetailSerialText, facility->GetSerialNumber());
    DrawTextInBoxColoured(g, heading, {108, 33, 114, 14}, Anchor::Center, Palette::White);

    const Text stock = FormatNumber(get(Rating::Stock));
    // A placed facility shows what is left against what it holds, such as 12/30; a type shows just
    // the 30.
    const Text fill = facility ? FormatNumber(facility->GetStock()) + u"/" + stock : stock;
    const auto group = [](int64_t value) { return Text(DigitText::Grouped(value).View()); };
    DrawFigure(g, Rating::Appeal, group(get(Rating::Appeal)), 51);
    // A dash stands for a facility that holds no stock at all, where "0/0" would look like one
    // that has sold out. Rent is treated the same way below, while an appeal of 0 is printed as a
    // number.
    DrawFigure(g, Rating::Stock, get(Rating::Stock) > 0 ? fill : Text(u"-"), 65);
    DrawFigure(g, Rating::Rent, get(Rating::Rent) > 0 ? group(get(Rating::Rent)) : Text(u"-"), 79);
    DrawTakings(g, definition);
}

// The order matters, since later parts cover earlier ones. The preview comes last: its box runs
// from y 185 to 237 and hides the level note, and also most of the description that DrawKind has
// put at 223.
void ObjectDetailWindow::DrawShelvesPage(Graphics2D& g) const {
    DrawPicture(g, 100);
    DrawPictureMarks(g);
    DrawFigures(g);
    DrawLayeredFrame(g, {4, 115, 221, 107}, LowerBox);
    for (int shelf = 0; shelf < RatedMapObject::GoodsSlotCount; ++shelf) DrawShelf(g, shelf);
    // Without a placed object there is nothing to fill, so no cursor is shown. Its position
    // follows the grid in DrawShelf: shelf 7 gives 72, 168, inside the box at 70, 152. Both places
    // have to change together.
    if (CountShelves() > 0 && FindObject())
        DrawCursorOnTop(g, 8 + 32 * (cursor % ShelvesPerRow), 135 + 33 * (cursor / ShelvesPerRow));
    DrawGains(g, shelfGains);
    DrawLevelNote(g);
    if (previewed) DrawGoodsPreviewBox(g, *previewed, previewGains, 4, 185);
}

// A shelf has four looks: goods on a usable shelf, goods on one that no longer counts, free, and
// absent. Goods beyond the shelf count are still drawn, shaded and labelled, so the player sees
// that they are there.
void ObjectDetailWindow::DrawShelf(Graphics2D& g, int shelf) const {
    // Five to a row: shelf 7 is column 2 of row 1, so x = 6 + 64 = 70 and y = 119 + 33 = 152.
    const IntRect box = {6 + 32 * (shelf % ShelvesPerRow), 119 + 33 * (shelf / ShelvesPerRow), 32, 32};
    const bool isUsable = shelf < CountShelves();
    GoodsDefinition* goods = FindGoodsOn(shelf);
    if (goods) {
        DrawGoodsIcon(g, *goods, box.x, box.y);
        if (!isUsable) {
            ShadeRect(g, box);
            DrawFramedCentredText(g, LostShelf, Palette::Ink, {box.x, box.y + 10, 32, 12}, {Palette::Sand});
        }
        // The blinking frame ties the preview box to its shelf; `previewed` always belongs to the
        // shelf at the cursor.
        if (previewed && shelf == cursor) DrawBlinkFrame(g, box, frameCount);
    } else if (isUsable) {
        DrawFramedCentredText(g, FreeShelf, Palette::Mist, box, {Palette::Green, Slate});
    } else {
        DrawLayeredFrame(g, box, {Palette::Sand, LowerBox[1]});
    }
    // The shelf number is merged into the group, so the region tells which shelf it covers. Absent
    // shelves get none, but a shut one with goods does, and ChooseShelf can then preview them for
    // removal.
    if (goods || isUsable) MainView::DrawWidget(g, RegionType::GridCell, box, RegionGroup::Cursor | shelf);
}

void ObjectDetailWindow::DrawLevelNote(Graphics2D& g) const {
    constexpr IntRect Box = {5, 185, 219, 33};
    DrawLayeredFrame(g, Box, {Palette::Sage, Palette::Mint});
    const CharacterDefinition* regular = context.tables.characters.Find(definition.levelUseCharacter);
    // Testing `regular` here also protects the drawing below, which dereferences it. An object
    // with no such character gets the top-level note too.
    if (!regular || definition.level >= definition.maxLevel)
        return DrawTextInBoxColoured(g, TopLevelNote, Box, Anchor::Center, Dark);

    DrawCompositeSpriteOf(g, 21, 216, Pose::Stand + FacingRight, frameCount, *regular);
    // The tab separates the two arguments: the name fills {0} and the number of uses {1}.
    const Text note =
        FormatLocalized(LevelNote, regular->name + u"\t" + FormatNumber(definition.usesToNextLevel));
    DrawTextInBoxColoured(g, note, {36, 186, 184, 31}, Anchor::Center, Dark, 2);
}

void ObjectDetailWindow::DrawSourcesPage(Graphics2D& g) const {
    constexpr IntRect Box = {4, 48, 221, 174};
    DrawLayeredFrame(g, Box, Palette::ListRow);
    // Calls DrawSourceRow for the rows in view, through the function given to SetList in
    // StartKind. It runs before the larger font is pushed, so the rows keep size 10.
    DrawList(g, 9, 56);
    const DrawingGuard font = g.PushFontSize(12);
    DrawTextColoured(g, SourcesHeading, 118, 32, Anchor::HCenter, Palette::ButtonInk);
    if (sources.empty()) DrawTextInBoxColoured(g, NoSources, Box, Anchor::Center, Palette::Quiet);
}

// The columns fit the cell width of 206 set in StartKind: verdict from 0, cause from 30 to 116,
// rating from 119, and the amount ending at 205. `row` must be a valid index into `sources`.
void ObjectDetailWindow::DrawSourceRow(Graphics2D& g, int row, int x, int y) const {
    const RatingSource& source = sources[row];
    DrawTextColoured(g, source.verdict, x, y + 1, Anchor::LeftTop, Palette::Quiet);
    DrawTextInBoxColoured(g, source.cause, {x + 30, y, 86, 12}, Anchor::VCenter, Palette::ButtonInk);
    DrawTextColoured(g, source.gain.rating, x + 119, y + 1, Anchor::LeftTop, Palette::Blue);
    DrawTextColoured(g, source.gain.amount, x + 205, y + 1, Anchor::Right, Palette::ButtonInk);
}

void ObjectDetailWindow::DrawPageControls(Graphics2D& g) const {
    // The touch area stands for a key, so a tap takes the same path through UpdateRatedObject as
    // the key itself.
    const auto drawArrow = [&](int track, int y, const IntRect& area, uint32_t key) {
        DrawPackEntryAtTime(g,
                            118,
                            y,
                            Sheet::Interface,
                            InterfacePicture::PageArrowsUpDown,
                            frameCount,
                            vorel::AnimationTrack(track));
        Touch::Key(key, 10).AddTo(g, area);
    };
    MainView::DrawWidget(g,
                         RegionType::ScrollThumb,
                         {226, 29, 6, 195},
                         RegionGroup::Page,
                         LayoutOptionPool::GetForObject({pageCount, 1}));
    // This area starts at -9, above the window's own top edge. With two pages both arrows lead to
    // the other page.
    drawArrow(0, 2, {104, -9, 28, 11}, ButtonKey::Secondary);
    drawArrow(1, 241, {104, 241, 28, 11}, ButtonKey::Third);
}

}  // namespace game
