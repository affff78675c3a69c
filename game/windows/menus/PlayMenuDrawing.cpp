/*
 * Draws the play menu: tabs at the left, the entries of the chosen tab beside them, a panel of
 * details below and buttons at fixed places on the screen. DrawKind lays down the backgrounds
 * first and then the tabs, the list and the pointers, so that marks and arrows lie on top.
 * `cursor` picks the tab and entryCursor the entry, or OnTabs while the tabs have the focus.
 * Drawing also registers touch areas, so what is seen and what can be tapped share their
 * coordinates.
 */
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/screens/views/MainView.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/menus/PlayMenuWindow.h"
#include "game/windows/stages/StageRank.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pad/PadInput.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text LockedCaption = u"Opens later";
// The tabs, their touch areas, the highlight and the hint's arrow are all placed by this one step.
constexpr int TabPitch = 48;

IntPair GetSize(int32_t picture) {
    return GetEntrySize(Sheet::Interface, picture);
}

// Tab 2, for example, begins at y 96 and has its middle at 21 + 96 = 117.
int GetTabMiddle(int tab) {
    return 21 + TabPitch * tab;
}

/// The number on an entry's badge; 0: it has none.
int CountWaiting(const GameContext& context, MenuEntry entry) {
    switch (entry) {
        case MenuEntry::Goods:
            // Goods count once per kind, however many of them are owned.
            return CountWhere(context.tables.goods, [](const GoodsDefinition& goods) {
                return goods.listing == GoodsListing::Listed && AreUsable(goods) && goods.IsKnown() &&
                       goods.GetCount() > 0;
            });
        case MenuEntry::People:
            return CountWhere(context.tables.characters, [](const CharacterDefinition& person) {
                return person.state == CharacterState::Known && person.role == Role::Passenger &&
                       person.isNew;
            });
        case MenuEntry::Cars:
            return CountWhere(context.tables.cars,
                              [](const CarTypeDefinition& car) { return car.IsUnlocked() && car.isNew; });
        case MenuEntry::Records:
            // A single mark that stays until the profile holds a best score other than 0.
            return context.profile[ProfileInt::BestScoreSeen] == 0 ? 1 : 0;
        default:
            return 0;
    }
}

// Shows a price beside the caption. Without offers the price is still written, and the whole cell
// is paled afterwards, so the order matters.
void DrawLandEntry(Graphics2D& g, const Text& caption, int32_t price, int offers, const IntRect& cell) {
    const int middle = cell.y + cell.height / 2;
    DrawTextColoured(
        g, caption, cell.x + (LanguageMatchesList() ? 20 : 8), middle, Anchor::VCenter, Palette::Ink);
    DrawAmountWithIcon(
        g, Currency::Money, price, GetPriceFont(price, PriceGround::Light), cell.Right() - 24, middle - 4);
    if (offers == 0) PaleRect(g, cell);
}

void DrawProjectsEntry(Graphics2D& g, const IntRect& cell) {
    const int middle = cell.y + cell.height / 2;
    if (IsBaseLanguage())
        DrawTextColoured(
            g, GetCategoryName(MenuEntry::Projects), cell.x + 5, middle, Anchor::VCenter, Palette::Ink);
    else
        DrawPackEntryAnchored(
            g, cell.x + 1, middle, Sheet::Interface, InterfacePicture::ProjectsCaption, Anchor::VCenter);
    DrawProjectSlotStrip(g, cell.x + (IsBaseLanguage() ? 32 : 34), cell.y + 3);
}

/// Beneath the button of the notices.
void DrawSpeedButton(Graphics2D& g, bool isFast) {
    constexpr IntRect Button = {5, 45, 27, 16};
    // Back to the screen's own corner: the button keeps its place there whatever origin the menu's
    // panel has.
    const vorel::DrawingGuard origin = g.PushOrigin(0, 0);
    DrawInterfacePicture(g, Button.x, Button.y, InterfacePicture::SpeedButton, isFast ? 1 : 0);
    DrawPadPrompt(g, Button.x + 3, Button.y, PadButton::Y);
    MainView::DrawWidget(g,
                         RegionType::Button,
                         Button,
                         RegionGroup::Shortcut | +Shortcut::Speed,
                         vorel::LayoutOptionPool::Get()->SetPadding(5, 10, 5, 10));
}

