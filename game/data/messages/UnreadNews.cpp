#include "game/data/messages/UnreadNews.h"

#include <algorithm>
#include <array>
#include <bit>
#include <optional>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/messages/Reward.h"
#include "game/data/messages/RewardEntry.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

using FigureArray = std::array<int32_t, sizeof(YearFigures) / sizeof(int32_t)>;

bool IsSaidEachTime(const MasterDataTables& tables, const News& news) {
    const CommandRow saying{Command::Say, {news.entry}};
    return news.kind == News::Kind::Speech &&
           std::ranges::any_of(tables.scripts, [&](const EventScript& script) {
               return script.repeat && Contains(script.commands, saying);
           });
}

bool IsReward(const MasterDataTables& tables, const News& news) {
    if (news.data.size() != 2 || news.data[1] < 0) return false;
    switch (static_cast<RewardType>(news.entry)) {
        case RewardType::Money:
        case RewardType::Tokens:
        case RewardType::Goodwill:
            return true;
        case RewardType::Car:
            return tables.cars.Find(news.data[0]);
        case RewardType::Object:
            return tables.objects.Find(news.data[0]);
        case RewardType::Goods:
            return tables.goods.Find(news.data[0]);
    }
    return false;
}

bool CanBeAnnounced(const MasterDataTables& tables, const News& news) {
    const auto names = [&](const RecordTable& table) {
        return !news.data.empty() && table.FindRecord(news.data.front());
    };
    const MessageTemplate* announcement = tables.templates.Find(news.entry);
    if (!announcement) return false;
    using enum TemplateLayout;
    switch (announcement->layout) {
        case Cheer:
        case Gloom:
        case Celebration:
            return true;
        case Portrait:
        case Gift:
        case StaffPortrait:
        case WalkOn:
            return names(tables.characters);
        case Object:
        case ObjectLevel:
            return names(tables.objects);
        case Car:
            return names(tables.cars);
        case Stage:
            return news.data.empty() || names(tables.stages);
        default:
            return false;  // these belong to a deed
    }
}

bool IsArrival(const MasterDataTables& tables, const News& news) {
    const TrainServiceDefinition* charter = tables.charters.Find(news.entry);
    const auto isSomebody = [&](int32_t character) {
        return character == -1 || tables.characters.Find(character);
    };
    return charter && news.data.size() == 3 && isSomebody(news.data[0]) && news.data[1] >= 0 &&
           news.data[1] <= charter->riders.last && isSomebody(news.data[2]);
}

/// The notices' own, so that it can be put away there, or else one that is in no list.
vorel::Ref<RewardEntry> FindOpenedLetter(const RewardLists& notices, int32_t notice) {
    for (const vorel::Ref<RewardEntry>& entry : notices.GetEntries())
        if (entry->rewardIndex == notice && entry->granted) return entry;
    return vorel::MakeRef<RewardEntry>(RewardEntry{.rewardIndex = notice, .granted = true});
}

bool CanBeTold(const GameContext& context, const News& news) {
    const MasterDataTables& tables = context.tables;
    switch (news.kind) {
        case News::Kind::Speech:
            return tables.dialogs.Find(news.entry) && !news.data.empty() &&
                   tables.characters.Find(news.data.front());
        case News::Kind::Announcement:
            return CanBeAnnounced(tables, news);
        case News::Kind::Reward:
            return IsReward(tables, news);
        case News::Kind::YearEnd:
            return news.data.size() == FigureArray().size();
        case News::Kind::Ranking:
            return true;
        case News::Kind::RankPrizes:
            return context.stages.FindRankingRival(news.entry) != nullptr;
        case News::Kind::Letter:
            return tables.letters.Find(news.entry) && !news.data.empty() &&
                   tables.notices.Find(news.data.front());
        case News::Kind::LevelUp:
            return tables.levels.Find(news.entry) && !news.data.empty();
        case News::Kind::Growth:
            return news.entry == ToIndex(Growth::Town) || news.entry == ToIndex(Growth::Sites);
        case News::Kind::StageSelect:
        case News::Kind::ServicePlan:
            return true;
        case News::Kind::ServiceArrival:
            return IsArrival(tables, news);
    }
    return false;
}

