#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"

namespace vorel {

class Graphics2D;
class KeyHistory;
class ScreenStack;

/// What happens to the whole application, told to every open screen from the top down.
struct AppEvent {
    enum class Code { Pause = 0, OpenAddress = 2, Exit = 3, Resume = 4 };

    Code code;
    Text address;  // for `OpenAddress`
};

/// A screen or window of the device. The stack that holds it moves it through its states and calls its hooks;
/// it never runs by itself.
class LibraryScreen : public std::enable_shared_from_this<LibraryScreen> {
public:
    enum class State {
        Pending,  // listed, but not yet entered
        Ready,    // waits for its next step
        Running,  // its step of this frame has begun
        Stepped,  // has taken a step in this frame
        Closed    // leaves at the next change of the stack
    };

    explicit LibraryScreen(int32_t id);
    virtual ~LibraryScreen();
    LibraryScreen(const LibraryScreen&) = delete;
    LibraryScreen& operator=(const LibraryScreen&) = delete;

    // Hooks. Where one answers a bool, false means: not yet, ask again next time.
    virtual bool OnEnter() { return true; }
    virtual bool OnStep() { return true; }
    virtual void OnDraw(Graphics2D& /*g*/) {}
    virtual bool OnResume() { return true; }
    virtual void OnPause() {}
    virtual bool OnLeave() { return true; }
    /// True: the event goes no further.
    virtual bool OnAppEvent(const AppEvent& /*event*/) { return false; }
    virtual bool OnBackKey() { return !DrawWhenCovered(); }

    /// The part of the screen that wants the keys most, and how much; null: none. A screen that is not on top
    /// asks only the parts that work everywhere.
    struct KeyTaker {
        KeyHistory* history = nullptr;
        int32_t order = 0;
    };
    virtual KeyTaker FindKeyTaker(bool /*isOnTop*/) { return {}; }
    /// Whether it draws through layers of its own, so that turning the wheel zooms.
    virtual bool IsZoomable() const { return false; }

    // What the stack asks before it draws
    virtual bool DrawWhenCovered() const;
    virtual bool IsOpaque() const { return DrawWhenCovered(); }
    virtual bool IsSeeThrough() const { return false; }

    /// Shows the labels on the device's command keys while this screen is on top. Does nothing before the
    /// stack has listed the screen. Null: no key; empty: a key that does nothing.
    void SetCommandLabels(const Text& first, const Text& second, const Text& third, const Text& fourth);
    const std::array<Text, 4>& GetCommandLabels() const { return commandLabels; }

    /// Opens the child directly above this screen. Does nothing when this screen isn't open.
    void OpenChild(const Ref<LibraryScreen>& child);
    void Close();

    int32_t GetId() const { return id; }
    State GetState() const { return state; }
    ScreenStack* GetOwner() const { return owner; }
    bool IsOpen() const { return owner && state != State::Closed; }
    bool IsLive() const;

    /// Frames and steps a second while on top; -1: the stack's own rate, a step a frame. With `catchUp` it
    /// takes more steps after a late frame.
    void SetRates(int32_t frameRate, int32_t stepRate, bool catchUp);

private:
    friend class ScreenStack;

    const int32_t id;
    std::array<Text, 4> commandLabels = {u"", u"", nullptr, nullptr};
    State state = State::Pending;
    ScreenStack* owner = nullptr;
    int32_t topPasses = 0;  // in a row
    int32_t frameRate = -1, stepRate = -1;
    bool catchUp = false;
    bool hasStepped = false;
};

}  // namespace vorel
