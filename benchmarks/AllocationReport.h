#pragma once

#include <benchmark/benchmark.h>

#include <cstdint>

/// Tells how often this thread asks for memory in an iteration. To be made right before the first one.
class AllocationReport {
public:
    explicit AllocationReport(benchmark::State& state) : state(state), before(count) {}
    ~AllocationReport() {
        state.counters["allocations"] =
            benchmark::Counter(static_cast<double>(count - before), benchmark::Counter::kAvgIterations);
    }
    AllocationReport(const AllocationReport&) = delete;
    AllocationReport& operator=(const AllocationReport&) = delete;

    static inline thread_local constinit int64_t count = 0;

private:
    benchmark::State& state;
    const int64_t before;
};
