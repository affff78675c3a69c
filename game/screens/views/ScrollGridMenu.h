#pragma once

#include <cstdint>
#include <optional>

#include "game/screens/views/RegionType.h"
#include "library/device/pointer/LayoutOptionPool.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {
class DrawingGuard;
class Graphics2D;
struct InputEvent;
}  // namespace vorel

namespace game {

/// A window's list: equal cells in rows, with a cursor, scrolled by keys, by dragging and by its scroll bar.
/// The window draws the cells themselves.
class ScrollGridMenu {
public:
    struct Shape {
        int32_t columns = 1, visibleRows = 1;
        int32_t count = 0;  // of items, and of cells that are drawn
        int32_t cellWidth = 0, cellHeight = 0;
        int32_t highlightHeight = 0;  // of the part of a cell that can be touched
        int32_t rowGap = 0, columnGap = 0;
        int32_t rowGroup = RegionGroup::Cursor;  // that a touched cell sets
        bool hasScrollbar = true;
    };
    enum class Orientation { Vertical, Horizontal };
    using Margins = vorel::LayoutOptions::Margins;

    explicit ScrollGridMenu(const Shape& shape);

    // These chain
    ScrollGridMenu& SetCount(int32_t count);  // of both; `ResetScroll` follows
    ScrollGridMenu& SetItemCount(int32_t count);
    ScrollGridMenu& SetDrawCount(int32_t count);
    ScrollGridMenu& SetVisibleRows(int32_t count);
    ScrollGridMenu& SetHorizontal(Orientation newOrientation = Orientation::Horizontal);
    ScrollGridMenu& SetMaxViewWidth(int32_t width);
    ScrollGridMenu& SetMaxViewHeight(int32_t height);
    ScrollGridMenu& SetOffsetX(int32_t x);  // of the clip
    ScrollGridMenu& SetOffsetY(int32_t y);
    ScrollGridMenu& SetRowStyle(int32_t flags);  // of the cells' `vorel::LayoutOptions`
    ScrollGridMenu& SetScrollbarGap(int32_t gap);
    ScrollGridMenu& SetMargins(const Margins& newMargins);

    int32_t GetColumns() const { return columns; }
    int32_t GetVisibleRows() const { return visibleRows; }
    int32_t GetItemCount() const { return itemCount; }
    int32_t GetDrawCount() const { return drawCount; }
    int32_t GetCellWidth() const { return cellWidth; }
    int32_t GetCellHeight() const { return cellHeight; }
    int32_t GetHighlightHeight() const { return highlightHeight; }
    int32_t GetRowPitch() const { return cellHeight + rowGap; }
    int32_t GetColumnPitch() const { return cellWidth + columnGap; }
    // Of all visible cells, whatever the greatest view
    int32_t GetViewWidth() const { return columns * GetColumnPitch() - columnGap; }
    int32_t GetViewHeight() const { return visibleRows * GetRowPitch() - rowGap; }
    bool IsHorizontal() const { return orientation == Orientation::Horizontal; }
    const Margins& GetMargins() const { return margins; }
    int32_t GetScrollbarGap() const { return scrollbarGap; }

    int32_t GetRowCount() const;
    int32_t GetContentColumns() const;
    int32_t GetItemCountInRow(int32_t row) const;
    int32_t GetItemCountInCursorRow() const { return GetItemCountInRow(cursorRow); }

    int32_t GetSelectedIndex() const;
    void SetSelectedIndex(int32_t index);                     // doesn't scroll
    int32_t GetScrollOffset() const { return scrollOffset; }  // 0 or less
    int32_t GetTopRow() const { return topRow; }              // or the first column, when horizontal
    bool HasWrapped() const { return hasWrapped; }            // in the last update: turn the page

    // One of the two updates in each of the window's. They return the direction keys that have acted.

    enum class Keys {
        Ignored,
        Move,
        TurnPages,  // left and right beyond a row's ends reset the list, and `HasWrapped`
    };
    uint32_t Update(Keys keys = Keys::Move);
    enum class ReportWrap { No, Yes };
    /// For a list without a cursor.
    uint32_t UpdateRowScroll(ReportWrap report = ReportWrap::No);
    void ResetScroll();
    void Scroll(int32_t cells);       // along its axis, to its ends at most
    void BringToView(int32_t index);  // of a vertical list, and no further

    // The pointer, on the regions of the types `DragArea`, `GridCell` and `ScrollBar`
    void OnDragAreaEvent(const vorel::InputEvent& event);
    void OnRowEvent(const vorel::InputEvent& event);
    void OnScrollbarEvent(const vorel::InputEvent& event);

    // Drawing, in this order. x and y are the list's corner.

