#pragma once

#include <atomic>
#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// Opens pages of the web in the player's browser. Any thread.
class WebPages {
public:
    /// False: the address is none for that, or nothing opened it.
    bool OpenUrl(const Text& url);
    /// When a page was last opened, in the host's frames; -1: never.
    int32_t GetLastUrlFrame() const { return lastUrlFrame; }

private:
    bool OpenPage(const Text& url);

    std::atomic<int32_t> lastUrlFrame = -1;
};

}  // namespace vorel
