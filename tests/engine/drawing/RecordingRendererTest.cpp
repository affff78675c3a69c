#include <gtest/gtest.h>

#include <string>

#include "engine/drawing/RecordingRenderer.h"
#include "tests/AllocationCounter.h"
#include "tests/engine/drawing/TestFont.h"

using namespace engine;
using Action = RecordingRenderer::Action;

TEST(RecordingRenderer, KeepsTheCallsOfOneFrame) {
    RecordingRenderer renderer;
    const auto texture = std::make_shared<Texture>(Size{4, 4});
    const auto font = LoadTestFont();
    const auto target = renderer.CreateTarget({32, 32}, Filter::Linear);
    const Vertex vertices[] = {{0, 0, 0, 0, {}}, {8, 0, 4, 0, {}}, {0, 8, 0, 4, {}}};
    const uint32_t indices[] = {0, 1, 2};

    const auto drawFrame = [&] {
        renderer.BeginFrame({640, 360});
        renderer.SetTarget(target);
        renderer.Clear({1, 2, 3, 4});
        renderer.SetTarget(nullptr);
        renderer.Draw({.texture = texture, .clip = Renderer::NoClip}, vertices, indices);
        for (int i = 0; i < 20; ++i) {
            const char16_t text[] = {char16_t(u'a' + i)};
            renderer.DrawLabel({{text, 1}, font.get(), 10, 0, 0, {}, Renderer::NoClip});
        }
    };
    drawFrame();
    const AllocationCounter allocations;
    drawFrame();
    EXPECT_EQ(allocations.Count(), 0);

    const auto calls = renderer.Calls();
    ASSERT_EQ(calls.size(), 24u);
    EXPECT_EQ(calls[1].action, Action::Clear);
    EXPECT_EQ(calls[1].target, target);
    EXPECT_EQ(calls[3].paint.texture, texture);
    EXPECT_EQ(calls[3].vertices[1].x, 8);
    EXPECT_EQ(calls[4].label.text, u"a");
    EXPECT_EQ(calls[23].label.text, u"t");

    uint8_t pixels[8];
    renderer.ReadPixels(target, {31, 0, 33, 1}, pixels);
    EXPECT_EQ(std::vector<uint8_t>(pixels, pixels + 8), (std::vector<uint8_t>{1, 2, 3, 4, 0, 0, 0, 0}));
}
