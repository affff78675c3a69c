/*
 * Puts single questions and notes to the server: the functions build an address from a path and
 * escaped parameters, send it through the one WebResourceClient and pass on the reply as text, a
 * flag or bytes. Some leave the sending to the client's static calls; others check for being
 * offline themselves, then compose the address and execute it on the current client. Nothing is
 * stored here: the user's number and id are read from the client at the time of each call that
 * needs them.
 */
#include "library/services/questions/ServerQuestions.h"

#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/Locale.h"
#include "library/foundation/program/SystemUtil.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PersistedEntryList.h"
#include "library/services/notices/PrefsStringList.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/files/TextTools.h"

namespace vorel {
namespace {

WebResourceClient& CurrentClient() {
    return WebResourceClient::GetInstance();
}

/// Null when nothing came.
Text DecodeReply(const Bytes& reply) {
    return reply.IsNull() ? nullptr : StringCodec::DecodeUtf8(reply);
}

// QueryTableFlag and PostTableText both build their address with this, so that the question and
// the text sent later name the same entry; only the action differs.
Text TextTableParameters(const Text& action, const Text& name, int32_t a, int32_t b) {
    return RequestAddress::EscapeParam(RequestParameter::Action, action) +
           RequestAddress::EscapeParam(RequestParameter::Name, name) +
           RequestAddress::EscapeIntParam(RequestParameter::Value1, a) +
           RequestAddress::EscapeIntParam(RequestParameter::Value2, b);
}

// Register and SendTextReport append parameters of their own to this.
Text RegistrationPath(const Text& userNumber, const Text& action) {
    return ServerPath::Registration + RequestAddress::EscapeParam(RequestParameter::UserNumber, userNumber) +
           RequestAddress::EscapeParam(RequestParameter::Action, action);
}

void Register(const Text& action, const Text& text) {
    if (WebResourceClient::IsOffline()) return;
    // The reply is dropped, so a caller learns of a failure only through the client's error.
    CurrentClient().ExecuteFirstOnContext(
        CurrentClient().ComposeUrl(RegistrationPath(CurrentClient().GetUserNumberText(), action) +
                                   RequestAddress::EscapeParam(RequestParameter::Text1, text)));
}

}  // namespace

Text ServerQuestions::FetchServerTimeText() {
    // Offline the device's clock stands in, in milliseconds, so callers still get a time, though
    // not the server's.
    if (WebResourceClient::IsOffline()) return BoxedLong::ToText(SystemUtil::CurrentTimeMillis());
    return StringCodec::DecodeUtf8(
        CurrentClient().ExecuteFirstOnContext(CurrentClient().ComposeUrl(ServerPath::Time)));
}

Text ServerQuestions::FetchServerVersionText() {
    // Callers get a text offline too, and need no case for null.
    if (WebResourceClient::IsOffline()) return u"0";
    return StringCodec::DecodeUtf8(
        CurrentClient().ExecuteFirstOnContext(CurrentClient().ComposeUrl(ServerPath::Version)));
}
Text ServerQuestions::FetchServerText() {
    const Bytes reply = WebResourceClient::Get(
        ServerPath::UploadHost +
        RequestAddress::EscapeIntParam(RequestParameter::Application, GameConfig::TitleNumber) +
        RequestAddress::EscapeParam(RequestParameter::User, CurrentClient().GetUserIdText()));
    // No reply and an empty one look the same to the caller, and SnapshotUpload then sends to this
    // server. The trimming matters there: its pattern for hosts has no place for white space, so a
    // space before the name would be refused.
    return reply.IsNull() ? Text(u"") : StringCodec::DecodeUtf8(reply).Trim();
}

Array<Text> ServerQuestions::PostNameQuery(const Text& text) {
    const Bytes reply = WebResourceClient::Get(ServerPath::NameQuery +
                                               RequestAddress::EscapeParam(RequestParameter::Text1, text));
    // A missing reply goes on as a null text, so what callers get then is up to SplitWithFlag.
    return TextTools::SplitWithFlag(DecodeReply(reply), Protocol::LineSeparator, true);
}

Bytes ServerQuestions::FetchOne(const Text& a) {
    return WebResourceClient::Get(ServerPath::LookUpOne +
                                  RequestAddress::EscapeParam(RequestParameter::Value1, a));
}
Bytes ServerQuestions::FetchThree(const Text& a, const Text& b, const Text& c) {
    return WebResourceClient::Get(ServerPath::LookUpThree +
                                  RequestAddress::EscapeParam(RequestParameter::Value1, a) +
                                  RequestAddress::EscapeParam(RequestParameter::Value2, b) +
                                  RequestAddress::EscapeParam(RequestParameter::Value3, c));
}
// The parameters aren't numbered in the order of the arguments: b goes as Value4 and c as Value2,
// while FetchThree sends its b as Value2 and its c as Value3.
Bytes ServerQuestions::FetchFour(const Text& a, const Text& b, const Text& c, const Text& d) {
    return WebResourceClient::Get(ServerPath::LookUpFour +
                                  RequestAddress::EscapeParam(RequestParameter::Value1, a) +
                                  RequestAddress::EscapeParam(RequestParameter::Value4, b) +
                                  RequestAddress::EscapeParam(RequestParameter::Value2, c) +
                                  RequestAddress::EscapeParam(RequestParameter::Value5, d));
}

Array<Bytes> ServerQuestions::QueryByLocale() {
    return QueryByTwoTexts(nullptr, Locale::GetCurrent().ToText());
}
Array<Bytes> ServerQuestions::QueryByTwoTexts(const Text& text, const Text& locale) {
    return WebResourceClient::DispatchAll(
        CurrentClient().GetApiBase() + ServerPath::ApiPage +
            RequestAddress::EscapeParam(RequestParameter::Action, ServerAction::ByLocale) +
            RequestAddress::EscapeParam(RequestParameter::Text2, text) +
            RequestAddress::EscapeParam(RequestParameter::Locale, locale),
        ReplyParts::Several);
}

Array<Bytes> ServerQuestions::PostToBatchPath(const Bytes& body) {
    if (WebResourceClient::IsOffline()) return nullptr;
    // The same bytes go into composing the address and into the request itself, so a change to the
    // body has to reach both.
    return CurrentClient().ExecuteOnContext(
        CurrentClient().ComposeUrl(ServerPath::Batch, body), body, ReplyStatus::Leading, ReplyParts::Several);
}

void ServerQuestions::RegisterAccountText(const Text& text) {
    Register(ServerAction::Account, text);
}

void ServerQuestions::RegisterDeviceText(const Text& text) {
    Register(ServerAction::Device, text);
}

void ServerQuestions::SendTextReport(const Text& name, const Text& text, const Text& secondText) {
    if (WebResourceClient::IsOffline()) return;
    const PrefsStringList* const messages = PrefsStringList::GetInstance();
    // Only a list that exists and says no holds the report back; without a list it is sent. A
    // report that is held back is dropped, not kept for later.
    if (messages && !messages->IsSendingAllowed()) {
        DebugLog::Write(u"web: the platform isn't ready to send messages");
        return;
    }
    WebResourceClient::Post(RegistrationPath(CurrentClient().GetUserNumberText(), ServerAction::Report) +
                                RequestAddress::EscapeParam(RequestParameter::Name, name) +
                                RequestAddress::EscapeParam(RequestParameter::Text2, secondText),
                            StringUtil::ToUtf8Bytes(text));
}

bool ServerQuestions::QueryTableFlag(const Text& name, int32_t a, int32_t b) {
    const Bytes reply = WebResourceClient::Get(CurrentClient().GetApiBase() + ServerPath::ApiPage +
                                               TextTableParameters(ServerAction::GetFlag, name, a, b));
    // No reply counts as false, and so does a number other than 1, such as 0 or 2.
    return !reply.IsNull() && BoxedInt::Parse(StringCodec::DecodeUtf8(reply)) == 1;
}
Bytes ServerQuestions::PostTableText(const Text& name, int32_t a, int32_t b, const Text& text) {
    // The text travels as UTF-8 in the body; the address holds only the name and the numbers that
    // it belongs to.
    return WebResourceClient::Post(CurrentClient().GetApiBase() + ServerPath::ApiPage +
                                       TextTableParameters(ServerAction::PostText, name, a, b),
                                   StringUtil::ToUtf8Bytes(text));
}

void ServerQuestions::OpenApiPage(const Text& name, const Text& secondName) {
    Text address = CurrentClient().GetApiBase() + ServerPath::ApiLink + PersistedEntryList::EscapeText(name);
    // Each name is escaped by itself, so the separator between them stays unescaped. Null leaves
    // the second part out, while an empty name still adds the separator.
    if (!secondName.IsNull()) address += Protocol::PathSeparator + PersistedEntryList::EscapeText(secondName);
    // Without a device canvas the call ends here and no page opens.
    if (DeviceCanvas* const device = DeviceCanvas::GetInstance()) device->webPages.OpenUrl(address);
}

}  // namespace vorel
