/*
 * Keeps a list of text messages in the preferences, and passes others on to the host and the
 * server. What the host delivers is appended, stored and acknowledged in `FetchFromHost`, and the
 * constructor reads the stored messages back. The static switches may be called on other threads;
 * they hop to the main thread for the bridge, and find the list through the shared `instance`.
 * Registration sends the device's name from a worker and stores it on the main thread. Outgoing
 * messages are joined from fields, the text or a nested set of fields coming last.
 */
#include "library/services/notices/PrefsStringList.h"

#include <functional>
#include <set>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/HostBridge.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/text/Pattern.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/questions/ServerQuestions.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text MessagesKey = u"host.messages";
constexpr Text RegisteredKey = u"host.registered";  // the name of this device that the server was told last
constexpr Text Separator = u"\n";

// A message is made of fields, the text last: "number=100,from=Anna,text:Hello"
constexpr Text NumberField = u"number=";
constexpr Text SenderField = u",from=";
constexpr Text ExtraField = u",extra=";
constexpr Text BeforeText = u",";
constexpr Text TextMark = u"text:";

// Puts the mark before plain text, but leaves alone what starts with a field of its own: "Hello"
// becomes "text:Hello", while "number=7,extra=x" from `DescribeExtra` stays as it is.
Text MarkText(const Text& text) {
    static const Pattern marked(u"^(text:|number=)");
    return marked.IsIn(text) ? text : TextMark + text;
}

Text DescribeExtra(int32_t number, const Text& extra) {
    return NumberField + BoxedInt::ToText(number) + ExtraField + extra;
}

/// Keeps requests out of the log for as long as it lives.
class QuietRequests {
public:
    [[nodiscard]] QuietRequests() = default;
    ~QuietRequests() { GameConfig::SendEnvironmentReport = before; }
    QuietRequests(const QuietRequests&) = delete;
    QuietRequests& operator=(const QuietRequests&) = delete;

private:
    // Reads the switch and clears it in one step. One made inside another finds false and puts
    // false back, so the outer one restores the first value.
    const bool before = GameConfig::SendEnvironmentReport.exchange(false);
};

Text ComposeRegistration(const Text& device) {
    const auto parameter = RequestAddress::EscapeParam;
    const Locale& locale = Locale::GetCurrent();
    // The system's locale may lack a region or a language; the code of the game's current language
    // then stands in for either.
    const auto orLanguage = [](const Text& code) {
        return code.IsNullOrEmpty() ? TextResources::CurrentLanguageCode() : code;
    };
    const int32_t version = WebResourceClient::GetInstance().GetEffectiveVersion();
    return parameter(RequestParameter::Device, device) +
           parameter(RequestParameter::Version, BoxedInt::ToText(version)) +
           parameter(RequestParameter::Region, orLanguage(locale.GetRegion())) +
           parameter(RequestParameter::Host, PlatformFacade::GetCachedHostValue()) +
           parameter(RequestParameter::Application, BoxedInt::ToText(GameConfig::TitleNumber)) +
           parameter(RequestParameter::Language, orLanguage(locale.GetLanguage()));
}

}  // namespace

PrefsStringList::PrefsStringList() {
    for (const Text& message : TextTools::SplitWithFlag(PrefsStore::GetString(MessagesKey), Separator, true))
        messages.push_back(message);
    hostMode = HostBridge::Get().GetListValue();
    instance = this;
}

PrefsStringList::~PrefsStringList() {
    PrefsStringList* self = this;
    // Clears the pointer only while it still names this list: a newer one may have taken its
    // place, and must stay reachable.
    instance.compare_exchange_strong(self, nullptr);
}

Text PrefsStringList::Get(int32_t index) const {
    return index >= 0 && index < GetCount() ? messages[static_cast<size_t>(index)] : nullptr;
}

