/*
 * Decides a window's labels, style and origin from its kind alone, with no state kept between
 * calls. KindTable gives the traits, and PlaceWindow adds the kind's play screen offset to a
 * position centred in the view, then lets the title screen and the settings window depart from it.
 */
#include "game/windows/WindowKind.h"

#include <algorithm>

#include "game/screens/ScreenBase.h"

namespace game {

using vorel::IntPair;

namespace {

constexpr int LayoutSize = 240;

// Unused11 slides up as the view gets shorter: at a height of 310 or more it starts at 40, at 290
// at 20, and at 270 or less at 0.
IntPair PlaceOverTitle(WindowKind kind, IntPair view, int centredX) {
    constexpr int BelowLogo = 40;
    if (kind != WindowKind::Unused11) return {0, BelowLogo};
    return {centredX, BelowLogo - std::clamp(310 - view.y, 0, BelowLogo)};
}

}  // namespace

// Fields left out of a row take the defaults of KindTraits, an offset of 0 and the Large style. A
// kind without a case gets those and a Back label.
KindTraits KindTable(WindowKind kind) {
    using enum WindowKind;
    using Label = CommandLabel;
    constexpr Label None = Label::None, Back = Label::Back;

    switch (kind) {
        case DialogText:
            return {None, None, 13, WindowStyle::Dialog};
        case Template:
            return {None, None, 13};
        case Pause:
            return {None, None, 13, WindowStyle::Plain};
        case Settings:
            return {None, Back, 12};
        case HelpPages:
        case RewardEntry:
            return {None, Back, 13};

        case PlayMenu:
        case Unused17:
            return {Label::Website, Back};
        case BuildMenu:
        case FacilitiesByFloor:
            return {Label::View, Back};
        case Crew:
            return {Label::Remove, Back};
        case FormationEditor:
            return {None, Label::Cancel};
        case RankTable:
            return {None, Label::Next, 0, WindowStyle::Plain};

        case Message:
        case SaveNotice:
        case Unused11:
            return {None, Back, 0, WindowStyle::Message};
        case StageActionMenu:
        case GoodsBuy:
        case GoodsUse:
            return {None, Back, 0, WindowStyle::Plain};

        // No way back from these
        case Unused10:
        case StageSelect:
        case ProjectResult:
            return {None, None};
        case MapPan:
        case LevelUp:
        case YearEnd:
        case GoodsObtained:
        case RatingChange:
        case StageTransition:
        case FormationNotice:
        case TextNotice:
        case RankReward:
        case ServiceArrival:
        case Link:
        case Payment:
        case StageGrowth:
        case SiteGrowth:
            return {None, None, 0, WindowStyle::Plain};

        default:
            return {None, Back};
    }
}

IntPair PlaceWindow(WindowKind kind, IntPair view, ScreenId bottomScreen) {
    const bool isInPlay = bottomScreen == ScreenId::Field;
    const IntPair offset = {0, isInPlay ? KindTable(kind).playScreenOffsetY : 0};
    if (view.x <= LayoutSize && view.y <= LayoutSize) return offset;
    if (isInPlay && IsMenuKind(kind)) return offset;

    // A view of 320 x 300 gives 40 and 30, before the offset.
    IntPair place = offset + IntPair{(view.x - LayoutSize) / 2, (view.y - LayoutSize) / 2};
    if (bottomScreen == ScreenId::Title && view.y > LayoutSize) return PlaceOverTitle(kind, view, place.x);
    // On the play screen the offset of 12 brings this into effect up to a view height of 254,
    // where y becomes 8 instead of 19.
    if (kind == WindowKind::Settings && place.y + 235 >= view.y) place.y = (view.y - 238) / 2;
    return place;
}

}  // namespace game
