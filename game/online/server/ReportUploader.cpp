/*
 * Sends reports to the server as the parameters of one address, and keeps a text that couldn't be
 * sent in the preferences. There is a single key for it, so a later failure replaces the text of
 * an earlier one. Sending happens on workers, while each use of the preferences is passed to the
 * main thread. `Attempt` turns library errors into a logged false, on which the keeping and the
 * deleting depend.
 */
#include "game/online/server/ReportUploader.h"

#include "game/context/saving/RecordSlots.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/EnumArray.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/TextTools.h"

using vorel::GameConfig;
using vorel::PersistedEntryList;
using vorel::PrefsStore;
using vorel::Protocol;
using vorel::RequestParameter;
using vorel::Text;

namespace game {
namespace {

constexpr Text PendingKey = u"pending-report";
constexpr Text TextKind = u"text", NoText = u"(no text)";
// Looked up by the enum's value, so the order must be that of `Topic`: `Network` is the fifth
// there and finds `network`, the fifth here.
constexpr EnumArray<ReportUploader::Topic, Text, 8> TopicNames = {
    u"problem", u"crash", u"saving", u"loading", u"network", u"display", u"sound", u"other"};

/// False: it has failed, which is logged.
bool Attempt(const Text& what, const std::function<void()>& step) {
    return vorel::RunAndLogErrors<vorel::Error>(u"A report could not be " + what, step);
}

// The steps capture locals of their callers by reference, and `ReadPending` returns what its step
// has filled in, so the step must have ended before this returns.
void UsePreferences(const Text& what, const std::function<void()>& step) {
    Attempt(what, [&] { vorel::MainThreadInvoker::Run(step); });
}

void SavePending(const Text& text) {
    UsePreferences(u"kept", [&] {
        PrefsStore::SetString(PendingKey, text);
        PrefsStore::Save();
    });
}

Text ReadPending() {
    Text text;
    UsePreferences(u"read", [&] { text = PrefsStore::GetString(PendingKey); });
    return text;
}

void DeletePending() {
    UsePreferences(u"deleted", [] {
        PrefsStore::DeleteKey(PendingKey);
        PrefsStore::Save();
    });
}

}  // namespace

void ReportUploader::StartSendThread(const Text& text) {
    // The worker gets its own copy, since the caller's text may be gone by the time it runs.
    vorel::ThreadWrapper([report = text.IsNullOrEmpty() ? NoText : text] {
        // The bare report is kept, without the prefix that `SendReport` adds, so a later sending
        // doesn't add it twice.
        if (!SendReport(report)) SavePending(report);
    }).Start();
}

void ReportUploader::StartPendingThread(std::function<void(bool)> onDone) {
    vorel::ThreadWrapper([onDone = std::move(onDone)] {
        const bool isSent = SendPendingReport();
        // Calling an empty `std::function` would throw, hence the check.
        if (onDone) onDone(isSent);
    }).Start();
}

bool ReportUploader::SendPendingReport() {
    const Text text = ReadPending();
    // Nothing kept counts as success, so the handler is told true.
    if (text.IsNullOrEmpty()) return true;
    if (!SendReport(text)) return false;
    // Deleted only after the sending: if the program ends between the two, the report is sent
    // again rather than lost.
    DeletePending();
    return true;
}

bool ReportUploader::SendReport(const Text& text) {
    if (text.IsNull()) vorel::DebugLog::Write(u"A report has no text");
    // The host value `phone` and the text `no sound` give `/phone: no sound`.
    const Text whole = u"/" + vorel::PlatformFacade::GetCachedHostValue() + u": " + text;
    return SubmitForm(Topic::Problem, TextKind, Field(RequestParameter::Text1, whole));
}

bool ReportUploader::SubmitForm(Topic topic, const Text& kind, const Text& moreFields) {
    return Attempt(u"sent", [&] {
        // Inside the attempt, so being offline gives false like any failed request, and
        // `StartSendThread` keeps the report.
        RequireServer();
        const int32_t chance = vorel::RandomSource(vorel::SyncedClock::GetTimeMillis()).NextInt();
        const Text fields = Field(RequestParameter::Version, FormatNumber(DataVersion)) +
                            Field(GameParameter::Kind, kind) +
                            Field(GameParameter::Id, PersistedEntryList::NewIdText()) +
                            Field(GameParameter::Topic, TopicNames[topic]) +
                            Field(GameParameter::Title, GameConfig::TitleCode) +
                            Field(RequestParameter::Host, PersistedEntryList::HostValueTail()) + moreFields +
                            Field(GameParameter::Chance, FormatNumber(chance));
        // Each field brings its own `&`, and the first one is cut off behind the question mark:
        // `&kind=text&id=5` becomes `kind=text&id=5`. `moreFields` must therefore begin with `&`
        // too, or be empty. The reply isn't looked at; a request that raises no error counts as
        // arrived.
        vorel::ServerRequest::ExecuteFirst(
            GameConfig::ReportAddress + GamePath::Problem + Protocol::QueryMark + fields.Substring(1),
            nullptr);
    });
}

// A null value drops the name along with it, whereas an empty one leaves the name, as in `&kind=`.
Text ReportUploader::Field(const Text& name, const Text& value) {
    return value.IsNull() ? Text(u"") : name + PersistedEntryList::EscapeText(value);
}

void ReportUploader::LogEvent(int32_t number, std::span<const Text> parts, const Text& category) {
    const Text joined = vorel::TextTools::Join(Protocol::PathSeparator, vorel::Array<Text>::Of(parts));
    PersistedEntryList::RecordEvent(number, category, {joined});
}

}  // namespace game
