/*
 * Draws the shared pieces of the interface, from window panels, balloons and caption boxes to
 * choices, scroll bars and badges. Nothing is kept here between calls; what can be pressed is
 * handed to MainView::DrawWidget with the box it was drawn in. The placing calls end in
 * PlaceRegionAligned, which sets the origin and leaves it so, and DrawWindowPanel and its callers
 * draw relative to that. Colour outlives a call too: Highlight sets the one in which the text
 * after it appears.
 */
#include "game/drawing/Panels.h"

#include <algorithm>
#include <array>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Remark.h"
#include "game/data/messages/RewardLists.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/ScreenBase.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/BalloonLabel.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::LayoutOptions;
using vorel::Text;

namespace {

struct WindowBody {
    IntPair size;
    int32_t picture;
};
// Rows stand in the order of WindowStyle, which is their index; a new style needs its row at the
// same place.
constexpr EnumArray<WindowStyle, WindowBody, 4> WindowBodies = {
    {{236, 240}, PanelPicture::LargeWindow},
    {{230, 146}, PanelPicture::MessageWindow},
    {{228, 131}, PanelPicture::DialogWindow},
    {{240, 240}, PanelPicture::PlainWindow},
};

/// As a whole; failing that, its first word by itself.
Text TranslateCaption(const Text& caption) {
    const Text text = Localize(caption);
    // A caption that comes back unchanged counts as untranslated. Then the part before the first
    // space is looked up alone and the rest put back, space included: "Shop 3" becomes the
    // translation of "Shop" and " 3". A null or translated text is returned as it is.
    const int32_t space = text.IsNull() || text != caption ? -1 : text.IndexOf(u' ');
    return space < 0 ? text : Localize(text.Substring(0, space)) + text.Substring(space);
}

void Highlight(Graphics2D& g, const IntRect& bar, ColorArgb selectedColor) {
    // Read before the frame is drawn, since that leaves its own colour. The caller must therefore
    // set the text's colour first.
    const bool isDisabled = g.GetColor() == Palette::Disabled;
    DrawLayeredFrame(g, Inset(bar, -1), Palette::ChosenRow);
    g.SetColor(isDisabled ? Palette::Disabled : selectedColor);
}

/// Along a scroll bar of that length. Nothing: all is in sight.
std::optional<MainView::Thumb> FindThumb(const ScrollRange& range, int length) {
    // Past this line, total is above 0, so the division below can't be by zero.
    if (range.visible <= 0 || range.visible >= range.total) return std::nullopt;
    // Track units per row in hundredths, without the two rims. For a length of 102 and 20 rows, 5
    // of them visible, at position 10: scale 500, start 50, wanted 27, so the thumb is {51, 27}.
    const int scale = (length - 2) * 100 / range.total;
    const int start = range.position * scale / 100;
    const int wanted = range.visible * scale / 100 + 2;
    // Cut short so that it ends before the far rim: at position 15 in the same example, start is
    // 75, only 25 units are left, and 27 becomes 25.
    return MainView::Thumb{start + 1, std::max(std::min(wanted, length - 2 - start), 1)};
}

void DrawScrollBar(Graphics2D& g, const IntRect& box, const std::optional<IntRect>& thumb, int alpha) {
    if (alpha <= 0) return;
    const DrawingGuard blend = SetAlpha(g, alpha);
    FillRectColor(g, Inset(box, 1), Palette::ScrollTrack);
    if (thumb) DrawLayeredFrame(g, *thumb, {Palette::ScrollThumbRim, Palette::ScrollThumb});
    DrawRectColor(g, box, Palette::ScrollRim);
}

}  // namespace

IntPair GetWindowSize(WindowStyle style) {
    return WindowBodies[style].size;
}

