#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class Graphics2D;
class InputEvents;
class PageViewer;

/// A page of the web that a screen shows. It opens in the player's browser, and the screens go on beside it;
/// or in a `PageViewer`, where there is one, and they wait for it. Either has a window of its own, so the
/// page's place, and whether it is to be seen, are only kept.
class WebPageView {
public:
    enum class LoadState { None, Loading, Failed, Loaded };
    using Callback = std::function<void(const Text& text)>;

    /// What is to show the page where a platform has the choice. With any but the usual one the screens go
    /// on.
    enum class Kind { Usual, Native, Component };

    explicit WebPageView(Callback onError = nullptr, Kind kind = Kind::Usual)
        : onError(std::move(onError)), kind(kind), active(kind == Kind::Usual) {}
    ~WebPageView() { Close(); }
    WebPageView(const WebPageView&) = delete;
    WebPageView& operator=(const WebPageView&) = delete;

    /// Takes addresses of http and https only. Nothing once it is closed.
    void Open(const Text& newUrl);
    /// Ends the viewer, and the screens go on.
    void Close();

    bool UsesComponent() const { return kind == Kind::Component; }
    /// The active component that was opened last; null: none.
    static WebPageView* FindBackKeyTaker();
    /// No viewer keeps earlier pages to go back to.
    void HandleBack() { Close(); }

    /// In units of the view; without one, in pixels of the screen.
    void SetRect(const InputEvents* view, const IntRect& area);
    /// Counts from the origin of `g`.
    void SetRect(const Graphics2D& g, const InputEvents* view, const IntRect& area);
    void SetVisible(bool on) { visible = on; }

    // A page opens unseen while either is set
    bool hiddenByScreen = false, hiddenByDialog = false;

    Callback onError;    // gets the reason
    Callback onLoaded;   // gets the address
    Callback onMessage;  // from the page; only a viewer brings them

    // Nothing asks for these now

    LoadState GetLoadState() const { return loadState; }
    bool IsEnded() const { return ended; }
    /// The screens wait for the viewer of an active page. An active component has the back key before them.
    void SetActive(bool on) { active = on; }
    bool IsActive() const { return active; }
    const IntRect& GetRect() const { return rect; }  // pixels of the screen
    bool IsVisible() const { return visible; }

private:
    bool StartViewer();
    void EndLoading(LoadState state, const Text& text);

    static inline std::vector<WebPageView*> opened;  // and not yet closed

    const Kind kind;
    bool active;
    Text url;
    LoadState loadState = LoadState::None;
    IntRect rect;
    bool visible = false, ended = false;
    Ref<PageViewer> viewer;  // null: none runs
};

}  // namespace vorel
