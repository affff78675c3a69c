/*
 * Asks the server about other players and turns its lines of text into records. Requests about
 * single players go through AskAsPlayer, which refuses them until there is a name and adds the
 * number of slots; the friend lists and the player's own card go out directly. Replies pass
 * through ServerQueryRecord::Parse, while Read and Write carry the same records in binary form.
 */
#include "game/online/players/ServerQueryApi.h"

#include <algorithm>

#include "game/context/values/CollectionUtil.h"
#include "game/online/server/GameWebClient.h"
#include "game/online/server/ServerProtocol.h"
#include "game/online/server/ServerQueries.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/services/requests/Protocol.h"
#include "library/services/requests/RequestAddress.h"
#include "library/storage/records/BinarySerializer.h"

using vorel::BinarySerializer;
using vorel::Bytes;
using vorel::RequestAddress;
using vorel::Text;
using vorel::WebResourceClient;

namespace game {
namespace {

// The name check and the slot count are fetched on the main thread, while the request waits on the
// caller's. The check comes first, so without a name nothing is sent.
Bytes AskAsPlayer(const Text& path) {
    const int32_t slots = vorel::MainThreadInvoker::RunWithResult([] {
        const ServerQueryClient& queries = GameWebClient::Instance().queries;
        if (!queries.IsReady()) throw vorel::Error("hub: the player has no name yet");
        return queries.slotCount;
    });
    return WebResourceClient::Get(path + RequestAddress::EscapeIntParam(GameParameter::Slots, slots));
}

Bytes AskAbout(const Text& path, const Text& id) {
    return AskAsPlayer(path + KeyValuePart(GameParameter::Player, id));
}

// An empty reply means that there is no such player, and must not be parsed into a record.
std::optional<ServerQueryRecord> ParseOne(const Bytes& reply) {
    if (reply.Length() == 0) return std::nullopt;
    return ServerQueryRecord::Parse(vorel::StringCodec::DecodeUtf8(reply));
}

}  // namespace

// The fields come as id, escaped name, kind, minutes and extra. A line with just the first two
// gives an Applicant with 0 minutes, and minutes of -5 become 0.
ServerQueryRecord ServerQueryRecord::Parse(const Text& line) {
    const vorel::Array<Text> fields = SplitFields(line);
    const auto number = [&](int32_t index, int32_t otherwise) {
        return index < fields.Length() ? vorel::BoxedInt::Parse(fields[index]) : otherwise;
    };
    const Text name = fields.Length() > 1 ? vorel::UrlEncoder::Decode(fields[1]) : Text(u"");
    return {fields[0], AsShownName(name), number(2, Applicant), std::max(number(3, 0), 0), number(4, 0)};
}

// The name comes last, unlike in the struct; the order must stay that of Write.
ServerQueryRecord ServerQueryRecord::Read(vorel::InputStream& input) {
    ServerQueryRecord record;
    record.id = BinarySerializer::ReadString(input);
    record.kind = BinarySerializer::ReadInt32(input);
    record.minutes = BinarySerializer::ReadInt32(input);
    record.extra = BinarySerializer::ReadInt32(input);
    record.name = BinarySerializer::ReadString(input);
    return record;
}

void ServerQueryRecord::Write(vorel::OutputStream& output) const {
    BinarySerializer::WriteString(output, id);
    BinarySerializer::WriteInt32(output, kind);
    BinarySerializer::WriteInt32(output, minutes);
    BinarySerializer::WriteInt32(output, extra);
    BinarySerializer::WriteString(output, name);
}

FriendLists FriendLists::Parse(const Bytes& reply) {
    const vorel::Array<Text> lines = SplitReplyLines(reply);
    // Empty lines count towards the limit too, since it is checked before they are skipped.
    if (lines.Length() > MostPlayers) throw vorel::FormatError("hub: nobody knows that many players");
    FriendLists lists;
    for (const Text& line : lines) {
        if (line.IsEmpty()) continue;
        const ServerQueryRecord record = ServerQueryRecord::Parse(line);
        if (record.kind == ServerQueryRecord::Friend) lists.friends.push_back(record);
        if (record.kind == ServerQueryRecord::Applicant) lists.applicants.push_back(record);
        if (record.kind == ServerQueryRecord::Invited) lists.invited.push_back(record);
    }
    return lists;
}

namespace ServerQueryApi {

FriendLists FetchRecordLists() {
    return FriendLists::Parse(WebResourceClient::Get(GamePath::Friends));
}

// It doesn't go through AskAsPlayer, so it works before the client has a name.
void SendOwnCard(const Text& name, std::optional<int32_t> minutes) {
    WebResourceClient::Get(
        GamePath::OwnCard + KeyValuePart(vorel::RequestParameter::Name, name) +
        (minutes ? RequestAddress::EscapeIntParam(GameParameter::Minutes, *minutes) : nullptr));
}

std::optional<ServerQueryRecord> FetchRecordFor(const Text& id) {
    return ParseOne(AskAbout(GamePath::FindPlayer, id.Trim()));
}

std::optional<ServerQueryRecord> FetchNewest() {
    return ParseOne(AskAsPlayer(GamePath::Newest));
}

void Invite(const Text& id) {
    AskAbout(GamePath::Invite, id);
}

void Accept(const Text& id) {
    AskAbout(GamePath::Accept, id);
}

void Decline(const Text& id) {
    // The server is asked anew, because an applicant may have become a friend meanwhile, and
    // Remove makes no such distinction.
    if (Contains(FetchRecordLists().applicants, id, &ServerQueryRecord::id)) Remove(id);
}

void Remove(const Text& id) {
    AskAbout(GamePath::Remove, id);
}

}  // namespace ServerQueryApi

}  // namespace game
