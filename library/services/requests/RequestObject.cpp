#include "library/services/requests/RequestObject.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/program/Clock.h"
#include "engine/web/Web.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/time/DateCalendar.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr int64_t TimeLimitMs = 60'000;
constexpr int32_t ReplyPollMs = 10;

Text WithTime(const Text& address) {
    const Text& joint =
        address.Contains(Protocol::QueryMark) ? Protocol::ParameterSeparator : Protocol::QueryMark;
    return address + joint + RequestObject::GetTimeParameter();
}

Bytes WithTrailer(const Bytes& body) {
    ByteArrayOutputStream output(body.Length() + 4);
    output.WriteBytes(body);
    BinarySerializer::WriteInt32(output, Protocol::BodyTrailer);
    return output.ToByteArray();
}

/// Reads what the server says in place of a payload: a number, and a line for the player.
void ReadRefusal(const Bytes& rest, ServerReply& reply) {
    constexpr int32_t LongestText = 4096;  // bytes; a stray web page must not fill the player's screen
    const Text text = StringCodec::DecodeUtf8Range(rest, 0, std::min(rest.Length(), LongestText));
    const Array<Text> lines = TextTools::SplitText(text, Protocol::LineSeparator);
    try {
        if (lines.Length() > 0) reply.statusCode = BoxedInt::Parse(lines[0]);
        if (lines.Length() > 1) reply.errorText = lines[1].Replace(Protocol::LineBreakInMessage, u"\n");
    } catch (const FormatError&) {
        reply.statusCode = Protocol::FailedHere;
        reply.errorText =
            text.Replace(u"\r", u"").Replace(Protocol::ParameterSeparator, u" ").Replace(u"\n", u" ");
    }
}

Array<Bytes> ReadParts(ByteArrayInputStream& input) {
    // An empty part takes far more memory here than in the reply.
    constexpr size_t MostParts = 1'000'000;
    std::vector<Bytes> parts;
    while (input.Available() > 0) {
        const int32_t length = BinarySerializer::ReadInt32(input);
        if (length < 0 || parts.size() == MostParts)
            throw FormatError("web: part " + std::to_string(parts.size() + 1) + " of the reply can't be");
        parts.push_back(BinarySerializer::ReadBytes(input, length));
    }
    return Array<Bytes>::Of(parts);
}

}  // namespace

ServerReply RequestObject::ParseReply(const Bytes& reply, ReplyStatus status, ReplyParts parts) {
    ByteArrayInputStream input(reply);
    if (status == ReplyStatus::Leading) {
        if (reply.Length() < 2)
            throw IoError("web: a reply of " + std::to_string(reply.Length()) + " bytes is too short");
        const bool isRefusal = reply[0] != 'O' || reply[1] != 'K';
        input.Skip(3);  // with the separator
        if (isRefusal) {
            ServerReply refusal;
            refusal.wholeText = StringCodec::DecodeUtf8(reply);
            ReadRefusal(BinarySerializer::ReadBytes(input, input.Available()), refusal);
            return refusal;
        }
    }
    if (parts == ReplyParts::Several) return {.parts = ReadParts(input)};
    return {.parts = {BinarySerializer::ReadBytes(input, input.Available())}};
}

Text RequestObject::GetTimeParameter() {
    DateCalendar calendar;
    calendar.SetTimeInMillis(SyncedClock::GetTimeMillis());
    return RequestParameter::Time.Substring(1) + calendar.ToText(u"{yyyy}{MM}{dd}{HH}{mm}{ss}");
}

Array<Bytes> RequestObject::SendAndWait(const Text& address, const Bytes& body, ReplyStatus status,
                                        ReplyParts parts) {
    networkFailed = false;
    if (address.Contains(Protocol::LocalAnswerMarker))
        return {StringUtil::ToUtf8Bytes(Protocol::LocalAnswer)};

    {
        const std::lock_guard lock(mutex);
        record = {.place = ServerRequest::WithoutParameters(address)};
    }
    try {
        const bool hasTrailer = !body.IsNull() && GameConfig::RequestTrailerEnabled;
        const Bytes bytes = Exchange(WithTime(address), hasTrailer ? WithTrailer(body) : body);
        const ServerReply reply = ParseReply(bytes, status, parts);
        if (!reply.parts.IsNull()) return reply.parts;
        {
            const std::lock_guard lock(mutex);
            record = {reply.statusCode, reply.errorText, nullptr, reply.wholeText, record.place};
        }
        DebugLog::Write(u"web: the server refused a request with the code " +
                        BoxedInt::ToText(reply.statusCode));
        throw LibraryException("web: the server refused the request", reply.errorText);
    } catch (const std::exception& error) {
        NoteFailure(error);
        throw;
    }
}