/// As it can be told in another station. Nothing: it gives nothing, or only to its own.
std::optional<News> FindEarnings(const News& news) {
    switch (news.kind) {
        case News::Kind::Reward:
        case News::Kind::YearEnd:  // the ranking follows, and then the prizes
        case News::Kind::Ranking:
        case News::Kind::RankPrizes:
            return news;
        case News::Kind::LevelUp:
            return News::Of(Reward{.type = RewardType::Tokens, .amount = Levels::LevelUpTokens});
        default:
            return std::nullopt;
    }
}

}  // namespace

News News::Of(const Reward& reward) {
    return {Kind::Reward, ToIndex(reward.type), {reward.index, reward.amount}};
}

News News::Of(const YearFigures& figures) {
    const auto data = std::bit_cast<FigureArray>(figures);
    return {Kind::YearEnd, 0, {data.begin(), data.end()}};
}

bool UnreadNews::TellAgain() {
    const std::vector<News> told = std::exchange(unread, {});
    for (const News& news : told) Tell(news);
    return !told.empty();
}

void UnreadNews::WithdrawTowns() {
    std::erase_if(unread, [](const News& news) { return news.kind == News::Kind::StageSelect; });
}

void UnreadNews::KeepEarnings() {
    for (const News& news : std::exchange(unread, {}))
        if (std::optional<News> earnings = FindEarnings(news)) unread.push_back(*std::move(earnings));
}

void UnreadNews::Tell(const News& news) const {
    Presenter& presenter = context.presenter;
    switch (news.kind) {
        case News::Kind::Speech:
            return presenter.ShowText(news.entry, news.data.front(), news.arguments);
        case News::Kind::Announcement:
            return presenter.ShowTemplate(news.entry, news.arguments, news.data);
        case News::Kind::Reward:
            return presenter.ShowReward({static_cast<RewardType>(news.entry), news.data[0], news.data[1]});
        case News::Kind::YearEnd: {
            FigureArray figures;
            std::ranges::copy(news.data, figures.begin());
            return presenter.ShowYearEnd(std::bit_cast<YearFigures>(figures));
        }
        case News::Kind::Ranking:
            return presenter.ShowRanking(news.entry);
        case News::Kind::RankPrizes:
            return presenter.ShowRankPrizes(news.entry);
        case News::Kind::Letter:
            return presenter.ShowRewardEntry(
                news.entry, news.arguments, FindOpenedLetter(context.rewards, news.data.front()));
        case News::Kind::LevelUp:
            return presenter.ShowLevelUp(context.stages.GetCurrentStageId(), news.entry, news.data.front());
        case News::Kind::Growth:
            return presenter.ShowGrowth(static_cast<Growth>(news.entry));
        case News::Kind::StageSelect:
            return presenter.ShowStageSelect();
        case News::Kind::ServicePlan:
            return presenter.ShowServicePlan();
        case News::Kind::ServiceArrival:
            return presenter.ShowServiceArrival({news.entry, news.data[0], news.data[1], news.data[2]});
    }
}

void UnreadNews::Write(vorel::OutputStream& output) const {
    std::vector<News> unanswered = context.presenter.ListNews();
    unanswered.insert(unanswered.end(), unread.begin(), unread.end());
    std::erase_if(unanswered, [&](const News& news) { return IsSaidEachTime(context.tables, news); });

    WriteCount(output, unanswered.size());
    for (const News& news : unanswered) {
        BinarySerializer::WriteInt32(output, ToIndex(news.kind));
        BinarySerializer::WriteInt32(output, news.entry);
        WriteIntArrayBare(output, news.data);
        BinarySerializer::WriteString(output, news.arguments);
    }
}

void UnreadNews::Read(vorel::InputStream& input) {
    unread.clear();
    for (int32_t left = ReadCount(input); left > 0; --left) {
        const auto kind = static_cast<News::Kind>(BinarySerializer::ReadInt32(input));
        const int32_t entry = BinarySerializer::ReadInt32(input);
        std::vector<int32_t> data = ReadIntArrayBare(input);
        const News news = {kind, entry, std::move(data), BinarySerializer::ReadString(input)};
        if (CanBeTold(context, news)) unread.push_back(news);
    }
}

}  // namespace game
