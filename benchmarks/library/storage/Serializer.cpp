#include <benchmark/benchmark.h>

#include <cstring>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/DataInputStream.h"
#include "library/storage/records/DataOutputStream.h"

using namespace vorel;

namespace {

constexpr int32_t Size = 64 << 20;  // bytes

template <typename T>
Array<T> MakeNumbers() {
    const Array<T> numbers = Array<T>::Uninitialized(Size / sizeof(T));
    for (int32_t i = 0; i < numbers.Length(); ++i) numbers[i] = static_cast<T>(i);
    return numbers;
}

// Arrays should take at most three times as long as this. Seen: 2.8 times for 16 bits, about twice for wider
// numbers; single values at 500 to 700 MB a second.
void CopyMemory(benchmark::State& state) {
    const Bytes source = MakeNumbers<uint8_t>(), target = MakeNumbers<uint8_t>();
    for (auto _ : state) {
        std::memcpy(target.begin(), source.begin(), Size);
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(state.iterations() * Size);
}
BENCHMARK(CopyMemory);

template <typename T>
void WriteArray(benchmark::State& state) {
    const Array<T> numbers = MakeNumbers<T>();
    ByteArrayOutputStream output;
    BinarySerializer::WriteArray(output, numbers);
    for (auto _ : state) {
        output.Reset();
        BinarySerializer::WriteArray(output, numbers);
    }
    state.SetBytesProcessed(state.iterations() * Size);
}
BENCHMARK(WriteArray<int16_t>);
BENCHMARK(WriteArray<int32_t>);
BENCHMARK(WriteArray<int64_t>);
BENCHMARK(WriteArray<double>);

template <typename T>
void ReadArray(benchmark::State& state) {
    const Array<T> numbers = MakeNumbers<T>();
    ByteArrayOutputStream output;
    BinarySerializer::WriteArray(output, numbers);
    const Bytes stored = output.ToByteArray();
    for (auto _ : state) {
        ByteArrayInputStream input(stored);
        BinarySerializer::ReadArray(input, numbers);
    }
    state.SetBytesProcessed(state.iterations() * Size);
}
BENCHMARK(ReadArray<int16_t>);
BENCHMARK(ReadArray<int32_t>);
BENCHMARK(ReadArray<int64_t>);
BENCHMARK(ReadArray<double>);

void WriteSingleInts(benchmark::State& state) {
    ByteArrayOutputStream bytes(Size);
    DataOutputStream output(bytes);
    for (auto _ : state) {
        bytes.Reset();
        for (int32_t i = 0; i < Size / 4; ++i) output.WriteInt(i);
    }
    state.SetBytesProcessed(state.iterations() * Size);
}
BENCHMARK(WriteSingleInts);

void ReadSingleInts(benchmark::State& state) {
    const Bytes stored = MakeNumbers<uint8_t>();
    for (auto _ : state) {
        ByteArrayInputStream bytes(stored);
        DataInputStream input(bytes);
        for (int32_t i = 0; i < Size / 4; ++i) benchmark::DoNotOptimize(input.ReadInt());
    }
    state.SetBytesProcessed(state.iterations() * Size);
}
BENCHMARK(ReadSingleInts);

}  // namespace
