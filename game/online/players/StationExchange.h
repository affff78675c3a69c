#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class ImageTexture;
class ServerRecord;
}  // namespace vorel

namespace game {

class GameContext;

/// A station that a player has put up for others. Its texts are fit to be shown.
struct StationEntry {
    /// Raises an error when its summary is none.
    static StationEntry OfOffer(const vorel::ServerRecord& record);
    static StationEntry OfRanking(const vorel::ServerRecord& record);

    int32_t owner = 0, kind = 0;  // of the server's record
    vorel::Text name = u"", badge = u"", region = u"";
    int32_t rank = 0, visits = 0;
    int32_t year = 0, month = 0, day = 0;  // from 0
    int64_t money = 0;
    vorel::Ref<vorel::ImageTexture> picture = nullptr;
};

/// The requests of the station exchange. They wait for their reply, so make them on a worker.
namespace StationExchange {

inline constexpr int32_t OfferCount = 3, RankCount = 7;

/// Some stations of other players by chance, in this town and of about this age.
std::vector<StationEntry> FetchOffers(int town, int32_t year);
/// The oldest stations, and the player's own.
std::array<std::vector<StationEntry>, 2> FetchRankings();
/// Counts as a visit. Raises an error unless a saved game comes.
vorel::Bytes FetchStation(const StationEntry& entry);
/// Enters the town with another player's station alone: what it would give or tell stays with that player.
/// Raises an error when it doesn't load. Main thread only.
void LoadStation(GameContext& context, int town, const vorel::Bytes& station);
/// Saves the running game, and puts it up with this picture.
void PutUp(GameContext& context, const vorel::Bytes& picture);
/// Nobody is offered the player's own any more.
void TakeDown();

}  // namespace StationExchange

}  // namespace game
