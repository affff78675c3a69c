#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "game/context/progress/Season.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace game {

class Agent;
struct News;
struct RewardEntry;
struct Reward;
struct YearFigures;

/// What grows around the station when a level is reached.
enum class Growth { Town, Sites };

/// Whether a pan dims the map and tells of the works that it leads to.
enum class PanNotice { No, Yes };

/// A charter train that has come in.
struct ServiceArrival {
    int service;
    int character;  // who rode it; -1: any traveller
    int count;
    int guest;  // -1: none came
};

/// What the rules ask of whoever shows the game. No call waits, or calls back before it returns.
class Presenter {
public:
    virtual ~Presenter() = default;

    // Windows. Of several asked for in one step, the first is seen first.

    /// Without a speaker, that of the dialog speaks. Tabs separate the arguments.
    virtual void ShowText(int entry, std::optional<int> speaker, const vorel::Text& arguments) = 0;
    /// `data` is what the template's layout pictures.
    virtual void ShowTemplate(int entry, const vorel::Text& arguments, std::vector<int32_t> data) = 0;
    /// The reward is given when the player confirms it.
    virtual void ShowReward(const Reward& reward) = 0;
    virtual void ShowRewardEntry(int letter, const vorel::Text& arguments,
                                 const vorel::Ref<RewardEntry>& entry) = 0;
    virtual void ShowPause(int updates) = 0;
    virtual void ShowLevelUp(int stage, int levelIndex, int unlockedCount) = 0;
    virtual void ShowGrowth(Growth growth) = 0;
    virtual void ShowYearEnd(const YearFigures& figures) = 0;
    // What follows from that, each when the one before is confirmed
    virtual void ShowRanking(int rankBefore) = 0;
    virtual void ShowRankPrizes(int rank) = 0;
    /// At the year's end: the running game is saved before another is entered.
    virtual void ShowStageSelect() = 0;
    virtual void ShowServicePlan() = 0;
    virtual void ShowServiceArrival(const ServiceArrival& arrival) = 0;
    virtual void ShowMonthReport(int month) = 0;
    /// `then` may be empty.
    virtual void PanTo(vorel::IntPair point, PanNotice notice, std::function<void()> then) = 0;

    /// What is in the windows and not yet answered; what is seen first stands first.
    virtual std::vector<News> ListNews() const = 0;

    // The play screen

    virtual void LoadBackground(Season /*season*/) {}
    virtual void FocusOnAgent(const vorel::Ref<Agent>& /*agent*/) {}
    virtual void InvalidateMapCache() {}
    /// What lies under the windows shows something that has changed.
    virtual void RequestRepaint() {}
    /// The game that it shows is about to end.
    virtual void ResetFieldScreen() {}
    /// Whether no window covers it, or is about to.
    virtual bool IsPlaying() const = 0;
    virtual vorel::IntPair GetViewSize() const = 0;
    virtual vorel::IntPair GetViewSizeInMap() const = 0;
    virtual vorel::IntPair GetViewCenter() const = 0;  // on the map
};

}  // namespace game
