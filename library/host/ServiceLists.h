#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

// What the program reports to services of a platform. The desktop has neither service, so the lists only keep
// count. Both are read from lines with fields between tabs, beginning with a number and a name; a malformed
// line raises a `FormatError` and changes nothing. Main thread only.

/// Goals that the player reaches step by step.
class ProgressList {
public:
    struct Entry {
        int32_t id;
        Text name;
        int64_t completedAt = -1;  // ms since 1970; -1: not yet
    };

    static void Load(const Array<Text>& lines);
    static const std::vector<Entry>& GetEntries() { return entries; }
    static bool IsAvailable() { return false; }
    static Text GetName(int32_t index);  // empty: no such entry

    static void ReportProgress(int32_t index, int32_t percent);
    static void ResetProgress();

private:
    static inline std::vector<Entry> entries;
};

/// Numbers in which players compete. A third field of 0 switches an entry off; the fourth tells more of it.
class ValueList {
public:
    struct Entry {
        int32_t id;
        Text name;
        Text detail = u"";
        bool enabled = true;
    };

    static void Load(const Array<Text>& lines);
    static const std::vector<Entry>& GetEntries() { return entries; }
    static bool IsAvailable() { return false; }
    static Text GetName(int32_t index);  // empty: no such entry, or it is switched off
    static Text JoinEnabledNames();
    static void SubmitValue(int32_t index, int64_t value);

private:
    static inline std::vector<Entry> entries;
};

}  // namespace vorel
