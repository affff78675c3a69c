#pragma once

#include "library/host/MainThreadInvoker.h"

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
