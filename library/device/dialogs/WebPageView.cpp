/*
 * Opens a web page in a viewer of its own or, if none can be started, through the device, and
 * reports to its owner whether it loaded. `Open` sets the state to loading, and `EndLoading`
 * accepts one outcome for it, whether from the viewer or from the fallback. The views share the
 * list `opened`, which decides who gets the back key. After `Close`, `Open` does nothing.
 */
#include "library/device/dialogs/WebPageView.h"

#include <algorithm>

#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/PageViewer.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace vorel {

void WebPageView::Open(const Text& newUrl) {
    if (ended) return;
    url = newUrl;
    // A view stands in the list once; opening another page in it doesn't move it to the end.
    if (std::ranges::count(opened, this) == 0) opened.push_back(this);
    visible = !hiddenByScreen && !hiddenByDialog;
    loadState = LoadState::Loading;
    if (StartViewer()) return;

    DeviceCanvas* const device = DeviceCanvas::GetInstance();
    // The device tells nothing about loading, so having passed the address on counts as loaded.
    if (device && device->webPages.OpenUrl(url)) return EndLoading(LoadState::Loaded, url);
    visible = false;
    EndLoading(LoadState::Failed, u"The page could not be opened.");
}

bool WebPageView::StartViewer() {
    viewer = nullptr;  // first: the next one takes its colour
    PageViewer::Listener listener;
    // These hold a bare `this`, so the viewer must not outlive the view; `Close` drops it.
    listener.onLoaded = [this](const Text& text) { EndLoading(LoadState::Loaded, text); };
    listener.onFailed = [this](const Text& text) { EndLoading(LoadState::Failed, text); };
    listener.onMessage = [this](const Text& text) {
        // Calls a copy, so that the callback may replace `onMessage` while it runs.
        if (const auto callback = onMessage) callback(text);
    };
    const auto screens = active ? PageViewer::Screens::Wait : PageViewer::Screens::GoOn;
    viewer = PageViewer::Start(url, screens, std::move(listener));
    return viewer != nullptr;
}

void WebPageView::EndLoading(LoadState state, const Text& text) {
    // The first outcome counts: a failure told after the page has loaded is ignored.
    if (loadState != LoadState::Loading) return;
    loadState = state;
    if (const auto callback = state == LoadState::Loaded ? onLoaded : onError) callback(text);
}

void WebPageView::Close() {
    ended = true;
    visible = false;
    viewer = nullptr;
    std::erase(opened, this);
}

// Searches from the end, so of the active views that use the component, the one added last gets
// the key.
WebPageView* WebPageView::FindBackKeyTaker() {
    const auto page = std::find_if(opened.rbegin(), opened.rend(), [](const WebPageView* host) {
        return host->active && host->UsesComponent();
    });
    return page == opened.rend() ? nullptr : *page;
}

void WebPageView::SetRect(const InputEvents* view, const IntRect& area) {
    rect = area;
    if (!view) return;
    const auto toPixels = [&](int32_t units) {
        // The scale is in percent: 30 units at 150 are 45 pixels. The small addition keeps a
        // product such as 44.999 from being cut down to 44.
        return TruncateToInt(static_cast<float>(units) * view->GetScale() / 100 + 0.01f);
    };
    rect = {toPixels(area.x) + view->GetOriginX(),
            toPixels(area.y) + view->GetOriginY(),
            toPixels(area.width),
            toPixels(area.height)};
}

// The origin is added while still in units, so it is scaled along with the area.
void WebPageView::SetRect(const Graphics2D& g, const InputEvents* view, const IntRect& area) {
    SetRect(view, {area.x + g.GetOriginX(), area.y + g.GetOriginY(), area.width, area.height});
}

}  // namespace vorel
