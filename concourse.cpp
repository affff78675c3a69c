#include <charconv>
#include <cstdio>
#include <cstring>
#include <exception>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Application.h"
#include "engine/Log.h"
#include "library/device/DeviceCanvas.h"
#include "library/device/InputLayer.h"
#include "library/foundation/GameConfig.h"
#include "library/graphics/Graphics2D.h"
#include "library/host/AppHost.h"
#include "library/host/ScreenStack.h"

namespace {

using namespace vorel;

/// Shows the program's name until the player has seen enough.
class NameScreen : public LibraryScreen {
public:
    NameScreen() : LibraryScreen(1) {}
    bool OnBackKey() override { return false; }
    void OnDraw(Graphics2D& g) override {
        const IntPair size = g.GetTargetSize();
        g.ClearTarget(ColorArgb(24, 28, 38));
        g.SetColor(ColorArgb(236, 230, 214));
        const DrawingGuard font = g.PushFontSize(size.y / 8);
        g.DrawString(u"Concourse",
                     static_cast<float>(size.x) / 2,
                     static_cast<float>(size.y) / 2,
                     Anchor::HCenter | Anchor::VCenter);
    }
};

class ScreenView : public InputEvents {
    void DrawContent(Graphics2D& g) override { ScreenStack::GetInstance()->DrawAll(g); }
    void HandleEvent(const InputEvent& /*event*/) override {}
};

class WholeScreen : public InputLayer {
    void PlaceViews() override {
        for (const Ref<InputEvents>& view : GetViews())
            view->SetSize(AppHost::GetCanvasWidth(), AppHost::GetCanvasHeight());
    }
};

class NameApp : public AppHost {
    std::span<const Setting> GetConfigSource() const override {
        static const Setting settings[] = {{"TitleCode", Text(u"concourse")}, {"PostHostActions", false}};
        return settings;
    }
    void OnAppStart() override {
        layer.AddView(MakeRef<ScreenView>());
        DeviceCanvas::GetInstance()->SetInputLayer(&layer);
        stack.Push(MakeRef<NameScreen>());
    }

    class Screens : public ScreenStack {
        bool ShouldExitOnBack() override { return true; }
    };
    WholeScreen layer;
    Screens stack;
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
        engine::Application application(AppHost::GetWindowOptions());
        NameApp app;
        application.Run(app, *frames);
        return app.HasFailed() ? 1 : 0;
    } catch (const std::exception& error) {
        engine::Log(error.what());
        engine::Window::ShowError(error.what() + (log.empty() ? "" : "\n\nThe log: " + log.string()));
        return 1;
    }
}
