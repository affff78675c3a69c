#pragma once

#include <cstdint>

namespace game {

/// The animations of `interface`: pointers, buttons, frames, gauges and marks. Its fonts are in `DigitFont`.
namespace InterfacePicture {
enum : int32_t {
    PointerDown = 0,
    SpeedButton = 1,  // time 0 normal, 1 fast
    RowPointer = 2,
    CursorLeft = 3,
    Cursor = 4,
    StatusPanel = 5,
    SwitchKnob = 7,
    StepArrows = 8,  // track 0 left, 1 right
    SampleBubble = 10,
    MenuBody = 11,
    MenuCell = 12,
    MenuIcon = 13,  // time: the tab; 4 the handle of the side panel
    MenuTabs = 14,
    MenuTab = 15,
    BuildTab = 17,  // time 0 chosen, 1 the others
    BuildCell = 18,
    StatusCoin = 21,
    Balloon = 28,  // time 0-8 the slices row by row, 9 and 10 the tails
    CountBadge = 29,
    DescriptionGround = 30,
    Button = 32,  // time 0 left cap, 1 middle, 2 right cap
    CloseButton = 33,
    Coin = 34,
    OpenFloor = 36,
    PageArrows = 40,  // track 0 left, 1 right
    LargeToken = 46,
    NextArrow = 47,
    PageArrowsUpDown = 49,  // track 0 up, 1 down
    Goodwill = 50,          // time 0 the icon, 1 the fill of its gauge
    Token = 55,
    InterestMark = 56,  // time: the `Interest` - 1
    ClockHands = 57,    // track 0 minutes, 1 hours
    GroupMark = 58,     // time: the `PassengerGroup`
    GenderMark = 59,    // time: the `Gender`
    RenameButton = 61,
    Lock = 62,
    NewMark = 65,
    CurrentMark = 66,
    TunnelMark = 67,
    ExchangeArrow = 68,
    TagPlus = 69,
    NumberTag = 71,
    FormationArrows = 72,  // time 0 up-left, 1 down-right
    EditorTrack = 73,
    PassengerFace = 74,  // time: gender + 2 x group
    EmptyFormation = 75,
    Star = 79,  // time 0 lit, 1 dark
    LegendPlate = 81,
    GroupHeading = 82,  // time: the `PassengerGroup`
    Working = 83,
    TimeLeft = 84,
    WideButton = 85,
    ExperienceWord = 86,
    Gauge = 88,  // track 0 trough, 1 fill
    Letter = 89,
    TopLevel = 92,
    MenuPanel = 93,
    RankUp = 95,
    SeasonBanner = 106,  // time: the `Season`
    SaleMark = 107,
    FrontMark = 108,
    CandidateBubble = 109,
    Bubble = 113,
    Resident = 114,
    ProjectButton = 115,  // time: the `ProjectCategory`; 3 training
    EmptyStaff = 116,
    LevelWord = 117,
    SlotPip = 118,       // time 0 empty, 1 filled
    SeasonMark = 119,    // time: the `Season`
    StatusSeason = 120,  // time: the `Season`
    StatMark = 122,      // time 0 budget, 1 stamina
    Unwrap = 123,
    Received = 124,
    Sparkle = 125,
    Misfit = 128,  // time: the `Fit`
    MissionButton = 129,
    MissionGauge = 130,  // track 0 trough, 1 fill
    MissionBanner = 131,
    MissionWord = 132,
    MissionPause = 134,
    LevelUpArrow = 135,
    LockedSlot = 136,
    Recommended = 137,
    CannotPay = 138,
    HintArrow = 139,
    UniformBonus = 145,  // drawn at time 2
    ButtonFlash = 147,
    EffectArrow = 148,
    ProjectsCaption = 149,
    MapCursor = 150,
};
}  // namespace InterfacePicture

}  // namespace game
