/*
 * Passes log lines to the engine, keeps a second log in the preferences that outlasts the run, and
 * collects event counts and draw records for a report. Write obeys GameConfig::LoggingEnabled,
 * while the stored log and the listener are served even when it is off. The report is one shared
 * object: a Begin method empties its part and sets a flag, and the matching End method clears the
 * flag and hands out the result.
 */
#include "library/foundation/program/DebugLog.h"

#include <cxxabi.h>

#include <atomic>
#include <cstdlib>
#include <memory>
#include <string>
#include <string_view>

#include "engine/files/Preferences.h"
#include "engine/program/Log.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"

namespace vorel {
namespace {

// Shared by appending, reading and clearing; under a changed key, text stored earlier would no
// longer be found.
constexpr const char* StoredLogKey = "debug-log";

// Atomic, so it can be replaced while another thread logs. The listener is not owned and must live
// until it is replaced.
std::atomic<LogListener*> listener = nullptr;

struct DrawingReport {
    std::map<Text, int32_t> eventCounts;
    std::vector<DebugLog::DrawRecord> drawRecords;
    bool countingEvents = false;
    bool recordingDraws = false;
};

// Created at the first call. Access to its contents takes no lock, so calls from several threads
// must not overlap.
DrawingReport& GetReport() {
    static DrawingReport report;
    return report;
}

Text NameOrPlaceholder(const Text& name) {
    return name.IsNullOrEmpty() ? Text(u"(unnamed)") : name;
}

}  // namespace

void DebugLog::Write(const Text& line) {
    if (GameConfig::LoggingEnabled) WriteToConsoleAndViewer(line);
}

void DebugLog::WriteToConsoleAndViewer(const Text& line) {
    engine::Log(StringCodec::ObjectToText(line).ToUtf8());
}

Text DebugLog::Log(const Text& message) {
    // Null writes nothing and returns an empty text, so the result is not null.
    if (message.IsNull()) return u"";
    Write(message);
    return message;
}

Text DebugLog::LogAndNotify(const Text& message) {
    const Text line = Log(message);
    // Loaded once into `current`, so the test and the call use the same pointer even if
    // SetListener runs in between.
    if (LogListener* const current = listener) current->OnLog(line);
    return line;
}

void DebugLog::SetListener(LogListener* newListener) {
    listener = newListener;
}

Text DebugLog::FormatWithContext(const Text& message, const std::type_info& context) {
    const Text name = GetShortTypeName(context);
    return message.IsNull() ? name : name + u": " + message;
}

Text DebugLog::GetShortTypeName(const std::type_info& type) {
    // The demangled name is allocated with malloc, hence the deleter `std::free`. On failure the
    // pointer is null and the raw name is used.
    const std::unique_ptr<char, decltype(&std::free)> demangled(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), &std::free);
    if (!demangled) return Text::FromUtf8(type.name());

    std::string_view name = demangled.get();
    // Must come before the search for "::": `vorel::List<vorel::Item>` gives `List`, where
    // otherwise `Item>` would remain.
    name = name.substr(0, name.find('<'));  // the arguments of a template have scopes of their own
    // The star goes first, since it follows the qualifier: `vorel::Item const*` loses "*", then "
    // const".
    for (const std::string_view ending : {"*", " const"})
        if (name.ends_with(ending)) name.remove_suffix(ending.size());
    const size_t scope = name.rfind("::");
    return Text::FromUtf8(scope == std::string_view::npos ? name : name.substr(scope + 2));
}

void DebugLog::AppendStoredLog(const Text& line) {
    // `line` is captured by reference, so the work has to be finished before this method returns.
    MainThreadInvoker::Run([&] {
        engine::Preferences& preferences = engine::Preferences::Shared();
        try {
            // Reads the whole log and writes it back one line longer, so the text grows until
            // ClearStoredLog is called.
            preferences.SetString(StoredLogKey,
                                  preferences.GetString(StoredLogKey) + (line + u"\n").ToUtf8());
            preferences.Save();
        } catch (const Error& error) {  // whoever logs a fault must not meet another
            // Goes to the ordinary log only; storing this error would use the preferences that
            // have just failed.
            LogObject(error);
        }
    });
    // Outside the try block, so the line is logged even when storing it raised an Error.
    Log(line);
}

Text DebugLog::GetStoredLog() {
    return Text::FromUtf8(engine::Preferences::Shared().GetString(StoredLogKey));
}

void DebugLog::ClearStoredLog() {
    engine::Preferences::Shared().DeleteKey(StoredLogKey);
    engine::Preferences::Shared().Save();
}

void DebugLog::BeginEventCount() {
    GetReport().eventCounts.clear();
    GetReport().countingEvents = true;
}

// Returns a reference to the live map: it stays readable after the end, but the next
// BeginEventCount empties it.
const std::map<Text, int32_t>& DebugLog::EndEventCount() {
    GetReport().countingEvents = false;
    return GetReport().eventCounts;
}

bool DebugLog::IsCountingEvents() {
    return GetReport().countingEvents;
}

void DebugLog::CountEvent(const Text& key, int32_t amount) {
    // A new key starts at 0, and a null key is ignored. The flag is not tested here;
    // IsCountingEvents lets callers ask beforehand.
    if (!key.IsNull()) GetReport().eventCounts[key] += amount;
}

void DebugLog::CountNamedEvent(const Text& name, int32_t amount) {
    CountEvent(NameOrPlaceholder(name), amount);
}

void DebugLog::CountRunEvent(int32_t run, const Text& material, const Text& image, int32_t amount) {
    // Run 2, material `Glow` and an empty image give the key `2 Glow: (unnamed)`.
    CountEvent(BoxedInt::ToText(run) + u" " + material + u": " + NameOrPlaceholder(image), amount);
}

void DebugLog::BeginDrawRecords() {
    GetReport().drawRecords.clear();
    GetReport().recordingDraws = true;
}

// Like EndEventCount, returns the live list, valid until the next BeginDrawRecords clears it.
const std::vector<DebugLog::DrawRecord>& DebugLog::EndDrawRecords() {
    GetReport().recordingDraws = false;
    return GetReport().drawRecords;
}

bool DebugLog::IsRecordingDraws() {
    return GetReport().recordingDraws;
}

void DebugLog::AddDrawRecord(const Text& name, float x, float y, float depth) {
    // Records stay in the order of the calls, and repeated ones are kept.
    GetReport().drawRecords.push_back({NameOrPlaceholder(name), x, y, depth});
}

}  // namespace vorel