void DrawWindowPanel(Graphics2D& g, WindowStyle style, const Text& title, int drop, int alpha,
                     int32_t flags) {
    const auto& [size, picture] = WindowBodies[style];
    const bool isStill = flags & TitleFlag::Still;
    // Rests ten units above the middle: in a view 320 high, a dialog of 131 has its top at (320 -
    // 131) / 2 - 10 = 84. A still window ignores drop and alpha.
    PlaceRegionBelowBar(g, size, (isStill ? 0 : drop) - 10);

    const DrawingGuard fade = isStill || alpha >= 255 ? DrawingGuard() : g.PushOpacity(alpha);
    DrawPanelPicture(g, 0, 0, picture);
    DrawTextOutlined(g, title, size.x / 2, 8, Anchor::HCenter);
    if (!(flags & TitleFlag::CloseButton)) return;

    // Picture and region share this box, two units in from the right and upper edges: 212 to 234
    // in a width of 236.
    const IntRect button = {size.x - 24, 2, 22, 22};
    DrawInterfacePicture(g, button.x, button.y, InterfacePicture::CloseButton);
    MainView::DrawWidget(g,
                         RegionType::Button,
                         button,
                         KeyWidgetValue(vorel::VirtualKey::Soft2),
                         LayoutOptionPool::GetOfKind(LayoutOptions::Topmost)->SetPadding(0, 2, 0, 2));
}

// The corner is in view coordinates and replaces the old origin, so earlier shifts don't add up.
// No guard restores it; a caller that needs the old origin must keep it.
IntPair PlaceRegionAligned(Graphics2D& g, IntPair size, int top, int bandHeight, int32_t align) {
    const IntPair corner = AnchorBox(size, {0, top, GetViewSize().x, bandHeight}, align);
    g.SetOrigin(corner.x, corner.y);
    return corner;
}

IntPair PlaceRegionCentred(Graphics2D& g, IntPair size, int top, int bandHeight) {
    return PlaceRegionAligned(g, size, top, bandHeight, Align::Center);
}

IntPair PlaceRegionBelowBar(Graphics2D& g, IntPair size, int top) {
    return PlaceRegionCentred(g, size, top, GetViewSize().y);
}

IntPair PlaceRegionAtBottom(Graphics2D& g, IntPair size) {
    return PlaceRegionBelowBar(g, size, 0);
}

// Nine parts of one picture make the balloon. The sizes of the first and the last fix the inner
// grid lines, and the middle row and column stretch over what is left. The box must be at least as
// large as those two corners together, or the middle gets a negative size.
void DrawFrame(Graphics2D& g, const IntRect& box, Tail tail) {
    constexpr int Slices = 9;
    const vorel::KeyframeSpriteAnimation& balloon = GetPackEntry(Sheet::Interface, InterfacePicture::Balloon);
    const IntRect first = balloon.GetPartBox(0, vorel::AnimationTrack(0));
    const IntRect last = balloon.GetPartBox(Slices - 1, vorel::AnimationTrack(0));
    const std::array xs = {box.x, box.x + first.width, box.Right() - last.width, box.Right()};
    const std::array ys = {box.y, box.y + first.height, box.Bottom() - last.height, box.Bottom()};

    for (int slice = 0; slice < Slices; ++slice) {
        const int column = slice % 3, row = slice / 3;
        DrawImageParts(
            g, xs[column], ys[row], balloon, slice, xs[column + 1] - xs[column], ys[row + 1] - ys[row]);
    }
    // The tails are numbered after the nine slices: 9 for Right, 10 for Left. Drawn last, the tail
    // lies over the lower edge.
    balloon.DrawAtTime(g, box.x + tail.x - 9, box.Bottom() - 3, Slices + tail.lean);
}

void DrawTitledFrame(Graphics2D& g, const Text& text, ColorArgb color, const IntRect& box, Tail tail,
                     int32_t anchor, int indent) {
    DrawFrame(g, box, tail);
    // The indent moves the left edge only; the width shrinks by as much, so the right margin stays
    // at 6.
    const IntRect room = {box.x + 6 + indent, box.y - 1, box.width - 12 - indent, box.height};
    DrawTextInBoxColoured(g, text, room, anchor, color, 4);
}

void DrawLabelText(Graphics2D& g, const Text& text, int x, int y, ColorArgb color) {
    vorel::BalloonLabel(text, color).Draw(g, x, y);
}

