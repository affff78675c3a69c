#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

// What the program reports to services of a platform. The desktop has neither service, so the lists only keep
// count there. Both are read from lines with fields between tabs, beginning with a number and a name; a
// malformed line raises a `FormatError` and changes nothing, as null does. Main thread only.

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
    static bool IsAvailable();
    static Text GetName(int32_t index);  // empty: no such entry

    static void RequestShow();  // in the platform's own window
    static void RequestSync();
    enum class Completed { Report, Skip };
    static void ReportProgress(int32_t index, int32_t percent, Completed completed = Completed::Report);
    static void ResetProgress();
    /// Whether the platform knows the goal as reached.
    static bool QueryCompleted(int32_t index);
    static bool QueryAll() { return QueryCompleted(-1); }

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
    static bool IsAvailable();
    static Text GetName(int32_t index);  // empty: no such entry, or it is switched off
    static Text JoinEnabledNames();

    static void RequestShow();  // in the platform's own window
    static void SubmitValue(int32_t index, int64_t value);
    /// Asks the platform for their values. False: there is none to ask for.
    static bool SendEnabledNames();
    /// `NoResult` until the answer has come. Above 0 it has a text; below -1 it tells of a fault.
    static int32_t PollResult();
    static constexpr int32_t NoResult = -1;
    static Text GetResultText();

private:
    static inline std::vector<Entry> entries;
};

}  // namespace vorel
