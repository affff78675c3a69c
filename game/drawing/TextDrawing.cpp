/*
 * Draws texts at points, in boxes, in frames and in columns, and measures them. Graphics2D and
 * TextBox do the drawing itself; the functions here first settle colour, font and place. Outlined
 * text in a box and the lines of a column come down to a point, which goes on to DrawTextOutlined
 * or DrawTextColoured. A font pushed through a DrawingGuard lasts until the function returns,
 * while a colour that is set stays in the Graphics2D for whatever is drawn next.
 */
#include "game/drawing/TextDrawing.h"

#include "game/drawing/BoldFace.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"
#include "library/text/languages/TextResources.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::Text;

namespace {

// AnchorOffsetInt gives the corner of a box that is anchored at a point, so subtracting the corner
// found for (0, 0) goes the other way, from the corner to the anchor's point. For a box of 100 by
// 40 at (10, 20) and a centred anchor, the offset is (-50, -20) and the point (60, 40).
IntPair GetAnchorPoint(const IntRect& box, int32_t anchor) {
    return IntPair{box.x, box.y} - Graphics2D::AnchorOffsetInt(0, 0, box.width, box.height, anchor);
}

/// Such as "<i=coin>"; empty: the text has none.
Text FindIconTag(const Text& text) {
    if (text.IsNull()) return u"";
    // Finds the first tag only. In "Pay <i=coin> 5" it begins at 4 and its bracket is at 11; the
    // end of Substring is exclusive, so 12 takes the bracket along.
    const int32_t begin = text.IndexOf(u"<i=");
    const int32_t end = begin < 0 ? -1 : text.IndexOf(u'>', begin);
    return end < 0 ? u"" : text.Substring(begin, end + 1);
}

}  // namespace

void DrawTextColoured(Graphics2D& g, const Text& text, int x, int y, int32_t anchor, ColorArgb color) {
    g.SetColor(color);
    g.DrawString(text, x, y, anchor);
}

void DrawTextOutlined(Graphics2D& g, const Text& text, int x, int y, int32_t anchor, ColorArgb color,
                      ColorArgb outline) {
    const DrawingGuard font = PushBoldFace(g);
    g.SetColor(color);
    g.DrawStringOutlined(text, x, y, outline, anchor);
}

void DrawTextOutlinedInBox(Graphics2D& g, const Text& text, const IntRect& box, int32_t anchor,
                           ColorArgb color, ColorArgb outline) {
    // The same anchor picks the point and places the text on it, so a right anchor makes the text
    // end at the box's right edge.
    const IntPair point = GetAnchorPoint(box, anchor);
    DrawTextOutlined(g, text, point.x, point.y, anchor, color, outline);
}

void DrawTextOutlinedShifted(Graphics2D& g, const Text& text, const IntRect& box, int32_t anchor,
                             ColorArgb outline) {
    const IntPair corner = Graphics2D::AnchorOffsetInt(box.x, box.y, box.width, box.height, anchor);
    g.DrawStringOutlined(text, corner.x, corner.y, outline, anchor);
}

void DrawOutlinedTextWithStyle(Graphics2D& g, const vorel::TextStyle& style, const Text& text, int x, int y,
                               ColorArgb outline) {
    const DrawingGuard font = g.PushTextStyle(style);
    g.DrawStringOutlined(text, x, y, outline);
}

void DrawSplitOutlinedText(Graphics2D& g, const Text& text, int x, int y, ColorArgb outline, int32_t anchor) {
    const DrawingGuard font = PushBoldFace(g);
    // The tag is looked for in the translation, as that is the text which will be seen and it may
    // hold the icon elsewhere.
    const Text translated = vorel::TextResources::Translate(text);
    const Text icon = FindIconTag(translated);
    if (icon.IsEmpty()) return g.DrawStringOutlined(text, x, y, outline, anchor);

    // Measured after the bold face is pushed, so that the width is that of the drawn letters. With
    // a width of 40 and x = 100, half is 21: the icon starts at 79 and the rest ends at 121, which
    // leaves 2 units more than the text needs.
    const int half = g.StringWidth(text) / 2 + 1;
    const int32_t vertical = anchor & Anchor::VerticalMask;
    g.DrawString(icon, x - half, y, Anchor::Left | vertical);
    g.DrawStringOutlined(translated.Replace(icon, u""), x + half, y, outline, Anchor::Right | vertical);
}

