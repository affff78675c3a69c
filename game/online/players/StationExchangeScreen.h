#pragma once

#include <cstdint>
#include <vector>

#include "game/online/OnlineScreen.h"
#include "game/online/players/StationExchange.h"

namespace game {

/// Offers stations of other players, one of which can take the place of the running one; or ranks them.
class StationExchangeScreen : public OnlineScreen {
public:
    enum class Mode { List, Ranking };

    explicit StationExchangeScreen(Mode mode = Mode::List)
        : OnlineScreen(ScreenId::StationExchange), mode(mode) {}

    /// With it, the player's own station is put up before the next list is fetched.
    void SetPendingPicture(const vorel::Bytes& picture) { pendingPicture = picture; }
    const std::vector<StationEntry>& GetEntries() const { return entries; }

private:
    /// They follow the rows.
    enum Button : int32_t { SearchButton = StationExchange::OfferCount, ShareButton, RankingButton };

    bool Start() override;
    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;

    bool HasOwnStation() const;
    vorel::Bytes TakePicture() const;
    void AskToShare();
    void Share(bool isAllowed);
    void MoveAmongOffers();
    void Confirm();
    void Search();
    void AskToTakeOver(const StationEntry& offer);
    void TakeOver(const vorel::Bytes& station);

    void DrawOffers(vorel::Graphics2D& g);
    void DrawRanking(vorel::Graphics2D& g);

    const Mode mode;
    vorel::Bytes pendingPicture;
    bool hasToConfirmShare = false;  // once the server has the station
    bool hasSearched = false;
    std::vector<StationEntry> entries;     // the offers, or the best
    std::vector<StationEntry> ownEntries;  // in the ranking
};

}  // namespace game
