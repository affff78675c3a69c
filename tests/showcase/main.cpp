#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <string_view>

#include "engine/drawing/Renderer.h"
#include "engine/files/Files.h"
#include "engine/pictures/ImageFile.h"
#include "engine/program/Application.h"
#include "engine/program/Usage.h"
#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/keys/KeyPoll.h"
#include "library/device/pad/PadInput.h"
#include "library/device/pointer/InputLayer.h"
#include "tests/showcase/Pages.h"

using namespace showcase;

namespace {

constexpr const char* Usage = "Usage: showcase [--save FOLDER]   (writes each page as a PNG file)\n";

float GetZoom(engine::Size window) {
    return 100 * std::min(static_cast<float>(window.width) / Page::Width,
                          static_cast<float>(window.height) / Page::Height);
}

/// Shows one page at a time, as a view of the device: its buttons react, and the arrow keys turn the pages.
class PageViewer : public engine::Host {
public:
    explicit PageViewer(engine::Application& application) : application(application) {
        layer.AddView(view);
        device.SetInputLayer(&layer);
    }

    void OnUpdate() override {
        vorel::PadInput::Update();
        vorel::KeyPoll::Poll();
        layer.Poll();
        device.PollPadButtons();

        const size_t count = GetPages().size();
        if (device.keys.KeyPressed(vorel::VirtualKey::Right)) view->page = (view->page + 1) % count;
        if (device.keys.KeyPressed(vorel::VirtualKey::Left)) view->page = (view->page + count - 1) % count;
        if (vorel::KeyPoll::WentDown(engine::Key::Escape)) application.Quit();
        application.GetWindow().SetTitle("Showcase: " + GetPages()[view->page].name);
    }
    void OnTouch() override { device.touches.HandleTouches(); }
    bool OnRepaint() override {
        view->SetScale(GetZoom(application.GetWindow().GetSize()));
        layer.ClearAllRegions();
        layer.BeginDraw();
        const vorel::DeviceDrawing drawing = device.BeginScreenDraw();
        layer.Draw(*drawing);
        layer.EndDraw(*drawing);
        return true;
    }

private:
    class View : public vorel::InputEvents {
    public:
        void DrawContent(vorel::Graphics2D& g) override {
            g.SetZoom(GetScale());
            GetPages()[page].Draw(g);
        }
        void HandleEvent(const vorel::InputEvent& /*event*/) override {}

        size_t page = 0;
    };

    engine::Application& application;
    vorel::DeviceCanvas device;
    vorel::InputLayer layer;
    const vorel::Ref<View> view = vorel::MakeRef<View>();
};

void SavePages(engine::Window& window, const std::filesystem::path& folder) {
    engine::Renderer& renderer = window.GetRenderer();
    const engine::Size size = window.GetSize();
    vorel::Graphics2D g(renderer);
    for (const Page& page : GetPages()) {
        renderer.BeginFrame(size);
        g.ResetState();
        g.SetZoom(GetZoom(size));
        page.Draw(g);
        engine::Image image = {size, std::vector<uint8_t>(size_t(size.width) * size.height * 4)};
        renderer.ReadPixels(nullptr, {0, 0, size.width, size.height}, image.pixels);
        engine::Files::Write(folder / (page.name + ".png"), engine::EncodePng(image));
    }
}

}  // namespace

int main(int count, char** arguments) {
    const bool saves = count == 3 && std::string_view(arguments[1]) == "--save";
    if (count != 1 && !saves) return engine::ShowUsage(Usage, count, arguments);
    if (saves) setenv("SDL_VIDEODRIVER", "offscreen", 1);

    try {
        engine::Application application({.title = "Showcase", .size = {Page::Width * 3, Page::Height * 3}});
        struct CommonPack {
            CommonPack() { vorel::AnchoredImageDrawing::LoadPack(); }
            ~CommonPack() { vorel::AnchoredImageDrawing::SetPack(nullptr); }
        } const pack;
        if (saves) {
            SavePages(application.GetWindow(), arguments[2]);
        } else {
            PageViewer viewer(application);
            application.Run(viewer);
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
