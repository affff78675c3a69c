#include "game/screens/views/ScrollGridMenu.h"

#include <algorithm>
#include <cmath>

#include "game/data/ids/InterfacePicture.h"
#include "game/drawing/Panels.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/screens/Device.h"
#include "game/screens/views/MainView.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::InputEvent;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::LayoutOptions;
namespace VirtualKey = vorel::VirtualKey;

namespace game {

using Kind = vorel::InputEvent::Kind;

namespace {

constexpr int32_t TapDistance = 3;  // a longer drag touches no cell
constexpr int32_t BarThickness = 6, BarReach = 25;

/// Every unit of a drag counts.
MainView::Options GetDragOptions(int32_t flags) {
    return LayoutOptionPool::GetWithPair(1, 1, flags);
}

/// Cuts a stretch at the end of the band that it crosses, but for a small margin.
void CutToBand(int32_t& start, int32_t& length, int32_t bandStart, int32_t bandLength) {
    constexpr int32_t Margin = 2;
    if (const int32_t before = bandStart - Margin - start; before > 0) {
        start += before;
        length -= before;
    } else {
        length = std::min(length, bandStart + bandLength + Margin - start);
    }
}

}  // namespace

ScrollGridMenu::ScrollGridMenu(const Shape& shape)
    : columns(shape.columns),
      visibleRows(shape.visibleRows),
      drawCount(shape.count),
      itemCount(shape.count),
      cellWidth(shape.cellWidth),
      cellHeight(shape.cellHeight),
      highlightHeight(shape.highlightHeight),
      rowGap(shape.rowGap),
      columnGap(shape.columnGap),
      rowGroup(shape.rowGroup),
      hasScrollbar(shape.hasScrollbar) {}

// Shape

ScrollGridMenu& ScrollGridMenu::SetCount(int32_t count) {
    return SetItemCount(count).SetDrawCount(count);
}
ScrollGridMenu& ScrollGridMenu::SetItemCount(int32_t count) {
    itemCount = count;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetDrawCount(int32_t count) {
    drawCount = count;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetVisibleRows(int32_t count) {
    visibleRows = count;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetCellWidth(int32_t width, int32_t newHighlightHeight) {
    cellWidth = width;
    highlightHeight = newHighlightHeight;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetHorizontal(Orientation newOrientation) {
    orientation = newOrientation;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetMaxViewWidth(int32_t width) {
    maxViewWidth = width;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetMaxViewHeight(int32_t height) {
    maxViewHeight = height;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetOffsetX(int32_t x) {
    clipOffset.x = x;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetOffsetY(int32_t y) {
    clipOffset.y = y;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetRowStyle(int32_t flags) {
    rowStyle = flags;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::AddRowStyleBits(int32_t flags) {
    rowStyle |= flags;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetScrollbarShown(bool shown) {
    hasScrollbar = shown;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetScrollbarGap(int32_t gap) {
    scrollbarGap = gap;
    return *this;
}
ScrollGridMenu& ScrollGridMenu::SetMargins(const Margins& newMargins) {
    margins = newMargins;
    return *this;
}

int32_t ScrollGridMenu::GetRowCount() const {
    return columns > 0 ? (itemCount + columns - 1) / columns : 0;
}

int32_t ScrollGridMenu::GetContentColumns() const {
    return visibleRows > 0 ? itemCount / visibleRows : 0;
}

int32_t ScrollGridMenu::GetItemCountInRow(int32_t row) const {
    const bool isShort = row >= GetRowCount() - 1 && columns > 0 && itemCount % columns != 0;
    return isShort ? itemCount % columns : columns;
}

int32_t ScrollGridMenu::GetRowCountInCursorColumn() const {
    const int32_t rows = GetRowCount();
    return cursorColumn < GetItemCountInRow(rows - 1) ? rows : rows - 1;
}

// Cursor

int32_t ScrollGridMenu::GetSelectedIndex() const {
    return IsHorizontal() ? cursorColumn : cursorRow * columns + cursorColumn;
}

void ScrollGridMenu::SetSelectedIndex(int32_t index) {
    const bool isOneRow = IsHorizontal() || columns < 1;
    cursorColumn = isOneRow ? index : index % columns;
    cursorRow = isOneRow ? 0 : index / columns;
}

uint32_t ScrollGridMenu::Update(Keys keys) {
    hasWrapped = false;
    const auto repeats = [keys](uint32_t key) {
        return keys != Keys::Ignored && GetDevice().keys.KeyRepeated(key);
    };
    const bool down = repeats(VirtualKey::Down), up = repeats(VirtualKey::Up);
    const bool right = repeats(VirtualKey::Right), left = repeats(VirtualKey::Left);
    if (IsHorizontal() && (down || up)) return 0;

    uint32_t acted = 0;
    if (down || up) {
        down ? MoveDown() : MoveUp();
        if (cursorRow == 0) scrollOffset = 0;
        flickSpeed = 0;
        acted = down ? VirtualKey::Down : VirtualKey::Up;
    } else {
        Flick();
    }
    if (right || left) {
        right ? MoveRight(keys) : MoveLeft(keys);
        acted |= right ? VirtualKey::Right : VirtualKey::Left;
    }
    Settle(GetAxisPitch());
    return acted;
}

void ScrollGridMenu::MoveDown() {
    cursorRow = cursorRow + 1 < GetRowCount() ? cursorRow + 1 : 0;
    KeepCursorInLastRow();
    const int32_t pitch = GetRowPitch(), first = GetFirstVisible(pitch);
    if ((cursorRow + 1) * pitch - rowGap > GetShownHeight() + first * pitch)
        scrollOffset = GetShownHeight() - (cursorRow + 1) * pitch;
    else if (cursorRow < first)
        scrollOffset = -cursorRow * pitch;
}

void ScrollGridMenu::MoveUp() {
    cursorRow = cursorRow > 0 ? cursorRow - 1 : std::max(GetRowCount() - 1, 0);
    KeepCursorInLastRow();
    const int32_t pitch = GetRowPitch();
    if (-cursorRow * pitch > scrollOffset)
        scrollOffset = -cursorRow * pitch;
    else if ((cursorRow + 1) * pitch >= GetContentHeight())
        scrollOffset = GetShownHeight() - GetContentHeight();
}

/// The last row may be shorter than the others.
void ScrollGridMenu::KeepCursorInLastRow() {
    if (cursorRow == GetRowCount() - 1) cursorColumn = std::min(cursorColumn, GetItemCountInCursorRow() - 1);
}

int32_t ScrollGridMenu::CountCursorColumns() const {
    return IsHorizontal() ? GetContentColumns() : GetItemCountInCursorRow();
}

void ScrollGridMenu::MoveRight(Keys keys) {
    if (++cursorColumn >= std::min(CountCursorColumns(), itemCount)) {
        cursorColumn = 0;
        if (keys == Keys::TurnPages) TurnPage();
    }
    if (!IsHorizontal()) return;
    const int32_t pitch = GetColumnPitch(), first = GetFirstVisible(pitch);
    if ((cursorColumn + 1) * pitch - columnGap > GetShownWidth() + first * pitch)
        scrollOffset = GetShownWidth() - (cursorColumn + 1) * pitch;
    else if (cursorColumn <= first)
        scrollOffset = -cursorColumn * pitch;
}

void ScrollGridMenu::MoveLeft(Keys keys) {
    if (--cursorColumn < 0) {
        cursorColumn = std::max(std::min(CountCursorColumns(), itemCount) - 1, 0);
        if (keys == Keys::TurnPages) TurnPage();
    }
    if (!IsHorizontal()) return;
    const int32_t place = cursorColumn * GetColumnPitch();
    if (-place > scrollOffset)
        scrollOffset = -place;
    else if (place > GetContentWidth() - GetShownWidth())
        scrollOffset = GetShownWidth() - GetContentWidth();
}

void ScrollGridMenu::TurnPage() {
    ResetScroll();
    hasWrapped = true;
}

// Scrolling

uint32_t ScrollGridMenu::UpdateRowScroll(ReportWrap report) {
    const bool down = GetDevice().keys.KeyRepeated(VirtualKey::Down),
               up = GetDevice().keys.KeyRepeated(VirtualKey::Up);
    const bool wraps = down ? topRow >= GetRowCount() - visibleRows : up && topRow <= 0;
    hasWrapped = wraps && report == ReportWrap::Yes;
    if (down)
        scrollOffset = wraps ? 0 : scrollOffset - GetRowPitch();
    else if (up)
        scrollOffset = wraps ? GetShownHeight() - GetContentHeight() : scrollOffset + GetRowPitch();

    if (down || up)
        flickSpeed = 0;
    else
        Flick();
    Settle(GetRowPitch());
    return down ? VirtualKey::Down : up ? VirtualKey::Up : 0;
}

void ScrollGridMenu::ResetScroll() {
    scrollOffset = cursorColumn = cursorRow = 0;
    flickSpeed = flickRemainder = 0;
    Update(Keys::Ignored);
}

void ScrollGridMenu::Scroll(int32_t cells) {
    scrollOffset -= cells * GetAxisPitch();
    flickSpeed = 0;
    Settle(GetAxisPitch());
}

void ScrollGridMenu::BringToView(int32_t index) {
    const int32_t top = index / columns * GetRowPitch();
    scrollOffset = std::clamp(scrollOffset, -top, GetShownHeight() - cellHeight - top);
    Settle(GetRowPitch());
}

void ScrollGridMenu::Flick() {
    constexpr float Friction = 1.2f, SlowestSpeed = 0.5f;
    if (flickSpeed == 0) return;
    flickRemainder += flickSpeed;
    flickSpeed /= Friction;
    if (std::abs(flickSpeed) < SlowestSpeed) flickSpeed = 0;
    const float step = std::trunc(flickRemainder);
    scrollOffset -= static_cast<int32_t>(step);
    flickRemainder -= step;
}

int32_t ScrollGridMenu::GetFirstVisible(int32_t pitch) const {
    return pitch > 0 ? std::abs(scrollOffset) / pitch : 0;
}

/// The end of each update: the list keeps within its ends, and its bar fades while it rests.
void ScrollGridMenu::Settle(int32_t pitch) {
    ClampScroll();
    topRow = std::clamp(GetFirstVisible(pitch), 0, std::max(drawCount - visibleRows, 0));

    const bool moves = flickSpeed != 0 || isDragged || GetDevice().keys.KeyHeld(VirtualKey::Down) ||
                       GetDevice().keys.KeyHeld(VirtualKey::Up);
    idleFrames = moves ? -FadeFrames : std::min(idleFrames + 1, FadeFrames);
    scrollbarAlpha = vorel::IntCurveMath::EaseValue(255, 128, FadeFrames, idleFrames, -80);
}

void ScrollGridMenu::ClampScroll() {
    const bool fits = IsHorizontal() ? GetContentColumns() < columns : GetRowCount() < visibleRows;
    const int32_t spare =
        IsHorizontal() ? GetShownWidth() - GetContentWidth() : GetShownHeight() - GetContentHeight();
    scrollOffset = std::clamp(scrollOffset, fits ? 0 : std::min(spare, 0), 0);
}

// Pointer

int32_t ScrollGridMenu::AlongAxis(const InputEvent& event) const {
    return IsHorizontal() ? event.dx : event.dy;
}

void ScrollGridMenu::OnDragAreaEvent(const InputEvent& event) {
    if (event.kind == Kind::Press) BeginDrag();
    if (event.kind == Kind::DragSteps) DragBy(AlongAxis(event), event);
    if (event.kind == Kind::Release) EndDrag(AlongAxis(event) - lastDragStep.value_or(0));
}

void ScrollGridMenu::OnScrollbarEvent(const InputEvent& event) {
    if (event.kind == Kind::Press) BeginDrag();
    if (event.kind == Kind::Release) EndDrag(0);
    if (event.kind != Kind::DragSteps) return;
    const int32_t content = IsHorizontal() ? GetContentWidth() : GetContentHeight();
    const int32_t view = IsHorizontal() ? GetViewWidth() : GetViewHeight();
    DragBy(-AlongAxis(event) * content / std::max(view, 1), event);
}

void ScrollGridMenu::OnRowEvent(const InputEvent& event) {
    if (event.kind == Kind::Press || event.kind == Kind::Enter) clickedRow = event.GetValue();
}

void ScrollGridMenu::BeginDrag() {
    lastDragStep.reset();
    isDragged = areRowsTappable = true;
}

void ScrollGridMenu::DragBy(int32_t scrolled, const InputEvent& event) {
    lastDragStep = AlongAxis(event);
    if (!isDragged) return;
    scrollOffset += scrolled;
    ClampScroll();
    dragDistance += AlongAxis(event);
    if (std::abs(dragDistance) > TapDistance) areRowsTappable = false;
}

void ScrollGridMenu::EndDrag(int32_t speed) {
    if (isDragged && lastDragStep) {
        flickSpeed = static_cast<float>(speed);
        flickRemainder = 0;
    }
    dragDistance = 0;
    isDragged = false;
    areRowsTappable = true;  // or a quick tap, whose press and release come in one frame, would find no cell
}

// Drawing

void ScrollGridMenu::DrawScrollbar(Graphics2D& g, int32_t x, int32_t y) const {
    const bool showsAll =
        IsHorizontal() ? GetContentWidth() <= GetShownWidth() : GetContentHeight() <= GetShownHeight();
    if (!hasScrollbar || showsAll) return;
    IntRect reach;
    if (IsHorizontal()) {
        const int32_t length = std::min(GetViewWidth(), GetShownWidth());
        DrawHorizontalScrollBar(
            g, {x, y, length, BarThickness}, {GetContentColumns(), columns, topRow}, scrollbarAlpha);
        reach = {x, y - 2, length, BarReach};
    } else {
        const int32_t length = std::min(GetViewHeight(), GetShownHeight());
        DrawVerticalScrollBar(
            g, {x, y, BarThickness, length}, {GetRowCount(), visibleRows, topRow}, scrollbarAlpha);
        reach = {x - 2, y, BarReach, length};
    }
    MainView::DrawWidget(g, RegionType::ScrollBar, reach, 0, GetDragOptions(LayoutOptions::PassThrough));
}

void ScrollGridMenu::DrawTouchArea(Graphics2D& g, int32_t x, int32_t y, int32_t width, int32_t value) const {
    constexpr IntRect Everywhere = {-1000, -1000, 2000, 2000};  // a drag goes on wherever the pointer goes
    const MainView& view = MainView::GetInstance();
    for (const RegionType::Id type : {RegionType::DragArea, RegionType::ScrollBar}) {
        if (!view.WasRegionHit(type)) continue;
        MainView::DrawWidget(g, type, Everywhere, value, GetDragOptions(RegionOption::Unclipped));
        return;
    }
    const IntRect area = {
        x, y, std::min(width, maxViewWidth.value_or(width)), std::min(GetViewHeight(), GetShownHeight())};
    MainView::DrawWidget(g, RegionType::DragArea, area, value, GetDragOptions(LayoutOptions::PassThrough));
}

DrawingGuard ScrollGridMenu::BeginClip(Graphics2D& g, const IntRect& area) const {
    return ClipTo(g,
                  {area.x + clipOffset.x,
                   area.y + clipOffset.y,
                   maxViewWidth.value_or(area.width),
                   maxViewHeight.value_or(area.height)});
}

DrawingGuard ScrollGridMenu::BeginClipFull(Graphics2D& g, int32_t x, int32_t y, int32_t width) const {
    return BeginClip(g, {x, y, width, GetViewHeight() + 1});
}

void ScrollGridMenu::DrawRowWidget(Graphics2D& g, const IntRect& cell, int32_t bandTop, int32_t index) const {
    DrawRowWidget(g, cell, bandTop, index, {});
}

void ScrollGridMenu::DrawRowWidget(Graphics2D& g, const IntRect& cell, int32_t bandTop, int32_t index,
                                   const CellOptions& options) const {
    IntRect seen = cell;
    CutToBand(
        seen.y, seen.height, bandTop, maxViewHeight.value_or(options.bandLength.value_or(GetViewHeight())));
    AddCellWidget(g, seen, index, options);
}

void ScrollGridMenu::DrawRowWidgetAtPitch(Graphics2D& g, int32_t x, int32_t y, int32_t width, int32_t bandTop,
                                          int32_t index) const {
    DrawRowWidget(g, {x, y, width, GetRowPitch()}, bandTop, index);
}

void ScrollGridMenu::DrawColumnWidget(Graphics2D& g, const IntRect& cell, int32_t bandLeft, int32_t index,
                                      const CellOptions& options) const {
    IntRect seen = cell;
    CutToBand(
        seen.x, seen.width, bandLeft, maxViewWidth.value_or(options.bandLength.value_or(GetViewWidth())));
    AddCellWidget(g, seen, index, options);
}

void ScrollGridMenu::AddCellWidget(Graphics2D& g, const IntRect& cell, int32_t index,
                                   const CellOptions& options) const {
    if (!areRowsTappable || cell.width <= 0 || cell.height <= 0) return;
    MainView::DrawWidget(
        g,
        options.type,
        cell,
        index | options.group.value_or(rowGroup),
        LayoutOptionPool::GetOfKind(options.style.value_or(rowStyle))->SetPadding(0, 0, 0, 0));
}

void ScrollGridMenu::DrawCursor(Graphics2D& g, int32_t x, int32_t y, int32_t index, Pointing pointing) const {
    if (drawCount == 0 || columns < 1) return;
    const DrawingGuard clip = BeginClip(g, {x - 10, y, GetViewWidth() + 20, GetViewHeight()});
    y += GetRowPitch() / 2;
    if (IsHorizontal()) {
        x += scrollOffset + index * GetColumnPitch();
    } else {
        x += index % columns * GetColumnPitch();
        y += scrollOffset + index / columns * GetRowPitch();
    }
    DrawInterfacePicture(
        g, x, y, pointing == Pointing::Left ? InterfacePicture::CursorLeft : InterfacePicture::Cursor);
}

}  // namespace game
