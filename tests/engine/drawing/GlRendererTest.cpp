/*
 * Draws small scenes with a GlRenderer on a HiddenCanvas, reads the pixels back and compares them
 * with colours worked out by hand or with a second drawing. Filled makes the pictures and DrawBox
 * turns a box into two triangles for Renderer::Draw. Colours of vertices are premultiplied by
 * their alpha, while those of textures are not, and the expected values depend on this. Several
 * tests change or release something between a draw and the read, since a draw must show the state
 * at the time of its call.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <ostream>
#include <thread>

#include "engine/drawing/GlRenderer.h"
#include "engine/program/Error.h"
#include "tests/AllocationCounter.h"
#include "tests/engine/drawing/HiddenCanvas.h"
#include "tests/engine/drawing/TestFont.h"

using namespace engine;

namespace engine {
// Lets GoogleTest print colours when a check fails; it finds the operator because it stands in the
// namespace of Colour. The channels are single bytes, which would print as characters without the
// casts.
static std::ostream& operator<<(std::ostream& out, Colour colour) {
    return out << '(' << int(colour.red) << ' ' << int(colour.green) << ' ' << int(colour.blue) << ' '
               << int(colour.alpha) << ')';
}
}  // namespace engine

namespace {

constexpr Colour White = {255, 255, 255, 255}, Black = {0, 0, 0, 255}, Red = {255, 0, 0, 255},
                 Green = {0, 255, 0, 255}, Blue = {0, 0, 255, 255};

// Allows one step per channel for rounding: 100 * 127 / 255 is 49.8, which may be stored as 49 or
// 50. The bytes are widened to int before the subtraction, so a negative difference doesn't wrap.
bool IsNear(Colour a, Colour b) {
    return std::abs(a.red - b.red) <= 1 && std::abs(a.green - b.green) <= 1 &&
           std::abs(a.blue - b.blue) <= 1 && std::abs(a.alpha - b.alpha) <= 1;
}

/// `place`: where the texels of `part` go to; turned around its middle.
void DrawBox(Renderer& renderer, Paint paint, const Box& place, Colour colour, const Box& part = {},
             float angle = 0) {
    // A clip equal to Box() counts as not set, which lets tests pass {} as paint. An empty clip
    // can't be asked for through this helper.
    if (paint.clip == Box()) paint.clip = Renderer::NoClip;
    const float middleX = (place.left + place.right) / 2.0f, middleY = (place.top + place.bottom) / 2.0f;
    // Turns the corner around the middle of the box; at angle 0 it stays where it is. With y
    // running down, a positive angle turns clockwise.
    const auto corner = [&](int x, int y, int u, int v) -> Vertex {
        const float dx = x - middleX, dy = y - middleY;
        return {middleX + dx * std::cos(angle) - dy * std::sin(angle),
                middleY + dx * std::sin(angle) + dy * std::cos(angle),
                float(u),
                float(v),
                colour};
    };
    // The corners go round the box from the top left, so the two triangles share the diagonal from
    // corner 0 to corner 2. A place whose left exceeds its right gives a mirrored picture.
    const Vertex vertices[] = {corner(place.left, place.top, part.left, part.top),
                               corner(place.right, place.top, part.right, part.top),
                               corner(place.right, place.bottom, part.right, part.bottom),
                               corner(place.left, place.bottom, part.left, part.bottom)};
    const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    renderer.Draw(paint, vertices, indices);
}

// The colour is written as it is, without multiplying by alpha, in the byte order red, green,
// blue, alpha.
std::shared_ptr<Texture> Filled(Size size, Colour colour, Filter filter = Filter::Linear,
                                Wrap wrap = Wrap::Clamp) {
    auto texture = std::make_shared<Texture>(size, filter, wrap);
    const auto pixels = texture->Pixels();
    for (size_t i = 0; i < pixels.size(); i += 4) {
        pixels[i] = colour.red;
        pixels[i + 1] = colour.green;
        pixels[i + 2] = colour.blue;
        pixels[i + 3] = colour.alpha;
    }
    texture->MarkChanged();
    return texture;
}

}  // namespace

TEST(GlRenderer, DrawsInTheOrderOfTheCallsAndCutsToThePixel) {
    HiddenCanvas canvas({64, 48});
    Renderer& renderer = canvas.Renderer();
    const auto large = Filled({2100, 4}, Green);  // has a texture of its own
    const auto small = Filled({4, 4}, Blue);
    // Runs for the window, which is the null target, and for an offscreen target. OpenGL counts
    // the rows of a window from the bottom, yet row 0 must be the top in both.
    for (const auto& target : {std::shared_ptr<Target>(), renderer.CreateTarget({64, 48}, Filter::Linear)}) {
        renderer.SetTarget(target);
        renderer.Clear(Black);
        // The three boxes cover the same area with no texture, a large one and a small one. If
        // draws were grouped by texture without regard to order, red could end up on top.
        DrawBox(renderer, {}, {0, 0, 64, 48}, Red);
        DrawBox(renderer, {.texture = large, .clip = {10, 11, 40, 42}}, {0, 0, 64, 48}, White, {0, 0, 9, 4});
        DrawBox(renderer, {.texture = small, .clip = {20, 21, 30, 31}}, {0, 0, 64, 48}, White, {0, 0, 4, 4});

        const auto pixels = canvas.Read(target);
        for (int y = 0; y < 48; ++y) {
            for (int x = 0; x < 64; ++x) {
                const auto isIn = [&](const Box& box) {
                    return x >= box.left && x < box.right && y >= box.top && y < box.bottom;
                };
                // Tests the last box drawn first, because the blue clip lies inside the green one.
                // The clips are exclusive at the right and bottom: column 10 is green, column 40
                // is red again.
                const Colour expected = isIn({20, 21, 30, 31}) ? Blue : isIn({10, 11, 40, 42}) ? Green : Red;
                const uint8_t* pixel = &pixels[(y * 64 + x) * 4];
                ASSERT_EQ((Colour{pixel[0], pixel[1], pixel[2], pixel[3]}), expected) << x << ", " << y;
            }
        }
    }
}

TEST(GlRenderer, GivesPixelsOnAnEdgeToTheSameSideEverywhere) {
    HiddenCanvas canvas({16, 15});
    Renderer& renderer = canvas.Renderer();
    // The edges run exactly through pixel centres, as that of pixel 1 is at 1.5. Pixels on the
    // left and top edges belong to the square and those on the right and bottom don't, so it
    // covers pixels 1 and 2 each way. Flipping the rows for one kind of target could swap top and
    // bottom here.
    const Vertex vertices[] = {{1.5f, 1.5f, 0, 0, White},
                               {3.5f, 1.5f, 0, 0, White},
                               {3.5f, 3.5f, 0, 0, White},
                               {1.5f, 3.5f, 0, 0, White}};
    const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    for (const auto& target : {std::shared_ptr<Target>(), renderer.CreateTarget({16, 15}, Filter::Linear)}) {
        renderer.SetTarget(target);
        renderer.Clear(Black);
        renderer.Draw({.clip = Renderer::NoClip}, vertices, indices);
        EXPECT_EQ(canvas.Pixel(1, 1, target), White);
        EXPECT_EQ(canvas.Pixel(3, 1, target), Black);
        EXPECT_EQ(canvas.Pixel(1, 3, target), Black);
    }
}

// Normal blending gives colour + ground * (255 - alpha) / 255. For the first case blue is 128 +
// 200 * 127 / 255 = 228. With alpha 0 the ground stays whole and the colour is added as light, cut
// off at 255. A texture is multiplied by its own alpha first: the glass gives 200 * 128 / 255 =
// 100 of red, plus 50 left of the ground. A tint replaces the colour in proportion to the tint's
// alpha but keeps the covering. Tinted light keeps its strength: 100 of green becomes 200 * 100 /
// 255 = 78 of red.
TEST(GlRenderer, MixesColours) {
    const Colour ground = {100, 150, 200, 255};
    const auto picture = Filled({4, 4}, {200, 100, 0, 255});
    const auto glass = Filled({4, 4}, {200, 100, 0, 128});
    const struct {
        const char* name;
        Paint paint;
        Colour colour, expected;
    } cases[] = {
        {"half covering", {}, {0, 0, 128, 128}, {50, 75, 228, 255}},
        {"adding light", {}, {100, 50, 100, 0}, {200, 200, 255, 255}},
        {"only darkening", {}, {0, 0, 0, 128}, {50, 75, 100, 255}},
        {"taking light away", {.blend = Blend::Subtract}, {50, 50, 250, 255}, {50, 100, 0, 255}},
        {"picture", {.texture = picture}, White, {200, 100, 0, 255}},
        {"picture of half opacity", {.texture = glass}, White, {150, 125, 100, 255}},
        {"faded picture", {.texture = picture}, {128, 128, 128, 128}, {150, 125, 100, 255}},
        {"tinted picture", {.texture = picture, .tint = {0, 0, 255, 128}}, White, {100, 50, 128, 255}},
        {"tinted glass", {.texture = glass, .tint = {0, 0, 255, 255}}, White, {50, 75, 228, 255}},
        {"tinted shape", {.tint = {0, 0, 255, 128}}, {0, 200, 0, 255}, {0, 100, 128, 255}},
        {"tinted light", {.tint = {200, 0, 0, 255}}, {0, 100, 0, 0}, {178, 150, 200, 255}},
    };
    HiddenCanvas canvas;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        canvas.Renderer().Clear(ground);
        DrawBox(canvas.Renderer(), c.paint, {0, 0, 9, 9}, c.colour, {0, 0, 4, 4});
        EXPECT_PRED2(IsNear, canvas.Pixel(4, 4), c.expected);
    }
}

TEST(GlRenderer, NothingShinesInFromOutsideTheSource) {
    HiddenCanvas canvas;
    for (const Filter filter : {Filter::Point, Filter::Linear}) {
        // The widths make the picture small, large, and too wide to share a texture, so the source
        // must hold wherever the picture is kept.
        for (const int side : {16, 2048, 2100}) {
            const auto picture = Filled({side, 16}, Green, filter);
            for (int y = 4; y < 8; ++y)
                for (int x = 4; x < 8; ++x) {
                    // Makes a red block of 4 by 4 texels in the green picture. Only this block is
                    // the source, so any green in the result was sampled from outside it.
                    picture->Pixels()[(y * side + x) * 4] = 255;
                    picture->Pixels()[(y * side + x) * 4 + 1] = 0;
                }
            canvas.Renderer().Clear(Black);
            for (int i = 0; i < 9; ++i) {
                // Nine boxes in a grid of cells 80 pixels wide, each smaller and turned further
                // than the last. Box 5 starts its cell at left 160, top 80.
                const int left = i % 3 * 80, top = i / 3 * 80;
                DrawBox(canvas.Renderer(),
                        {.texture = picture, .source = {4, 4, 8, 8}},
                        {left + 15, top + 15, left + 66 - i, top + 66 - i},
                        White,
                        {4, 4, 8, 8},
                        i * 0.2f);
            }
            const auto pixels = canvas.Read();
            int red = 0;
            for (size_t i = 0; i < pixels.size(); i += 4) {
                ASSERT_EQ(pixels[i + 1], 0) << "at pixel " << i / 4;
                red += pixels[i] == 255;
            }
            // The smallest box has a side of 43 pixels; counting 40 for each leaves room for edge
            // pixels that aren't fully red.
            EXPECT_GT(red, 9 * 40 * 40);
        }
    }
}

TEST(GlRenderer, SmallerPicturesShowEachTexelAlike) {
    HiddenCanvas canvas;
    for (const float scale : {1.0f, 1.33f, 2.67f, 7.7f, 16.0f}) {
        SCOPED_TRACE(scale);
        for (int place = 40; place < 60; place += 3) {
            const auto picture = Filled({128, 128}, Black);
            // Lights the red channel of an 8 by 8 block whose top left texel is at (place, place).
            // Moving the block shows whether some texels are skipped or counted twice when the
            // picture shrinks.
            for (int i = 0; i < 64; ++i) picture->Pixels()[((place + i / 8) * 128 + place + i % 8) * 4] = 255;
            canvas.Renderer().Clear(Black);
            const float side = 128 / scale;
            // The fractions keep the texels off the pixel grid even at scale 1.
            const Vertex vertices[] = {{3.3f, 5.6f, 0, 0, White},
                                       {3.3f + side, 5.6f, 128, 0, White},
                                       {3.3f + side, 5.6f + side, 128, 128, White},
                                       {3.3f, 5.6f + side, 0, 128, White}};
            const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
            canvas.Renderer().Draw({.texture = picture, .clip = Renderer::NoClip}, vertices, indices);
            const auto pixels = canvas.Read();
            int sum = 0;
            for (size_t i = 0; i < pixels.size(); i += 4) sum += pixels[i];
            // A screen pixel stands for scale * scale texels, so the light falls by that factor
            // and is multiplied back. At scale 16 the 64 texels fill a quarter of a pixel, and a
            // sum near 64 is right.
            EXPECT_NEAR(sum * scale * scale / (64 * 255), 1, 0.04);
        }
    }
}

TEST(GlRenderer, PointFilteredPicturesKeepTheirTexels) {
    HiddenCanvas canvas;
    const auto picture = Filled({2, 1}, Red, Filter::Point);
    // Bytes 4 and 6 are the red and blue of the second texel, which turns from red to blue.
    picture->Pixels()[4] = 0;
    picture->Pixels()[6] = 255;
    DrawBox(canvas.Renderer(), {.texture = picture}, {0, 0, 50, 10}, White, {0, 0, 2, 1});
    // Each texel is 25 pixels wide. The centre of pixel 24 falls at texel 0.98 and that of pixel
    // 25 at 1.02, so the colour must change between them without a blend.
    EXPECT_EQ(canvas.Pixel(24, 5), Red);
    EXPECT_EQ(canvas.Pixel(25, 5), Blue);

    // Changed after a draw, to show that the new wrap holds for the next one. Six texels over 60
    // pixels repeat the pair three times: pixel 25 falls in texel 2, which is red again, and pixel
    // 59 in texel 5, which is blue.
    picture->wrap = Wrap::Repeat;
    DrawBox(canvas.Renderer(), {.texture = picture}, {0, 0, 60, 10}, White, {0, 0, 6, 1});
    EXPECT_EQ(canvas.Pixel(25, 5), Red);
    EXPECT_EQ(canvas.Pixel(59, 5), Blue);
}

TEST(GlRenderer, ShowsEachStateOfAPictureThatChanges) {
    HiddenCanvas canvas;
    const auto picture = Filled({4, 4}, Red);
    DrawBox(canvas.Renderer(), {.texture = picture}, {0, 0, 4, 4}, White, {0, 0, 4, 4});
    // The first box was drawn before this change and must still show the old texel, even though
    // nothing has been read back yet.
    picture->Pixels()[0] = 0;
    picture->Pixels()[2] = 255;
    // Names just the texel that changed; the rest of the picture stays valid.
    picture->MarkChanged({0, 0, 1, 1});
    DrawBox(canvas.Renderer(), {.texture = picture}, {4, 0, 8, 4}, White, {0, 0, 4, 4});

    EXPECT_EQ(canvas.Pixel(0, 0), Red);
    EXPECT_EQ(canvas.Pixel(4, 0), Blue);
    EXPECT_EQ(canvas.Pixel(5, 0), Red);
}

TEST(GlRenderer, PicturesMayDieAnywhereAtAnyTime) {
    HiddenCanvas canvas;
    const auto lasting = Filled({100, 100}, Green);
    for (int i = 0; i < 10; ++i) {
        canvas.BeginFrame();
        auto dying = Filled({2048, 2048 - i}, Red);
        DrawBox(canvas.Renderer(), {.texture = dying}, {0, 0, 10, 10}, White, {0, 0, 4, 4});
        // Lets go of the picture on a thread that has no current OpenGL context, while its draw
        // has not been read back yet. The draw must still come out red, and the pictures drawn
        // next must not take over its room too early.
        std::thread([&] { dying.reset(); }).join();
        const auto next = Filled({300, 300}, Blue);
        DrawBox(canvas.Renderer(), {.texture = next}, {10, 0, 20, 10}, White, {0, 0, 4, 4});
        DrawBox(canvas.Renderer(), {.texture = lasting}, {20, 0, 30, 10}, White, {0, 0, 4, 4});
        ASSERT_EQ(canvas.Pixel(5, 5), Red);
        ASSERT_EQ(canvas.Pixel(15, 5), Blue);
        ASSERT_EQ(canvas.Pixel(25, 5), Green);
    }
}

TEST(GlRenderer, EnlargesAFrameOfFewerPixels) {
    HiddenCanvas canvas({200, 100});
    canvas.Renderer().BeginFrame({100, 50});
    canvas.Renderer().Clear(Blue);
    // A quarter of the small frame, which becomes 100 by 50 pixels when both sides double.
    DrawBox(canvas.Renderer(), {}, {0, 0, 50, 25}, Red);
    canvas.Renderer().Enlarge({200, 100});

    // The checks below count in pixels of the whole window, such as (199, 99), which the small
    // frame doesn't have. They keep two pixels away from the red edge at 100 and 50.
    canvas.BeginFrame();
    EXPECT_EQ(canvas.Pixel(0, 0), Red);
    EXPECT_EQ(canvas.Pixel(98, 48), Red);
    EXPECT_EQ(canvas.Pixel(102, 48), Blue);
    EXPECT_EQ(canvas.Pixel(98, 52), Blue);
    EXPECT_EQ(canvas.Pixel(199, 99), Blue);
}

TEST(GlRenderer, DrawsOnlyWhatTheWindowDoesNotShowYet) {
    HiddenCanvas canvas;
    Renderer& renderer = canvas.Renderer();
    const auto font = LoadTestFont();
    const auto picture = Filled({4, 4}, Red);
    const auto target = renderer.CreateTarget({4, 4}, Filter::Linear);
    Colour background = White;
    int left = 0;
    Size window = {256, 256};
    // Draws the same scene from the variables above, so two calls in a row ask for equal frames
    // unless a case changes something between them. EndFrame tells whether the window got anything
    // new.
    const auto drawFrame = [&] {
        renderer.BeginFrame(window);
        renderer.Clear(background);
        DrawBox(renderer, {.texture = picture}, {left, 0, left + 4, 4}, White, {0, 0, 4, 4});
        DrawBox(renderer, {.target = target}, {0, 10, 4, 14}, White, {0, 0, 4, 4});
        renderer.DrawLabel({u"Platform 3", font.get(), 15, 20, 20, Black, Renderer::NoClip});
        return renderer.EndFrame();
    };

    // The changes add up: once the shape has moved to 8 it stays there, and the last case still
    // draws in the smaller window.
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"the first frame", [] {}},
        {"a shape moves", [&] { left = 8; }},
        {"another background", [&] { background = Green; }},
        {"a picture's pixel",
         [&] {
             picture->Pixels()[0] = 0;
             picture->MarkChanged({0, 0, 1, 1});
         }},
        {"a target is painted",
         [&] {
             renderer.SetTarget(target);
             renderer.Clear(Blue);
             renderer.SetTarget(nullptr);
         }},
        {"another size",
         [&] {
             window = {200, 100};
         }},
        {"something was drawn over it",
         [&] {
             // Drawn outside a frame, with Flush to send it off. The next frame equals the one
             // before it but must be drawn all the same, because the window no longer shows it.
             DrawBox(renderer, {}, {0, 0, 4, 4}, Blue);
             renderer.Flush();
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        c.change();
        EXPECT_TRUE(drawFrame());
        // Looks at the third texel, which stays red when the first turns blue. Reading here also
        // shows that a read between two equal frames doesn't cause the second to be drawn.
        EXPECT_EQ(canvas.Pixel(left + 2, 2), Red);
        EXPECT_FALSE(drawFrame());
        EXPECT_EQ(renderer.GetStatistics().drawCalls, 0);
    }
}

// The second renderer has a context of its own, so it must load the picture although its pixels
// haven't changed since the first one drew it.
TEST(GlRenderer, PicturesOutliveARenderer) {
    const auto picture = Filled({4, 4}, Red);
    for (int i = 0; i < 2; ++i) {
        HiddenCanvas canvas;
        DrawBox(canvas.Renderer(), {.texture = picture}, {0, 0, 10, 10}, White, {0, 0, 4, 4});
        EXPECT_EQ(canvas.Pixel(5, 5), Red);
    }
}

TEST(GlRenderer, TargetsKeepTheirOpacity) {
    HiddenCanvas canvas;
    Renderer& renderer = canvas.Renderer();
    const auto target = renderer.CreateTarget({20, 10}, Filter::Linear);
    EXPECT_EQ(canvas.Pixel(0, 0, target), Colour());

    renderer.SetTarget(target);
    DrawBox(renderer, {}, {0, 0, 10, 5}, {100, 0, 0, 128});
    // Reading a target divides by the alpha again: 100 * 255 / 128 = 199.
    EXPECT_PRED2(IsNear, canvas.Pixel(9, 4, target), (Colour{199, 0, 0, 128}));
    EXPECT_EQ(canvas.Pixel(9, 5, target), Colour());
    // A target can't be drawn onto itself while it is the one being painted.
    EXPECT_THROW(DrawBox(renderer, {.target = target}, {0, 0, 10, 5}, White), Error);

    renderer.SetTarget(nullptr);
    renderer.Clear(White);
    DrawBox(renderer, {.target = target}, {0, 0, 20, 10}, White, {0, 0, 20, 10});
    // The covering of 128 leaves 127 of the white ground, and 100 of red is added: 227. The lower
    // half of the target was never painted and leaves the ground white.
    EXPECT_PRED2(IsNear, canvas.Pixel(5, 2), (Colour{227, 127, 127, 255}));
    EXPECT_EQ(canvas.Pixel(5, 7), White);
}

TEST(GlRenderer, DrawsManyPagesClipsAndLettersWithOneCall) {
    HiddenCanvas canvas;
    Renderer& renderer = canvas.Renderer();
    const auto font = LoadTestFont();
    std::vector<std::shared_ptr<Texture>> pictures;
    // Mixes small pictures with ones of 2046 by 2046, so the single call must reach several large
    // areas.
    for (int i = 0; i < 6; ++i) pictures.push_back(Filled({i % 2 ? 2046 : 50, i % 2 ? 2046 : 70}, Red));
    const auto draw = [&] {
        for (int i = 0; i < 60; ++i) {
            DrawBox(renderer,
                    {.texture = pictures[i % 6], .clip = {i, i, 200, 200}},
                    {i, i, i + 20, i + 20},
                    White,
                    {0, 0, 20, 20});
            DrawBox(renderer, {}, {i, i, i + 2, i + 2}, Blue);
            renderer.DrawLabel({u"Platform 3", font.get(), 15, i * 1.3f, float(i), Black, Renderer::NoClip});
        }
    };
    // The first pass may allocate. The second repeats it in a new frame and must manage with the
    // memory already there.
    draw();
    canvas.BeginFrame();
    const AllocationCounter allocations;
    draw();
    // Counted before Flush, so the check is about recording the draws only. The 60 rounds record
    // 180 of them, with different clips and pictures, and Flush must send them as one call.
    EXPECT_EQ(allocations.Count(), 0);
    renderer.Flush();
    EXPECT_EQ(renderer.GetStatistics().drawCalls, 1);
}

TEST(GlRenderer, DrawsTextAsItWasMeasured) {
    HiddenCanvas canvas({512, 64});
    // The second number is the room at the right of the H as a share of the font size: 0.085 at
    // size 30 is about 2.5 pixels.
    Renderer& renderer = canvas.Renderer();
    // The H at the end of each text stands on the baseline, with a little room at its right.
    for (const auto& [style, room] : {std::pair(FontStyle::Normal, 0.085f), {FontStyle::Bold, 0.079f}}) {
        const auto font = LoadTestFont(style);
        for (const std::u16string text :
             {u"AVAVAVATAR H", u"ticket office H", u"漢字 H", u"\xD83D\xFFFF H"}) {
            for (const int size : {10, 15, 30, 45}) {
                renderer.Clear(White);
                renderer.DrawLabel({text, font.get(), size, 10.25f, 8, Black, Renderer::NoClip});
                const auto pixels = canvas.Read();
                int left = 512, right = 0, bottom = 0;
                for (int i = 0; i < 512 * 64; ++i) {
                    // Black text on white: pixels lighter than 200 count as ground, so faint edges
                    // don't widen the measured text.
                    if (pixels[i * 4] > 200) continue;
                    left = std::min(left, i % 512);
                    right = std::max(right, i % 512 + 1);
                    // Takes the bottom only from the last half size of the text, where the H
                    // stands, since other characters may reach below the baseline.
                    if (i % 512 > 10 + font->Width(text, size) - size / 2.0f) bottom = i / 512 + 1;
                }
                SCOPED_TRACE(size);
                EXPECT_NEAR(right, 10.25f + font->Width(text, size) - size * room, 1);
                EXPECT_GE(left, 10);
                EXPECT_EQ(bottom, std::round(8 + size * Font::Baseline));
            }
        }
    }
}

TEST(GlRenderer, StartsANewLineOneSizeLower) {
    HiddenCanvas canvas;
    const auto font = LoadTestFont();
    const auto draw = [&](std::u16string_view text, float y) {
        canvas.Renderer().DrawLabel({text, font.get(), 20, 3, y, White, Renderer::NoClip});
    };
    canvas.Renderer().Clear(Black);
    draw(u"one\ntwo", 5);
    const auto together = canvas.Read();
    canvas.Renderer().Clear(Black);
    draw(u"one", 5);
    // Size 20 puts the second line at 5 + 20 = 25. Whole frames are compared, so the smoothed
    // edges must match as well.
    draw(u"two", 25);
    EXPECT_EQ(canvas.Read(), together);
}

TEST(GlRenderer, DrawsQuicklyWhatItDrawsExactly) {
    // A diamond of thin lines, whose clear corners have a colour that must not show
    const auto diamond = Filled({256, 128}, {0, 255, 0, 0});
    for (int y = 0; y < 128; ++y) {
        for (int x = 0; x < 256; ++x) {
            // Leaves the corners clear. In the middle row the diamond reaches from x = 8 to 248,
            // and in the middle column from y = 4 to 124.
            if (std::abs(x - 128) + 2 * std::abs(y - 64) > 120) continue;
            const Colour colour = x % 8 == 0 ? Blue : Red;
            // Copies the four bytes of a Colour at once, which relies on its channels lying in the
            // order of the texture's bytes.
            std::memcpy(&diamond->Pixels()[(y * 256 + x) * 4], &colour, 4);
        }
    }
    diamond->MarkChanged();

    HiddenCanvas canvas({512, 256});
    const auto draw = [&](Quality quality, const Box& place, Colour colour) {
        canvas.BeginFrame();
        canvas.Renderer().Clear({100, 150, 200, 255});
        DrawBox(canvas.Renderer(), {.texture = diamond, .quality = quality}, place, colour, {0, 0, 256, 128});
        return canvas.Read();
    };
    const struct {
        const char* name;
        Box place;
        Colour colour;
    } cases[] = {{"enlarged", {0, 0, 512, 256}, White},
                 {"mirrored", {256, 0, 0, 128}, White},
                 {"in another colour", {0, 0, 256, 128}, {128, 64, 0, 128}},
                 {"from the half", {0, 0, 128, 64}, White},
                 {"from the quarter", {0, 0, 64, 32}, White},
                 {"partly outside", {-100, -50, 412, 206}, White}};
    for (const auto& [name, place, colour] : cases) {
        SCOPED_TRACE(name);
        const std::vector<uint8_t> exact = draw(Quality::Exact, place, colour);
        const std::vector<uint8_t> quick = draw(Quality::Quick, place, colour);
        // Quick drawing may differ by up to 3 per byte.
        for (size_t i = 0; i < exact.size(); ++i) ASSERT_NEAR(quick[i], exact[i], 3) << "byte " << i;
    }

    // The corner was clear in the diamond, so an outline kept from before would leave the ground
    // showing at pixel (0, 0).
    std::ranges::fill(diamond->Pixels(), 255);
    diamond->MarkChanged();
    draw(Quality::Quick, {0, 0, 128, 64}, White);
    EXPECT_EQ(canvas.Pixel(0, 0), White) << "copies and outlines are made anew after a change";
}

TEST(GlRenderer, KeepsItsPicturesWhenRoomIsReserved) {
    HiddenCanvas canvas({8, 8});
    const auto picture = Filled({4, 4}, Blue);
    DrawBox(canvas.Renderer(), {.texture = picture}, {0, 0, 8, 8}, White, {0, 0, 4, 4});
    // Comes between the draw and the read, so neither the picture nor the draw may be lost when
    // room is reserved.
    canvas.Renderer().ReserveAtlas(3);
    EXPECT_EQ(canvas.Pixel(4, 4), Blue);
}
