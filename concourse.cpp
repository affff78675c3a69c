#include <charconv>
#include <cstdio>
#include <cstring>
#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Application.h"
#include "engine/Font.h"
#include "engine/Log.h"
#include "engine/Renderer.h"

namespace {

constexpr engine::Colour Background = {24, 28, 38, 255};
constexpr engine::Colour Letters = {236, 230, 214, 255};

/// Shows the program's name until the player has seen enough.
class NameScreen : public engine::Host {
public:
    void OnUpdate() override {
        auto& application = *engine::Application::Get();
        if (application.GetInput().WentDown(engine::Key::Escape)) application.Quit();
    }

    bool OnRepaint() override {
        engine::Window& window = engine::Application::Get()->GetWindow();
        engine::Renderer& renderer = window.GetRenderer();
        renderer.Clear(Background);
        if (!font) return true;

        const std::u16string_view name = u"Concourse";
        const auto [width, height] = window.GetSize();
        const int size = height / 8;
        renderer.DrawLabel({name,
                            font.get(),
                            size,
                            (static_cast<float>(width) - font->Width(name, size)) / 2,
                            static_cast<float>(height - size) / 2,
                            Letters,
                            engine::Renderer::NoClip});
        return true;
    }

private:
    std::shared_ptr<engine::Font> font = engine::Font::Load("main", engine::FontStyle::Normal);
};

/// How many frames to run, -1 for no end; nothing when the arguments can't be understood.
std::optional<int> ReadArguments(int count, char** arguments) {
    if (count == 1) return -1;
    if (count != 3 || std::string_view(arguments[1]) != "--frames") return std::nullopt;
    int frames = 0;
    const char* end = arguments[2] + std::strlen(arguments[2]);
    const auto [stop, error] = std::from_chars(arguments[2], end, frames);
    if (error != std::errc() || stop != end || frames < 0) return std::nullopt;
    return frames;
}

}  // namespace

int main(int count, char** arguments) {
    const std::optional<int> frames = ReadArguments(count, arguments);
    if (!frames) {
        std::fprintf(stderr, "Usage: concourse [--frames N]   (N: how many frames to show before it ends)\n");
        return 2;
    }

    const std::filesystem::path log = engine::OpenLogFile();
    try {
        engine::Application application({});
        application.SetFrameRate(20);
        NameScreen screen;
        application.Run(screen, *frames);
        return 0;
    } catch (const std::exception& error) {
        engine::Log(error.what());
        engine::Window::ShowError(error.what() + (log.empty() ? "" : "\n\nThe log: " + log.string()));
        return 1;
    }
}