void DrawRecommendLink(Graphics2D& g) {
    const vorel::DrawingGuard origin = g.PushOrigin(0, 0);
    const IntPair view = GetViewSize();
    vorel::PadInput::DrawLinkButton(g, view.x - 30, view.y - 70, Anchor::Center, RegionType::Button, 1);
}

}  // namespace

void PlayMenuWindow::DrawKind(Graphics2D& g) {
    DrawPendingRewardBadge(g, BadgeShown::Always);
    constexpr IntPair Size = {240, 264};
    PlaceRegionAtBottom(g, Size);
    NotePanel(g, Size);
    // Done once per request, as exchange clears the flag while reading it. It follows
    // PlaceRegionAtBottom because BringPadCursorToTab takes the origin from the graphics.
    if (std::exchange(isPadCursorAway, false)) BringPadCursorToTab(g);

    const int tabsWidth = GetSize(InterfacePicture::MenuTabs).x;
    DrawInterfacePicture(g, 0, 0, InterfacePicture::MenuTabs);
    DrawInterfacePicture(g, tabsWidth - 1, 0, InterfacePicture::MenuBody);
    DrawInterfacePicture(g, 0, cursor * TabPitch, InterfacePicture::MenuTab);
    for (int tab = 0; tab < MenuTabCount; ++tab) DrawTab(g, tab);

    const IntPair listCorner = {tabsWidth + 9, 9};
    DrawList(g, listCorner.x, listCorner.y);
    DrawPointers(g, listCorner);
    // The tab's number is passed as a MenuEntry, so the first values of that enum must stand for
    // the tabs, in order.
    DrawPlayMenuPanel(g, static_cast<MenuEntry>(cursor), figures, 2, 209, frameCount);
    DrawSpeedButton(g, context.settings.IsFastSpeed());
    if (HasComeFirst(context)) DrawRecommendLink(g);
}

// Turns view units into device pixels. With a device 720 wide and a view of 240 the factor is 3,
// so tab 1 under an origin of (0, 100) gets x 15 * 3 = 45 and y (100 + 69) * 3 = 507. The width's
// factor serves both axes.
void PlayMenuWindow::BringPadCursorToTab(const Graphics2D& g) {
    const float pixelsPerUnit = static_cast<float>(device.GetWidth()) / static_cast<float>(GetViewSize().x);
    device.cursor.ClickCursorAt(static_cast<float>(g.GetOriginX() + 15) * pixelsPerUnit,
                                static_cast<float>(g.GetOriginY() + GetTabMiddle(cursor)) * pixelsPerUnit);
}

void PlayMenuWindow::DrawTab(Graphics2D& g, int tab) const {
    const int middle = GetTabMiddle(tab);
    // The picture is divided into parts half as wide and half as high, and the tab's number picks
    // the part.
    const IntPair icon = GetSize(InterfacePicture::MenuIcon);
    DrawImageParts(g,
                   0,
                   middle - 13,
                   GetPackEntry(Sheet::Interface, InterfacePicture::MenuIcon),
                   tab,
                   icon.x / 2,
                   icon.y / 2);
    {
        // The small font ends with the block, before the badge is drawn.
        const vorel::DrawingGuard font = g.PushFontSize(10);
        const Text caption = GetCategoryName(static_cast<MenuEntry>(tab));
        const vorel::ColorArgb ink = tab == cursor ? Palette::Ink : Palette::White;
        DrawTextInBoxColoured(g, caption, {31, middle - 4, 36, 14}, Anchor::Center, ink);
    }
    if (const int count = context.unlocks.CountNewInGroup(tab); count > 0) {
        DrawCountBadge(g, 0, middle - 19, count, 70);
        DrawInterfacePicture(g, 1, middle + 15, InterfacePicture::NewMark);
    }
    const IntPair size = GetSize(InterfacePicture::MenuTab);
    // The same rectangle as the highlight that DrawKind draws for the chosen tab.
    AddTab(g, tab, {0, tab * TabPitch, size.x, size.y});
}

