#pragma once

#include <cstdint>
#include <map>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "library/foundation/Text.h"

namespace vorel {

/// Receives what is logged through the notifying calls.
class LogListener {
public:
    virtual ~LogListener() = default;
    virtual void OnLog(const Text& line) = 0;
};

/// Lines for developers, written only while `GameConfig::LoggingEnabled` is set, from any thread. Beside them
/// it keeps a log that outlasts the program, counts of drawing events, and records of what was drawn where.
class DebugLog {
public:
    struct DrawRecord {
        Text name;
        float x, y, depth;
    };

    /// Nothing when logging is off. Does not fail.
    static void Write(const Text& line);

    /// Writes the message behind the name of the object that it comes from, and returns the line.
    static Text Log(const Text& message);
    template <typename T>
    static Text Log(const Text& message, const T& context) {
        return Log(FormatWithContext(message, typeid(context)));
    }

    static Text LogAndNotify(const Text& message);
    static void SetListener(LogListener* listener);

    static Text FormatWithContext(const Text& message, const std::type_info& context);
    /// The class's own name, without the scopes around it.
    static Text GetShortTypeName(const std::type_info& type);

    // Kept in the preferences
    static void AppendStoredLog(const Text& line);
    static Text GetStoredLog();
    static void ClearStoredLog();

    // Main thread only. Whoever draws asks `IsCountingEvents` or `IsRecordingDraws` first.
    static void BeginEventCount();
    static std::map<Text, int32_t> EndEventCount();
    static bool IsCountingEvents();
    static void CountEvent(const Text& key, int32_t amount);
    static void BeginDrawRecords();
    static std::vector<DrawRecord> EndDrawRecords();
    static bool IsRecordingDraws();
    static void AddDrawRecord(const Text& name, float x, float y, float depth);
};

}  // namespace vorel
