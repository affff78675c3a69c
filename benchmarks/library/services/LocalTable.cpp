#include <benchmark/benchmark.h>

#include <string>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/services/questions/ApplicationTable.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

using namespace vorel;

namespace {

const Text& TableText() {
    static const Text text = [] {
        std::string lines = "0,1,2,10,11,12,20,21,22,23";
        for (int i = 0; lines.size() < 10'000'000; ++i) {
            const std::string number = std::to_string(i);
            lines += "\n" + number + ",en,Station " + number + ",first.example," + number +
                     ",-1,https://example/" + number + ",17,42,second.example";
        }
        return Text::FromUtf8(lines);
    }();
    return text;
}

void SplitTheSameText(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(TextTools::SplitText(TableText(), u","));
}
BENCHMARK(SplitTheSameText)->Unit(benchmark::kMillisecond);

// At most twice the time of `SplitTheSameText`.
void ParseTable(benchmark::State& state) {
    ByteArrayOutputStream output;
    BinarySerializer::WriteInt32(output, 5);
    BinarySerializer::WriteString(output, TableText());
    const Bytes bytes = output.ToByteArray();
    for (auto _ : state) benchmark::DoNotOptimize(ApplicationTable::ParseTable(bytes));
}
BENCHMARK(ParseTable)->Unit(benchmark::kMillisecond);

}  // namespace