void DrawLabelFromTable(Graphics2D& g, int32_t remark, int x, int y) {
    const ColorArgb color = remark == Remark::NoWay ? ColorArgb(255, 56, 56) : Palette::Blue;
    DrawLabelText(g, GetRemarkText(remark), x, y, color);
}

Text GetRemarkText(int32_t remark) {
    switch (remark) {
        case Remark::NoWay:
            return u"No way there!";
        case Remark::Closed:
            return u"Closed now?";
        case Remark::SoldOut:
            return u"Sold out...";
        case Remark::OutOfOrder:
            return u"Out of order...";
        case Remark::LongQueue:
            return u"What a queue!";
        case Remark::NoTime:
            return u"No time!";
        case Remark::Waiting1:
            return u"Any minute...";
        case Remark::Waiting2:
            return u"Is it late?";
        case Remark::Waiting3:
            return u"Nice day.";
        case Remark::Waiting4:
            return u"La la la";
        case Remark::Arrived1:
            return u"Here we are!";
        case Remark::Arrived2:
            return u"At last!";
        case Remark::Arrived3:
            return u"Which way?";
        default:
            return u"";
    }
}

void DrawBevelPanel(Graphics2D& g, const IntRect& box) {
    DrawLayeredFrame(g, box, Palette::ListRow);
}

void DrawCaptionBox(Graphics2D& g, IntPair size, int shiftY, const Text& caption, int captionX) {
    constexpr int Board = 6;  // the title stands on boards, as in the windows
    // Centred on (120, 119): a size of 100 x 60 without a shift starts at (70, 89).
    const int left = 120 - size.x / 2, top = 119 + shiftY - size.y / 2;
    DrawLayeredFrame(
        g, {left - 2, top - 2, size.x + 4, size.y + 5}, {Palette::Ink, Palette::Bottle, Palette::Linen});
    FillRectColor(g, {left, top, size.x, 17}, Palette::Bottle);
    // Boards 5 wide at steps of 6 let a line of the green beneath show between them. The last is
    // cut at the edge: in a width of 100 it starts at 96 and is 4 wide.
    for (int x = left; x < left + size.x; x += Board)
        FillRectColor(g, {x, top, std::min(Board - 1, left + size.x - x), 14}, {48, 108, 85});
    FillRectColor(g, {left - 1, top + 17, size.x + 2, 2}, Palette::Brass);
    DrawTextOutlined(g, TranslateCaption(caption), captionX, top + 3, Anchor::HCenter);
}

void DrawRingedLabel(Graphics2D& g, const Text& text, ColorArgb color, int centreX, int y, int width,
                     FrameColors frame) {
    DrawLayeredFrame(g, {centreX - width / 2, y, width, 19}, frame);
    DrawTextColoured(g, text, centreX, y + 4, Anchor::HCenter, color);
}

void DrawArrowField(Graphics2D& g, const IntRect& box, ColorArgb color) {
    FillRectColor(g, box, color);
    DrawInterfacePicture(g, box.Right() - 4, box.Center().y - 4, InterfacePicture::RowPointer);
}

void DrawFramedTextButton(Graphics2D& g, const Text& text, const IntRect& box, ColorArgb color,
                          int32_t button, FrameColors frame) {
    DrawFramedCentredText(g, text, color, box, frame);
    MainView::DrawWidget(g, RegionType::BoxButton, box, RegionGroup::HudButton | button);
}

IntRect DrawSelectableText(Graphics2D& g, const Text& text, int x, int y, int32_t anchor, bool selected,
                           int margin, const vorel::LibraryScreen& screen, ColorArgb selectedColor) {
    const int width = g.StringWidth(text), height = g.GetTextStyle().GetPixelSize();
    const IntPair corner = Graphics2D::AnchorOffsetInt(x, y, width, height, anchor);
    // Answered whether or not the text is chosen. The painted highlight reaches one unit further
    // on each side.
    const IntRect bar = {corner.x - margin, corner.y - 1, width + 2 * margin, height + 2};
    if (selected && GameScreenManager::GetInstance().IsCurrentScreen(screen))
        Highlight(g, bar, selectedColor);
    g.DrawString(text, corner.x, corner.y);
    return bar;
}

