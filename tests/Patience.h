#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "library/foundation/threads/MainThreadInvoker.h"

/// How long tests wait for what must come (ms). It comes at once, but not on a machine with much else to do.
constexpr int Patience = 120'000;

/// Waits for it in real time, whatever the test's clock does, while work for the main thread goes on. False:
/// it doesn't come.
inline bool Eventually(const std::function<bool()>& condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(Patience);
    while (!condition()) {
        if (std::chrono::steady_clock::now() >= end) return false;
        if (vorel::MainThreadInvoker::IsMainThread()) vorel::MainThreadInvoker::Drain();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
