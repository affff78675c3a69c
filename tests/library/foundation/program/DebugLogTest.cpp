/*
 * Checks where a log message ends up: on standard error, with the listener, in the stored log or
 * in the event counts. Logging switch, listener, stored log and counts are static state of
 * DebugLog and GameConfig, so the tests clear or put back what they rely on. Type names are
 * checked as well, because they stand before messages that come with a context object.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/files/Files.h"
#include "library/foundation/lists/GenericList.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"

namespace vorel {
namespace {

// The virtual destructor makes the class polymorphic; without it typeid on a Base reference would
// give Base, not Derived.
class Base {
public:
    virtual ~Base() = default;
};
class Derived : public Base {};

TEST(DebugLog, WritesOnlyWhileLoggingIsOn) {
    struct : LogListener {
        void OnLog(const Text& line) override { heard.push_back(line); }
        std::vector<Text> heard;
    } listener;
    DebugLog::SetListener(&listener);

    testing::internal::CaptureStderr();
    GameConfig::LoggingEnabled = false;
    DebugLog::Write(u"hidden");
    DebugLog::LogObject(std::runtime_error("hidden too"));
    // The switch silences standard error only: the listener still hears the message, and the
    // caller gets it back.
    EXPECT_EQ(DebugLog::LogAndNotify(u"heard only"), u"heard only");
    DebugLog::LogAndNotify(u"from", Derived());
    DebugLog::LogObjectAndNotify(7);
    // The default Text never reaches the listener, which hears three lines in all.
    DebugLog::LogObjectAndNotify(Text());
    DebugLog::WriteToConsoleAndViewer(u"all the same");
    GameConfig::LoggingEnabled = true;
    // This call and the two with nullptr add a single line between them, "null".
    DebugLog::LogObject(Ref<int>());
    DebugLog::Write(nullptr);
    EXPECT_EQ(DebugLog::Log(nullptr), u"");
    EXPECT_EQ(DebugLog::Log(u"größer", Derived()), u"Derived: größer");
    DebugLog::LogObject(std::runtime_error("a fault"));
    const std::string written = testing::internal::GetCapturedStderr();
    // The listener is a local of this test, so DebugLog must let go of it before it is destroyed.
    DebugLog::SetListener(nullptr);

    EXPECT_EQ(written, "all the same\nnull\nDerived: größer\na fault\n");
    EXPECT_EQ(listener.heard, (std::vector<Text>{u"heard only", u"Derived: from", u"7"}));
}

TEST(DebugLog, NamesTheClassBehindAMessage) {
    const Derived derived;
    const Base& base = derived;
    EXPECT_EQ(DebugLog::GetShortTypeName(typeid(base)), u"Derived");
    // Pointer and const are dropped from the name, as are the namespace and, in the next line, the
    // template arguments.
    EXPECT_EQ(DebugLog::GetShortTypeName(typeid(&derived)), u"Derived");
    EXPECT_EQ(DebugLog::GetShortTypeName(typeid(GenericList<Text>)), u"GenericList");
    EXPECT_EQ(DebugLog::GetShortTypeName(typeid(int)), u"int");
    // Without a message the name stands alone, with no colon after it.
    EXPECT_EQ(DebugLog::FormatWithContext(nullptr, typeid(base)), u"Derived");
}

TEST(DebugLog, KeepsTheStoredLog) {
    DebugLog::ClearStoredLog();
    DebugLog::AppendStoredLog(u"first");
    // While this hook throws, appending must neither fail nor lose the line: "second" is in the
    // log once the hook is gone.
    engine::SetFileFault([](std::string_view, const std::filesystem::path&) { throw IoError("meant"); });
    EXPECT_NO_THROW(DebugLog::AppendStoredLog(u"second"));
    engine::SetFileFault(nullptr);
    EXPECT_EQ(DebugLog::GetStoredLog(), u"first\nsecond\n");
    DebugLog::ClearStoredLog();
    EXPECT_EQ(DebugLog::GetStoredLog(), u"");
}

TEST(DebugLog, CountsFromOneReportToTheNext) {
    DebugLog::BeginEventCount();
    EXPECT_TRUE(DebugLog::IsCountingEvents());
    DebugLog::CountNamedEvent(u"lift", 2);
    DebugLog::CountNamedEvent(u"lift", 3);
    DebugLog::CountNamedEvent(nullptr, 1);
    DebugLog::CountRunEvent(7, u"plain", u"lift", 1);
    // An event without a name and run adds no entry, unlike the named count with a null name,
    // which goes to "(unnamed)".
    DebugLog::CountEvent(nullptr, 5);
    std::map<Text, int32_t> counts = DebugLog::EndEventCount();
    EXPECT_EQ(counts.size(), 3);
    EXPECT_EQ(counts[u"lift"], 5);
    EXPECT_EQ(counts[u"(unnamed)"], 1);
    // The run's number and kind are part of the key, so this lift isn't added to the 2 + 3 of the
    // plain one.
    EXPECT_EQ(counts[u"7 plain: lift"], 1);
    EXPECT_FALSE(DebugLog::IsCountingEvents());
    DebugLog::BeginEventCount();
    EXPECT_TRUE(DebugLog::EndEventCount().empty());
}

}  // namespace
}  // namespace vorel
