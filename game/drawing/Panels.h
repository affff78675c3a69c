#pragma once

#include <cstdint>

#include "game/drawing/FrameDraw.h"
#include "game/drawing/Palette.h"
#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
class LibraryScreen;
}  // namespace vorel

namespace game {

// Window bodies

enum class WindowStyle { Large, Message, Dialog, Plain };
vorel::IntPair GetWindowSize(WindowStyle style);

namespace TitleFlag {
constexpr int32_t None = 0;
constexpr int32_t CloseButton = 1;  // presses the right command key
constexpr int32_t Still = 2;        // neither slides nor fades
}  // namespace TitleFlag

/// In the middle of the view, `drop` lower. Leaves the origin at its upper left corner.
void DrawWindowPanel(vorel::Graphics2D& g, WindowStyle style, const vorel::Text& title, int drop, int alpha,
                     int32_t flags);

// These move the origin to the upper left corner of a box in a band across the view, and answer that corner.

vorel::IntPair PlaceRegionAligned(vorel::Graphics2D& g, vorel::IntPair size, int top, int bandHeight,
                                  int32_t align);
vorel::IntPair PlaceRegionCentred(vorel::Graphics2D& g, vorel::IntPair size, int top, int bandHeight);
/// In the middle of the view, `top` lower.
vorel::IntPair PlaceRegionBelowBar(vorel::Graphics2D& g, vorel::IntPair size, int top);
/// In the middle of all that lies below the play screen's bar, which is the whole view.
vorel::IntPair PlaceRegionAtBottom(vorel::Graphics2D& g, vorel::IntPair size);

// Balloons

/// The point of a balloon, on its lower edge.
struct Tail {
    enum Lean { Right, Left };

    int x;  // from the balloon's left edge
    Lean lean = Right;
};
void DrawFrame(vorel::Graphics2D& g, const vorel::IntRect& box, Tail tail);
/// With a wrapped text, `indent` further right.
void DrawTitledFrame(vorel::Graphics2D& g, const vorel::Text& text, vorel::ColorArgb color,
                     const vorel::IntRect& box, Tail tail, int32_t anchor = vorel::Anchor::Center,
                     int indent = 0);
/// A small balloon as wide as its text, pointing at (x, y).
void DrawLabelText(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, vorel::ColorArgb color);
/// A passenger's `Remark` in a small balloon, pointing at (x, y).
void DrawLabelFromTable(vorel::Graphics2D& g, int32_t remark, int x, int y);
/// Not yet translated; empty for a number that is free.
vorel::Text GetRemarkText(int32_t remark);

// Boxes

void DrawBevelPanel(vorel::Graphics2D& g, const vorel::IntRect& box);
/// In the middle of a layout of 240 x 240, `shiftY` lower.
void DrawCaptionBox(vorel::Graphics2D& g, vorel::IntPair size, int shiftY, const vorel::Text& caption,
                    int captionX = 120);
/// A framed text that is the play screen's button of this number.
void DrawFramedTextButton(vorel::Graphics2D& g, const vorel::Text& text, const vorel::IntRect& box,
                          vorel::ColorArgb color, int32_t button, FrameColors frame);

// Choices. Texts in `Palette::Disabled` keep that colour when they are chosen. They answer the highlight's
// box.

/// Highlighted only while its screen is on top.
vorel::IntRect DrawSelectableText(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int32_t anchor,
                                  bool selected, int margin, const vorel::LibraryScreen& screen,
                                  vorel::ColorArgb selectedColor = Palette::Black);

/// 0 or 1 by turns, ten frames each: how far pointers and balloons bob.
constexpr int Bob(int frames) {
    return frames / 10 % 2;
}
/// Around the box.
void DrawPulsingFrame(vorel::Graphics2D& g, const vorel::IntRect& box, int frames);

// Scroll bars

/// In rows, or in columns.
struct ScrollRange {
    int total, visible, position;
};
void DrawVerticalScrollBar(vorel::Graphics2D& g, const vorel::IntRect& box, const ScrollRange& range,
                           int alpha);
void DrawHorizontalScrollBar(vorel::Graphics2D& g, const vorel::IntRect& box, const ScrollRange& range,
                             int alpha);

// Badges

void DrawCountBadge(vorel::Graphics2D& g, int x, int y, int count, int percent = 100);
enum class BadgeShown { WhenPending, Always };
/// The button at the top of the view that leads to the notices. Answers how many wait.
int DrawPendingRewardBadge(vorel::Graphics2D& g, BadgeShown shown);

// Nothing asks for these now

/// A layered frame of 19 units' height around a text.
void DrawRingedLabel(vorel::Graphics2D& g, const vorel::Text& text, vorel::ColorArgb color, int centreX,
                     int y, int width, FrameColors frame);
/// A bar with a pointer at its right end.
void DrawArrowField(vorel::Graphics2D& g, const vorel::IntRect& box, vorel::ColorArgb color);

// Choices
vorel::IntRect DrawSelectableTextInBox(vorel::Graphics2D& g, const vorel::Text& text, int x, int y, int width,
                                       int32_t anchor, bool selected);

}  // namespace game
