#include "tests/gallery/RegionInspector.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "game/screens/views/RegionType.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/device/pointer/InputLayer.h"

namespace game {

using vorel::InputEventRecord;
using vorel::IntPair;

namespace {

/// The regions of all views, in the order in which they get the pointer.
std::vector<const InputEventRecord*> ListRegions() {
    std::vector<const InputEventRecord*> regions;
    for (const auto& view : vorel::DeviceCanvas::GetInstance()->GetInputLayer()->GetViews())
        for (const auto& region : view->GetActiveRegions()) regions.push_back(region.get());
    std::ranges::reverse(regions);  // what was drawn last lies on top
    std::ranges::stable_sort(regions, std::ranges::greater(), &InputEventRecord::GetPriority);
    return regions;
}

/// Others only stop the pointer, or scroll.
bool ActsOnClick(const InputEventRecord& region) {
    using namespace RegionType;
    constexpr Id Passive[] = {ScrollZone, Deselect, DragArea, Panel, WidePanel, Cover, ScrollBar};
    const bool isOfScreen = region.owner == vorel::InputLayer::GetScreenView();
    return !isOfScreen || std::ranges::find(Passive, region.type) == std::end(Passive);
}

bool IsSeenAt(const InputEventRecord& region, IntPair pixel) {
    const IntPair place = region.owner->ScreenToLayout(pixel.x, pixel.y);
    return region.seen.Contains(place.x, place.y);
}

std::string GetName(const InputEventRecord& region) {
    return std::to_string(region.type) + ":" + std::to_string(region.value);
}

}  // namespace

std::set<std::string> FindMisledClicks() {
    constexpr int Step = 3, Slack = 1;  // units
    const std::vector<const InputEventRecord*> regions = ListRegions();
    std::set<std::string> faults;
    const auto click = [&](const InputEventRecord& widget, IntPair pixel) {
        for (const InputEventRecord* region : regions) {
            if (!region->owner->ContainsScreenPoint(
                    *region, static_cast<float>(pixel.x), static_cast<float>(pixel.y)))
                continue;
            if (ActsOnClick(*region) && !IsSeenAt(*region, pixel))
                faults.insert("a click on " + GetName(widget) + " reaches " + GetName(*region));
            if (!region->HasOption(vorel::LayoutOptions::PassThrough)) return;
        }
    };
    for (const InputEventRecord* widget : regions) {
        const vorel::IntRect& seen = widget->seen;
        const bool isEverywhere = seen.width >= widget->owner->GetLogicalWidth();  // for a tap that goes on
        if (isEverywhere || !ActsOnClick(*widget)) continue;
        for (int y = std::max(seen.y, 0) + Slack; y < seen.Bottom() - Slack; y += Step)
            for (int x = std::max(seen.x, 0) + Slack; x < seen.Right() - Slack; x += Step)
                click(*widget, widget->owner->LayoutToScreen(x, y));
    }
    return faults;
}

}  // namespace game