    void DrawScrollbar(vorel::Graphics2D& g, int32_t x, int32_t y) const;  // at its own corner
    void DrawTouchArea(vorel::Graphics2D& g, int32_t x, int32_t y, int32_t width, int32_t value = 0) const;
    vorel::DrawingGuard BeginClip(vorel::Graphics2D& g, const vorel::IntRect& area) const;
    vorel::DrawingGuard BeginClipFull(vorel::Graphics2D& g, int32_t x, int32_t y, int32_t width) const;

    /// What differs from the list's own cells.
    struct CellOptions {
        std::optional<int32_t> bandLength = {};  // of the part of the list that is seen
        std::optional<int32_t> style = {};
        std::optional<int32_t> group = {};
        RegionType::Id type = RegionType::GridCell;
    };
    /// Makes a cell touchable, as far as it lies within the list, which begins at `bandTop`.
    void DrawRowWidget(vorel::Graphics2D& g, const vorel::IntRect& cell, int32_t bandTop,
                       int32_t index) const;
    void DrawRowWidget(vorel::Graphics2D& g, const vorel::IntRect& cell, int32_t bandTop, int32_t index,
                       const CellOptions& options) const;
    /// Makes a cell of a horizontal list touchable.
    void DrawColumnWidget(vorel::Graphics2D& g, const vorel::IntRect& cell, int32_t bandLeft, int32_t index,
                          const CellOptions& options) const;

    enum class Pointing { Left, Right };  // `Right` is the usual cursor
    /// At the left edge of the cell.
    void DrawCursor(vorel::Graphics2D& g, int32_t x, int32_t y, int32_t index,
                    Pointing pointing = Pointing::Right) const;

    // Nothing asks for these now

    ScrollGridMenu& SetCellWidth(int32_t width, int32_t newHighlightHeight);
    ScrollGridMenu& AddRowStyleBits(int32_t flags);
    ScrollGridMenu& SetScrollbarShown(bool shown);
    int32_t GetRowStyle() const { return rowStyle; }
    int32_t GetRowCountInCursorColumn() const;
    int32_t GetClickedRowValue() const { return clickedRow; }  // of the cell last touched; -1: none
    void DrawRowWidgetAtPitch(vorel::Graphics2D& g, int32_t x, int32_t y, int32_t width, int32_t bandTop,
                              int32_t index) const;

private:
    static constexpr int32_t FadeFrames = 10;

    int32_t GetAxisPitch() const { return IsHorizontal() ? GetColumnPitch() : GetRowPitch(); }
    int32_t GetShownWidth() const { return maxViewWidth.value_or(GetViewWidth()); }
    int32_t GetShownHeight() const { return maxViewHeight.value_or(GetViewHeight()); }
    int32_t GetContentWidth() const { return GetContentColumns() * GetColumnPitch() - columnGap; }
    int32_t GetContentHeight() const { return GetRowCount() * GetRowPitch() - rowGap; }
    int32_t AlongAxis(const vorel::InputEvent& event) const;

    void MoveDown();
    void MoveUp();
    void KeepCursorInLastRow();
    void MoveRight(Keys keys);
    void MoveLeft(Keys keys);
    int32_t CountCursorColumns() const;
    void TurnPage();
    void Flick();
    int32_t GetFirstVisible(int32_t pitch) const;
    void Settle(int32_t pitch);
    void ClampScroll();
    void BeginDrag();
    void DragBy(int32_t scrolled, const vorel::InputEvent& event);
    void EndDrag(int32_t speed);
    void AddCellWidget(vorel::Graphics2D& g, const vorel::IntRect& cell, int32_t index,
                       const CellOptions& options) const;

    int32_t columns, visibleRows;
    int32_t drawCount, itemCount;
    int32_t cellWidth, cellHeight, highlightHeight;
    int32_t rowGap, columnGap;
    int32_t rowGroup;
    int32_t rowStyle = vorel::LayoutOptions::PassThrough | vorel::LayoutOptions::Above;
    Orientation orientation = Orientation::Vertical;
    Margins margins = {};
    vorel::IntPair clipOffset;
    std::optional<int32_t> maxViewWidth, maxViewHeight;

    int32_t cursorColumn = 0, cursorRow = 0;
    int32_t topRow = 0;
    int32_t scrollOffset = 0;
    int32_t clickedRow = -1;
    bool hasWrapped = false;

    bool isDragged = false;
    bool areRowsTappable = true;          // until a drag has gone some way
    int32_t dragDistance = 0;             // since the press
    std::optional<int32_t> lastDragStep;  // along the axis
    float flickSpeed = 0;                 // a frame, against the content's motion
    float flickRemainder = 0;

    bool hasScrollbar;
    int32_t scrollbarGap = 3;
    int32_t scrollbarAlpha = 255;
    int32_t idleFrames = -FadeFrames;  // the bar fades from 0 on
};

}  // namespace game
