/*
 * Turns what was gathered about the last frame's drawing into log messages: how often each name
 * was drawn, and at which places by depth. Two separate switches decide, so a frame may bring both
 * reports, one or none. Each report is logged as a single message.
 */
#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "library/foundation/program/DebugLog.h"
#include "library/host/AppHost.h"

namespace vorel {
namespace {

void ReportCounts() {
    const std::map<Text, int32_t> counts = DebugLog::EndEventCount();
    int32_t total = 0;
    std::string lines;
    for (const auto& [name, count] : counts) {
        total += count;
        const std::string number = std::to_string(count);
        // Pads to two places: 7 becomes " 7" and stands under the units of 12.
        lines += '\n' + std::string(number.size() < 2 ? 1 : 0, ' ') + number + "  " + name.ToUtf8();
    }
    DebugLog::Log(Text::FromUtf8("drawn in the last frame: " + std::to_string(total) + lines));
}

/// The farthest first; what one thing drew at one depth stands in one line.
void ReportPlaces() {
    std::vector<DebugLog::DrawRecord> records = DebugLog::EndDrawRecords();
    // Stable, so records of equal depth keep the order they came in.
    std::ranges::stable_sort(records, std::greater(), &DebugLog::DrawRecord::depth);
    std::string lines = "drawn in the last frame, by depth";
    const DebugLog::DrawRecord* last = nullptr;
    for (const DebugLog::DrawRecord& record : records) {
        // Compares with the previous record only: A, A, B at depth 5 give two lines, the first
        // with two places.
        if (!last || last->name != record.name || last->depth != record.depth)
            lines += '\n' + std::to_string(record.depth) + "  " + record.name.ToUtf8() + ':';
        lines += " (" + std::to_string(record.x) + ", " + std::to_string(record.y) + ")";
        last = &record;
    }
    DebugLog::Log(Text::FromUtf8(lines));
}

}  // namespace

/// What a developer has asked for since the last frame.
void AppHost::WriteDrawReports() {
    if (DebugLog::IsCountingEvents()) ReportCounts();
    if (DebugLog::IsRecordingDraws()) ReportPlaces();
}

}  // namespace vorel
