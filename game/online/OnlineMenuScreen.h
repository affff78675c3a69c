#pragma once

#include <cstdint>
#include <vector>

#include "game/online/OnlineScreen.h"
#include "game/online/players/RankingScreen.h"
#include "game/online/server/ServerJob.h"

namespace game {

class GameWebClient;

/// What there is to do on the game's server, one thing to a row.
class OnlineMenuScreen : public OnlineScreen {
public:
    enum class Row { Gift, PostOffice, BestScore, MostMoney, Exchange, Transfer, TransferCode };

    /// It shares its id with the pages of the post office.
    OnlineMenuScreen();

    std::vector<Row> GetRows() const;

private:
    bool Start() override;
    bool Release() override;
    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;

    void Open(Row row);
    void OpenRanking(RankingScreen::Board board);
    void FetchGift();
    void WithdrawCode();

    vorel::Text GetLabel(Row row) const;
    void DrawRow(vorel::Graphics2D& g, int32_t index, const vorel::IntRect& box) const;

    GameWebClient& client;
    ServerJob letters;  // nobody waits for them
};

}  // namespace game
