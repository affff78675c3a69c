#include <benchmark/benchmark.h>

#include <string>

#include "benchmarks/AllocationReport.h"
#include "engine/drawing/RecordingRenderer.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/textboxes/TextBox.h"

using namespace vorel;

namespace {

/// 2,000 characters in words of all lengths.
std::u16string MakeLongText() {
    std::u16string text;
    for (int i = 0; text.size() < 2000; ++i)
        text += std::u16string(u"Passengers").substr(0, i % 10 + 1) + char16_t(u'a' + i % 26) + u' ';
    return text.substr(0, 2000);
}

void MeasureWordByWord(benchmark::State& state) {
    const std::u16string text = MakeLongText();
    const TextStyle style;
    for (auto _ : state) {
        for (size_t i = 0; i < text.size();) {
            const size_t end = std::min(text.find(u' ', i), text.size());
            benchmark::DoNotOptimize(style.MeasureWidth(Text(text.substr(i, end - i))));
            i = end + 1;
        }
    }
}
BENCHMARK(MeasureWordByWord);

// Should take at most three times as long as `MeasureWordByWord`.
void LayOutLongText(benchmark::State& state) {
    const Text text(MakeLongText());
    TextBox box(false, false);
    box.SetBoxSize(300, 1000);
    for (auto _ : state) {
        box.SetText(text);
        benchmark::DoNotOptimize(box.GetContentHeight());
    }
}
BENCHMARK(LayOutLongText);

// Without a new layout, and so without allocations.
void DrawUnchangedTextBox(benchmark::State& state) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const Text text(MakeLongText());
    const auto draw = [&] {
        renderer.BeginFrame({1280, 720});
        TextBox::DrawTextInBox(g, text, 0, 0, 300, 1000, {}, 2, Anchor::LeftTop);
    };
    for (int i = 0; i < 2; ++i) draw();
    const AllocationReport report(state);
    for (auto _ : state) draw();
}
BENCHMARK(DrawUnchangedTextBox);

}  // namespace
