#pragma once

#include <cstdint>

namespace game {

/// The animations of `panels`: window bodies, cards and scenes, and the poses of the four hosts.
namespace PanelPicture {
enum : int32_t {
    LargeWindow = 0,
    MessageWindow = 1,
    DialogWindow = 2,
    PlainWindow = 3,
    MonthReport = 16,
    SeasonView = 17,       // time: the `Season`
    SelectionButton = 18,  // time 0 and 1 magnifier, 2 bin
    AreaMethod = 27,       // time 0 a platform, 1 a hall
    FloorStrip = 35,       // time 0 upper, 1 ground, 2 basement, 3 hoarding
    StandRight = 38,
    StandLeft = 39,
    Applaud = 41,
    CheerRight = 43,
    CheerLeft = 44,
    RewardHeader = 48,
    ActionCard = 63,
    StageCard = 64,  // drawn with the stage's image
    FormationStand = 76,
    LevelUpBanner = 87,
    StageView = 90,  // time: the stage
    Downcast = 91,
    RankBar = 96,  // time 0 left cap, 1 middle, 2 right cap; 3 to 5 of the player's own
    RankFoot = 97,
    HireScene = 98,
    SaleDay = 100,  // time: the weekday, 1 to 7
    HelpScene = 101,
    BestScoreScene = 103,
    ToyCar = 104,  // time 0 standing, 1 going right, 2 going left
    WorksScene = 105,
    Waiting = 126,
    Startled = 127,
    Portrait = 140,
    ResultScene = 141,
    TextIcon = 142,  // time 0 a tip, 1 a warning
    Trophy = 143,    // time 0 on its stand, 1 small
};
}  // namespace PanelPicture

}  // namespace game
