#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>

#include "library/device/screens/NodeHolder.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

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
///
/// Hooks run on the main thread, and may open and close screens, this one too. `OnEnter` and `OnLeave` run on
/// a worker when the screen was pushed so.
class LibraryScreen : public NodeHolder, public std::enable_shared_from_this<LibraryScreen> {
public:
    enum class State {
        Pending,  // listed, but not yet entered
        Ready,    // waits for its next step
        Running,  // its step of this frame has begun
        Stepped,  // has taken a step in this frame
        Closed    // leaves at the next change of the stack
    };

    explicit LibraryScreen(int32_t id) : id(id) {}

    // Hooks. Where one answers a bool, false means: not yet, ask again next time. A screen whose `OnEnter`
    // fails is closed; other errors reach the host.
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
    /// asks only the parts that work everywhere. By itself it asks its nodes.
    struct KeyTaker {
        KeyHistory* history = nullptr;
        int32_t order = 0;
    };
    virtual KeyTaker FindKeyTaker(bool isOnTop);
    /// Whether it draws through layers of its own, so that turning the wheel zooms.
    virtual bool IsZoomable() const { return false; }
    /// Whether it is the application's title, with its usual commands: see `AppHost::OnTitleShortcut`.
    virtual bool IsTitle() const { return false; }

    // What the stack asks before it draws
    virtual bool DrawWhenCovered() const;
    virtual bool IsOpaque() const { return DrawWhenCovered(); }
    virtual bool IsSeeThrough() const { return false; }

    /// Whether it stays when the program closes all screens, as the library's messages do.
    virtual bool OutlivesCloseAll() const { return false; }

    /// Shows the labels on the device's command keys while this screen is on top. Does nothing before the
    /// stack has listed the screen. Null: no key; empty: a key that does nothing. Any thread.
    void SetCommandLabels(const Text& first, const Text& second, const Text& third, const Text& fourth);
    const std::array<Text, 4>& GetCommandLabels() const { return commandLabels; }

    // Any thread: others than the main one wait for it. Before the stack has listed the screen, nothing
    // happens.
    void OpenChild(const Ref<LibraryScreen>& child);  // directly above this screen
    void Close();

    int32_t GetId() const { return id; }
    State GetState() const { return state; }
    bool IsOpen() const { return owner && state != State::Closed; }
    bool IsLive() const;
    bool HasStepped() const { return hasStepped; }  // also during its first step

    // Nodes: objects that the screen owns and that draw themselves. A screen that has some calls
    // `UpdateChildren` and one of the `DrawChildren` in its hooks.

    LibraryScreen* GetScreen() final { return this; }

    // Nothing asks for these now

    void SetState(State newState) { state = newState; }  // behind the stack's back: `Close` does more
    ScreenStack* GetOwner() const { return owner; }
    /// For how many frames in a row it has taken its steps on top.
    int32_t GetTopPassCount() const { return topPassCount; }
    /// Frames and steps a second while on top; -1: the stack's own rate, a step a frame. With `catchUp` it
    /// takes more steps after a late frame.
    void SetRates(int32_t frameRate, int32_t stepRate, bool catchUp);
    void SetCatchUp(bool on) { catchUp = on; }

    // Nodes
    void UpdateChildren();  // the last one first
    void DrawChildren(Graphics2D& g) const { DrawNodes(g, NodeMode::Drawn); }
    void DrawChildrenWithKey(Graphics2D& g, int32_t key) const { DrawChildrenInKeyRange(g, key, key); }
    /// Both ends included.
    void DrawChildrenInKeyRange(Graphics2D& g, int32_t low, int32_t high) const {
        DrawNodes(g, NodeMode::Drawn, low, high);
    }

private:
    friend class ScreenStack;

    Nodes GetReachableNodes() const final;

    const int32_t id;
    std::array<Text, 4> commandLabels = {u"", u"", nullptr, nullptr};
    std::atomic<State> state = State::Pending;  // written on the main thread
    ScreenStack* owner = nullptr;               // once listed
    int32_t frameRate = -1, stepRate = -1;
    bool catchUp = false;
    bool hasStepped = false;
    int32_t topPassCount = 0;
};

}  // namespace vorel
