#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

/// Null when nothing came.
Text DecodeReply(const Bytes& reply) {
    return reply.IsNull() ? nullptr : StringCodec::DecodeUtf8(reply);
}

Text TextTableParameters(const Text& action, const Text& name, int32_t a, int32_t b) {
    return WebResourceClient::EscapeParam(RequestParameter::Action, action) +
           WebResourceClient::EscapeParam(RequestParameter::Name, name) +
           WebResourceClient::EscapeIntParam(RequestParameter::Value1, a) +
           WebResourceClient::EscapeIntParam(RequestParameter::Value2, b);
}

Text RegistrationPath(const Text& userNumber, const Text& action) {
    return ServerPath::Registration +
           WebResourceClient::EscapeParam(RequestParameter::UserNumber, userNumber) +
           WebResourceClient::EscapeParam(RequestParameter::Action, action);
}

}  // namespace

void WebResourceClient::SyncServerClock() {
    SyncedClock::Start(BoxedLong::Parse(FetchServerTimeText()), 10);
}
Text WebResourceClient::FetchServerTimeText() {
    if (offline) return BoxedLong::ToText(SystemUtil::CurrentTimeMillis());
    return StringCodec::DecodeUtf8(ExecuteFirstOnContext(ComposeUrl(ServerPath::Time)));
}

Text WebResourceClient::FetchServerVersionText() {
    if (offline) return u"0";
    return StringCodec::DecodeUtf8(ExecuteFirstOnContext(ComposeUrl(ServerPath::Version)));
}
int32_t WebResourceClient::FetchServerVersion() {
    const int32_t version = BoxedInt::Parse(FetchServerVersionText());
    const std::lock_guard lock(mutex);
    return session.serverVersionNumber = version;
}

Text WebResourceClient::FetchServerText() {
    const Bytes reply =
        Get(ServerPath::UploadHost + EscapeIntParam(RequestParameter::Application, GameConfig::TitleNumber) +
            EscapeParam(RequestParameter::User, GetUserIdText()));
    return reply.IsNull() ? Text(u"") : StringCodec::DecodeUtf8(reply).Trim();
}

Array<Text> WebResourceClient::QueryLines(const Text& userId, const Text& region, const Text& host,
                                          const Text& action, Bytes body) {
    if (offline) return nullptr;
    Text path = ServerPath::Login + EscapeParam(RequestParameter::User, userId) +
                EscapeParam(RequestParameter::Region, region) + EscapeParam(RequestParameter::Host, host) +
                EscapeParam(RequestParameter::Action, action);
    BeforeQuery(path, body);
    const Bytes reply = ExecuteFirstOnContext(ComposeUrl(path, body), body);
    AfterQuery(path, body, reply);
    return TextTools::SplitText(StringCodec::DecodeUtf8(reply), Protocol::LineSeparator);
}

Array<Bytes> WebResourceClient::RequestByName(const Text& value) {
    return Dispatch(GetApiBase() + ServerPath::ApiNames +
                        EscapeParam(RequestParameter::Action, ServerAction::ByValue) +
                        EscapeParam(RequestParameter::Text1, value),
                    nullptr,
                    ReplyParts::Several,
                    Hooks::Skip);
}
Array<Bytes> WebResourceClient::RequestByNameIfEnabled(const Text& name) {
    if (!nameRequestEnabled) return nullptr;
    const Array<Bytes> reply = Dispatch(GetApiBase() + ServerPath::ApiNames +
                                            EscapeParam(RequestParameter::Action, ServerAction::ByName) +
                                            EscapeParam(RequestParameter::Name, name),
                                        nullptr,
                                        ReplyParts::Several,
                                        Hooks::Skip);
    return reply.IsNull() || reply.Length() == 0 ? nullptr : reply;
}

Array<Text> WebResourceClient::PostNameQuery(const Text& text) {
    const Bytes reply = Get(ServerPath::NameQuery + EscapeParam(RequestParameter::Text1, text));
    return TextTools::SplitWithFlag(DecodeReply(reply), Protocol::LineSeparator, true);
}

