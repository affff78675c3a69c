#pragma once

#include <functional>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
}

namespace game {

class DebugMenuScreen;

/// A line of the developers' menu. It has only those of the functions that it needs.
struct DebugItem {
    vorel::Text label;
    std::function<void()> onConfirm = {};
    std::function<void(int step)> onStep = {};   // 1: right, -1: left
    std::function<vorel::Text()> describe = {};  // its value
    std::function<void()> onRest = {};           // in each update with the cursor on it
    std::function<void(vorel::Graphics2D& g)> drawPreview = {};
};

/// They hold as long as the menu does.
std::vector<DebugItem> BuildItems(DebugMenuScreen& menu);

/// Round into 0 to `count` - 1; 0 when there is nothing to count.
constexpr int Wrap(int value, int count) {
    return count > 0 ? (value % count + count) % count : 0;
}

}  // namespace game
