#pragma once

#include <string>
#include <utility>
#include <vector>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Random.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/UnreadNews.h"
#include "game/data/tables/MasterDataTables.h"

namespace game {

/// Notes in words the windows that scripts and notices open, and answers none of them.
class WindowLog : public Presenter {
public:
    using Lines = std::vector<std::string>;

    Lines Take() { return std::exchange(lines, {}); }

    void ShowText(int entry, std::optional<int>, const vorel::Text&) override { Note("text", {entry}); }
    void ShowTemplate(int entry, const vorel::Text&, std::vector<int32_t> data) override {
        data.insert(data.begin(), entry);
        Note("template", data);
    }
    void ShowReward(const Reward& reward) override {
        Note("reward", {ToIndex(reward.type), reward.index, reward.amount});
    }
    void ShowRewardEntry(int letter, const vorel::Text&, const vorel::Ref<RewardEntry>&) override {
        Note("letter", {letter});
    }
    void ShowPause(int updates) override { Note("pause", {updates}); }

    void ShowLevelUp(int, int, int) override {}
    void ShowGrowth(Growth) override {}
    void ShowYearEnd(const YearFigures&) override {}
    void ShowRanking(int) override {}
    void ShowRankPrizes(int) override {}
    void ShowStageSelect() override {}
    void ShowServicePlan() override {}
    void ShowServiceArrival(const ServiceArrival&) override {}
    void ShowMonthReport(int) override {}
    void PanTo(vorel::IntPair, PanNotice, std::function<void()>) override {}
    std::vector<News> ListNews() const override { return {}; }
    bool IsPlaying() const override { return true; }
    vorel::IntPair GetViewSize() const override { return {}; }
    vorel::IntPair GetViewSizeInMap() const override { return {}; }
    vorel::IntPair GetViewCenter() const override { return {}; }

private:
    void Note(std::string line, const std::vector<int32_t>& numbers) {
        for (const int32_t number : numbers) line += " " + std::to_string(number);
        lines.push_back(std::move(line));
    }

    Lines lines;
};

/// A fresh profile and game without a map and with empty tables, which a test fills as it needs.
struct BareRules {
    BareRules() {
        context.profile.Install(Profile::MakeFresh());
        context.game.Install(GameRecord::MakeFresh());
        context.random.SetSeed(1);
    }

    /// Gives the table that many blank records.
    template <typename Record>
    static Table<Record>& Fill(Table<Record>& table, int count) {
        std::vector<Record> records(count);
        for (int id = 0; id < count; ++id) records[id].id = id;
        table.IndexByLine(std::move(records));
        return table;
    }

    WindowLog windows;
    GameContext context{windows};
    MasterDataTables& tables = context.tables;
};

}  // namespace game