IntRect DrawSelectableTextInBox(Graphics2D& g, const Text& text, int x, int y, int width, int32_t anchor,
                                bool selected) {
    const int height = g.GetTextStyle().GetPixelSize();
    const IntRect bar = {x, y - 1, width, height + 2};
    if (selected) Highlight(g, bar, Palette::Black);
    // Works back from the box's upper left corner to the point that DrawString needs for this
    // anchor. With HCenter and a width of 100 the offset is -50, so the point is x + 50 and the
    // text is centred in the box.
    const IntPair point = IntPair{x, y} - Graphics2D::AnchorOffsetInt(0, 0, width, height, anchor);
    g.DrawString(text, point.x, point.y, anchor);
    return bar;
}

void DrawPulsingFrame(Graphics2D& g, const IntRect& box, int frames) {
    using Palette::Brass, Palette::BrassLight;
    constexpr ColorArgb Hollow;
    // The fifth colour is the fill, which DrawLayeredFrame leaves out when transparent, so the
    // box's content stays visible. In frames 0 to 9 the innermost of the four outlines lies on the
    // box's own edge; in frames 10 to 19 they all lie one unit further out.
    DrawLayeredFrame(g, Inset(box, -3 - Bob(frames)), {BrassLight, Brass, Brass, BrassLight, Hollow});
}

void DrawVerticalScrollBar(Graphics2D& g, const IntRect& box, const ScrollRange& range, int alpha) {
    std::optional<IntRect> place;
    if (const auto thumb = FindThumb(range, box.height))
        place = IntRect{box.x + 1, box.y + thumb->top, box.width - 2, thumb->length};
    DrawScrollBar(g, box, place, alpha);
}

void DrawHorizontalScrollBar(Graphics2D& g, const IntRect& box, const ScrollRange& range, int alpha) {
    std::optional<IntRect> place;
    if (const auto thumb = FindThumb(range, box.width))
        place = IntRect{box.x + thumb->top, box.y + 1, thumb->length, box.height - 2};
    DrawScrollBar(g, box, place, alpha);
}

void DrawCountBadge(Graphics2D& g, int x, int y, int count, int percent) {
    // Keeps the number in place as the badge shrinks: centred on (x + 13, y + 12) at 100 percent,
    // on (x + 7, y + 6) at 50.
    const int radius = 11 * percent / 100;
    DrawSpriteFrame(g, GetPack(Sheet::Interface), x, y, InterfacePicture::CountBadge, 0, percent);
    DrawNumberBox(
        g, count, DigitFont::Normal, x + radius + 2, y + radius + 1, Anchor::Center, percent, Minus::Dropped);
}

int DrawPendingRewardBadge(Graphics2D& g, BadgeShown shown) {
    const int count = GameContext::Instance().rewards.CountUnseen();
    if (count <= 0 && shown == BadgeShown::WhenPending) return count;

    const DrawingGuard origin = g.PushOrigin(0, 0);
    const bool isPlaying = GameScreenManager::GetInstance().IsCurrentScreenId(ScreenId::Field);
    const IntRect button = {isPlaying ? GetViewSize().x - 170 : 5, 15, 27, 16};
    DrawImagePartsAt(g, button.x, button.y, GetPackEntry(Sheet::Marks, Mark::RewardBox), 0, 50);
    if (shown == BadgeShown::Always) DrawPadPrompt(g, button.x + 3, button.y, PadButton::LeftTrigger);
    if (count > 0) DrawCountBadge(g, button.x + 15, 1, count);

    // While the drag area is hit, the box is still drawn but not registered as a button.
    if (!MainView::GetInstance().WasRegionHit(RegionType::DragArea)) {
        MainView::DrawWidget(g,
                             RegionType::Button,
                             button,
                             int32_t{RegionGroup::Shortcut} | Shortcut::Notices,
                             LayoutOptionPool::GetOfKind(LayoutOptions::Topmost)->SetPadding(0, 30, 10, 10));
    }
    return count;
}

}  // namespace game
