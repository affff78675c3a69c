/*
 * Keeps two lists, of goals and of numbers to compete in, and passes what the program reports
 * about them to the host bridge. Load has to come first, because a report names its entry by the
 * index in the list, while the bridge gets the entry's name. An index outside the list ends in a
 * log line and no report. Values are asked for in two steps: SendEnabledNames sends the request,
 * then the caller polls PollResult until it differs from NoResult.
 */
#include "library/host/ServiceLists.h"

#include <algorithm>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

using Service = HostBridge::ListService;

// Builds a new list and hands it back when every line has been read. A line that throws therefore
// leaves the caller's entries as they were, since the assignment never happens.
template <typename Entry>
std::vector<Entry> ReadLines(const Array<Text>& lines, Entry (*read)(const Array<Text>& fields)) {
    std::vector<Entry> entries;
    for (const Text& line : lines) {
        const Array<Text> fields = TextTools::SplitText(line, u"\t");
        if (fields.Length() < 2) throw FormatError("entry of a service without a name: " + line.ToUtf8());
        entries.push_back(read(fields));
    }
    return entries;
}

/// Null, and a line in the log, when there is none.
template <typename Entry>
Entry* FindEntry(std::vector<Entry>& entries, int32_t index) {
    if (index >= 0 && static_cast<size_t>(index) < entries.size())
        return &entries[static_cast<size_t>(index)];
    DebugLog::Log(u"no entry of a service has the index " + BoxedInt::ToText(index));
    return nullptr;
}

}  // namespace

void ProgressList::Load(const Array<Text>& lines) {
    if (lines.IsNull()) return;
    entries = ReadLines<Entry>(lines, [](const Array<Text>& fields) {
        return Entry{BoxedInt::Parse(fields[0]), fields[1]};
    });
}

Text ProgressList::GetName(int32_t index) {
    const Entry* const entry = FindEntry(entries, index);
    return entry ? entry->name : u"";
}

bool ProgressList::IsAvailable() {
    return HostBridge::Get().IsListServiceAvailable();
}
void ProgressList::RequestShow() {
    HostBridge::Get().ShowListService(Service::Progress);
}
void ProgressList::RequestSync() {
    HostBridge::Get().SyncProgress();
}

void ProgressList::ReportProgress(int32_t index, int32_t percent, Completed completed) {
    Entry* const entry = FindEntry(entries, index);
    if (!entry || entry->name.IsNullOrEmpty()) return;
    // The time of completion doubles as the mark that a goal is reached. Skip leaves out repeated
    // reports of such a goal, Report sends them on.
    const bool wasCompleted = entry->completedAt != -1;
    if (wasCompleted && completed == Completed::Skip) return;

    // 130 goes out as 100, and -5 as 0. The first 100 sets the time; later reports neither renew
    // it nor, when lower, take it back.
    percent = std::clamp(percent, 0, 100);
    if (percent == 100 && !wasCompleted) entry->completedAt = SystemUtil::CurrentTimeMillis();
    DebugLog::Log(u"progress of " + entry->name + u": " + BoxedInt::ToText(percent));
    HostBridge::Get().SubmitToListService(Service::Progress, entry->name, percent);
}

void ProgressList::ResetProgress() {
    for (Entry& entry : entries) entry.completedAt = -1;
}

bool ProgressList::QueryCompleted(int32_t index) {
    if (entries.empty()) DebugLog::Log(u"progress: asked for before the list is loaded");
    // The index goes to the bridge unchecked, because QueryAll passes -1, which FindEntry would
    // refuse.
    return HostBridge::Get().IsProgressCompleted(index);
}

void ValueList::Load(const Array<Text>& lines) {
    if (lines.IsNull()) return;
    entries = ReadLines<Entry>(lines, [](const Array<Text>& fields) {
        Entry entry = {BoxedInt::Parse(fields[0]), fields[1]};
        // Both fields are optional: a line with just a number and a name is switched on and has an
        // empty detail.
        if (fields.Length() > 2) entry.enabled = BoxedInt::Parse(fields[2]) != 0;
        if (fields.Length() > 3) entry.detail = fields[3];
        return entry;
    });
}

Text ValueList::GetName(int32_t index) {
    const Entry* const entry = FindEntry(entries, index);
    return entry && entry->enabled ? entry->name : u"";
}

Text ValueList::JoinEnabledNames() {
    Text names = u"";
    for (const Entry& entry : entries) {
        if (!entry.enabled || entry.name.IsNullOrEmpty()) continue;
        // Of A, B and C with A off, the result is ",B,C"; with all three on it is "A,B,C".
        if (&entry != &entries.front())
            names += u",";  // the form is fixed: a first entry that is off leaves its comma
        names += entry.name;
    }
    return names;
}

bool ValueList::IsAvailable() {
    return HostBridge::Get().IsListServiceAvailable();
}
void ValueList::RequestShow() {
    HostBridge::Get().ShowListService(Service::Values);
}

void ValueList::SubmitValue(int32_t index, int64_t value) {
    const Text name = GetName(index);
    // A missing entry and one that is switched off both have an empty name here, so neither is
    // submitted.
    if (name.IsEmpty()) return;
    DebugLog::Log(u"value of " + name + u": " + BoxedLong::ToText(value));
    HostBridge::Get().SubmitToListService(Service::Values, name, value);
}

bool ValueList::SendEnabledNames() {
    const Text names = JoinEnabledNames();
    DebugLog::Log(u"values to ask for: " + names);
    if (names.IsEmpty()) return false;
    HostBridge::Get().RequestValues(names);
    return true;
}

int32_t ValueList::PollResult() {
    return HostBridge::Get().GetValuesResult();
}
Text ValueList::GetResultText() {
    return HostBridge::Get().GetValuesResultText();
}

}  // namespace vorel
