#include <benchmark/benchmark.h>

#include <vector>

#include "benchmarks/AllocationReport.h"
#include "engine/drawing/RecordingRenderer.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/graphics/drawing/Graphics2D.h"

using namespace vorel;

namespace {

constexpr int Labels = 500;

std::vector<Text> MakeLabels(int64_t series) {
    std::vector<Text> labels;
    for (int32_t i = 0; i < Labels; ++i)
        labels.push_back(u"Platform " + BoxedInt::ToText(i) + u" of station " +
                         BoxedInt::ToText(static_cast<int32_t>(series)));
    return labels;
}

void DrawFrame(engine::RecordingRenderer& renderer, Graphics2D& g, const std::vector<Text>& labels) {
    renderer.BeginFrame({1280, 720});
    g.ResetState();
    for (int i = 0; i < Labels; ++i)
        g.DrawString(
            labels[i], static_cast<float>(i % 5 * 80 + 40), static_cast<float>(i / 5 * 2), Anchor::HCenter);
}

void LabelsSeenFirst(benchmark::State& state) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    int64_t series = 0;
    for (auto _ : state) {
        state.PauseTiming();
        const std::vector<Text> labels = MakeLabels(++series);
        state.ResumeTiming();
        DrawFrame(renderer, g, labels);
    }
}
BENCHMARK(LabelsSeenFirst)->Unit(benchmark::kMicrosecond);

// At most a quarter of the time of `LabelsSeenFirst`, and without allocations.
void LabelsRepeated(benchmark::State& state) {
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const std::vector<Text> labels = MakeLabels(0);
    for (int i = 0; i < 2; ++i) DrawFrame(renderer, g, labels);
    const AllocationReport report(state);
    for (auto _ : state) DrawFrame(renderer, g, labels);
}
BENCHMARK(LabelsRepeated)->Unit(benchmark::kMicrosecond);

}  // namespace
