#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/Thread.h"
#include "library/foundation/threads/MainThreadInvoker.h"

/// Makes the test's thread the main one for as long as it lives. Others must not wait for it then.
class MainThreadGuard {
public:
    [[nodiscard]] MainThreadGuard() { vorel::MainThreadInvoker::Open(); }
    ~MainThreadGuard() {
        vorel::MainThreadInvoker::Close();
        vorel::MainThreadInvoker::Restore();
    }
    MainThreadGuard(const MainThreadGuard&) = delete;
    MainThreadGuard& operator=(const MainThreadGuard&) = delete;
};

/// Lets all started threads run to their end, also those that need the main thread.
inline void AwaitThreads() {
    constexpr int Patience = 20'000;  // milliseconds on a busy machine
    for (int i = 0; engine::Thread::RunningCount() > 0; ++i) {
        ASSERT_LT(i, Patience) << "a thread doesn't end";
        vorel::MainThreadInvoker::Drain();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // passes whatever the test's clock
    }
}