void PrefsStringList::RemoveAt(std::span<const int32_t> indexes) {
    // A set in falling order drops duplicates and erases from the back, so that no removal shifts
    // an index still to come. With A, B, C, D and the indexes 1, 3, 1 it takes out D, then B, and
    // leaves A, C.
    const std::set<int32_t, std::greater<>> fromTheEnd(indexes.begin(), indexes.end());
    for (const int32_t index : fromTheEnd)
        if (index >= 0 && index < GetCount()) messages.erase(messages.begin() + index);
    Save();
}

void PrefsStringList::Clear() {
    messages.clear();
    Save();
}

void PrefsStringList::Save() const {
    PrefsStore::SetString(MessagesKey, TextTools::Join(Separator, Array<Text>::Of(messages)));
}

void PrefsStringList::FetchFromHost() {
    RunAndLogErrors([this] {
        const Array<Text> delivered = HostBridge::Get().TakeDeliveredEntries();
        if (delivered.IsNull() || delivered.Length() == 0) return;
        // Stored before the host is told: if saving raises an error, the acknowledgement is
        // skipped. `OnChanged` comes last, so an override finds the new messages in the list and
        // already stored.
        messages.insert(messages.end(), delivered.begin(), delivered.end());
        Save();
        HostBridge::Get().AcknowledgeDeliveredEntries();
        OnChanged();
    });
}

void PrefsStringList::SetHostMode(int32_t mode) {
    hostMode = mode;
    HostBridge::Get().SetListValue(mode);
}

void PrefsStringList::OnEnabled() {
    if (!instance) return;
    const bool isLoggedIn = WebResourceClient::GetInstance().IsLoggedIn();
    MainThreadInvoker::Run([=] { HostBridge::Get().SwitchMessages(true, isLoggedIn); });
}

void PrefsStringList::OnDisabled() {
    if (!instance || !WebResourceClient::GetInstance().IsLoggedIn()) return;
    // The list can be gone or replaced by the time this runs, so `instance` is read again rather
    // than carried over from the check.
    MainThreadInvoker::Run([] {
        HostBridge::Get().SwitchMessages(false, true);
        if (PrefsStringList* const list = instance) list->OnSwitchedOff();
    });
}

void PrefsStringList::PostToHost(int32_t a, int32_t b, int32_t c, const Text& text) {
    const Text message = NumberField + BoxedInt::ToText(0) + BeforeText + MarkText(text);
    HostBridge::Get().PostListEntry(a, b, c, message);
}
// With the number 7 and the extra x the host gets "number=0,number=7,extra=x", as `MarkText` adds
// no mark before the inner number.
void PrefsStringList::PostToHostWithExtra(int32_t a, int32_t b, int32_t c, const Text& extra,
                                          int32_t number) {
    PostToHost(a, b, c, DescribeExtra(number, extra));
}

void PrefsStringList::PostToServer(const Text& target, const Text& sender, const Text& text, int32_t number) {
    const Text numberText = BoxedInt::ToText(number);
    const Text message = NumberField + numberText + SenderField + sender + BeforeText + MarkText(text);
    ServerQuestions::SendTextReport(target, message, number == NoNumber ? nullptr : numberText);
}
void PrefsStringList::PostToServerWithExtra(const Text& target, const Text& sender, const Text& extra,
                                            int32_t number) {
    PostToServer(target, sender, DescribeExtra(number, extra));
}

void PrefsStringList::StartRegistration() {
    ThreadWrapper(Register).Start();
}

void PrefsStringList::Register() {
    const Text device = PlatformFacade::GetEnvironmentText();
    if (device.IsNullOrEmpty()) return;
    {
        const QuietRequests quiet;
        ServerRequest::ExecuteFirst(GameConfig::ReportAddress + ServerPath::Device,
                                    StringUtil::ToUtf8Bytes(ComposeRegistration(device)));
    }
    // Reached only when the request raised no error, so a name that couldn't be sent isn't stored.
    // The name is captured by reference and must stay alive until this has run.
    MainThreadInvoker::Run([&] {
        PrefsStore::SetString(RegisteredKey, device);
        PrefsStore::Save();
    });
}

}  // namespace vorel
