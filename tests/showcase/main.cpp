#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <string_view>

#include "engine/Application.h"
#include "engine/Files.h"
#include "engine/ImageFile.h"
#include "engine/Renderer.h"
#include "library/graphics/AnchoredImageDrawing.h"
#include "tests/showcase/Pages.h"

using namespace showcase;

namespace {

void DrawPage(vorel::Graphics2D& g, const Page& page, engine::Size window) {
    g.ResetState();
    g.SetZoom(100 * std::min(static_cast<float>(window.width) / Page::Width,
                             static_cast<float>(window.height) / Page::Height));
    page.Draw(g);
}

/// Shows one page at a time; the arrow keys turn them.
class PageViewer : public engine::Host {
public:
    explicit PageViewer(engine::Application& application)
        : application(application), g(application.GetWindow().GetRenderer()) {}

    void OnUpdate() override {
        const engine::Input& input = application.GetInput();
        const size_t count = GetPages().size();
        if (input.WentDown(engine::Key::Right)) page = (page + 1) % count;
        if (input.WentDown(engine::Key::Left)) page = (page + count - 1) % count;
        if (input.WentDown(engine::Key::Escape)) application.Quit();
        application.GetWindow().SetTitle("Showcase: " + GetPages()[page].name);
    }
    bool OnRepaint() override {
        DrawPage(g, GetPages()[page], application.GetWindow().GetSize());
        return true;
    }

private:
    engine::Application& application;
    vorel::Graphics2D g;
    size_t page = 0;
};

void SavePages(engine::Window& window, const std::filesystem::path& folder) {
    engine::Renderer& renderer = window.GetRenderer();
    const engine::Size size = window.GetSize();
    vorel::Graphics2D g(renderer);
    for (const Page& page : GetPages()) {
        renderer.BeginFrame(size);
        DrawPage(g, page, size);
        engine::Image image = {size, std::vector<uint8_t>(size_t(size.width) * size.height * 4)};
        renderer.ReadPixels(nullptr, {0, 0, size.width, size.height}, image.pixels);
        engine::Files::Write(folder / (page.name + ".png"), engine::EncodePng(image));
    }
}

}  // namespace

int main(int count, char** arguments) {
    const bool saves = count == 3 && std::string_view(arguments[1]) == "--save";
    if (count != 1 && !saves) {
        std::fprintf(stderr, "Usage: showcase [--save FOLDER]   (writes each page as a PNG file)\n");
        return 2;
    }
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
