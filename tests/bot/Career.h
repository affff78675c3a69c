#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "tests/bot/Audit.h"
#include "tests/bot/Chronicle.h"
#include "tests/bot/Player.h"
#include "tests/game/TestGame.h"

namespace game {

enum class Strategy {
    Sensible,
    Beginner,  // as sensible, but with one purchase a minute
    BestBuy,   // as sensible, but with one type of facility
    Comfort,   // as sensible, but with lifts and walkways
    Random,
    Idle,  // sensible for two minutes, then gone
    Absent,
    Wild,
};

/// A game that a bot plays month by month, audited and chronicled.
class Career {
public:
    struct Options {
        Strategy strategy = Strategy::Sensible;
        int stage = FirstStage;
        int64_t seed = 1;
        int busyPassengers = 0;  // above 0: in a busy station
        int lastRank = 100;      // it stays in a town until it has that rank, and the next town is open
        std::filesystem::path home = {};
    };

    explicit Career(const Options& options);

    void PlayStep();
    /// Up to its report. It is played in the next town, if the time has come to move on.
    MonthRecord PlayMonth();

    GameContext& GetContext() { return context; }
    TestGame& GetGame() { return game; }
    const Chronicle& GetChronicle() const { return chronicle; }
    bool IsStoryFinished() const;
    /// The story is over, and the last town has the rank that was asked for.
    bool IsFinished() const;

private:
    void NoteStop(size_t shownBefore);
    GameContext& Start();
    std::unique_ptr<Player> MakePlayer() const;
    void MoveOnIfDue();

    const Options options;
    TestGame game;
    GameContext& context;
    std::unique_ptr<Player> player;  // null: nobody plays
    Audit audit;
    Chronicle chronicle;
    int64_t step = 0;
    std::vector<std::string> stops;  // since the last month was taken
    int64_t lastStop = 0;            // its step
};

}  // namespace game
