/*
 * Opens web addresses on the main thread with the current language added and, once a page has
 * opened, pauses the host and posts an event that carries the address as the caller gave it.
 */
#include <algorithm>

#include "engine/WebPage.h"
#include "library/device/DeviceCanvas.h"
#include "library/host/AppHost.h"
#include "library/host/MainThreadInvoker.h"
#include "library/host/ScreenStack.h"
#include "library/text/TextResources.h"

namespace vorel {
namespace {

/// Tells the page which language to appear in.
Text WithLanguage(const Text& url) {
    // The parameter has to stand before the fragment, which browsers don't send to the server:
    // with the language code en, a?b=1#c becomes a?b=1&lang=en#c.
    const int32_t fragment = url.IndexOf(u'#');
    const int32_t end = fragment < 0 ? url.Length() : fragment;
    const Text separator = url.Substring(0, end).Contains(u"?") ? Text(u"&") : Text(u"?");
    return url.Substring(0, end) + separator + u"lang=" + TextResources::CurrentLanguageCode() +
           url.Substring(end);
}

}  // namespace

bool DeviceCanvas::OpenUrl(const Text& url) {
    if (url.IsNullOrEmpty()) return false;
    return MainThreadInvoker::RunWithResult([&] {
        const Text address = WithLanguage(url);
        if (!engine::OpenWebPage(address.ToUtf8())) return false;
        if (AppHost* host = AppHost::GetInstance()) host->PauseWithFocus();
        lastUrlFrame = AppHost::GetFrameCount();
        ScreenStack::PostAppEvent({AppEvent::Code::OpenAddress, url});
        return true;
    });
}

}  // namespace vorel
