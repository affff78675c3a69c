#pragma once

#include <cstdint>
#include <map>
#include <typeinfo>
#include <vector>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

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
    /// Writes even when logging is off. This system has no viewer beside the console and the log file.
    static void WriteToConsoleAndViewer(const Text& line);

    /// Writes the message behind the name of the object that it comes from, and returns the line.
    static Text Log(const Text& message);
    template <typename T>
    static Text Log(const Text& message, const T& context) {
        return Log(FormatWithContext(message, typeid(context)));
    }
    /// An error, or anything else of which `StringCodec::ObjectToText` has a text. Nothing for null.
    template <typename T>
    static void LogObject(const T& object) {
        if (GameConfig::LoggingEnabled && !IsNull(object)) Write(StringCodec::ObjectToText(object));
    }

    /// As `Log`, and tells the listener, who hears it also when logging is off.
    static Text LogAndNotify(const Text& message);
    template <typename T>
    static Text LogAndNotify(const Text& message, const T& context) {
        return LogAndNotify(FormatWithContext(message, typeid(context)));
    }
    static void SetListener(LogListener* listener);  // null: none

    static Text FormatWithContext(const Text& message, const std::type_info& context);
    /// The class's own name, without the scopes around it; of a pointer, that of what it names.
    static Text GetShortTypeName(const std::type_info& type);

    // Main thread only. Whoever draws asks `IsCountingEvents` or `IsRecordingDraws` first.
    static void BeginEventCount();
    static const std::map<Text, int32_t>& EndEventCount();  // holds until the next count begins
    static bool IsCountingEvents();
    static void CountEvent(const Text& key, int32_t amount);  // a null key isn't counted
    static void CountNamedEvent(const Text& name, int32_t amount);
    /// Counts what one run of equal drawing draws, by its place in the drawing order, material and image.
    static void CountRunEvent(int32_t run, const Text& material, const Text& image, int32_t amount);
    static void BeginDrawRecords();
    static const std::vector<DrawRecord>& EndDrawRecords();
    static bool IsRecordingDraws();
    static void AddDrawRecord(const Text& name, float x, float y, float depth);

    // Nothing asks for these now

    template <typename T>
    static void LogObjectAndNotify(const T& object) {
        if (!IsNull(object)) LogAndNotify(StringCodec::ObjectToText(object));
    }

    // Kept in the preferences
    static void AppendStoredLog(const Text& line);
    static Text GetStoredLog();
    static void ClearStoredLog();

private:
    template <typename T>
    static bool IsNull(const T& object) {
        if constexpr (CanBeNull<T>)
            return object == nullptr;
        else
            return false;
    }
};

}  // namespace vorel
