#include "library/storage/files/ResourcePack.h"

#include <benchmark/benchmark.h>

#include <cstring>
#include <string>
#include <vector>

#include "tools/PackWriter.h"

using namespace vorel;

namespace {

constexpr int Entries = 10'000;
constexpr int EntryBytes = 256;

std::string EntryName(int number) {
    return "images/Part" + std::to_string(number) + ".png";
}

void SetTimePerEntry(benchmark::State& state) {
    state.counters["per entry"] = benchmark::Counter(
        Entries, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

// Reading all entries of a pack should take at most 5 microseconds an entry longer than this. Seen: 3.4.
void CopyEntries(benchmark::State& state) {
    const std::vector<uint8_t> source(Entries * EntryBytes, 1);
    for (auto _ : state) {
        const Bytes data = Bytes::Of(source);
        for (int i = 0; i < Entries; ++i)
            benchmark::DoNotOptimize(Bytes::Of(data.Range(i * EntryBytes, EntryBytes)));
    }
    SetTimePerEntry(state);
}
BENCHMARK(CopyEntries)->Unit(benchmark::kMillisecond);

void OpenAndReadPack(benchmark::State& state) {
    PackWriter writer;
    const std::vector<uint8_t> content(EntryBytes, 1);
    for (int i = 0; i < Entries; ++i) writer.Add({}, EntryName(i), content);
    const Bytes stored = writer.ToBytes();

    std::vector<Text> names;
    for (int i = 0; i < Entries; ++i) names.push_back(Text::FromUtf8(EntryName(i)));
    for (auto _ : state) {
        const ResourcePack pack = ResourcePack::OpenFromBytes(stored);
        for (const Text& name : names) benchmark::DoNotOptimize(pack.ReadBytes(name));
    }
    SetTimePerEntry(state);
}
BENCHMARK(OpenAndReadPack)->Unit(benchmark::kMillisecond);

}  // namespace
