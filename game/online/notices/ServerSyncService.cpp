/*
 * Fetches the daily gift over the web or through the platform's host. On the web, Register trades
 * a state for a code, and Exchange sends the state under that code and parses the answer; what
 * becomes of the gift is left to the caller. Sync makes the whole round through the host: it
 * builds the state on the main thread, asks on the calling thread, and returns to the main thread
 * to hand the result to the sync client.
 */
#include "game/online/notices/ServerSyncService.h"

#include "game/online/notices/ServerSyncScreen.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "game/screens/GameScreenManager.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/time/CalendarTimeZone.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/packing/PackedData.h"
#include "library/text/languages/TextResources.h"

using vorel::Array;
using vorel::BoxedInt;
using vorel::Bytes;
using vorel::GameConfig;
using vorel::MainThreadInvoker;
using vorel::Text;

namespace game::ServerSyncService {
namespace {

constexpr int32_t HostService = 11000;  // the number by which the host knows the gifts
constexpr Text UnreadableGift = u"The gift can't be read.";

Text DescribePlayer(const Text& code) {
    return KeyValuePart(GameParameter::Code, code) +
           KeyValuePart(GameParameter::Zone, vorel::CalendarTimeZone::GetDefault().GetId()) +
           KeyValuePart(vorel::RequestParameter::Locale, vorel::TextResources::CurrentLanguageCode());
}

std::optional<ServerSyncResult> AskHost(const Bytes& state) {
    const Array<Text> answer =
        vorel::PlatformFacade::ExchangeWithHost(vorel::PackedData::Pack(state), HostService);
    // No answer at all makes Sync return false, unlike a refusal, which has a code and a message.
    if (answer.IsNull()) return std::nullopt;
    ServerSyncResult result = {BoxedInt::Parse(answer[0]), answer[1]};
    // An answer may come without a gift. Its code and message are then passed on, and
    // TakeHostResult raises them as a refusal.
    if (answer[2].IsNull()) return result;
    const bool isReadable = vorel::RunAndLogErrors<vorel::Error>(
        [&] { result.reply = ServerSyncReply::Read(vorel::PackedData::Unpack(answer[2])); });
    // When unpacking or reading fails, the whole result is replaced, so the host's own code and
    // message are dropped too.
    return isReadable ? result : ServerSyncResult{ServerSyncResult::Unreadable, UnreadableGift};
}

void TakeHostResult(ServerSyncClient& sync, const ServerSyncResult& result) {
    // Stored before the throw below, so that a refusal can still be looked up afterwards.
    sync.lastResult = result;
    if (result.code == ServerSyncResult::NeedsAccount)
        GameScreenManager::GetInstance().PostOpen(
            vorel::MakeRef<ServerSyncScreen>(ServerSyncScreen::Mode::Information));
    if (!result.reply) throw ServerRefusal(result.code, result.message);
    sync.Receive(*result.reply);
}

/// The client counts as busy for as long as it lives.
class HostExchange {
public:
    explicit HostExchange(GameWebClient& client) : client(client) { client.SetIdle(false); }
    // Being in the destructor, this also runs when an error leaves Sync early; otherwise the
    // client would stay busy.
    ~HostExchange() { client.SetIdle(true); }
    HostExchange(const HostExchange&) = delete;
    HostExchange& operator=(const HostExchange&) = delete;

private:
    GameWebClient& client;
};

}  // namespace

Text Register(const Bytes& state) {
    const Text code = vorel::StringCodec::DecodeUtf8(
        GameWebClient::Post(GameConfig::BaseAddress + GamePath::SyncRegistration, state));
    // An empty code would leave the exchange with nothing to refer to, so it counts as a failure
    // here.
    if (code.IsEmpty()) throw vorel::FormatError("sync: no code has come");
    return code;
}

Text GetPageAddress(const Text& code) {
    // The description begins with a separator. The query mark takes its place, so the first
    // character is cut.
    return GameConfig::BaseAddress + GamePath::SyncPage + vorel::Protocol::QueryMark +
           DescribePlayer(code).Substring(1);
}

std::optional<ServerSyncResult> Exchange(const Text& code, const Bytes& state) {
    const Bytes reply =
        GameWebClient::Post(GameConfig::BaseAddress + GamePath::SyncExchange + DescribePlayer(code), state);
    // Checked before parsing, since ParseExchange needs three fields: the code, the message and
    // the gift in Base64.
    return reply.Length() == 0 ? std::nullopt : std::optional(ParseExchange(reply));
}

ServerSyncResult ParseExchange(const Bytes& reply) {
    const Array<Text> fields = SplitFields(vorel::StringCodec::DecodeUtf8(reply));
    return {
        BoxedInt::Parse(fields[0]), fields[1], ServerSyncReply::Read(vorel::Base64Util::Decode(fields[2]))};
}

bool Sync() {
    GameWebClient& client = GameWebClient::Instance();
    const HostExchange exchange(client);
    const Bytes state = MainThreadInvoker::RunWithResult([&] {
        // Cleared first, so that a result from an earlier exchange can't pass for this one's if no
        // answer comes.
        client.sync.lastResult.reset();
        return client.sync.BuildState(nullptr);
    });
    const std::optional<ServerSyncResult> result = AskHost(state);
    if (result) MainThreadInvoker::Run([&] { TakeHostResult(client.sync, *result); });
    return result.has_value();
}

}  // namespace game::ServerSyncService
