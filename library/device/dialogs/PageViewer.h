#pragma once

#include <cstdint>
#include <functional>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace engine {
class ChildProcess;
}

namespace vorel {

/// The companion program of `ExternalToolRunner` while it shows a page of the web. It ends with this object.
/// Main thread only.
class PageViewer {
public:
    enum class Screens { GoOn, Wait };  // while the page is shown

    /// What the program tells. Any of them may be missing.
    struct Listener {
        std::function<void(const Text&)> onLoaded, onFailed, onMessage;
    };

    /// Null: there is no such program, it can't be started, or the address is none of the web.
    static Ref<PageViewer> Start(const Text& url, Screens screens, Listener listener);

    explicit PageViewer(Listener listener);  // for `Start`
    ~PageViewer();
    PageViewer(const PageViewer&) = delete;
    PageViewer& operator=(const PageViewer&) = delete;

private:
    static void Monitor(const Weak<PageViewer>& viewer, engine::ChildProcess& process);
    void Tell(const Text& record) const;
    void HoldScreens(bool on);

    const Listener listener;
    int32_t number = 0;  // the lowest that no other viewer has: it gives this one a colour of its own
    Ref<engine::ChildProcess> process;
    bool holdsScreens = false;
};

}  // namespace vorel
