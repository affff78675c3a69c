#include <algorithm>
#include <climits>
#include <span>

#include "game/screens/views/MainView.h"
#include "library/graphics/drawing/Graphics2D.h"

// Where a widget can be touched: more than is seen of it, but never where its neighbours are.

using vorel::InputEventRecord;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::LayoutOptions;
using vorel::Ref;

namespace game {
namespace {

/// How far the regions of a type reach, unless their options say otherwise.
struct RegionRule {
    LayoutOptions::Margins margins = {};
    bool isExclusive = true;  // two of them share what they would both cover
    bool isClipped = true;    // to the view
};

RegionRule GetRule(int32_t type) {
    using namespace RegionType;
    switch (type) {
        case MenuButton:
        case HoldButton:
        case BoxButton:
        case InstantButton:
        case WidePanel:
            return {.margins = {10, 10, 10, 10}};
        case Choice:
        case Marker:
        case MenuTab:
        case MenuRow:
            return {.margins = {4, 4, 4, 4}};
        case WideChoice:
            return {.margins = {20, 20, 4, 4}};
        case ListRow:
            return {.margins = {10, 0, 0, 0}};
        case ScrollThumb:
        case DoubleThumb:
        case ListDrag:
        case FramedThumb:
            return {.margins = {8, 20, 0, 0}, .isExclusive = false};
        case Button:
        case Deselect:
        case DragArea:
            return {.isExclusive = false};
        case ScrollZone:
        case Slider:
            return {.isExclusive = false, .isClipped = false};
        default:
            return {};
    }
}

IntRect AreaOf(const InputEventRecord& region) {
    return {region.x, region.y, region.w, region.h};
}

IntRect Between(int32_t left, int32_t top, int32_t right, int32_t bottom) {
    return {left, top, right - left, bottom - top};
}

/// Touching counts.
bool RectsOverlap(const IntRect& a, const IntRect& b) {
    return b.Right() >= a.x && b.Bottom() >= a.y && a.Right() >= b.x && a.Bottom() >= b.y;
}

bool Excludes(const InputEventRecord& region, int32_t otherType) {
    if (region.type == otherType && GetRule(otherType).isExclusive) return true;
    return region.options && otherType < 32 && (region.options->exclusionMask >> otherType & 1) != 0;
}

/// Of two stretches along one axis.
int32_t GetOverlap(int32_t start, int32_t length, int32_t otherStart, int32_t otherLength) {
    return otherStart >= start ? start + length - otherStart : otherStart + otherLength - start;
}

/// Each gives up half of what both cover, across the shorter way.
void Split(InputEventRecord& added, InputEventRecord& other) {
    const int32_t overlapX = GetOverlap(added.x, added.w, other.x, other.w);
    const int32_t overlapY = GetOverlap(added.y, added.h, other.y, other.h);
    const bool isOneRow = added.y == other.y && added.h == other.h;
    const bool isOneColumn = added.x == other.x && added.w == other.w;

    const bool sideBySide = isOneRow || (!isOneColumn && overlapX < overlapY);
    const auto start = sideBySide ? &InputEventRecord::x : &InputEventRecord::y;
    const auto length = sideBySide ? &InputEventRecord::w : &InputEventRecord::h;
    const int32_t overlap = sideBySide ? overlapX : overlapY;
    const bool isOtherFirst = other.*start < added.*start;
    InputEventRecord& first = isOtherFirst ? other : added;
    InputEventRecord& second = isOtherFirst ? added : other;

    first.*length -= overlap / 2;
    second.*start += overlap - overlap / 2;
    second.*length -= overlap - overlap / 2;
}

/// The room around what is seen of a region ends where another widget begins, unless one lies on the other.
void GiveWay(InputEventRecord& region, const IntRect& other) {
    const int32_t right = region.x + region.w, bottom = region.y + region.h;
    const bool isReached =
        other.x < right && other.Right() > region.x && other.y < bottom && other.Bottom() > region.y;
    if (!isReached || region.HasOption(LayoutOptions::Topmost)) return;

    IntRect widest;
    const auto consider = [&](bool isBeside, const IntRect& rest) {
        if (isBeside && rest.width * rest.height > widest.width * widest.height) widest = rest;
    };
    const IntRect& seen = region.seen;
    consider(other.x >= seen.Right(), Between(region.x, region.y, other.x, bottom));
    consider(other.Right() <= seen.x, Between(other.Right(), region.y, right, bottom));
    consider(other.y >= seen.Bottom(), Between(region.x, region.y, right, other.y));
    consider(other.Bottom() <= seen.y, Between(region.x, other.Bottom(), right, bottom));
    if (widest.width > 0)
        region.x = widest.x, region.y = widest.y, region.w = widest.width, region.h = widest.height;
}

/// Steps and grids are told in the units of the drawing, and measured in those of the view.
void ScaleDrags(LayoutOptions& options, float toView) {
    options.stepX *= toView;
    options.stepY *= toView;
    for (int32_t& length : std::span(options.grid).first(std::min<size_t>(options.grid.size(), 4)))
        length = vorel::TruncateToInt(static_cast<float>(length) * toView);
}

bool IsListScroller(const Ref<InputEventRecord>& region) {
    using namespace RegionType;
    return region->type == ScrollThumb || region->type == ListDrag || region->type == FramedThumb;
}

}  // namespace

/// The first and the last line of a scrolling list's rows.
struct MainView::RowLines {
    const InputEventRecord *first = nullptr, *last = nullptr;  // null: there are no rows
    int32_t left = INT_MAX, right = INT_MIN;
    bool isFirstHit = false, isLastHit = false;
};

// One region

MainView::Region MainView::RecordRegion(const vorel::Graphics2D* g, Widget& widget) {
    IntRect reach = GetReach(widget);
    const float zoom = g ? g->GetZoom() : GetScale();
    if (GetRule(widget.type).isClipped && !widget.Has(RegionOption::Unclipped)) {
        const auto inUnits = [zoom](int32_t pixels) {
            return static_cast<int32_t>(static_cast<float>(pixels) * 100 / zoom + 0.01f);
        };
        reach = Between(std::max(reach.x, 0),
                        std::max(reach.y, 0),
                        std::min(reach.Right(), inUnits(GetWidth())),
                        std::min(reach.Bottom(), inUnits(GetHeight())));
    }

    const float toView = zoom / GetScale();
    if (widget.options) ScaleDrags(*widget.options, toView);
    const IntRect place = (reach * toView).ToIntRect(), seen = (widget.area * toView).ToIntRect();
    const Region region = AddTouchRegion(
        widget.type, place.x, place.y, place.width, place.height, widget.value, widget.options);
    if (!region) return nullptr;
    region->SetWidgetPlace(seen.x, seen.y);
    region->seen = seen;
    SplitOverlaps(*region);
    return region;
}

IntRect MainView::GetReach(Widget& widget) const {
    const bool hasMargins = widget.options && widget.options->margins;
    const auto [left, right, top, bottom] =
        hasMargins ? *widget.options->margins : GetRule(widget.type).margins;
    const IntRect& area = widget.area;
    IntRect reach = Between(area.x - left, area.y - top, area.Right() + right, area.Bottom() + bottom);

    const bool isPressed = WasRegionPressedWithValue(widget.type, widget.value);
    switch (widget.type) {
        case RegionType::MenuTab:
            if (IsDrawnCovered()) reach.SetRight(area.Right());
            return reach;
        case RegionType::MenuRow:
            if (!FindActiveRegionOfType(RegionType::MenuTab)) return reach;
            return Between(area.x, reach.y, reach.Right(), reach.Bottom());
        case RegionType::ListRow:
            if (isListDragged) reach.width += 120;
            return reach;
        case RegionType::ScrollThumb:
        case RegionType::DoubleThumb:
        case RegionType::ListDrag:
        case RegionType::FramedThumb:
            if (!isPressed) return {reach.x, reach.y - 20, reach.width, reach.height + 40};
            widget.AddFlags(LayoutOptions::Topmost);
            return reach;
        case RegionType::ScrollZone:
            return KeepOffRows(reach, RegionGroup::IndexOf(widget.value) == 1);
        case RegionType::Slider:
            if (!isPressed) return reach;
            widget.AddFlags(LayoutOptions::Topmost);
            return {0, 0, GetLogicalWidth(), GetLogicalHeight()};
        default:
            return reach;
    }
}

IntRect MainView::KeepOffRows(IntRect zone, bool isLower) const {
    for (const Region& row : GetActiveRegions()) {
        if (row->type != RegionType::Confirm && row->type != RegionType::Choice) continue;
        if (!RectsOverlap(zone, AreaOf(*row))) continue;
        zone = isLower ? Between(zone.x, zone.y, zone.Right(), row->y)
                       : Between(zone.x, row->y + row->h, zone.Right(), zone.Bottom());
    }
    return zone;
}

void MainView::SplitOverlaps(InputEventRecord& added) const {
    for (const Region& other : GetActiveRegions()) {
        if (other.get() == &added) continue;
        GiveWay(added, other->seen);
        GiveWay(*other, added.seen);
        if (other->GetPriority() != added.GetPriority()) continue;
        if (!Excludes(*other, added.type) && !Excludes(added, other->type)) continue;
        if (RectsOverlap(AreaOf(added), AreaOf(*other))) Split(added, *other);
    }
}

// All regions of a frame

void MainView::CompleteRegions() {
    Region list;
    bool canSelect = false;
    for (const Region& region : GetActiveRegions()) {
        if (IsListScroller(region) && region->options) list = region;
        if (region->HasOption(RegionOption::SelectFirst)) canSelect = true;
    }

    const RowLines lines = WidenOuterRows();
    if (list && lines.first) AddScrollZones(lines, *list);
    if (list && list->options->object.at(0) <= list->options->object.at(1)) {
        constexpr int32_t ThumbRoom = 20;  // goes to the rows of a list that doesn't scroll
        list->options->flags |= LayoutOptions::Beneath;
        list->x += ThumbRoom;
        for (const Region& row : GetActiveRegions())
            if (row->type == RegionType::ListRow) row->w += ThumbRoom;
    }
    if (canSelect)
        DrawFullScreenWidget(
            RegionType::Deselect, 0, LayoutOptionPool::GetOfKind(LayoutOptions::PassThrough));
}

MainView::RowLines MainView::WidenOuterRows() const {
    constexpr int32_t Widening = 10;
    const auto indexOf = [](const InputEventRecord& row) { return static_cast<int16_t>(row.value); };
    RowLines lines;
    for (const Region& row : GetActiveRegions()) {
        if (row->type != RegionType::ListRow) continue;
        if (!lines.first || indexOf(*row) < indexOf(*lines.first)) lines.first = row.get();
        if (!lines.last || indexOf(*row) > indexOf(*lines.last)) lines.last = row.get();
    }
    if (!lines.first) return lines;

    const int32_t top = lines.first->y, bottom = AreaOf(*lines.last).Bottom();
    for (const Region& row : GetActiveRegions()) {
        const bool isFirst = row->y == top, isLast = row->y + row->h == bottom;
        if (row->type != RegionType::ListRow || !(isFirst || isLast)) continue;
        const bool isHit = WasRegionHitWithValue(row->type, row->value);
        if (isFirst) {
            row->y -= Widening;
            row->h += Widening;
            lines.isFirstHit |= isHit;
        }
        if (isLast) {
            row->h += Widening;
            lines.isLastHit |= isHit;
        }
        lines.left = std::min(lines.left, row->x);
        lines.right = std::max(lines.right, row->x + row->w);
    }
    return lines;
}

/// A finger that slides off the first or the last line goes on scrolling.
void MainView::AddScrollZones(const RowLines& lines, const InputEventRecord& list) {
    const Options options = LayoutOptionPool::GetForObject(list.options->object);
    const auto addZone = [&](int32_t value, bool isLineHit, int32_t y, int32_t height) {
        if (!isLineHit && !WasRegionHitWithValue(RegionType::ScrollZone, value)) return;
        const IntRect area = {lines.left, y, lines.right - lines.left, height};
        DrawWidgetCore(nullptr, {RegionType::ScrollZone, area, value, options});
    };
    addZone(list.value, lines.isFirstHit, 0, lines.first->y);
    addZone(list.value | 1, lines.isLastHit, AreaOf(*lines.last).Bottom(), 240);
}

}  // namespace game
