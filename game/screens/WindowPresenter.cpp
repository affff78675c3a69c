/*
 * Turns requests from the game's rules into windows and passes them to the play screen. Most of
 * the Show methods build a window and go through Tell, which attaches a News record before Open
 * hands the window over; those without a record call Open directly. ShowText may instead add its
 * news to the speech window opened last. The later methods forward to the play screen, its camera
 * or the screen manager, which are fetched afresh for each call, so lastOpened is the one thing
 * remembered between calls.
 */
#include "game/screens/WindowPresenter.h"

#include <algorithm>
#include <ranges>

#include "game/context/GameContext.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/messages/RewardEntry.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/hud/MonthReport.h"
#include "game/screens/GameScreenManager.h"
#include "game/screens/dialogs/PlayerMessages.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "game/windows/messages/MapPanWindow.h"
#include "game/windows/messages/PauseWindow.h"
#include "game/windows/messages/RewardEntryWindow.h"
#include "game/windows/messages/TemplateWindow.h"
#include "game/windows/reports/LevelUpWindow.h"
#include "game/windows/reports/RankRewardWindow.h"
#include "game/windows/reports/RankTableWindow.h"
#include "game/windows/reports/UnlockNoticeWindow.h"
#include "game/windows/reports/YearEndWindow.h"
#include "game/windows/stages/StageSelectWindow.h"
#include "game/windows/trains/ServiceArrivalWindow.h"
#include "game/windows/trains/ServicePlanWindow.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"

using vorel::IntPair;
using vorel::MakeRef;
using vorel::Ref;
using vorel::Text;

