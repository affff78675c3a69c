/*
 * Plays one crowded evening from the same snapshot again and again, first undisturbed and then
 * once for each seed with saves and reloads at random moments, and expects the same things told
 * and the same possessions at the end. Evening takes the snapshot and sets off the events, Visitor
 * answers the windows and does the interrupting, and CountPossessions turns the outcome into a map
 * that can be compared. All of them work on one PlayedGame and its global context, so Spend must
 * restore the snapshot before each run.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include "game/context/Presenter.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Levels.h"
#include "game/context/saving/Records.h"
#include "game/context/saving/Saves.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/DialogId.h"
#include "game/data/ids/TemplateId.h"
#include "game/data/messages/RewardLists.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/windows/messages/DialogTextWindow.h"
#include "tests/game/Players.h"
#include "tests/game/RichStation.h"
#include "tests/game/TestGame.h"

// Whenever the game is saved and goes on from there, the player is told, given and offered the same.

namespace game {
namespace {

GameContext& Context() {
    return PlayedGame::GetContext();
}

void LetGuestsArrive() {
    constexpr int Charter = 0, Guest = 5;
    Context().presenter.ShowServiceArrival({Charter, -1, 3, Guest});
    Context().presenter.ShowGrowth(Growth::Town);
}

// Picks the first notice that opens with a letter and has at least one more command behind it, so
// that reading it is not the whole of its effect. The entry just made is then found again by its
// reward index and accepted.
void BringThePost() {
    RewardLists& notices = Context().rewards;
    const auto& definitions = Context().tables.notices;
    const auto letter = std::ranges::find_if(definitions, [](const RewardDefinition& notice) {
        return notice.rewardCommands.size() > 1 && notice.rewardCommands.front().code == Command::ShowLetter;
    });
    notices.CreateEntry(letter->id, letter->sender, -1, nullptr);
    AcceptNotice(Context(), *std::ranges::find(notices.GetEntries(), letter->id, &RewardEntry::rewardIndex));
}

// The gifts stand between two spoken lines. An interruption at either line shows whether the gifts
// are lost or given a second time, since tokens, money and goods are all counted at the end.
void GiveThings() {
    Context().scripts.RunCommandList({{Command::Say, {DialogId::FindTheMenu}},
                                      {Command::GiveTokens, {3}},
                                      {Command::GiveMoney, {250}},
                                      {Command::GiveGoods, {4}},
                                      {Command::Say, {DialogId::Thanks}},
                                      {Command::Announce, {TemplateId::TrainIsIn}}});
}

/// In the first place, with a new level, a choice of towns, and charters for the winter.
void EndTheYear() {
    GameContext& context = Context();
    // No score can be higher, which secures the first place.
    context.profile.GetStage(FirstStage)[StageInt::BestScore] = INT32_MAX;
    context.levels.AddLevelPoints(context.levels.PointsToNextLevel(), {});
    context.tables.stages[FirstStage + 1].Unlock();
    for (TrainServiceDefinition& charter : context.tables.charters) charter.SetUnlocked(true);
    context.game.SetGameFlags(GameFlag::OffersCharters);
    context.game[GameInt::Season] = ToIndex(Season::Winter);
    // Months count from 0, so this is the last one. With the clock at the day's last second, the
    // year ends almost as soon as play goes on.
    context.game[GameInt::Month] = MonthsPerYear - 1;
    context.game[GameInt::SecondOfDay] = SecondsPerDay - 1;
}

using Possessions = std::map<std::string, int64_t>;

// Goods and cars with a count of zero get no key, so having none looks the same however it came
// about. The ids in the keys tell which kind differs when two maps are printed.
Possessions CountPossessions() {
    const GameContext& context = Context();
    Possessions owned = {{"coins", context.wallet.GetMoney()},
                         {"tokens", context.wallet.GetTokens()},
                         {"goodwill", context.wallet.GetGoodwill()},
                         {"level", context.levels.GetLevel()},
                         {"growth", context.FirstMap().GetPartStep()}};
    for (const GoodsDefinition& goods : context.tables.goods)
        if (goods.GetCount() > 0) owned["goods " + std::to_string(goods.id)] = goods.GetCount();
    for (const CarTypeDefinition& car : context.tables.cars)
        if (car.GetOwned() > 0) owned["car " + std::to_string(car.id)] = car.GetOwned();
    return owned;
}

/// Confirms all that comes, and stays in town. With a seed, saves at some moment of each window, perhaps
/// plays on a little, and then goes on from what was saved.
class Visitor {
public:
    // Whether there is a seed decides about interruptions, not its value: seed 0 interrupts too.
    // Without one the generator still draws, but the draws have no effect.
    explicit Visitor(PlayedGame& game, std::optional<int> seed = {})
        : game(game), isInterrupted(seed), random(seed.value_or(0)) {}

    // The evening is over after 30 turns in a row on the field with no level due; one window in
    // between starts the count again. The upper limit turns a window that can't be left into an
    // error instead of an endless loop.
    void Play() {
        constexpr int QuietTurns = 30, MostTurns = 10'000;
        int quietTurns = 0;
        for (int turn = 0; quietTurns < QuietTurns; ++turn) {
            if (turn == MostTurns) throw vorel::Error("no end of " + DescribeTopScreen());
            TakeTurn();
            const bool isQuiet = game.Shows(ScreenId::Field) && !Context().levels.IsLevelUpDue();
            quietTurns = isQuiet ? quietTurns + 1 : 0;
            // Note draws the count within TakeTurn, so a draw of 1 interrupts in the very turn in
            // which the window came. Past zero the count runs on below it and nothing happens
            // until the next draw.
            if (isInterrupted && --turnsLeft == 0) Interrupt();
        }
    }

    const std::vector<std::string>& GetTold() const { return told; }
    int CountInterruptions() const { return interruptions; }

private:
    /// Unseen, which is ten times as quick.
    void Frame() {
        game.GetManager().SkipNextPaint();
        game.Frame();
    }

    void TakeTurn() {
        if (game.Shows(ScreenId::Window)) {
            const SDL_Keycode key = game.Shows(WindowKind::ServicePlan) ? SDLK_ESCAPE : SDLK_RETURN;
            game.Key(key, true);
            Frame();
            game.Key(key, false);
        }
        Frame();

        // Windows are told apart by identity, so one that stays on top for many turns is noted
        // once. Plain messages are passed over and don't enter the comparison.
        const vorel::Ref<GameWindow> window = game.GetManager().GetTopWindow();
        if (window == seen) return;
        seen = window;
        if (window && !game.Shows(WindowKind::Message)) Note(window);
    }

    // Speech is known by the text of its page, other windows by their description. A name that
    // repeats the last one is not added again, but lastTold still moves to the new window, because
    // Interrupt asks whether that one is open.
    void Note(const vorel::Ref<GameWindow>& window) {
        lastTold = window;
        const auto* speech = dynamic_cast<const DialogTextWindow*>(window.get());
        const std::string name = (speech ? speech->GetPage() : window->ToString()).ToUtf8();
        if (!told.empty() && told.back() == name) return;
        told.push_back(name);
        // The window told again after a reload draws no new count. Otherwise the same window could
        // be interrupted over and over.
        if (name != interrupted) turnsLeft = std::uniform_int_distribution(1, 12)(random);
    }

    // Runs only after Note has drawn a count, so told has at least one entry here.
    void Interrupt() {
        ++interruptions;
        Saves& saves = Context().saves;
        const bool isSaved = saves.SaveGameWithRetry();
        interrupted = told.back();
        std::vector<std::string> answered = told;
        if (game.GetManager().IndexOf(lastTold.get()) >= 0) answered.pop_back();  // it is to be told again
        // Up to 20 turns are played past the save. What they tell is dropped with the assignment
        // to told below, and what they give must vanish with the reload.
        for (int turns = std::uniform_int_distribution(0, 20)(random); turns > 0; --turns) TakeTurn();

        saves.EndGame();
        if (!isSaved || !Succeeded(saves.LoadProfile()) || !Succeeded(saves.Continue()))
            throw vorel::Error("the game doesn't go on");
        game.GetManager().PushFieldScreen();
        told = answered;
        turnsLeft = 0;  // none before something else is told
    }

    PlayedGame& game;
    const bool isInterrupted;
    std::mt19937 random;
    // Holding the references keeps closed windows alive, so a new window can't get the address of
    // an old one and be taken for it.
    vorel::Ref<GameWindow> seen, lastTold;
    int turnsLeft = 0, interruptions = 0;
    std::vector<std::string> told;
    std::string interrupted;  // what was told last then
};

/// A quiet station on an evening when everything happens at once.
class Evening {
public:
    explicit Evening(PlayedGame& game) : game(game) {
        game.EnterStage(FirstStage);
        SkipLessons(Context());
        CloseWindows(game);
        Context().wallet.AddMoney(100'000);
        if (!Context().saves.SaveGameWithRetry()) throw vorel::Error("the game can't be saved");
        // Both records are kept as bytes, since the game goes on changing during each evening.
        profile = Context().profile.GetRecord()->ToBytes();
        station = Context().game.GetRecord()->ToBytes();
    }

    // The profile is loaded before the station, as in Interrupt. The events are set off only once
    // the field is on the screen and has run a few frames, and the year's end comes last, on top
    // of all that is already waiting.
    Possessions Spend(Visitor& visitor) const {
        Saves& saves = Context().saves;
        saves.EndGame();
        saves.LoadProfile(profile);
        saves.LoadGame(FirstStage, station);
        game.GetManager().PushFieldScreen();
        game.Frame(3);
        LetGuestsArrive();
        BringThePost();
        GiveThings();
        EndTheYear();
        visitor.Play();
        return CountPossessions();
    }

private:
    PlayedGame& game;
    vorel::Bytes profile, station;
};

void ExpectNothingLostNorGivenTwice(int rounds) {
    PlayedGame game;
    const Evening evening(game);
    Visitor undisturbed(game);
    const Possessions owned = evening.Spend(undisturbed);
    // If hardly anything were told, the comparisons below would prove little.
    ASSERT_GE(undisturbed.GetTold().size(), 15u);

    int interruptions = 0;
    for (int seed = 0; seed < rounds; ++seed) {
        SCOPED_TRACE(seed);
        Visitor visitor(game, seed);
        EXPECT_EQ(evening.Spend(visitor), owned);
        EXPECT_EQ(visitor.GetTold(), undisturbed.GetTold());
        interruptions += visitor.CountInterruptions();
    }
    // Makes sure that the rounds were really disturbed: 8 rounds need at least 25 interruptions.
    EXPECT_GT(interruptions, 3 * rounds);
}

TEST(Interruption, TakesNothingAndGivesNothingTwice) {
    ExpectNothingLostNorGivenTwice(8);
}

// Takes minutes: --gtest_also_run_disabled_tests
TEST(Interruption, DISABLED_TakesNothingAndGivesNothingTwiceAtThousandsOfMoments) {
    ExpectNothingLostNorGivenTwice(250);
}

}  // namespace
}  // namespace game
