#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "game/online/OnlineScreen.h"
#include "game/online/players/RankingReplies.h"

namespace game {

/// Tells the server the player's record, and shows how it stands among those of all players.
class RankingScreen : public OnlineScreen {
public:
    enum class Board { Score, Money };
    enum class View { Summary, ModeMenu, List, ModeTable };

    /// It shares its id with the transfer screen.
    explicit RankingScreen(Board board = Board::Score) : OnlineScreen(ScreenId::SaveTransfer), board(board) {}

    /// It names the board.
    static const vorel::Text& GetTitle(Board of);
    void SetView(View newView) { view = newView; }
    const std::optional<RankingPage>& GetPage() const { return page; }  // nothing: none has come yet
    /// Since the last visit; above 0 it has risen.
    int64_t GetRankChange(RankingMode of) const { return rankChanges[static_cast<size_t>(of)]; }

private:
    bool Start() override;
    void UpdateIdle() override;
    void DrawContent(vorel::Graphics2D& g) override;
    Labels GetIdleLabels() const override;

    int64_t& GetBest() const;
    int64_t& GetHeld() const;
    vorel::Text& GetHolder() const;
    int64_t& GetLastRank(RankingMode of) const;
    void TakeSummary(const RankingSummary& fetched);
    void RequestPage(RankingMode wanted, int32_t number);
    void MarkOwnRow();
    void UpdateList();

    vorel::Text FormatValue(int64_t value) const;
    vorel::Text DescribeStanding(RankingMode of) const;
    void DrawSummary(vorel::Graphics2D& g);
    void DrawStanding(vorel::Graphics2D& g, RankingMode of, int y) const;
    void DrawList(vorel::Graphics2D& g);
    void DrawRow(vorel::Graphics2D& g, const RankingPage::Row& row, const vorel::IntRect& box) const;
    void DrawModeMenu(vorel::Graphics2D& g);
    void DrawModeTable(vorel::Graphics2D& g);
    void DrawBusy(vorel::Graphics2D& g, int y) const;

    const Board board;
    View view = View::Summary;
    RankingMode mode = RankingMode::Recent;
    std::optional<RankingSummary> summary;
    std::array<int64_t, 2> rankChanges = {};
    std::optional<RankingPage> page;
};

}  // namespace game