void PlayMenuWindow::DrawEntry(Graphics2D& g, MenuEntry entry, int x, int y) const {
    const IntRect cell = {x, y, list->GetCellWidth(), list->GetCellHeight()};
    DrawInterfacePicture(g, x, y, InterfacePicture::MenuCell);
    // A locked entry shows neither its name nor a price, badge or mark, since this returns before
    // them.
    if (!context.unlocks.IsCategoryUnlocked(entry)) {
        PaleRect(g, cell);
        return DrawTextInBoxColoured(g, LockedCaption, cell, Anchor::Center, Palette::Quiet);
    }

    const GridMap& map = context.FirstMap();
    const Text caption = GetCategoryName(entry);
    if (entry == MenuEntry::Extend)
        DrawLandEntry(g, caption, ComputeExtensionPrice(map), map.zones.CountAllFreeSubRanges(), cell);
    else if (entry == MenuEntry::NewArea)
        DrawLandEntry(
            g, caption, ComputeAreaPrice(map), map.zones.CountAllZoneRecordsBelowFloorValue(), cell);
    else if (entry == MenuEntry::Projects)
        DrawProjectsEntry(g, cell);
    else
        DrawTextInBoxColoured(g, caption, cell, Anchor::Center, Palette::Ink);
    // Comes last, so that the marks lie over a cell that DrawLandEntry has paled.
    DrawEntryMarks(g, entry, x, y);
}

void PlayMenuWindow::DrawEntryMarks(Graphics2D& g, MenuEntry entry, int x, int y) const {
    const int count = CountWaiting(context, entry);
    if (count > 0) DrawCountBadge(g, x + 123, y + 6, count);
    if (context.unlocks.HasNewInCategory(entry))
        DrawInterfacePicture(g, x + 1, y + 1, InterfacePicture::NewMark);
    if (context.unlocks.IsCategoryInSeason(entry))
        DrawInterfacePicture(g, x + 109, y, InterfacePicture::SaleMark);
    // The arrow moves from 130 to 106 when a badge occupies 123. Without a hint the empty optional
    // equals no entry, so no arrow appears.
    if (context.hints.GetCurrentTarget() == entry)
        DrawInterfacePicture(
            g, x + (count > 0 ? 106 : 130) + Bob(frameCount), y + 9, InterfacePicture::HintArrow);
}

/// The cursor, and the hint's arrow while it points at another tab.
void PlayMenuWindow::DrawPointers(Graphics2D& g, IntPair listCorner) const {
    const std::optional<MenuEntry> hinted = context.hints.GetCurrentTarget();
    // No hint, or one whose entry belongs to no tab, counts as being on the current tab, which
    // leaves the arrow out.
    const int hintedTab = hinted ? FindCategoryGroup(*hinted).value_or(cursor) : cursor;
    if (hintedTab != cursor)
        DrawInterfacePicture(g, 63 + Bob(frameCount), hintedTab * TabPitch + 15, InterfacePicture::HintArrow);

    if (entryCursor == OnTabs)
        DrawInterfacePicture(g, -4, GetTabMiddle(cursor) + 3, InterfacePicture::Cursor);
    else if (hintedTab == cursor)
        list->DrawCursor(g, listCorner.x, listCorner.y, entryCursor);
    else  // out of the arrow's way
        list->DrawCursor(g,
                         listCorner.x + list->GetCellWidth(),
                         listCorner.y,
                         entryCursor,
                         ScrollGridMenu::Pointing::Left);
}

}  // namespace game
