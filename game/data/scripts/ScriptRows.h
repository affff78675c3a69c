#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/data/tables/EnumArray.h"

namespace game {

/// What scripts, hints and projects wait for. It holds when the quantity is at least the last operand, or
/// with `AtMost` behind that no more, unless told otherwise.
enum class Condition : int32_t {
    Year = 0,   // equal, or `AtLeast`
    Month = 1,  // equal, from 1
    Hour = 2,   // equal, or `AtMost`
    PeakTrainLoad = 3,
    PassengersInside = 4,
    Points = 5,
    Level = 6,
    GoodsKnown = 7,
    GoodsOwned = 8,  // goods, count
    Crowd = 9,
    CarTypesUnlocked = 10,
    CarVariety = 11,
    AreasAdded = 12,
    FacilitiesFinished = 13,
    FloorsReady = 14,
    Always = 15,  // goods
    Tokens = 16,
    Goodwill = 17,
    Rank = 36,     // stage, rank at most
    OnStage = 39,  // equal
    PlatformsAdded = 40,
    HallsAdded = 41,
    ExtensionsAdded = 42,
    SitesBuilt = 43,
    UpperFloorReady = 44,  // no operand
    BasementReady = 45,    // no operand
    StaffRecommended = 46,
    PassengersMet = 47,
    ObjectTypesUnlocked = 48,
    GoodsDiscovered = 49,
    StagesUnlocked = 50,
    LinesUnlocked = 51,
    HighestPassengerLevel = 52,
    ScriptHasRun = 53,  // script
    Residents = 54,
    GateExits = 55,
    TownWealth = 56,
    BlockedFronts = 57,
    PassengersServed = 58,
    LineInUse = 60,     // line
    ObjectsBuilt = 61,  // object, count
    Money = 62,
    ServiceCompleted = 65,  // charter, count
    StagesPlayed = 67,
    CrewFull = 68,  // no operand
    ProjectSlots = 69,
    HallsBought = 70,
    MonthsOfService = 71,  // of the line that has run longest in this town
    CoinsForLand = 73,     // `Land`: it is for sale, and the coins suffice
    GroundTaken = 74,      // percent of the ground floor's platforms and halls
    StaffHired = 75,
};

enum class Land : int32_t { Extension, Area, Floor };

// As the second operand of some conditions, these change the comparison
inline constexpr int32_t AtLeast = 1;
inline constexpr int32_t AtMost = 2;

/// What scripts and notices do, each with its operands; those in brackets may be left out.
enum class Command : int32_t {
    GiveGoods = 15,      // goods, [giver]
    GiveTokens = 16,     // amount
    GiveGoodwill = 17,   // amount
    UnlockLine = 18,     // line
    GivePoints = 19,     // amount, [giver]
    Say = 23,            // dialog
    Pause = 24,          // updates
    ShowLetter = 25,     // letter; only in notices
    Announce = 26,       // template, [dialogs that are spoken there]
    MeetCharacter = 27,  // character, [goods]
    GiveCar = 28,        // car; or project, goods or -1
    GiveObject = 29,     // object; or project, goods or -1
    UnlockStage = 30,    // stage
    PostNotice = 34,     // notice
    UnlockMenu = 35,     // 0, menu entry
    MoveIn = 37,         // passenger
    Recommend = 38,      // passenger
    RunScript = 59,      // script
    GiveMoney = 62,      // amount
    FinishStory = 63,
    Wait = 64,           // steps
    UnlockService = 66,  // charter
    WaitUntil = 72,      // minute of the day
};

/// A condition or a command with its operands: `CommandRow{Command::GiveMoney, {500}}`.
template <typename Code>
struct ScriptRow {
    /// Raises an `IndexError` when the row is too short.
    int32_t GetOperand(size_t index) const {
        if (index >= operands.size()) ThrowOutside("operand", static_cast<int>(index), operands.size());
        return operands[index];
    }
    std::optional<int32_t> FindOperand(size_t index) const {
        return index < operands.size() ? std::optional(operands[index]) : std::nullopt;
    }
    friend bool operator==(const ScriptRow&, const ScriptRow&) = default;

    Code code{};
    std::vector<int32_t> operands = {};
};

using ConditionRow = ScriptRow<Condition>;
using CommandRow = ScriptRow<Command>;
using ConditionList = std::vector<ConditionRow>;
using CommandList = std::vector<CommandRow>;

/// From rows as they are stored: the code first. Empty rows are dropped.
template <typename Code>
std::vector<ScriptRow<Code>> ToScriptRows(const std::vector<std::vector<int32_t>>& stored) {
    std::vector<ScriptRow<Code>> rows;
    for (const std::vector<int32_t>& row : stored) {
        if (!row.empty()) rows.push_back({static_cast<Code>(row.front()), {row.begin() + 1, row.end()}});
    }
    return rows;
}

}  // namespace game
