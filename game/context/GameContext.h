#pragma once

#include <memory>

namespace game {

class Calendar;
class Crew;
class DrawList;
class FloatingSpritePool;
class FormationTable;
class GameRecord;
class GridMap;
class HintMessages;
class HistoryStore;
class Income;
class Levels;
class MasterDataTables;
class MessageQueue;
class MissionTracker;
class Notices;
class Presenter;
class Profile;
class ProjectBoard;
class Random;
class RewardLists;
class Saves;
class Scripts;
class Settings;
class Sheets;
class ShownFloors;
class Simulation;
class Sounds;
class StageRecords;
class StatusMeterPanel;
class TimedSpriteAnimations;
class TrainFleet;
class TrainServiceList;
class Unlocks;
class UnreadNews;
class Visitors;
class Wallet;

/// All that a game consists of, and the one way to reach it.
///
/// The members last as long as the context: between two games they are reset, never replaced. Their
/// constructors only store the context, since the others may not be made yet.
class GameContext {
    struct Members;
    const std::unique_ptr<Members> members;  // stands first: the references are bound to it

public:
    explicit GameContext(Presenter& presenter);
    ~GameContext();
    GameContext(const GameContext&) = delete;
    GameContext& operator=(const GameContext&) = delete;

    /// There is one at a time. Only what shows the game asks for it here: the rules are handed theirs.
    static GameContext& Instance() { return *instance; }

    /// The station's map. Raises an error while no game runs.
    GridMap& FirstMap() const {
        if (!map) RaiseNoMap();
        return *map;
    }
    /// Null while no game runs. Whoever keeps the map beyond a step keeps a weak name of this.
    const std::shared_ptr<GridMap>& FindFirstMap() const { return map; }
    void SetFirstMap(std::shared_ptr<GridMap> newMap);

    Presenter& presenter;

    Profile& profile;  // shared by all stations
    GameRecord& game;  // of the running one
    Random& random;
    Sheets& sheets;
    Sounds& sounds;
    Settings& settings;
    Calendar& calendar;
    Wallet& wallet;
    HistoryStore& history;
    Levels& levels;
    Income& income;
    Unlocks& unlocks;
    StageRecords& stages;
    Crew& crew;
    Visitors& visitors;
    Notices& notices;
    StatusMeterPanel& meter;
    MissionTracker& missions;

    MasterDataTables& tables;
    Scripts& scripts;
    MessageQueue& messages;
    HintMessages& hints;
    ProjectBoard& projects;
    RewardLists& rewards;
    UnreadNews& unreadNews;
    TrainServiceList& services;

    ShownFloors& shownFloors;

    FormationTable& formations;
    TrainFleet& fleet;
    FloatingSpritePool& floatingSprites;
    TimedSpriteAnimations& timedSprites;
    DrawList& drawList;
    Simulation& simulation;

    Saves& saves;

private:
    [[noreturn]] static void RaiseNoMap();

    static inline GameContext* instance = nullptr;

    std::shared_ptr<GridMap> map;
};

}  // namespace game