void DrawTextInBox(Graphics2D& g, const Text& text, const IntRect& box, int32_t anchor, int lineSpacing) {
    if (text.IsNullOrEmpty()) return;
    vorel::TextBox::DrawTextInBox(
        g, text, box.x, box.y, box.width, box.height, g.GetColor(), lineSpacing, anchor);
}

void DrawTextInBoxColoured(Graphics2D& g, const Text& text, const IntRect& box, int32_t anchor,
                           ColorArgb color, int lineSpacing) {
    // Has to come first, because DrawTextInBox takes its colour from the Graphics2D.
    g.SetColor(color);
    DrawTextInBox(g, text, box, anchor, lineSpacing);
}

void DrawTextAt(Graphics2D& g, const Text& text, int x, int y, int32_t anchor, int lineSpacing) {
    // Width and height are both without a limit, so that the box gives no cause to shrink or wrap
    // the text.
    constexpr int Unlimited = static_cast<int>(vorel::TextBox::Unlimited);
    DrawTextInBox(g, text, {x, y, Unlimited, Unlimited}, anchor, lineSpacing);
}

void DrawFramedCentredText(Graphics2D& g, const Text& text, ColorArgb color, const IntRect& box,
                           FrameColors frame) {
    DrawLayeredFrame(g, box, frame);
    DrawTextColoured(g, text, box.Center().x, box.Center().y, Anchor::Center, color);
}

void DrawFramedCentredMarkupText(Graphics2D& g, const Text& text, ColorArgb color, const IntRect& box,
                                 FrameColors frame) {
    DrawLayeredFrame(g, box, frame);
    // Set after the frame, so that a colour used for drawing the frame can't reach the text.
    g.SetColor(color);
    g.DrawMarkupString(text, box.Center().x, box.Center().y, Anchor::Center);
}

void DrawTextLines(Graphics2D& g, std::span<const Text> lines, const Column& column, ColorArgb color,
                   int fontSize) {
    const DrawingGuard font = g.PushFontSize(fontSize);
    for (int i = 0; i < std::ssize(lines); ++i)
        DrawTextColoured(g, lines[i], column.x, column.GetY(i), column.anchor, color);
}

void DrawTextLinesColoured(Graphics2D& g, std::span<const Text> lines, const Column& column,
                           std::span<const ColorArgb> colors, int fontSize) {
    const DrawingGuard font = g.PushFontSize(fontSize);
    // The shorter of the two spans ends the loop: five lines with three colours draw three lines.
    for (int i = 0; i < std::ssize(lines) && i < std::ssize(colors); ++i)
        DrawTextColoured(g, lines[i], column.x, column.GetY(i), column.anchor, colors[i]);
}

void DrawRules(Graphics2D& g, int count, const Column& column, int width, ColorArgb color) {
    // Both ends belong to the line, hence the -1: from x = 10 with a width of 50 it runs to 59.
    for (int i = 0; i < count; ++i)
        FrameDraw::Line(g, {column.x, column.GetY(i)}, {column.x + width - 1, column.GetY(i)}, color);
}

void SetFontSize(Graphics2D& g, vorel::TextStyle& style, int size) {
    if (size < 0) return;
    style.SetFontSize(size);
    g.SetTextStyle(style);
}

int TextWidth(const Graphics2D& g, const Text& text) {
    return g.StringWidth(text);
}

bool IsHalfWidthChar(char16_t unit) {
    // Both ranges include their ends: printable ASCII, and the half-width Katakana forms of
    // Unicode with their punctuation. TextWidthUnits counts by this, so two Latin letters and one
    // Kanji make 4.
    const bool isAscii = unit >= u' ' && unit <= u'~';
    const bool isNarrowKana = unit >= u'\uFF61' && unit <= u'\uFF9F';
    return isAscii || isNarrowKana;
}

int TextWidthUnits(const Text& text) {
    int units = 0;
    for (const char16_t unit : text.View()) units += IsHalfWidthChar(unit) ? 1 : 2;
    return units;
}

}  // namespace game
