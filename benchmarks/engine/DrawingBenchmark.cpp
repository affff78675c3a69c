/*
 * Measures the processor time one thread spends on a frame of 5000 small sprites whose source
 * changes from one of four big pages to the next with each sprite. One list of sprites is drawn in
 * three ways: straight through the engine's renderer, through the drawing context on top of it,
 * and through SDL as the measure for both. Each benchmark draws one frame before its loop, so that
 * first-time costs stay out, then times a frame up to and including its flush. Only after that
 * does it read back a pixel, which keeps the wait for the driver out of the figure.
 */
#include <SDL.h>
#include <benchmark/benchmark.h>

#include <cmath>
#include <ctime>
#include <memory>
#include <numbers>
#include <stdexcept>
#include <vector>

#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImageTexture.h"
#include "tests/engine/drawing/HiddenCanvas.h"

namespace {

constexpr int Sprites = 5000;
constexpr int Pages = 4;
constexpr int PageSide = 2046;  // the largest that finds room on the atlas
// The sources lie on a grid of 31 by 31 cells. The last begins at 30 * 64 = 1920 and ends at 1984,
// so it stays within a page of 2046.
constexpr int SpriteSide = 64;
constexpr engine::Size WindowSize = {1280, 720};

struct Sprite {
    // The page's index and the upper left corner of the source on it, in texels. Below, `x` and
    // `y` are the sprite's middle, not its corner, and `angle` is in degrees.
    int page, u, v;
    float x, y, side, angle;
};

// Uses no random numbers, so all three benchmarks get the same list. Sprite 5, for instance, takes
// page 1, the source at (256, 1536), the middle (185, 265), side 21 and angle 5. Neighbours in the
// list differ in page, so drawing in order asks for another texture each time.
std::vector<Sprite> MakeSprites() {
    std::vector<Sprite> sprites;
    for (int i = 0; i < Sprites; ++i)
        sprites.push_back({.page = i % Pages,
                           .u = i * 7 % 31 * SpriteSide,
                           .v = i * 11 % 31 * SpriteSide,
                           .x = float(i * 37 % WindowSize.width),
                           .y = float(i * 53 % WindowSize.height),
                           .side = float(16 + i % 32),
                           .angle = float(i % 360)});
    return sprites;
}

/// Of this thread alone: the software driver fills its triangles on others.
double ProcessorSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

void SpritesOfSeveralPages(benchmark::State& state) {
    HiddenCanvas canvas(WindowSize);
    engine::GlRenderer& renderer = canvas.Renderer();
    std::vector<std::shared_ptr<engine::Texture>> pages;
    for (int i = 0; i < Pages; ++i) {
        pages.push_back(std::make_shared<engine::Texture>(engine::Size{PageSide, PageSide}));
        for (uint8_t& value : pages[i]->Pixels()) value = 200;
        pages[i]->MarkChanged();
    }
    const std::vector<Sprite> sprites = MakeSprites();

    const auto drawFrame = [&] {
        canvas.BeginFrame();
        renderer.Clear({0, 0, 0, 255});
        for (const Sprite& sprite : sprites) {
            const float angle = sprite.angle * std::numbers::pi_v<float> / 180;
            // Half the side as a vector turned by the angle; the other half axis is (-down,
            // across). At angle 0 and side 20 this is (10, 0), and the first corner lies at (x -
            // 10, y - 10). At 90 degrees it is (0, 10), and that corner moves to (x + 10, y - 10):
            // clockwise, as y grows downwards.
            const float across = std::cos(angle) * sprite.side / 2, down = std::sin(angle) * sprite.side / 2;
            const float u = float(sprite.u), v = float(sprite.v);
            const engine::Colour white = {255, 255, 255, 255};
            const engine::Vertex vertices[] = {
                {sprite.x - across + down, sprite.y - down - across, u, v, white},
                {sprite.x + across + down, sprite.y + down - across, u + SpriteSide, v, white},
                {sprite.x + across - down, sprite.y + down + across, u + SpriteSide, v + SpriteSide, white},
                {sprite.x - across - down, sprite.y - down + across, u, v + SpriteSide, white}};
            // Two triangles that share the diagonal from corner 0 to corner 2.
            const uint32_t indices[] = {0, 1, 2, 0, 2, 3};
            // Given by its edges, as is the clip below. The calls in the other two benchmarks take
            // a width and a height instead.
            const engine::Box source = {sprite.u, sprite.v, sprite.u + SpriteSide, sprite.v + SpriteSide};
            renderer.Draw({.texture = pages[sprite.page],
                           .source = source,
                           .clip = {10, 10, WindowSize.width - 10, WindowSize.height - 10}},
                          vertices,
                          indices);
        }
        // Part of the timed frame, so that work put off until the flush is counted in the frame
        // that caused it.
        renderer.Flush();
    };
    drawFrame();
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        drawFrame();
        state.SetIterationTime(ProcessorSeconds() - start);
        canvas.Pixel(0, 0);  // waits for the driver's other threads
    }
    state.counters["draw calls"] = renderer.GetStatistics().drawCalls;
}
BENCHMARK(SpritesOfSeveralPages)->UseManualTime()->Unit(benchmark::kMillisecond);

