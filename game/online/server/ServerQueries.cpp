/*
 * Builds addresses for the server's plain services, sends some of them, and makes values or errors
 * of the replies. An address starts with `BeginQuery` and grows by one `KeyValuePart` after
 * another. `AskPlainly` requests a reply without a status and leaves it to `CheckForRefusal` to
 * find a refusal in the bytes. What other people have written passes through `WithoutMarkup` or
 * `AsShownName`, which share the filter `KeepOnly`.
 */
#include "game/online/server/ServerQueries.h"

#include <algorithm>
#include <string>

#include "game/context/saving/RecordSlots.h"
#include "game/context/values/Formatting.h"
#include "game/online/server/ServerProtocol.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/services/client/SyncedClock.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/services/requests/ServerRequest.h"
#include "library/storage/files/TextTools.h"
#include "library/text/translation/TextMarkup.h"

using vorel::Array;
using vorel::Bytes;
using vorel::GameConfig;
using vorel::Protocol;
using vorel::ReplyStatus;
using vorel::RequestParameter;
using vorel::ServerRequest;
using vorel::Text;

namespace game {
namespace {

constexpr size_t LongestMessage = 300, ServerQueriesLongestName = 24;
constexpr int32_t ClockIntervalMs = 10;
constexpr Text RequestFailed = u"The connection has failed.";

// Cuts first and filters afterwards, so the result can be shorter than the limit: with 24 allowed,
// a name of 30 units with 4 forbidden ones among its first 24 keeps 20. A null text gives an empty
// one.
Text KeepOnly(const Text& text, size_t longest, auto isAllowed) {
    std::u16string kept(text.ViewOrEmpty().substr(0, longest));
    std::erase_if(kept, [&](char16_t unit) { return !isAllowed(unit); });
    return Text(kept);
}

// The first test also shuts out control characters, line breaks among them, which is why
// `WithoutMarkup` lets `\n` in by a test of its own.
bool IsPlain(char16_t unit) {
    return unit >= u' ' && unit != u'<' && unit != u'>' && unit != u'|';
}

// The library's name for the version loses its leading `&`, as it stands right behind the question
// mark; the parts added later keep theirs.
Text BeginQuery(const Text& address) {
    return address + Protocol::QueryMark + RequestParameter::Version.Substring(1) + FormatNumber(DataVersion);
}

}  // namespace

ServerRefusal::ServerRefusal(int32_t code, const Text& words)
    : LibraryException("the server has refused with the code " + std::to_string(code), words), code(code) {}

void RequireServer() {
    if (vorel::WebResourceClient::IsOffline()) throw vorel::IoError(vorel::WebResourceClient::NoServer);
}

void CheckForRefusal(const Bytes& reply) {
    // The length is tested before the bytes are touched. `NG` and whatever follows it is a
    // refusal; an empty reply, a lone `N` or any other beginning passes as data.
    if (reply.Length() < 2 || reply[0] != 'N' || reply[1] != 'G') return;
    const auto refusal =
        vorel::RequestObject::ParseReply(reply, ReplyStatus::Leading, vorel::ReplyParts::One);
    // A refusal that can't be parsed is still raised as one, but with null for its words, and
    // `ServerJob` then shows a sentence of the game's instead.
    const bool isReadable = refusal.statusCode != Protocol::FailedHere;
    throw ServerRefusal(refusal.statusCode, isReadable ? refusal.errorText : nullptr);
}

Bytes AskPlainly(const Text& address) {
    const Bytes reply = ServerRequest::ExecuteFirst(address, nullptr, ReplyStatus::None);
    CheckForRefusal(reply);
    return reply;
}

void Acknowledge(const std::function<void()>& request) {
    try {
        request();
    } catch (const vorel::Error&) {  // whose words may repeat the reply, and with it a code
        vorel::DebugLog::Write(u"The server may not know that all has arrived");
    }
}

Text LastRequestErrorText() {
    const Text text = ServerRequest::GetLastErrorText();
    return text.IsNullOrEmpty() ? Localize(RequestFailed) : text;
}

Array<Text> SplitReplyLines(const Bytes& reply) {
    return vorel::TextTools::Split(vorel::StringCodec::DecodeUtf8(reply), Protocol::LineSeparator, {});
}

Array<Text> SplitFields(const Text& line) {
    return vorel::TextTools::Split(line, Protocol::FieldSeparator, {.trim = true});
}

Text WithoutMarkup(const Text& foreign) {
    return KeepOnly(foreign, LongestMessage, [](char16_t unit) { return IsPlain(unit) || unit == u'\n'; });
}

Text AsShownName(const Text& foreign) {
    // Braces go as well, since texts such as those of `HubRefusal` mark the place of a name with
    // `{0}`.
    const auto isAllowed = [](char16_t unit) { return IsPlain(unit) && unit != u'{' && unit != u'}'; };
    // The mark is added after the cut, so it can't be cut off and doesn't count towards the limit.
    return KeepOnly(foreign, ServerQueriesLongestName, isAllowed) + vorel::TextMarkup::Untranslated;
}

Text KeyValuePart(const Text& key, const Text& value) {
    return vorel::RequestAddress::EscapeParam(key, value);
}

Text BuildRankingListUrl(const Text& board, const Text& mode, const Text& page) {
    return BeginQuery(GameConfig::RankingAddress) + KeyValuePart(GameParameter::Board, board) +
           KeyValuePart(RequestParameter::Mode, mode) + KeyValuePart(GameParameter::Page, page);
}

Text BuildRankingSubmitUrl(const Text& board, const Text& score, const Text& mode) {
    return BeginQuery(GameConfig::ScoreAddress) + KeyValuePart(GameParameter::Board, board) +
           KeyValuePart(GameParameter::Score, score) + KeyValuePart(RequestParameter::Mode, mode);
}

// `version` travels as the mode, because `BeginQuery` has already used the version parameter for
// `DataVersion`.
Text BuildStartupQuery(const Text& title, const Text& version) {
    return BeginQuery(GameConfig::StartupAddress) + KeyValuePart(GameParameter::Title, title) +
           KeyValuePart(RequestParameter::Mode, version);
}

// The first field of the reply's first line is the time in seconds; the rest is ignored. Request,
// parsing and the clock's start form one step, so an error in the request or the parsing leaves
// the clock as it was.
void SyncServerTime(const Text& request) {
    const Text address = BeginQuery(GameConfig::StatusAddress) +
                         KeyValuePart(RequestParameter::Mode, request) +
                         KeyValuePart(RequestParameter::Application, FormatNumber(GameConfig::TitleNumber));
    vorel::RunAndLogErrors<vorel::Error>([&] {
        const Text line = SplitReplyLines(ServerRequest::ExecuteFirst(address, nullptr))[0];
        const int64_t seconds = vorel::BoxedLong::Parse(SplitFields(line)[0]);
        constexpr int64_t TooLate = vorel::SyncedClock::LatestMillis / 1000 + 1;  // more could wrap around
        // Limited before the multiplication, which would overflow for a number like 10^17. A limit
        // of 5999 ms would make `TooLate` 6, and thus 6000 ms, so a time that is too late stays
        // recognisably beyond the limit; anything negative becomes -1000 ms.
        vorel::SyncedClock::Start(std::clamp<int64_t>(seconds, -1, TooLate) * 1000, ClockIntervalMs);
    });
}

Bytes RunStartupQuery(const Text& title, const Text& version) {
    return ServerRequest::ExecuteFirst(BuildStartupQuery(title, version), nullptr);
}

Array<Bytes> SendConfiguredRequest(const Text& folder, const Text& name) {
    // Only null means no folder: an empty one would still put the separator in front of the name.
    const Text path = folder.IsNull() ? name : folder + Protocol::PathSeparator + name;
    return ServerRequest::Execute(BeginQuery(GameConfig::QueryAddress + Protocol::PathSeparator + path),
                                  nullptr,
                                  ReplyStatus::Leading,
                                  vorel::ReplyParts::Several);
}

}  // namespace game