Bytes RequestObject::SendFirst(const Text& address, const Bytes& body, ReplyStatus status) {
    return SendAndWait(address, body, status, ReplyParts::One)[0];
}

/// The engine's part runs on the main thread, which is asked again and again; the reply is read here.
Bytes RequestObject::Exchange(const Text& address, const Bytes& body) {
    struct Mark {
        RequestObject& owner;
        explicit Mark(RequestObject& owner) : owner(owner) { owner.isRunning = true; }
        ~Mark() {
            owner.isRunning = false;
            owner.isAborted = false;  // not at the start: an abort may come just before it
        }
    } const mark(*this);

    if (GameConfig::SendEnvironmentReport)
        DebugLog::Write(u"web: asks " + ServerRequest::WithoutParameters(address));
    if (!GameConfig::NetworkEnabled) throw Error("web: the network is switched off");
    engine::WebMessage message{.address = ServerRequest::RewriteUrl(address).ToUtf8()};
    if (message.address.find("://") == std::string::npos)
        throw IoError(std::string("web: can't ask, ") + WebResourceClient::NoServer);
    if (!body.IsNull()) message.body.emplace(body.begin(), body.end());

    const int64_t end = engine::Clock::SteadyMilliseconds() + TimeLimitMs;
    std::unique_ptr<engine::WebRequest> request;
    CheckForAbort();
    MainThreadInvoker::Run([&] { request = engine::Web::Get().Start(std::move(message)); });
    while (!MainThreadInvoker::RunWithResult([&] { return request->IsDone(); })) {
        if (engine::Clock::SteadyMilliseconds() >= end) {
            networkFailed = flagNetworkFailures.load();
            throw IoError("web: no reply within a minute");
        }
        CheckForAbort();
        ThreadWrapper::Sleep(ReplyPollMs);
    }
    CheckForAbort();

    if (const std::string error = request->GetError(); !error.empty()) {
        networkFailed = flagNetworkFailures.load();
        throw IoError("web: " + error);
    }
    return Bytes::Of(request->TakeBytes());
}

void RequestObject::CheckForAbort() const {
    if (isAborted) throw InterruptedError("web: the request was aborted");
}

void RequestObject::NoteFailure(const std::exception& error) {
    const std::lock_guard lock(mutex);
    record.lastErrorMessage = Text::FromUtf8(error.what());
    if (record.statusCode == 0) record.statusCode = Protocol::FailedHere;
}

void RequestObject::Abort() {
    isAborted = true;
    const std::lock_guard lock(mutex);
    record.statusCode = Protocol::FailedHere;
    record.lastErrorMessage = nullptr;
}

int32_t RequestObject::GetStatusCode() const {
    const std::lock_guard lock(mutex);
    return record.statusCode;
}
int32_t RequestObject::TakeStatusCode() {
    const std::lock_guard lock(mutex);
    return std::exchange(record.statusCode, 0);
}

Text RequestObject::GetErrorText() const {
    {
        const std::lock_guard lock(mutex);
        if (!record.errorText.IsNull()) return record.errorText;
    }
    return TextResources::Translate(u"An error has occurred.");
}
Text RequestObject::TakeErrorText() {
    const Text text = GetErrorText();
    const std::lock_guard lock(mutex);
    record.errorText = nullptr;
    return text;
}

Text RequestObject::GetLastErrorMessage() const {
    const std::lock_guard lock(mutex);
    return record.lastErrorMessage;
}
Text RequestObject::TakeLastErrorMessage() {
    const std::lock_guard lock(mutex);
    return std::exchange(record.lastErrorMessage, nullptr);
}

Text RequestObject::GetReplyText() const {
    const std::lock_guard lock(mutex);
    return record.replyText;
}

Text RequestObject::GetPlace() const {
    const std::lock_guard lock(mutex);
    return record.place;
}

}  // namespace vorel
