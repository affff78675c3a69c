#pragma once

#include <cstdint>

namespace game {

/// The animations of `marks`: signs over people and objects, cards and gauges of the play screen.
namespace Mark {
enum : int32_t {
    ChoiceBalloon = 3,
    MessageStrip = 4,
    LandIcon = 6,  // time 0 an extension, 1 a new area
    LevelCard = 7,
    FindBubble = 8,
    FindGlow = 10,
    FloorTag = 11,    // time: floor number + 2
    FloorBadge = 12,  // time: floor number + 2; track 0 hidden, 1 shown
    PlatformSign = 14,
    RewardBox = 15,
    Sparkle = 17,
    TrainPlate = 19,
    FaceBoard = 21,  // time 0 to 5 for as many faces and one more, 6 for two rows
    LevelCardTitle = 23,
    Built = 25,
    RatingUp = 27,
    RatingDown = 28,
    RatingIcon = 29,  // time: the `Rating`
    SoldOut = 30,
    WantedRing = 33,      // time: where the passenger is bound
    PlatformNumber = 34,  // time: the number
    ProgressBar = 35,     // time 0 trough, 1 fill
    IncomeIcon = 36,      // time: the `IncomeKind`
    IncomePlate = 37,     // time 0 grey, 1 bright
    WorkBar = 38,         // time 0 trough, 1 fill; the fill is track 1 too
    GoodwillBubble = 39,
    GoodsFlash = 40,
    GoodsPlate = 41,
    NoAccess = 42,
    Mood = 43,  // time 0 night, 1 tired, 2 spent up, 3 wants more, 4 a resident
    ValueUp = 44,
    PlatformCard = 45,
    ForPlatform = 46,
    ForAllPlatforms = 47,
    OutOfOrder = 48,
    GoodsTimer = 49,  // time 0 banner, 1 appeal, 2 endless stock
    GatesOpen = 52,
    GatesClosed = 53,
    RewardStrip = 54,
    TurnArrow = 55,   // time: the rotation
    WrongFloor = 56,  // time: the `FloorNeed`
    FloorCount = 57,
    EffectDot = 59,  // time 0 good, 1 its rim, 2 bad
    Meter = 60,      // track 0 trough, 1 fill
    RushButton = 61,
    RushMeter = 62,  // track 0 trough, 1 fill
    Confetti = 63,
    Streamer = 64,
    PointsFull = 65,
    HintFrame = 66,
    GuestStar = 67,
    GuestButton = 68,
};
}  // namespace Mark

}  // namespace game
