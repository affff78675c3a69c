#include "tools/Parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <semaphore>
#include <thread>
#include <vector>

namespace {

std::counting_semaphore<>& IdleProcessors() {
    static std::counting_semaphore<> idle(std::max(std::thread::hardware_concurrency(), 1u) - 1);
    return idle;
}

}  // namespace

void ForEachInParallel(size_t count, const std::function<void(size_t)>& work) {
    std::vector<std::exception_ptr> failures(count);
    std::atomic<size_t> next = 0;
    const auto workOnNext = [&] {
        const size_t index = next++;
        if (index >= count) return false;
        try {
            work(index);
        } catch (...) {
            failures[index] = std::current_exception();
        }
        return true;
    };

    std::vector<std::jthread> helpers;
    do {
        while (next + 1 < count && IdleProcessors().try_acquire()) {
            helpers.emplace_back([&] {
                while (workOnNext()) continue;
                IdleProcessors().release();
            });
        }
    } while (workOnNext());
    helpers.clear();

    for (const std::exception_ptr& failure : failures)
        if (failure) std::rethrow_exception(failure);
}
