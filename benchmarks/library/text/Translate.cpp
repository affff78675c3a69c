#include <benchmark/benchmark.h>

#include <string>
#include <unordered_map>
#include <vector>

#include "library/foundation/values/BoxedPrimitives.h"
#include "library/text/languages/TextResources.h"

using namespace vorel;

namespace {

// As many as a full screen shows.
std::vector<Text> MakeTexts() {
    std::vector<Text> texts;
    for (int32_t i = 0; i < 256; ++i) texts.push_back(u"Passengers wait on platform " + BoxedInt::ToText(i));
    return texts;
}

void FindInMap(benchmark::State& state) {
    const std::vector<Text> texts = MakeTexts();
    std::unordered_map<Text, Text> map;
    for (const Text& text : texts) map.emplace(text, text + u"!");
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(map.find(texts[++i % texts.size()]));
}
BENCHMARK(FindInMap);

// Should take at most three times as long as `FindInMap`.
void TranslateAgain(benchmark::State& state) {
    const std::vector<Text> texts = MakeTexts();
    for (const Text& text : texts) TextResources::Translate(text);
    size_t i = 0;
    for (auto _ : state) benchmark::DoNotOptimize(TextResources::Translate(texts[++i % texts.size()]));
}
BENCHMARK(TranslateAgain);

void TranslateTheFirstTime(benchmark::State& state) {
    const std::vector<Text> texts = MakeTexts();
    size_t i = 0;
    for (auto _ : state) {
        if (++i % texts.size() == 0) {
            state.PauseTiming();
            TextResources::Reset();
            state.ResumeTiming();
        }
        benchmark::DoNotOptimize(TextResources::Translate(texts[i % texts.size()]));
    }
}
BENCHMARK(TranslateTheFirstTime);

}  // namespace