/// Draws pictures of several pages through the drawing context, as the game does.
void PicturesOfSeveralPages(benchmark::State& state) {
    HiddenCanvas canvas(WindowSize);
    std::vector<vorel::Ref<vorel::ImageTexture>> pages;
    for (int i = 0; i < Pages; ++i) {
        pages.push_back(vorel::ImageTexture::Create(PageSide, PageSide));
        pages[i]->Fill(vorel::ColorArgb(200, 200, 200, 200));
    }
    const std::vector<Sprite> sprites = MakeSprites();
    vorel::Graphics2D g(canvas.Renderer());

    const auto drawFrame = [&] {
        canvas.BeginFrame();
        g.ResetState();
        g.ClearTarget(vorel::ColorArgb(0, 0, 0));
        for (const Sprite& sprite : sprites) {
            const float middle = sprite.side / 2;
            const vorel::DrawingGuard turned =
                g.PushTransform(vorel::Matrix3x3::Rotation(sprite.angle, middle, middle));
            // Both rectangles are a corner with a width and a height. The sprite's position is its
            // middle, hence the half side taken off.
            g.DrawRegionScaled(pages[sprite.page],
                               {sprite.x - middle, sprite.y - middle, sprite.side, sprite.side},
                               {sprite.u, sprite.v, SpriteSide, SpriteSide});
        }
        canvas.Renderer().Flush();
    };
    drawFrame();
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        drawFrame();
        state.SetIterationTime(ProcessorSeconds() - start);
        canvas.Pixel(0, 0);
    }
    state.counters["draw calls"] = canvas.Renderer().GetStatistics().drawCalls;
}
BENCHMARK(PicturesOfSeveralPages)->UseManualTime()->Unit(benchmark::kMillisecond);

/// What the two above are measured against.
void SpritesOfSeveralPagesThroughSdl(benchmark::State& state) {
    // SDL reads these when it makes the renderer and the textures, so they come first. Batching
    // has to be asked for, because SDL turns it off by default once a driver is named.
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "1");
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    // The attributes belong to the whole process. This window is to start from SDL's defaults and
    // not from what was set before.
    SDL_GL_ResetAttributes();
    SDL_Window* window = SDL_CreateWindow(
        "", 0, 0, WindowSize.width, WindowSize.height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    if (!renderer) throw std::runtime_error(SDL_GetError());

    std::vector<SDL_Texture*> pages;
    // One buffer of 2046 * 2046 * 4 bytes, about 16.7 million, serves all pages, as SDL copies
    // from it. A row is 2046 * 4 = 8184 bytes long.
    const std::vector<uint8_t> pixels(size_t(PageSide) * PageSide * 4, 200);
    for (int i = 0; i < Pages; ++i) {
        pages.push_back(SDL_CreateTexture(
            renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, PageSide, PageSide));
        SDL_UpdateTexture(pages[i], nullptr, pixels.data(), PageSide * 4);
        // The alpha is 200 of 255, so with blending about a fifth of what lies beneath shows
        // through.
        SDL_SetTextureBlendMode(pages[i], SDL_BLENDMODE_BLEND);
    }
    const std::vector<Sprite> sprites = MakeSprites();

    const auto drawFrame = [&] {
        SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
        SDL_RenderClear(renderer);
        for (const Sprite& sprite : sprites) {
            const SDL_Rect source = {sprite.u, sprite.v, SpriteSide, SpriteSide};
            const int side = int(sprite.side);
            // In whole pixels: side 21 around x = 185 begins at 185 - 10 = 175, where the vertices
            // of the first benchmark begin at 174.5. Without a given centre SDL turns the picture
            // around the middle of this rectangle.
            const SDL_Rect place = {int(sprite.x) - side / 2, int(sprite.y) - side / 2, side, side};
            SDL_RenderCopyEx(
                renderer, pages[sprite.page], &source, &place, sprite.angle, nullptr, SDL_FLIP_NONE);
        }
        // With batching the copies are only queued until here. Without this call SDL would work
        // them off in the reading of the pixel, after the time was taken.
        SDL_RenderFlush(renderer);
    };
    drawFrame();
    for (auto _ : state) {
        const double start = ProcessorSeconds();
        drawFrame();
        state.SetIterationTime(ProcessorSeconds() - start);
        uint8_t pixel[4];
        const SDL_Rect corner = {0, 0, 1, 1};
        SDL_RenderReadPixels(renderer, &corner, SDL_PIXELFORMAT_RGBA32, pixel, 4);
    }
    // Takes the textures with it, so they aren't destroyed one by one. It goes before its window,
    // and the window before the video system.
    SDL_DestroyRenderer(renderer);
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}
BENCHMARK(SpritesOfSeveralPagesThroughSdl)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
