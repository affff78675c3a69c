/*
 * Passes the same bytes to one reader of server replies after the other, as if each had received
 * them. The readers of friends and rankings also check the names they get; the others only have to
 * return or throw an Error.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "game/online/notices/ServerSyncService.h"
#include "game/online/players/RankingReplies.h"
#include "game/online/players/ServerQueryApi.h"
#include "game/online/server/ImageListCache.h"
#include "game/online/server/ServerQueries.h"

using namespace game;
using vorel::Bytes;

namespace {

void CheckName(const vorel::Text& name) {
    // Aborts instead of throwing, as the loop over the readers would swallow an Error.
    if (name.View().find_first_of(u"<>{}|\t\n") != std::u16string_view::npos) std::abort();
}

void ReadFriends(const Bytes& reply) {
    for (const ServerQueryRecord& record : FriendLists::Parse(reply).friends) CheckName(record.name);
}

void ReadRanking(const Bytes& reply) {
    for (const RankingPage::Row& row : RankingPage::Parse(reply).rows) CheckName(row.name);
}

// The lambdas drop their results, so that parsers with different return types fit one signature;
// without captures they convert to plain function pointers.
void (*const Readers[])(const Bytes&) = {
    CheckForRefusal,
    ReadFriends,
    ReadRanking,
    [](const Bytes& reply) { RankingSummary::Parse(reply); },
    [](const Bytes& reply) { ServerSyncService::ParseExchange(reply); },
    [](const Bytes& reply) { ServerSyncReply::Read(reply); },
    [](const Bytes& reply) { ImageListCache::Parse(reply); },
};

}  // namespace

/// Whatever the server says is read, with no markup left in names; or an error says why not.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    for (const auto read : Readers) {
        // The try is inside the loop, so a refusal by one reader still lets the next one run.
        try {
            read(Bytes::Of({data, size}));
        } catch (const vorel::Error&) {
        }
    }
    return 0;
}
