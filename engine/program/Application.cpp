#include "engine/program/Application.h"

#include <SDL.h>
#include <malloc.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <utility>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Clock.h"
#include "engine/program/Error.h"
#include "engine/program/Log.h"

namespace engine {

namespace {

constexpr int64_t NanosecondsPerSecond = 1'000'000'000;

Application* instance = nullptr;
std::atomic<bool> isInterrupted = false;  // by Ctrl+C

}  // namespace

void Host::OnCloseRequest() {
    Application::Get()->Quit();
}

void Host::OnEndRequest(Asker) {
    Application::Get()->Quit();
}

Application::Application(const Window::Options& options) {
    // One heap for all threads. Workers come and go: what they free in heaps of their own would lie idle.
    mallopt(M_ARENA_MAX, 1);
    window = Window::Open(options);
    instance = this;
    // SDL would take it for a request of the system.
    formerInterrupt = std::signal(SIGINT, [](int) { isInterrupted = true; });
    if (formerInterrupt == SIG_IGN) std::signal(SIGINT, SIG_IGN);
    Window::onScreenLost = [] {
        if (instance && instance->host) instance->host->OnScreenLost();
    };
}

Application::~Application() {
    std::signal(SIGINT, formerInterrupt);
    instance = nullptr;
}

Application* Application::Get() {
    return instance;
}

void Application::Run(Host& newHost, int frames) {
    Start(newHost);
    for (int frame = 0; !quitting && frame != frames; ++frame) StepFrame();
    End();
}

bool Application::IsAskedToQuit() const {
    SDL_PumpEvents();
    return isInterrupted || SDL_HasEvent(SDL_QUIT);
}

void Application::Start(Host& newHost) {
    host = &newHost;
    quitting = false;
    focused = window->HasFocus();
    state = window->GetState();
    fullScreen = window->IsFullScreen();
    nextFrame = Clock::SteadyNanoseconds();
    host->OnStart();
}

void Application::StepFrame() {
    AwaitFrame();
    input.BeginFrame();
    TakeEvents();
    window->GetRenderer().BeginFrame(window->GetSize());

    host->OnUpdate();
    host->OnLateUpdate();
    const auto& touches = input.GetTouches();
    if (std::any_of(touches.begin(), touches.end(), [](const Touch& touch) {
            return touch.phase != Touch::Phase::Stationary;
        }))
        host->OnTouch();
    if (!host->OnRepaint()) return;

    if (!frameFile.empty()) SaveFrame(std::exchange(frameFile, {}));  // shown frames can't be read any more
    window->Present();
}

void Application::SaveFrame(const std::filesystem::path& file) {
    try {
        Image image = {window->GetSize(), {}};
        image.pixels.resize(size_t(image.size.width) * image.size.height * 4);
        window->GetRenderer().ReadPixels(nullptr, {0, 0, image.size.width, image.size.height}, image.pixels);
        Files::Write(file, EncodePng(image));
    } catch (const Error& error) {
        Log(error.what());
    }
}

void Application::End() {
    host->OnQuit();
    host = nullptr;
}

void Application::AwaitFrame() {
    const int64_t now = Clock::SteadyNanoseconds();
    if (now < nextFrame) Clock::Wait(nextFrame - now);
    // What the sleep took too long comes off the next one, but a late frame is not made up for.
    const int64_t due = std::max(now, nextFrame);
    nextFrame = frameRate > 0 ? due + NanosecondsPerSecond / frameRate : due;
}

void Application::TakeEvents() {
    if (isInterrupted.exchange(false)) host->OnEndRequest(Asker::Player);
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        window->Take(event);
        input.Take(event, window->GetSize(), window->GetScale());
        if (event.type == SDL_QUIT) host->OnEndRequest(Asker::System);
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_CLOSE)
            host->OnCloseRequest();
        // What the mouse does next has a frame of its own: else a press would count where the mouse has got
        // to since, and two clicks would be one.
        const bool isClick = event.type == SDL_MOUSEBUTTONDOWN || event.type == SDL_MOUSEBUTTONUP;
        if (isClick && SDL_HasEvents(SDL_MOUSEMOTION, SDL_MOUSEBUTTONUP)) break;
    }

    // The keys that switched it may be let go where the window doesn't hear it.
    if (fullScreen != window->IsFullScreen()) {
        fullScreen = !fullScreen;
        input.ReleaseAll();
    }
    if (focused != window->HasFocus()) {
        focused = !focused;
        host->OnFocus(focused);
    }
    if (state != window->GetState()) {
        state = window->GetState();
        host->OnStateChange(state);
    }
}

}  // namespace engine
