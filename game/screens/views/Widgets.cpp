#include <algorithm>

#include "game/drawing/Palette.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/MainView.h"
#include "game/windows/WindowKind.h"
#include "library/foundation/maths/DegreeMath.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

// How a widget is drawn. Its region: WidgetRegions.cpp.

using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::LayoutOptions;
using vorel::WidgetValueTarget;

namespace game {
namespace {

constexpr ColorArgb Glow(239, 154, 22);

void Fill(Graphics2D& g, const IntRect& area, ColorArgb color) {
    const vorel::FloatRect box = area.ToFloatRect();
    g.FillRectColored(box.x, box.y, box.width, box.height, color);
}

void Outline(Graphics2D& g, const IntRect& area, ColorArgb color) {
    const vorel::FloatRect box = area.ToFloatRect();
    g.DrawRectColored(box.x, box.y, box.width, box.height, color);
}

void DrawPlainTrack(Graphics2D& g, const IntRect& track) {
    Outline(g, track, Palette::ScrollRim);
    Fill(g, {track.x + 1, track.y + 1, track.width - 2, track.height - 2}, Palette::ScrollTrack);
}

void DrawFramedTrack(Graphics2D& g, const IntRect& track) {
    constexpr ColorArgb Rail(202, 150, 66);
    Fill(g, {track.x, track.y - 1, track.width + 2, track.height + 2}, {168, 95, 80});
    Fill(g, {track.x + track.width / 2, track.y, 1, track.height - 2}, Rail);
    Fill(g, {track.x, track.y, track.width, 1}, Rail);
    Fill(g, {track.x, track.Bottom() - 3, track.width, 1}, Rail);
}

bool IsArrowKey(RegionType::Id type) {
    using namespace RegionType;
    return type == HoldButton || type == ArrowKey || type == Arrow || type == LeftArrow || type == RightArrow;
}

/// Where an arrow that is drawn in this box can be touched: mostly on the side that it points to.
IntRect GetArrowReach(RegionType::Id type, const IntRect& box, bool pointsLeft) {
    if (type == RegionType::HoldButton) return box;
    if (type != RegionType::Arrow && type != RegionType::ArrowKey) pointsLeft = type == RegionType::LeftArrow;
    return {box.x - (pointsLeft ? 30 : 10), box.y - 10, box.width + 40, box.height + 20};
}

}  // namespace

void MainView::Widget::AddFlags(int32_t flags) {
    if (!options) options = LayoutOptionPool::Get();
    options->flags |= flags;
}

// What the screens call

MainView::Region MainView::DrawWidget(Graphics2D& g, RegionType::Id type, const IntRect& area, int32_t value,
                                      const Options& options) {
    return GetInstance().DrawWidgetCore(&g, {type, area, value, options});
}

MainView::Region MainView::DrawFullScreenWidget(RegionType::Id type, int32_t value, const Options& options) {
    MainView& view = GetInstance();
    return view.DrawWidgetCore(
        nullptr, {type, {0, 0, view.GetLogicalWidth(), view.GetLogicalHeight()}, value, options});
}

MainView::Region MainView::DrawBoxWidget(Graphics2D& g, int32_t index, const IntRect& area,
                                         const BoxWidget& box) {
    const Options options =
        LayoutOptionPool::GetForObject({static_cast<int32_t>(box.sheet), box.animation, box.time, box.track});
    options->margins = box.margins;
    options->SetSingleValue(static_cast<int32_t>(box.key));
    return DrawWidget(g, RegionType::BoxButton, area, RegionGroup::HudButton | index, options);
}

MainView::Region MainView::DrawWidgetAtFrame(Graphics2D& g, RegionType::Id type, IntPair place,
                                             const vorel::KeyframeSpriteAnimation& animation, int32_t frame,
                                             int32_t value, const Options& options) {
    MainView& view = GetInstance();
    const IntRect bounds = animation.GetFrameBounds(frame);
    IntRect area = {place.x + bounds.x, place.y + bounds.y, bounds.width, bounds.height};
    if (IsArrowKey(type)) {
        using enum WidgetSprite;
        const bool pointsLeft = frame == 0 || frame == 3;
        const WidgetSprite sprite = view.WasRegionHitWithValue(type, value)
                                        ? (pointsLeft ? LeftKeyPressed : RightKeyPressed)
                                        : (pointsLeft ? LeftKey : RightKey);
        const IntRect box = view.GetSpriteBox(sprite).ToIntRect();
        place = IntPair(area.Center()) - IntPair(box.Center());
        view.DrawWidgetImage(g, place, sprite);
        area = GetArrowReach(type, {place.x + box.x, place.y + box.y, box.width, box.height}, pointsLeft);
    }
    const Region region = view.DrawWidgetCore(&g, {type, area, value, options});
    if (region) region->SetWidget(place.x + g.GetOriginX(), place.y + g.GetOriginY(), frame);
    return region;
}

std::optional<MainView::Thumb> MainView::DrawScrollBar(Graphics2D& g, const ScrollBar& bar) {
    IntRect track = bar.area;
    if (bar.isFramed) {
        DrawFramedTrack(g, track);
    } else {
        track = {track.x + 1, track.y, track.width, track.height - 2};
        DrawPlainTrack(g, track);
    }

    const int32_t rows = std::max({bar.total, bar.visible, 1});
    const int32_t top = track.y + track.height * bar.position / rows;
    const int32_t length = std::min(track.height * bar.visible / rows, track.Bottom() - 1 - top);
    if (length < 1) return std::nullopt;

    const ColorArgb brass = bar.isPressed ? ColorArgb(240, 130, 0) : ColorArgb(255, 178, 16);
    Outline(g,
            {track.x + 1, top + 1, track.width - 2, length - 1},
            bar.isFramed ? brass : Palette::ScrollThumbRim);
    Outline(
        g, {track.x + 2, top + 2, track.width - 4, length - 3}, bar.isFramed ? brass : Palette::ScrollThumb);
    return Thumb{top, length};
}

// One widget

MainView::Region MainView::DrawWidgetCore(Graphics2D* g, Widget widget) {
    if (!AcceptsRegions()) return nullptr;
    if (widget.type == RegionType::Confirm && FlashesRows())
        widget.AddFlags(int32_t{LayoutOptions::OwnPressesOnly} | RegionOption::Flash);
    if (g) DrawOwnPicture(*g, widget);

    const bool isOutOfReach = IsDrawnCovered() && widget.type != RegionType::MenuTab;
    if (isOutOfReach || widget.Has(RegionOption::DrawOnly)) return nullptr;
    if (widget.value < 0 && vorel::GameConfig::LoggingEnabled)
        throw vorel::Error("a widget has the negative value " + std::to_string(widget.value));
    if (!g) return RecordRegion(nullptr, widget);

    const IntPair origin = {g->GetOriginX(), g->GetOriginY()};
    const DrawingGuard absolute = g->PushOrigin(0, 0);
    widget.area.x += origin.x;
    widget.area.y += origin.y;
    if (widget.options) DrawHighlights(*g, widget, origin);
    return RecordRegion(g, widget);
}

bool MainView::IsDrawnCovered() const {
    return manager.GetCurrent() != manager.GetTop();
}

bool MainView::FlashesRows() const {
    return !manager.IsCurrentScreenId(ScreenId::Title) &&
           !manager.IsCurrentWindowOfKind(WindowKind::Settings);
}

/// A slider and a scroll bar leave the area of their knob in the widget.
void MainView::DrawOwnPicture(Graphics2D& g, Widget& widget) {
    using enum WidgetSprite;
    const IntRect& area = widget.area;
    const IntPair middle = area.Center();
    const bool isHit = WasRegionHitWithValue(widget.type, widget.value);
    const bool isPressed = WasRegionPressedWithValue(widget.type, widget.value);
    switch (widget.type) {
        case RegionType::LeftEndArrow:
            return DrawWidgetImage(g, {area.x + 15, middle.y}, isHit ? LeftArrowPressed : LeftArrow);
        case RegionType::RightEndArrow:
            return DrawWidgetImage(g, {area.Right() - 15, middle.y}, isHit ? RightArrowPressed : RightArrow);
        case RegionType::LeftPager:
            return DrawWidgetImage(g, middle, isPressed ? LeftArrowPressed : LeftArrow);
        case RegionType::RightPager:
            return DrawWidgetImage(g, middle, isPressed ? RightArrowPressed : RightArrow);
        case RegionType::Slider:
            return DrawSlider(g, widget);
        case RegionType::ScrollThumb:
        case RegionType::DoubleThumb:
        case RegionType::ListDrag:
        case RegionType::FramedThumb:
            return DrawListScroller(g, widget);
        default:
            return;
    }
}

void MainView::DrawSlider(Graphics2D& g, Widget& widget) const {
    constexpr size_t GridColumns = 4;
    const IntRect area = widget.area;
    const int32_t top = area.y + (area.height - 4) / 2;
    Fill(g, {area.x + 1, top, area.width - 2, 4}, Palette::Ink);
    Fill(g, {area.x, top + 1, area.width, 2}, Palette::Ink);

    const int32_t steps = widget.options ? widget.options->grid.at(GridColumns) : 1;
    const int32_t stepWidth = steps > 1 ? (area.width - 2) / (steps - 1) : 0;
    const int32_t knobX = area.x + stepWidth * WidgetValueTarget::GetTopValue(RegionGroup::Of(widget.value));
    DrawWidgetImage(g, {knobX, top + 2}, WidgetSprite::Knob);
    widget.area = {knobX - 15, area.y, 32, area.height};
}

void MainView::DrawListScroller(Graphics2D& g, Widget& widget) {
    if (!widget.options) throw vorel::NullError("a scroll bar has no list");
    LayoutOptions& options = *widget.options;
    const int32_t total = options.object.at(0), visible = options.object.at(1);
    const bool isDragged = WasRegionPressedWithValue(widget.type, widget.value) && visible < total;
    if (isDragged) ClearLastConfirmed();
    isListDragged = widget.Has(RegionOption::ListDrag);
    if (widget.type == RegionType::ListDrag) return;

    const IntRect area = widget.area;
    const std::optional<Thumb> thumb =
        DrawScrollBar(g,
                      {.area = area,
                       .position = WidgetValueTarget::GetTopValue(RegionGroup::Of(widget.value)),
                       .total = total,
                       .visible = visible,
                       .isPressed = isDragged,
                       .isFramed = widget.type != RegionType::ScrollThumb});
    if (!thumb) return;
    if (!isDragged) {
        widget.area = {area.x, thumb->top, 5, thumb->length};
        return;
    }

    widget.AddFlags(int32_t{LayoutOptions::Above} | RegionOption::Unclipped);
    widget.area = {area.x - 30, -1000, 125, 2000};  // the finger may stray
    if (visible == 1) {
        options.grid = {area.x + g.GetOriginX(), area.y + g.GetOriginY(), area.width, area.height, 0, total};
        return;
    }
    const float step = static_cast<float>(area.height - thumb->length) / static_cast<float>(total - visible);
    options.stepY = step > 0 ? step : 1;
}

/// The widget's area counts from the view's corner by now; what its options name, from `origin`.
void MainView::DrawHighlights(Graphics2D& g, const Widget& widget, IntPair origin) {
    const bool isSelected = lastConfirmed == vorel::InputEventRecord::MakeKey(widget.type, widget.value);
    if (widget.Has(RegionOption::SelectFirst) && isSelected && !IsPointerDown())
        focusFrames.push_back({widget.area, g.GetZoom()});

    const std::vector<int32_t>& own = widget.options->object;
    const IntRect lit =
        own.size() == 4 ? IntRect{own[0] + origin.x, own[1] + origin.y, own[2], own[3]} : widget.area;
    const auto isChosen = [&] {
        return widget.value != 0 && WidgetValueTarget::GetTopValue(RegionGroup::Of(widget.value)) ==
                                        RegionGroup::IndexOf(widget.value);
    };
    const vorel::ColorGuard color(g);
    if (widget.Has(RegionOption::Pulse) && !isChosen()) {
        const float wave = vorel::DegreeMath::Sin(static_cast<float>(frameCount % 45 * 4));
        const DrawingGuard opacity = g.PushOpacity(static_cast<int32_t>(wave * 96));
        Fill(g, lit, Glow);
    }
    if (widget.Has(RegionOption::Blink)) {
        const auto inset = static_cast<float>(frameCount / 12 % 2);
        const vorel::FloatRect box = widget.area.ToFloatRect();
        g.StrokeRectColored(
            box.x + inset, box.y + inset, box.width - 2 * inset, box.height - 2 * inset, Glow);
    }
    if (widget.Has(RegionOption::Flash) && WasRegionHitWithValue(widget.type, widget.value)) {
        const DrawingGuard light = g.PushBlend(1, 64, 255);
        Fill(g, lit, Palette::White);
    }
}

}  // namespace game