namespace game {
namespace {

constexpr Text ProblemTitle = u"Station";
constexpr Text PicturesMissing =
    u"This season's pictures are missing, so you see those of another. Please install the game again.";

GameScreenManager& GetManager() {
    return GameScreenManager::GetInstance();
}

FieldScreen& GetField() {
    return GetManager().GetFieldScreen();
}

}  // namespace

// Windows

void WindowPresenter::Open(const Ref<GameWindow>& window) {
    // Windows of other kinds are noted here too, so a pause or a reward between two speeches
    // breaks the chain: the cast in ShowText then gives null and a new speech window is opened.
    lastOpened = window;
    GetField().TellNews(window);
}

void WindowPresenter::Tell(const Ref<GameWindow>& window, const News& news) {
    // The record goes in before the window is handed over, so the play screen receives a window
    // that already carries its news.
    window->AddNews(news);
    Open(window);
}

void WindowPresenter::ShowText(int entry, std::optional<int> speaker, const Text& arguments) {
    // The caller's speaker wins over the one in the table. The table is read in either case,
    // because value_or evaluates its argument first, so entry must be a valid dialog even when a
    // speaker is given.
    const int speakerShown = speaker.value_or(GameContext::Instance().tables.dialogs[entry].speaker);
    const News news = {News::Kind::Speech, entry, {speakerShown}, arguments};
    // The new window is built first because GoOnWith needs it as its argument. If the last window
    // goes on with it, the new one is dropped unopened and only its news is added there;
    // lastOpened stays the same, so a third speech can join as well.
    const Ref<DialogTextWindow> talk = CreateTextWindowFromTable(entry, speakerShown, arguments);
    const auto last = std::dynamic_pointer_cast<DialogTextWindow>(lastOpened.lock());
    if (last && last->GoOnWith(*talk))
        last->AddNews(news);
    else
        Tell(talk, news);
}

void WindowPresenter::ShowTemplate(int entry, const Text& arguments, std::vector<int32_t> data) {
    // Must come before the next statement: the record takes a copy of data, which is then moved
    // into the window.
    const News news = {News::Kind::Announcement, entry, data, arguments};
    Tell(CreateFromMessageTemplate(entry, arguments, std::move(data)), news);
}

void WindowPresenter::ShowReward(const Reward& reward) {
    Open(CreateRewardNotice(reward));
}

void WindowPresenter::ShowRewardEntry(int letter, const Text& arguments, const Ref<RewardEntry>& entry) {
    Tell(CreateRewardEntryWindow(letter, arguments, entry),
         {News::Kind::Letter, letter, {entry->rewardIndex}, arguments});
}

void WindowPresenter::ShowPause(int updates) {
    Open(CreatePauseWindow(updates));
}

void WindowPresenter::ShowLevelUp(int stage, int levelIndex, int unlockedCount) {
    Tell(CreateLevelUpWindow(stage, levelIndex, unlockedCount),
         {News::Kind::LevelUp, levelIndex, {unlockedCount}});
}

void WindowPresenter::ShowGrowth(Growth growth) {
    Tell(MakeRef<UnlockNoticeWindow>(growth == Growth::Town ? WindowKind::StageGrowth
                                                            : WindowKind::SiteGrowth),
         {News::Kind::Growth, ToIndex(growth)});
}

void WindowPresenter::ShowYearEnd(const YearFigures& figures) {
    Tell(CreateYearEndWindow(figures), News::Of(figures));
}

void WindowPresenter::ShowRanking(int rankBefore) {
    Tell(MakeRef<RankTableWindow>(rankBefore), {News::Kind::Ranking, rankBefore});
}

void WindowPresenter::ShowRankPrizes(int rank) {
    // The rank must be one that has a rival, since the result of the search is dereferenced at
    // once.
    Tell(CreateRankRewardWindow(rank, *GameContext::Instance().stages.FindRankingRival(rank)),
         {News::Kind::RankPrizes, rank});
}

void WindowPresenter::ShowStageSelect() {
    Tell(CreateStageSelect(SaveFirst::Yes), {News::Kind::StageSelect});
}

void WindowPresenter::ShowServicePlan() {
    Tell(MakeRef<ServicePlanWindow>(), {News::Kind::ServicePlan});
}

void WindowPresenter::ShowServiceArrival(const ServiceArrival& arrival) {
    Tell(CreateServiceArrival(arrival),
         {News::Kind::ServiceArrival, arrival.service, {arrival.character, arrival.count, arrival.guest}});
}

void WindowPresenter::ShowMonthReport(int month) {
    // The report belongs to the play screen and doesn't pass through Open, so lastOpened still
    // names the window before it.
    GetField().monthReport.OpenMonthReport(month);
}

void WindowPresenter::PanTo(IntPair point, PanNotice notice, std::function<void()> then) {
    Open(CreateMapPan(point, std::move(then), notice));
}

std::vector<News> WindowPresenter::ListNews() const {
    std::vector<News> news;
    const auto add = [&](const Ref<GameWindow>& window) {
        news.insert(news.end(), window->GetNews().begin(), window->GetNews().end());
    };
    const std::vector<Ref<GameWindow>> open = GetManager().GetWindows();
    // The open windows come first, walked from the back of the manager's list to its front,
    // followed by the windows that the play screen holds as news, in their own order.
    std::ranges::for_each(open | std::views::reverse, add);
    std::ranges::for_each(GetField().GetNews(), add);
    return news;
}

// The play screen

void WindowPresenter::LoadBackground(Season season) {
    // A vorel::Error is logged and turned into false here, so a season without pictures leads to a
    // message for the player and the game goes on.
    const bool isLoaded =
        vorel::RunAndLogErrors<vorel::Error>([&] { GameContext::Instance().sheets.LoadBackground(season); });
    // Later: the play screen, when it opens, takes the place of all others
    if (!isLoaded) vorel::MainThreadInvoker::Defer([] { TellPlayer(ProblemTitle, PicturesMissing); });
    // Runs whether or not loading succeeded, so the map is not painted from a cache made before
    // the attempt.
    InvalidateMapCache();
}

void WindowPresenter::FocusOnAgent(const Ref<Agent>& agent) {
    GetField().FocusOnAgent(agent);
}

void WindowPresenter::InvalidateMapCache() {
    GetField().InvalidateMapCache();
}

void WindowPresenter::RequestRepaint() {
    GetManager().RequestRepaint();
}

void WindowPresenter::ResetFieldScreen() {
    GetManager().ResetFieldScreen();
}

bool WindowPresenter::IsPlaying() const {
    // Both must hold: the play screen is the current one, and it has no news waiting.
    return GetManager().IsCurrentScreen(GetField()) && !GetField().HasNews();
}

IntPair WindowPresenter::GetViewSize() const {
    return GetField().camera.GetViewSize();
}

IntPair WindowPresenter::GetViewSizeInMap() const {
    return GetField().camera.GetViewSizeInMap();
}

IntPair WindowPresenter::GetViewCenter() const {
    return GetField().camera.GetViewCenter();
}

}  // namespace game
