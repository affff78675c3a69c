#pragma once

#include "game/drawing/Panels.h"
#include "game/screens/views/CommandLabel.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

enum class ScreenId : int32_t;

/// What a window is. Each kind is a class of the same name with `Window` behind it.
enum class WindowKind {
    DialogText,
    Message,
    PlayMenu,
    Template,
    Settings,
    HelpPages,
    SaveNotice,
    RewardEntry,
    Pause,
    Unused9,
    Unused10,
    Unused11,  // placed as the play menu is
    BuildMenu,
    Unused13,
    AreaMethodChoice,
    FloorList,
    GoodsShop,
    Unused17,
    ObjectDetail,
    CharacterDetail,
    CharacterList,
    StageSelect,
    StageActionMenu,
    FormationList,
    FormationEditor,
    CarExchange,
    FormationPlacement,
    ZoneKind,
    ProjectSlots,
    SlotMenu,
    ObjectProjects,
    NoticeList,
    NoticeDetail,
    Training,
    CarProjects,
    ProjectConfirm,
    Campaigns,
    ProjectStart,
    Crew,
    MapPan,
    CarTypeCollection,
    PeriodStatistics,
    LevelUp,
    YearEnd,
    RankTable,
    Hire,
    GoodsObtained,
    GoodsList,
    RatingChange,
    BestScore,
    StageTransition,
    Facility,
    FormationNotice,
    TextNotice,
    Unused54,
    ZoneChoice,
    RankReward,
    OtherStages,
    ServicePlan,
    ServiceArrival,
    Link,
    ProjectResult,
    Payment,
    StageGrowth,
    SiteGrowth,
    EffectList,
    GoodsBuy,
    GoodsUse,
    FacilitiesByFloor,
};

/// How a kind of window opens.
struct KindTraits {
    CommandLabel leftLabel = CommandLabel::None, rightLabel = CommandLabel::None;
    int playScreenOffsetY = 0;
    WindowStyle style = WindowStyle::Large;
};
KindTraits KindTable(WindowKind kind);

/// Whether it stays in the corner of the play screen.
constexpr bool IsMenuKind(WindowKind kind) {
    return kind == WindowKind::PlayMenu || kind == WindowKind::Unused11;
}

/// The origin of a window's layout of 240 x 240, in a view of this size over that screen.
vorel::IntPair PlaceWindow(WindowKind kind, vorel::IntPair view, ScreenId bottomScreen);

}  // namespace game