Bytes WebResourceClient::FetchOne(const Text& a) {
    return Get(ServerPath::LookUpOne + EscapeParam(RequestParameter::Value1, a));
}
Bytes WebResourceClient::FetchThree(const Text& a, const Text& b, const Text& c) {
    return Get(ServerPath::LookUpThree + EscapeParam(RequestParameter::Value1, a) +
               EscapeParam(RequestParameter::Value2, b) + EscapeParam(RequestParameter::Value3, c));
}
Bytes WebResourceClient::FetchFour(const Text& a, const Text& b, const Text& c, const Text& d) {
    return Get(ServerPath::LookUpFour + EscapeParam(RequestParameter::Value1, a) +
               EscapeParam(RequestParameter::Value4, b) + EscapeParam(RequestParameter::Value2, c) +
               EscapeParam(RequestParameter::Value5, d));
}

Array<Bytes> WebResourceClient::QueryByLocale() {
    return QueryByTwoTexts(nullptr, Locale::GetCurrent().ToText());
}
Array<Bytes> WebResourceClient::QueryByTwoTexts(const Text& text, const Text& locale) {
    return DispatchAll(
        GetApiBase() + ServerPath::ApiPage + EscapeParam(RequestParameter::Action, ServerAction::ByLocale) +
            EscapeParam(RequestParameter::Text2, text) + EscapeParam(RequestParameter::Locale, locale),
        ReplyParts::Several);
}

Array<Bytes> WebResourceClient::PostToBatchPath(const Bytes& body) {
    if (offline) return nullptr;
    return ExecuteOnContext(
        ComposeUrl(ServerPath::Batch, body), body, ReplyStatus::Leading, ReplyParts::Several);
}

void WebResourceClient::RegisterDevice() {
    const PrefsStringList* const messages = PrefsStringList::GetInstance();
    if (!messages || !messages->IsSendingAllowed()) return;
    const Text device = PlatformFacade::GetEnvironmentText();
    {
        const std::lock_guard lock(mutex);
        if (device.IsNullOrEmpty() || device == platformAccountText) return;
    }
    Register(ServerAction::Device, device);
    const std::lock_guard lock(mutex);
    platformAccountText = device;
}

void WebResourceClient::RegisterAccountText(const Text& text) {
    Register(ServerAction::Account, text);
}

void WebResourceClient::Register(const Text& action, const Text& text) {
    if (offline) return;
    ExecuteFirstOnContext(ComposeUrl(RegistrationPath(GetUserNumberText(), action) +
                                     EscapeParam(RequestParameter::Text1, text)));
}

void WebResourceClient::SendTextReport(const Text& name, const Text& text, const Text& secondText) {
    if (offline) return;
    const PrefsStringList* const messages = PrefsStringList::GetInstance();
    if (messages && !messages->IsSendingAllowed()) {
        DebugLog::Write(u"web: the platform isn't ready to send messages");
        return;
    }
    Post(RegistrationPath(GetUserNumberText(), ServerAction::Report) +
             EscapeParam(RequestParameter::Name, name) + EscapeParam(RequestParameter::Text2, secondText),
         StringUtil::ToUtf8Bytes(text));
}

bool WebResourceClient::QueryTableFlag(const Text& name, int32_t a, int32_t b) {
    const Bytes reply =
        Get(GetApiBase() + ServerPath::ApiPage + TextTableParameters(ServerAction::GetFlag, name, a, b));
    return !reply.IsNull() && BoxedInt::Parse(StringCodec::DecodeUtf8(reply)) == 1;
}
Bytes WebResourceClient::PostTableText(const Text& name, int32_t a, int32_t b, const Text& text) {
    return Post(GetApiBase() + ServerPath::ApiPage + TextTableParameters(ServerAction::PostText, name, a, b),
                StringUtil::ToUtf8Bytes(text));
}

void WebResourceClient::OpenApiPage(const Text& name, const Text& secondName) {
    Text address = GetApiBase() + ServerPath::ApiLink + PersistedEntryList::EscapeText(name);
    if (!secondName.IsNull()) address += Protocol::PathSeparator + PersistedEntryList::EscapeText(secondName);
    if (DeviceCanvas* const device = DeviceCanvas::GetInstance()) device->OpenUrl(address);
}

}  // namespace vorel
