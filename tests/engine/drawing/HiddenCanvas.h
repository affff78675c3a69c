/*
 * Opens a hidden SDL window with an OpenGL 3.3 core context and keeps a GlRenderer on it, with a
 * frame already begun. Tests draw through Renderer() and get bytes back through Read or Pixel,
 * from the window or from a target. The renderer needs the context, so it is made after it and
 * destroyed before it.
 */
#pragma once

#include <SDL.h>

#include <optional>
#include <stdexcept>
#include <vector>

#include "engine/drawing/GlRenderer.h"

/// A window that nobody sees, to draw on and to read back from.
class HiddenCanvas {
public:
    explicit HiddenCanvas(engine::Size size = {256, 256}) : size(size) {
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
        // SDL reads these attributes when it creates the window and the context, so they must be
        // set before both.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
        window = SDL_CreateWindow("", 0, 0, size.width, size.height, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN);
        context = window ? SDL_GL_CreateContext(window) : nullptr;
        if (!context) throw std::runtime_error(SDL_GetError());
        // Creating the context has also made it current, which the renderer needs from its start;
        // hence the optional member.
        renderer.emplace();
        renderer->BeginFrame(size);
    }
    ~HiddenCanvas() {
        renderer.reset();
        SDL_GL_DeleteContext(context);
        SDL_DestroyWindow(window);
        // SDL counts its users of the video system, so this undoes just the constructor's own
        // call.
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    HiddenCanvas(const HiddenCanvas&) = delete;
    HiddenCanvas& operator=(const HiddenCanvas&) = delete;

    engine::GlRenderer& Renderer() { return *renderer; }
    void BeginFrame() { renderer->BeginFrame(size); }

    // Gives four bytes per pixel, row by row from the top, so pixel (x, y) starts at (y * width +
    // x) * 4.
    std::vector<uint8_t> Read(const std::shared_ptr<engine::Target>& target = nullptr) {
        const engine::Size area = target ? target->GetSize() : size;
        std::vector<uint8_t> pixels(size_t(area.width) * area.height * 4);
        renderer->ReadPixels(target, {0, 0, area.width, area.height}, pixels);
        return pixels;
    }
    engine::Colour Pixel(int x, int y, const std::shared_ptr<engine::Target>& target = nullptr) {
        uint8_t pixel[4];
        renderer->ReadPixels(target, {x, y, x + 1, y + 1}, pixel);
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }

private:
    engine::Size size;
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::optional<engine::GlRenderer> renderer;
};
