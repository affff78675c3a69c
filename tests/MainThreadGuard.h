#pragma once

#include <gtest/gtest.h>

#include "engine/program/Thread.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "tests/Patience.h"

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
    EXPECT_TRUE(Eventually([] { return engine::Thread::RunningCount() == 0; })) << "a thread doesn't end";
}
