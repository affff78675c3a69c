/*
 * Draws the pages of a showcase: grids of small captioned drawings that put shapes, clips, masks,
 * transforms, blending, texts, pictures and buttons through the graphics library. Tables pair a
 * caption with a function that draws one exhibit, GetPages gathers the tables into pages, and
 * Page::Draw sets an origin, a font and a colour before it calls each exhibit. Exhibits therefore
 * count from the corner of their own field. Guards take back their change at the end of their
 * scope, while plain settings such as imageTransform stay until they are set again.
 */
#include "tests/showcase/Pages.h"

#include <initializer_list>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/pointer/InputLayer.h"
#include "library/device/screens/WidgetScreen.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/showcase/Pictures.h"

using namespace vorel;

namespace showcase {
namespace {

constexpr ColorArgb Paper(246, 240, 226), Ink(30, 44, 60), Red(214, 72, 60), Green(70, 150, 84),
    Blue(52, 96, 170), Yellow(238, 186, 60);
// Four rows fill a page. Drawings should end at about 46, since Page::Draw puts the caption at 48.
constexpr float FieldHeight = Page::Height / 4;

void FillChequered(Graphics2D& g, float width, float height) {
    // x + y is a multiple of 8, so the remainder is 0 or 8 and the shades alternate: (0, 0) is
    // dark, (8, 0) light. Squares aren't cut at the end: a height of 46 is filled up to 48.
    for (float y = 0; y < height; y += 8)
        for (float x = 0; x < width; x += 8)
            g.FillRectColored(
                x,
                y,
                8,
                8,
                static_cast<int>(x + y) % 16 ? ColorArgb(200, 196, 186) : ColorArgb(120, 126, 136));
}

const std::vector<Exhibit> Shapes = {
    {u"rectangles",
     [](Graphics2D& g) {
         g.FillRectColored(6, 6, 30, 34, Blue);
         g.DrawRectColored(42, 6, 30, 34, Red);
         g.SetColor(Green);
         g.StrokeRect(46, 10, 21, 25);
     }},
    {u"lines",
     [](Graphics2D& g) {
         for (int i = 0; i < 12; ++i) {
             // Twelve spokes 30 degrees apart make a full turn; widths run 1, 2, 3 and colours
             // alternate, so a pair of both comes back only after six spokes.
             const FloatVector2 end = Matrix3x3::Rotation(static_cast<float>(i) * 30).TransformPoint(19, 0);
             g.DrawLineColored(
                 40, 23, 40 + end.x, 23 + end.y, static_cast<float>(i % 3 + 1), i % 2 ? Ink : Red);
         }
     }},
    {u"triangles",
     [](Graphics2D& g) {
         g.SetColor(Yellow);
         g.FillTriangle(6, 40, 40, 40, 23, 6);
         g.SetColor(Blue);
         // Its corners wind the other way round from the yellow one's, so a renderer that drops
         // triangles by their winding would lose one of the two.
         g.FillTriangle(40, 6, 74, 6, 57, 40);
     }},
    {u"rounded",
     [](Graphics2D& g) {
         g.FillRoundRect(6, 6, 68, 34, 10, Ink);
         // Two units in on each side and with a radius smaller by the same two, so the border is
         // equally thick round the corners.
         g.FillRoundRect(8, 8, 64, 30, 8, Yellow);
     }},
    {u"sectors",
     [](Graphics2D& g) {
         g.FillArcColored(6, 6, 34, 34, 30, 300, Yellow);
         g.FillArcColored(44, 10, 30, 26, 0, 360, Green);
     }},
    {u"arcs",
     [](Graphics2D& g) {
         g.SetColor(Red);
         g.DrawArc(6, 6, 34, 34, 0, 360, 3);
         g.SetColor(Ink);
         g.DrawArc(42, 6, 34, 34, 45, 270, 0);
         g.DrawArc(48, 12, 22, 22, -45, 180, 5);
     }},
    {u"on half pixels",
     [](Graphics2D& g) {
         for (int i = 0; i < 8; ++i) {
             // 8.25 is exact in binary, so each bar ends precisely where the next begins: 6,
             // 14.25, 22.5 and so on. A seam would come from the drawing, not from these numbers.
             const float place = 6 + static_cast<float>(i) * 8.25f;
             g.FillRectColored(place, 6, 8.25f, 34, i % 2 ? Red : Yellow);  // without a gap
         }
     }},
    {u"mesh",
     [](Graphics2D& g) {
         const Graphics2D::MeshCorner corners[] = {
             {{0, 34}, {}, Red}, {{34, 34}, {}, Yellow}, {{17, 0}, {}, Blue}, {{51, 0}, {}, Green}};
         // Both triangles share the edge between corners 1 and 2, so four corners make a
         // parallelogram, and the colours have to meet along that edge without a seam.
         const uint32_t triangles[] = {0, 1, 2, 1, 3, 2};
         g.DrawTexturedMesh(nullptr, 14, 6, corners, triangles);
     }},
};

const std::vector<Exhibit> Clips = {
    {u"clip",
     [](Graphics2D& g) {
         const DrawingGuard clip = g.ClipRect(10, 10, 40, 26);
         FillChequered(g, 80, 46);
         g.DrawImage(GetSign(), 36, 20);
     }},
    {u"clip in a clip",
     [](Graphics2D& g) {
         const DrawingGuard outer = g.ClipRect(6, 6, 50, 34);
         g.FillRectColored(0, 0, 80, 60, Yellow);
         // Clips have to intersect: only 30 to 56 across and 20 to 40 down may turn blue. A clip
         // that replaced the outer one would let blue run on to 80.
         const DrawingGuard inner = g.ClipRect(30, 20, 50, 34);
         g.FillRectColored(0, 0, 80, 60, Blue);
     }},
    {u"text in a clip",
     [](Graphics2D& g) {
         const DrawingGuard clip = g.ClipRect(8, 16, 60, 9);
         g.FillRectColored(0, 0, 80, 60, Yellow);
         const DrawingGuard size = g.PushFontSize(16);
         g.DrawString(u"Concourse", 4, 12);
     }},
    {u"turned in a clip",
     [](Graphics2D& g) {
         const DrawingGuard clip = g.ClipRect(12, 8, 30, 30);
         const DrawingGuard turned = g.PushTransform(Matrix3x3::Rotation(20, 15, 15));
         g.FillRectColored(12, 8, 30, 30, Green);
     }},
    {u"draw area",
     [](Graphics2D& g) {
         const DrawingGuard area = g.PushDrawArea({18, 6, 40, 12});
         g.DrawImage(GetSign(), 6, 6);
         g.imageTransform = 1;
         g.DrawImage(GetSign(), 46, 6);
         // No guard resets this; left at 1, it would mirror the pictures of later exhibits too.
         g.imageTransform = 0;
     }},
    {u"origin",
     [](Graphics2D& g) {
         g.FillRectColored(6, 6, 20, 20, Red);
         const DrawingGuard origin = g.PushOriginBy(10, 10);
         g.FillRectColored(6, 6, 20, 20, Yellow);
     }},
    {u"draw area, turned",
     [](Graphics2D& g) {
         const DrawingGuard area = g.PushDrawArea({0, 0, 80, 24});
         // Mirroring or turning by 90 degrees about the picture's corner puts the picture to the
         // left of x, so both places are right edges: 34 gives 10 to 34 for a width of 24. The
         // area ends at 24 and cuts off the lower part.
         for (const auto& [matrix, x] :
              {std::pair(Matrix3x3::ScalingAbout(-1, 1), 34.0f), {Matrix3x3::Rotation(90), 66}}) {
             const DrawingGuard turned = g.PushTransform(matrix);
             g.DrawImage(GetSign(), x, 10);
         }
     }},
};

void FillStriped(Graphics2D& g) {
    for (int i = 0; i < 12; ++i) g.FillRectColored(0, static_cast<float>(i) * 4, 80, 4, i % 2 ? Red : Blue);
}

const std::vector<Exhibit> Masks = {
    {u"round",
     [](Graphics2D& g) {
         const DrawingGuard mask = g.BeginStencilMask(true);
         g.FillArc(20, 4, 40, 40, 0, 360);
         // What is drawn before this call shapes the mask; what follows shows through it, until
         // the guard ends.
         g.EndStencilMask();
         g.FillRectColored(0, 0, 80, 46, Yellow);
         g.DrawImage(GetSign(), 38, 22);
         g.DrawString(u"Concourse", 12, 10);
     }},
    {u"clip with holes",
     [](Graphics2D& g) {
         const DrawingGuard clip = g.ClipRect(6, 6, 68, 34);
         const DrawingGuard mask = g.BeginStencilMask(false);
         // With false here and at the beginning, the shapes are taken out of what shows rather
         // than added to it. The clip still holds outside them.
         g.SetStencilWriteMode(false);
         g.FillArc(12, 11, 24, 24, 0, 360);
         g.FillTriangle(42, 34, 68, 34, 55, 12);
         g.EndStencilMask();
         FillStriped(g);
     }},
    {u"of letters",
     [](Graphics2D& g) {
         const DrawingGuard mask = g.BeginStencilMask(true);
         const DrawingGuard size = g.PushFontSize(36);
         g.DrawString(u"Gate", 40, 23, Anchor::Center);
         g.EndStencilMask();
         FillStriped(g);
     }},
    {u"of a picture",
     [](Graphics2D& g) {
         const DrawingGuard mask = g.BeginStencilMask(true);
         g.DrawRegionScaled(GetSign(), {20, 4, 40, 40}, {0, 0, 24, 24});
         g.EndStencilMask();
         FillStriped(g);
     }},
    {u"sorted in a batch",
     [](Graphics2D& g) {
         g.BeginBatch();
         {
             // The block ends the mask before the yellow bar is drawn, which would otherwise be
             // cut to the rounded shape.
             const DrawingGuard mask = g.BeginStencilMask(true);
             g.FillRoundRect(6, 12, 68, 22, 11);
             g.EndStencilMask();
             g.SetDepthOffset(1);
             FillStriped(g);
         }
         g.SetDepthOffset(0);
         g.FillRectColored(28, 4, 24, 38, Yellow);
         g.EndBatch();
     }},
};

const std::vector<Exhibit> Transforms = {
    {u"turned",
     [](Graphics2D& g) {
         // The pivot counts from each square's own corner: (10, 10) is the middle of a 20 by 20
         // square wherever it stands, so the row keeps its spacing.
         for (int i = 0; i < 3; ++i) {
             const DrawingGuard turned =
                 g.PushTransform(Matrix3x3::Rotation(static_cast<float>(i) * 30, 10, 10));
             g.FillRectColored(6 + static_cast<float>(i) * 25, 12, 20, 20, Blue);
         }
     }},
    {u"turned pictures",
     [](Graphics2D& g) {
         for (int i = 0; i < 3; ++i) {
             const DrawingGuard turned =
                 g.PushTransform(Matrix3x3::Rotation(static_cast<float>(i) * 40 + 10, 12, 12));
             g.DrawImage(GetSign(), 2 + static_cast<float>(i) * 26, 10);
         }
     }},
    {u"scaled",
     [](Graphics2D& g) {
         for (const float scale : {0.5f, 1.0f, 1.5f}) {
             const DrawingGuard scaled = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
             g.DrawImage(GetSign(), scale * 32 - 14, 4);
         }
     }},
    {u"scaled text",
     [](Graphics2D& g) {
         float y = 4;
         for (const float scale : {0.7f, 1.0f, 1.4f}) {
             const DrawingGuard scaled = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
             g.DrawString(u"Platform", 6, y);
             // The next line moves down by the scaled height, since y itself isn't scaled: 4,
             // 12.4, 24.4.
             y += 12 * scale;
         }
     }},
    {u"turned as a whole",
     [](Graphics2D& g) {
         const DrawingGuard turned = g.PushTransform(Matrix3x3::Rotation(-12, 30, 15));
         float x = 10, y = 8;
         // Makes the turn count for everything drawn after it as one piece, about the panel's
         // middle, (30, 15); without it each figure would turn about a point of its own.
         const DrawingGuard whole = g.PushLocalTransform(x, y);
         g.FillRoundRect(x, y, 60, 30, 6, Ink);
         g.FillRectColored(x + 4, y + 4, 24, 22, Yellow);
         g.DrawImage(GetSign(), x + 32, y + 3);
     }},
    {u"mirrored",
     [](Graphics2D& g) {
         for (const int32_t mode : {0, 1, 2}) {
             g.imageTransform = mode;
             g.DrawImage(GetSign(), 2 + static_cast<float>(mode) * 26, 10);
         }
         g.imageTransform = 0;
     }},
    {u"both, quarter turn",
     [](Graphics2D& g) {
         for (const int32_t mode : {3, 4}) {
             g.imageTransform = mode;
             g.DrawImage(GetSign(), static_cast<float>(mode) * 30 - 80, 10);
         }
         g.imageTransform = 0;
     }},
    {u"mirrored cells",
     [](Graphics2D& g) {
         g.imageTransform = 1;
         g.DrawImage(GetMosaic(), 16, 7);
         g.imageTransform = 0;
     }},
};

// A plain rectangle, a picture and a round shape, since a blend or filter has to work alike on
// each of these kinds of drawing.
void DrawThree(Graphics2D& g) {
    g.FillRectColored(4, 8, 22, 30, Red);
    g.DrawImage(GetSign(), 28, 11);
    g.FillArcColored(54, 11, 24, 24, 0, 360, Yellow);
}

/// The same three things on the same ground, under each kind of blending.
template <int32_t Mode, int32_t Alpha, int32_t Extra>
void DrawBlended(Graphics2D& g) {
    FillChequered(g, 80, 46);
    const DrawingGuard blend = g.PushBlend(Mode, Alpha, Extra);
    DrawThree(g);
}

// The settings are template parameters, so a row of the table can name a plain function. Color is
// signed and template arguments may not narrow, hence the casts for values from 0x80000000 up.
template <int32_t Type, int32_t Color>
void DrawFiltered(Graphics2D& g) {
    FillChequered(g, 80, 46);
    const DrawingGuard filter = g.PushColorFilter(Type, ColorArgb(Color));
    DrawThree(g);
}

const std::vector<Exhibit> Blends = {
    {u"as it is", DrawBlended<0, 255, 255>},
    {u"half", DrawBlended<1, 128, 127>},
    {u"grey", DrawFiltered<3, 0>},
    {u"darkened", DrawBlended<0, 128, 255>},
    {u"light added", DrawBlended<1, 200, 255>},
    {u"light taken away", DrawBlended<2, 200, 255>},
    {u"tinted", DrawFiltered<1, static_cast<int32_t>(0x80FFFFFF)>},
    {u"multiplied", DrawFiltered<2, static_cast<int32_t>(0xFFFFB060)>},
};

template <int32_t Size>
void DrawScripts(Graphics2D& g) {
    const DrawingGuard size = g.PushFontSize(Size);
    float y = 2;
    for (const Text& text : {Text(u"Next train: platform 4"),
                             Text(u"Следующий поезд: путь 4"),
                             Text(u"Επόμενο τρένο: γραμμή 4"),
                             Text(u"次の電車は四番線です")}) {
        g.DrawString(text, 6, y);
        // Four lines have to end above the caption: at size 10 they start at 2, 13, 24 and 35.
        y += static_cast<float>(Size) + 1;
    }
}

const std::vector<Exhibit> Scripts = {
    {u"size 8", DrawScripts<8>},
    {u"size 10", DrawScripts<10>},
    {u"anchors",
     [](Graphics2D& g) {
         // Hair lines cross at the anchor points, so a text that hangs on the wrong side or off
         // its point is easy to see.
         for (const float x : {6.0f, 80.0f, 154.0f}) g.FillRectColored(x, 2, 0.5f, 44, Red);
         g.FillRectColored(6, 24, 148, 0.5f, Red);
         g.DrawString(u"left top", 6, 24);
         g.DrawString(u"left bottom", 6, 24, Anchor::Left | Anchor::Bottom);
         g.DrawString(u"centre", 80, 24, Anchor::Center);
         g.DrawString(u"right top", 154, 24, Anchor::Right | Anchor::Top);
         g.DrawString(u"right bottom", 154, 24, Anchor::Right | Anchor::Bottom);
     }},
    {u"in a box",
     [](Graphics2D& g) {
         for (const float width : {148.0f, 90.0f, 50.0f}) {
             const float y = width < 60 ? 32 : width < 100 ? 18 : 4;
             g.DrawRectColored(6, y, width, 12, Blue);
             g.DrawStringInBox(u"Wait behind the yellow line", 6, y, width, Anchor::LeftTop);
         }
     }},
    {u"outlined and shadowed",
     [](Graphics2D& g) {
         FillChequered(g, 160, 46);
         g.SetColor(Paper);
         Graphics2D::SetOutlineWidth(0.5f);  // as the game has it
         g.DrawStringOutlined(u"Outlined", 6, 6, Ink);
         g.DrawStringShadowed(u"Shadowed", 80, 6, Ink);
         const DrawingGuard size = g.PushFontSize(16);
         g.DrawStringOutlined(u"Outlined", 6, 24, Red);
         g.DrawStringShadowed(u"Shadow", 80, 24, Ink);
         // The width is static, not part of g, and no guard restores it: without this line, 0.5
         // would reach later exhibits.
         Graphics2D::SetOutlineWidth(1);
     }},
    {u"bold and large",
     [](Graphics2D& g) {
         TextStyle style = g.GetTextStyle();
         style.SetFontSize(12);
         style.SetFontStyle(TextStyle::Weight::Bold);
         {
             const DrawingGuard bold = g.PushTextStyle(style);
             g.DrawString(u"Departures", 6, 2);
         }
         style.SetFontSize(24);
         // The style still carries the bold from above.
         style.SetFontStyle(TextStyle::Weight::Normal);
         const DrawingGuard large = g.PushTextStyle(style);
         g.DrawString(u"Concourse", 6, 16);
     }},
};

const std::vector<Exhibit> Pictures = {
    {u"own and on the atlas",
     [](Graphics2D& g) {
         g.DrawImage(GetSign(), 10, 10);
         g.DrawImage(GetSignOnAtlas(), 44, 10);
     }},
    {u"a tile, larger",
     [](Graphics2D& g) {
         g.DrawRegionScaled(GetTiles(), {6, 6, 33, 33}, {0, 0, 16, 16});
         g.DrawRegionScaled(GetTiles(), {42, 6, 33, 33}, {16, 16, 16, 16});
     }},
    {u"regions",
     [](Graphics2D& g) {
         g.DrawRegion(GetSign(), 8, 10, {0, 0, 12, 24});
         g.DrawRegion(GetSign(), 24, 10, {12, 0, 12, 24});
         g.DrawRegionScaled(GetSignOnAtlas(), {42, 6, 36, 36}, {8, 4, 12, 12});
     }},
    {u"cells",
     [](Graphics2D& g) {
         g.DrawImage(GetMosaic(), 4, 7);
         g.DrawRegion(GetMosaic(), 58, 15, {16, 0, 16, 16});
     }},
    {u"neighbours",
     [](Graphics2D& g) {
         for (int i = 0; i < 12; ++i)  // no gap between them
             g.DrawRegionScaled(
                 GetTiles(),
                 {6 + static_cast<float>(i % 4) * 16.3f, 6 + static_cast<float>(i / 4) * 11.7f, 16.3f, 11.7f},
                 {0, 0, 16, 16});
     }},
    {u"sectors",
     [](Graphics2D& g) {
         g.DrawImageSector(GetSign(), 4, 10, 90, -250);
         g.DrawImageSector(GetSignOnAtlas(), 28, 10, 20, 60);
         g.DrawImageSector(GetSign(), 54, 10, 45, 360);
     }},
    {u"over and over",
     [](Graphics2D& g) {
         // Made at the first drawing and kept, so later ones don't create the texture again.
         static const Ref<ImageTexture> image = [] {
             const auto tile = ImageTexture::Create(8, 8);
             tile->Fill(Blue);
             tile->FillRect({0, 0, 4, 4}, Yellow);
             tile->SetFilterMode(Filter::Point);
             return tile;
         }();
         // The region is larger than the 8 by 8 tile, which therefore repeats eight times across
         // and four and a quarter times down.
         g.DrawRegionMesh(image, 8, 6, {0, 0, 64, 34});
     }},
    {u"text on a picture",
     [](Graphics2D& g) {
         g.DrawImage(GetPlate(), 4, 4);
         g.DrawRegionScaled(GetPlate(), {26, 22, 50, 25}, {0, 0, 40, 20});
     }},
};

// Nothing here creates one: the using lines make the members public, so they can be called through
// this name.
struct Windows : WidgetScreen {  // lends the look of its buttons
    using WidgetScreen::DrawBar, WidgetScreen::DrawButton, WidgetScreen::DrawPanel, WidgetScreen::Look;
};

/// Shows that it is pressed where the page is drawn in a view.
void DrawLiveButton(Graphics2D& g, const Text& label, int32_t x, int32_t y) {
    constexpr int32_t Width = 70, Height = 16, Type = 1;
    InputEvents* const view = InputLayer::GetDrawingView();
    // Tells the buttons apart by their place. It counts from the field's corner, not the page's,
    // so live buttons in different exhibits need different places too.
    const int32_t value = y * Page::Width + x;
    // Asked before this drawing adds its region, so the press belongs to one added earlier.
    // Without a view the button stays plain and takes no touch.
    const bool isPressed = view && view->WasRegionPressedWithValue(Type, value);
    Windows::DrawButton(g, label, x, y, Width, isPressed ? Windows::Look::Chosen : Windows::Look::Plain);
    // The region isn't shifted by the drawing origin, so that is added here: with an origin of
    // (160, 48), a button at (6, 6) gets its region at (166, 54).
    const FloatVector2 origin = g.GetOrigin();
    if (view)
        view->AddTouchRegion(
            Type, x + TruncateToInt(origin.x), y + TruncateToInt(origin.y), Width, Height, value);
}

/// Animations of the common pack by their numbers, in a row.
void DrawRow(Graphics2D& g, std::initializer_list<int32_t> numbers, float pitch, float scale) {
    // Shrinks each picture about its own anchor, so the pitch isn't scaled: five at 32 stand at
    // 16, 48, 80, 112 and 144.
    const DrawingGuard scaled = g.PushTransform(Matrix3x3::ScalingAbout(scale, scale));
    float x = pitch / 2;
    for (const int32_t number : numbers) {
        AnchoredImageDrawing::GetPattern(number)->DrawAnchoredAtTime(g, x, 23, 0, Anchor::Center);
        x += pitch;
    }
}

const std::vector<Exhibit> Buttons = {
    {u"in windows",
     [](Graphics2D& g) {
         DrawLiveButton(g, u"Build", 6, 6);
         Windows::DrawButton(g, u"Sell", 84, 6, 70, Windows::Look::Chosen);
         DrawLiveButton(g, u"Lost property office", 6, 28);
         Windows::DrawBar(g, 82, 26, 74, Windows::Look::Marked);
         DrawLiveButton(g, u"Rent", 84, 28);
     }},
    {u"a window",
     [](Graphics2D& g) {
         Windows::DrawPanel(g, {14, 10, 132, 28}, u"Timetable");
     }},
    {u"round the screen",
     [](Graphics2D& g) {
         using namespace CommonPattern;
         DrawRow(g, {Language, Transfer, TransferSigns, Settings, Help}, 32, 0.5f);
     }},
    {u"account",
     [](Graphics2D& g) {
         using namespace CommonPattern;
         DrawRow(g, {Account, SignedIn, SignedOut}, 52, 0.5f);
     }},
    {u"keys and pad",
     [](Graphics2D& g) {
         const DrawingGuard small = g.PushTransform(Matrix3x3::ScalingAbout(0.25f, 0.25f));
         for (int32_t code = 0; code < 16; ++code)
             AnchoredImageDrawing::DrawIconForced(g,
                                                  14 + static_cast<float>(code % 8) * 19,
                                                  13 + static_cast<float>(code / 8) * 20,
                                                  code,
                                                  0,
                                                  false,
                                                  true);
     }},
    {u"to a page of the web",
     [](Graphics2D& g) {
         AnchoredImageDrawing::DrawLinkButton(g, 10, 8, Anchor::LeftTop);
         AnchoredImageDrawing::DrawLabelledLinkButton(g, 60, 8, false, Anchor::LeftTop);
     }},
};

}  // namespace

void Page::Draw(Graphics2D& g) const {
    g.ClearTarget(Paper);
    // A field of 160 takes the room of two of 80, so wide pages have half as many columns.
    const int columns = Width / fieldWidth;
    for (size_t i = 0; i < exhibits.size(); ++i) {
        // Fills row by row: with four columns, exhibit 6 goes to column 2 of row 1, both counted
        // from 0.
        const int column = static_cast<int>(i) % columns, row = static_cast<int>(i) / columns;
        const DrawingGuard origin =
            g.PushOriginBy(static_cast<float>(column * fieldWidth), static_cast<float>(row) * FieldHeight);
        const DrawingGuard font = g.PushFontSize(10);
        // An exhibit may leave another colour behind, so ink is set before each one and again for
        // its caption.
        g.SetColor(Ink);
        exhibits[i].draw(g);

        const DrawingGuard small = g.PushFontSize(7);
        g.SetColor(Ink);
        g.DrawString(exhibits[i].name, static_cast<float>(fieldWidth) / 2, 48, Anchor::HCenter | Anchor::Top);
    }
}

const std::vector<Page>& GetPages() {
    // Built at the first call, by which time the tables above must exist, so it must not be called
    // while other files' globals are still being set up. A page's field width has to suit its
    // table, as some exhibits draw up to 154.
    static const std::vector<Page> pages = {
        {"shapes", 80, Shapes},
        {"clips", 80, Clips},
        {"masks", 80, Masks},
        {"transforms", 80, Transforms},
        {"blends", 80, Blends},
        {"texts", 160, Scripts},
        {"pictures", 80, Pictures},
        {"buttons", 160, Buttons},
    };
    return pages;
}

}  // namespace showcase
