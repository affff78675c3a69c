#pragma once

#include <cstdint>
#include <deque>
#include <filesystem>
#include <functional>
#include <optional>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/tables/MasterDataTables.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace game {

class MapCell;

inline constexpr int FirstStage = 0;
inline constexpr int FiveFloorStage = 3;  // Upper Footnote
inline constexpr int StepsPerMonth = 5192;
inline constexpr int BunTrolley = 126;  // a stall of one cell that every new game has in stock

/// The first on the ground floor where the object can be placed, and used. Null when there is none.
MapCell* FindFreeCell(GameContext& context, int definitionId, int rotation = 2);

/// Posts the notice that lets the player open a floor, unless there is one.
void OfferFloor(GameContext& context);
/// Unlocks lines until one more platform may be begun.
void AllowPlatform(GameContext& context);

/// A window that the rules have asked for.
struct Shown {
    enum Kind {
        Text,      // `entry`: the dialog
        Template,  // the template
        Reward,    // its type
        Letter,    // the letter
        Pause,
        LevelUp,  // the index of the level that was completed
        Growth,
        YearEnd,
        StageSelect,
        ServicePlan,
        ServiceArrival,  // the charter
        MonthReport,     // the month
        Pan,
    };

    friend bool operator==(const Shown&, const Shown&) = default;

    Kind kind;
    int entry = 0;
};

/// The rules without a window: the built content with animations but no pictures, a fixed seed and date, and
/// saves of its own. It plays as somebody who confirms everything and buys nothing. One at a time.
class TestGame : private Presenter {
public:
    struct Options {
        int64_t seed = 1;
        std::filesystem::path home = {};           // stands for XDG_DATA_HOME; empty: gone with the game
        MasterDataTables::LineSource tables = {};  // in place of the built ones
    };

    /// With the profile that lies in its home, else a fresh one. No game runs yet.
    explicit TestGame(const Options& options);
    TestGame() : TestGame(Options{}) {}
    ~TestGame() override;

    GameContext& GetContext() { return *context; }
    /// A new game, in place of any that runs. It saves only when it is told to.
    GameContext& StartOn(int stage);
    /// Saves, forgets all that is in memory of profile and station, and continues from the files.
    GameContext& SaveAndReload();

    /// Each with the answers to the windows that it opens.
    void Step(int count = 1);
    /// False when it doesn't come true within that many steps.
    bool StepUntil(const std::function<bool()>& condition, int mostSteps);
    /// Answers the windows that are open, and those that open thereby.
    void ConfirmAll();

    MapCell* FindFreeCell(int definitionId, int rotation = 2) {
        return game::FindFreeCell(*context, definitionId, rotation);
    }

    const std::vector<Shown>& GetShown() const { return shown; }  // oldest first
    int CountShown(Shown::Kind kind, std::optional<int> entry = {}) const;
    void ForgetShown() { shown.clear(); }

    std::vector<News> unanswered;  // what a save finds in the windows

private:
    void ShowText(int entry, std::optional<int> speaker, const vorel::Text& arguments) override;
    void ShowTemplate(int entry, const vorel::Text& arguments, std::vector<int32_t> data) override;
    void ShowReward(const Reward& reward) override;
    void ShowRewardEntry(int letter, const vorel::Text& arguments,
                         const vorel::Ref<RewardEntry>& entry) override;
    void ShowPause(int updates) override;
    void ShowLevelUp(int stage, int levelIndex, int unlockedCount) override;
    void ShowGrowth(Growth growth) override;
    void ShowYearEnd(const YearFigures& figures) override;  // and all that follows
    void ShowRanking(int) override {}
    void ShowRankPrizes(int) override {}
    void ShowStageSelect() override;
    void ShowServicePlan() override;
    void ShowServiceArrival(const ServiceArrival& arrival) override;
    void ShowMonthReport(int month) override;
    void PanTo(vorel::IntPair point, PanNotice notice, std::function<void()> then) override;
    std::vector<News> ListNews() const override { return unanswered; }
    void ResetFieldScreen() override { answers.clear(); }
    bool IsPlaying() const override;
    vorel::IntPair GetViewSize() const override { return ViewSize; }
    vorel::IntPair GetViewSizeInMap() const override { return ViewSize; }
    vorel::IntPair GetViewCenter() const override { return {}; }

    void Open(Shown window, std::function<void()> answer = nullptr);
    void EndYear(const YearFigures& figures);
    void ShowGroundFloor();

    static constexpr vorel::IntPair ViewSize{498, 280};

    TemporaryFolder ownHome;
    EnvironmentGuard dataFolder;
    std::vector<Shown> shown;
    std::deque<std::function<void()>> answers;  // of the open windows, in their order
    std::optional<GameContext> context;
};

}  // namespace game
