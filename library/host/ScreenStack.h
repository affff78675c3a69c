#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/Ref.h"
#include "library/host/LibraryScreen.h"

namespace vorel {

/// The open screens and windows, from the bottom to the top. The newest stack is the program's.
class ScreenStack {
public:
    ScreenStack();
    virtual ~ScreenStack();
    ScreenStack(const ScreenStack&) = delete;
    ScreenStack& operator=(const ScreenStack&) = delete;

    /// Null before the first stack is made.
    static ScreenStack* GetInstance();

    int32_t GetCount() const { return static_cast<int32_t>(screens.size()); }
    const Ref<LibraryScreen>& GetAt(int32_t index) const;
    /// Null when no screen is open.
    Ref<LibraryScreen> GetTop() const;
    /// The screen that is being called right now, else the top one.
    Ref<LibraryScreen> GetCurrent() const;

    /// A worker changes the stack, or is about to.
    bool IsBusy() const { return false; }
    bool IsSuspended() const { return false; }
    bool IsScreenshotRunning() const { return false; }
    int64_t GetFrameClock() const { return frameClock; }

private:
    std::vector<Ref<LibraryScreen>> screens;
    Ref<LibraryScreen> current;
    int64_t frameClock = 0;  // milliseconds, higher in each pass
};

}  // namespace vorel
