/*
 * Declares the Presenter that answers with real windows, so that code holding only a Presenter
 * needs to know nothing of window classes. The Show methods and PanTo present something to the
 * player, while the rest steer or question the play screen. The two private helpers are the common
 * way out for new windows, and they share lastOpened.
 */
#pragma once

#include "game/context/Presenter.h"
#include "library/foundation/values/Ref.h"

namespace game {

class GameWindow;
struct News;

/// Answers what the rules ask for with windows, and with the play screen.
class WindowPresenter : public Presenter {
public:
    void ShowText(int entry, std::optional<int> speaker, const vorel::Text& arguments) override;
    void ShowTemplate(int entry, const vorel::Text& arguments, std::vector<int32_t> data) override;
    void ShowReward(const Reward& reward) override;
    void ShowRewardEntry(int letter, const vorel::Text& arguments,
                         const vorel::Ref<RewardEntry>& entry) override;
    void ShowPause(int updates) override;
    void ShowLevelUp(int stage, int levelIndex, int unlockedCount) override;
    void ShowGrowth(Growth growth) override;
    void ShowYearEnd(const YearFigures& figures) override;
    void ShowRanking(int rankBefore) override;
    void ShowRankPrizes(int rank) override;
    void ShowStageSelect() override;
    void ShowServicePlan() override;
    void ShowServiceArrival(const ServiceArrival& arrival) override;
    void ShowMonthReport(int month) override;
    void PanTo(vorel::IntPair point, PanNotice notice, std::function<void()> then) override;
    std::vector<News> ListNews() const override;

    void LoadBackground(Season season) override;
    void FocusOnAgent(const vorel::Ref<Agent>& agent) override;
    void InvalidateMapCache() override;
    void RequestRepaint() override;
    void ResetFieldScreen() override;
    bool IsPlaying() const override;
    vorel::IntPair GetViewSize() const override;
    vorel::IntPair GetViewSizeInMap() const override;
    vorel::IntPair GetViewCenter() const override;

private:
    void Open(const vorel::Ref<GameWindow>& window);
    // Adds the record to the window and then opens it; windows that need no record go to Open
    // directly.
    void Tell(const vorel::Ref<GameWindow>& window, const News& news);

    // Weak, so remembering a window doesn't keep it alive; once it is gone, lock() gives null and
    // the next speech gets a window of its own.
    vorel::Weak<GameWindow> lastOpened;
};

}  // namespace game
