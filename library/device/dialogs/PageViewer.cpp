/*
 * Runs a companion process that shows a web page, and brings what it prints back to the main
 * thread. `Start` launches the process and a thread for `Monitor`, which cuts the output into
 * records; `Tell` passes each on to the listener. The thread and the exit callback hold the viewer
 * only weakly, so dropping the last reference ends the process. All viewers share the set of
 * numbers and the count of those that suspend the screens.
 */
#include "library/device/dialogs/PageViewer.h"

#include <optional>
#include <set>
#include <string>
#include <utility>

#include "engine/program/ChildProcess.h"
#include "engine/web/WebPage.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/dialogs/ExternalToolRunner.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"

namespace vorel {
namespace {

// The program prints records: one of these letters, a text, and a zero.
constexpr char16_t Loaded = u'0', Failed = u'1', Message = u'2';
// Compared with text in lower case, so it has to be in lower case itself.
constexpr Text ForBrowser = u"browser@";  // before an address, as a message

std::set<int32_t> numbersInUse;
int32_t screenHolders = 0;  // viewers that the screens wait for

}  // namespace

// `insert` tells whether the number was still free. With 0 and 2 in use, the loop stops at 1.
PageViewer::PageViewer(Listener listener) : listener(std::move(listener)) {
    while (!numbersInUse.insert(number).second) ++number;
}

PageViewer::~PageViewer() {
    if (process) process->Kill();
    HoldScreens(false);
    numbersInUse.erase(number);
}

Ref<PageViewer> PageViewer::Start(const Text& url, Screens screens, Listener listener) {
    if (url.IsNull() || !engine::IsWebAddress(url.ToUtf8())) return nullptr;
    const auto viewer = MakeRef<PageViewer>(std::move(listener));
    const Weak<PageViewer> weak = viewer;
    const Text mode = screens == Screens::Wait ? Text(u"1") : Text(u"0");
    // The number makes the last part differ between viewers: 0 gives 255,254,253 and 2 gives
    // 255,254,251.
    const Text keyColor = u"255,254," + BoxedInt::ToText(253 - viewer->number);
    // When the process ends by itself, the screens go on even though the viewer may still be
    // referred to.
    const auto onExit = [weak] {
        if (const Ref<PageViewer> self = weak.lock()) self->HoldScreens(false);
    };
    try {
        ExternalToolRunner::RunWithCallback(onExit, {ExternalToolRunner::NoWait, mode, keyColor, url});
    } catch (const IoError& error) {
        DebugLog::LogObject(error);
        return nullptr;
    }
    viewer->process = ExternalToolRunner::GetCurrentProcess();
    if (!viewer->process) return nullptr;

    ThreadWrapper([weak, process = viewer->process] { Monitor(weak, *process); }).Start();
    if (screens == Screens::Wait) viewer->HoldScreens(true);
    return viewer;
}

void PageViewer::HoldScreens(bool on) {
    // Repeated calls change nothing, so the exit callback and the destructor can both let go
    // without counting twice.
    if (std::exchange(holdsScreens, on) == on) return;
    // With two viewers holding, the end of one leaves the count at 1 and the screens suspended;
    // they go on at 0.
    screenHolders += on ? 1 : -1;
    if (ScreenStack* const stack = ScreenStack::GetInstance()) stack->SetSuspended(screenHolders > 0);
}

/// On a thread of its own, until the program ends.
void PageViewer::Monitor(const Weak<PageViewer>& viewer, engine::ChildProcess& process) {
    constexpr size_t LongestRecord = 1 << 20;  // bytes; the rest is dropped
    std::string record;
    // A piece may end inside a record, so `record` is kept between reads: "2a", then "b" and a
    // zero, give "2ab".
    while (const std::optional<std::string> piece = process.Read()) {
        for (const char letter : *piece) {
            if (letter != 0) {
                if (record.size() < LongestRecord) record += letter;
                continue;
            }
            // The lambda refers to `record` itself, so it has to be done before the record is
            // cleared; `Wait::No` would not do here.
            MainThreadInvoker::Run([&] {
                if (const Ref<PageViewer> self = viewer.lock()) self->Tell(Text::FromUtf8(record));
            });
            record.clear();
        }
        ThreadWrapper::Sleep(10);
    }
}

void PageViewer::Tell(const Text& record) const {
    if (record.IsEmpty()) return;
    const char16_t kind = record.View().front();
    const Text text = record.Substring(1);
    if (kind == Loaded && listener.onLoaded) listener.onLoaded(text);
    if (kind == Failed && listener.onFailed) listener.onFailed(text);
    if (kind != Message) return;

    // The prefix is matched in any case, but the address is cut from the text as it came, since
    // the case of a path can matter. Such a message doesn't reach `onMessage`.
    if (!StringUtil::ToLowerCase(text).StartsWith(ForBrowser)) {
        if (listener.onMessage) listener.onMessage(text);
    } else if (DeviceCanvas* const device = DeviceCanvas::GetInstance()) {
        device->webPages.OpenUrl(text.Substring(ForBrowser.Length()));
    }
}

}  // namespace vorel
