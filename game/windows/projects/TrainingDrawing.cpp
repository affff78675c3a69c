/*
 * Draws the training window from its phase and the steps taken in that phase, without changing
 * either. Choosing goods has a screen of its own. The other phases share the trainee and the foot,
 * and add the places for goods, the goods being used up or the level gained. GetPlaceOffset holds
 * the movement of the goods, and DrawPlaces and DrawConsuming add its result to the resting
 * height. A change to the motion therefore belongs there, and a change to what is visible when
 * belongs in DrawKind.
 */
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterBonusDefinition.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/projects/ProjectSlot.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/goods/GoodsDrawing.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "game/windows/projects/TrainingWindow.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text TrainingTitle = u"Training";
constexpr Text AddLabel = u"Add", RemoveLabel = u"Take back", DoneLabel = u"Done";
constexpr Text FeedLabel = u"Teach", TopLevelLabel = u"Top level", OkText = u"OK";
constexpr Text ConsumingText = u"Studying hard...", LevelUpText = u"I think I've got the hang of it!";
constexpr Text PointsText = u"Teaches {0}", LevelChange = u"Lv {0} > Lv {1}";

// A place's way, down from where it rests
constexpr int PlacesY = 163;
// Added to PlacesY, these give y 206, 6 and 67. The first is exactly the lower edge of the clip in
// DrawKind, so a place moved there is out of sight.
constexpr int BelowTheBox = 43, AboveTheBox = -157, AtTheTrainee = -96;

constexpr auto EaseValue = vorel::IntCurveMath::EaseValue;

enum class AddLabelShown { No, Yes };

// Goods fill the places from the first one on, so a place numbered below their count shows an icon
// and the rest show an empty cell. The call to add goods appears in the window itself but not in
// the chooser.
void DrawPlace(Graphics2D& g, std::span<GoodsDefinition* const> goods, int place, int x, int y,
               AddLabelShown label) {
    if (place < std::ssize(goods)) return DrawGoodsIcon(g, *goods[place], x, y);

    const IntRect cell = {x, y, GoodsCellSize, GoodsCellSize};
    DrawLayeredFrame(g, cell, Palette::LockedRow);
    if (label == AddLabelShown::Yes)
        DrawTextInBoxColoured(g, AddLabel, Inset(cell, 2), Anchor::Center, Palette::Blue);
}

// The change is set against the right edge at 220, and the subject gets what is left. For a change
// 60 wide the subject's box runs from 16 to 154, which keeps 6 free before the change starts at
// 160.
void DrawChange(Graphics2D& g, const Text& subject, const Text& change, int y) {
    DrawTextColoured(g, change, 220, y, Anchor::Right, Palette::Blue);
    DrawTextInBoxColoured(
        g, subject, {16, y - 1, 198 - TextWidth(g, change), 12}, Anchor::VCenter, Palette::Ink);
}

}  // namespace

void TrainingWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, TrainingTitle);
    // The chooser replaces everything but the title, so it must return before the trainee is
    // drawn.
    if (phase == Phase::Choosing) return DrawChooser(g);

    DrawTrainee(g);
    DrawFoot(g);
    // Set after the trainee and the foot, which keep the usual font size. It holds for everything
    // below.
    const DrawingGuard font = g.PushFontSize(10);
    if (phase == Phase::Menu || phase == Phase::LevelShown)
        DrawTitledFrame(
            g, phase == Phase::Menu ? hint : LevelUpText, Palette::Ink, {10, 30, 216, 22}, {128, Tail::Left});
    if (phase == Phase::LevelShown) return DrawNewLevel(g);
    // In this phase the trainee and the foot are all there is to see.
    if (phase == Phase::Filling) return;

    {
        // Cuts off goods that slide beyond the box. The block ends the clip before the cursor is
        // drawn, since on the button the cursor is at y 224, below the clip's edge at 206.
        const DrawingGuard clip = ClipTo(g, {12, 38, 218, 168});
        if (phase == Phase::Consuming) return DrawConsuming(g);
        DrawPlaces(g);
    }
    if (phase == Phase::Menu) DrawCursorOnTop(g, isOnFeedButton ? 71 : 27, isOnFeedButton ? 224 : 179);
}

void TrainingWindow::DrawChooser(Graphics2D& g) const {
    for (int place = 0; place < TrainingGoods::PlaceCount; ++place)
        DrawPlace(g, chosen.GetGoods(), place, 30 + 36 * place, 31, AddLabelShown::No);
    DrawListWithCursor(g, 11, 67);
    // Without stock there is nothing under the cursor to describe, and the lookup would go past
    // the end.
    if (!stock.empty()) {
        const Text worth[] = {FormatLocalizedNumber(PointsText, chosen.GetPoints(*stock[cursor]))};
        DrawGoodsHeader(g, 11, 203, *stock[cursor], worth);
    }

    DrawHeader(g, RemoveLabel, 17, 242, ButtonWidth, Touch::Key(ButtonKey::Secondary, 5));
    DrawHeader(g, DoneLabel, 125, 242, ButtonWidth, Touch::Key(ButtonKey::Primary, 5));
    DrawSecondPrompt(g, 17, 244);
    DrawPadPrompt(g, 125 + ButtonWidth, 244, PadButton::X);
}

void TrainingWindow::DrawTrainee(Graphics2D& g) const {
    const CharacterDefinition& staff = slot.GetCharacter();
    DrawLayeredFrame(g, {8, 36, 220, 171}, Palette::ListRow);
    {
        // The picture starts to the left of and above the frame, so it is cut to an area 2 inside
        // the frame's edges.
        const DrawingGuard clip = ClipTo(g, {10, 38, 216, 81});
        DrawPanelPicture(g, 3, 24, PanelPicture::HireScene);
    }
    const int32_t pose = phase == Phase::LevelShown ? Pose::Cheer : Pose::Stand;
    DrawCompositeSpriteOf(g, 118, 114, pose + FacingRight, frameCount, staff, 200);

    DrawIndexedMark(g, staff.interest, 30, 124);
    DrawTextInBoxColoured(g, staff.name, {50, 125, 110, 14}, Anchor::VCenter, Palette::Blue);
    DrawStaffLevel(g, slot, 206, 126, Palette::Blue);
    DrawSheetAnimation(g, InterfacePicture::Gauge, 65, 144, slot.GetExperiencePercent());
    // Tests whether there is a time at all, so a sparkle at time 0 is drawn too.
    if (sparkleTime) DrawInterfacePicture(g, 194, 131, InterfacePicture::Sparkle, *sparkleTime);
}

// Gives how far a place is below its resting height, negative when it is above. Taking the place's
// number off the steps makes the places follow one another: in Dropping, place 2 runs 2 steps
// behind place 0, and in Rising 4 steps. Phases without movement give 0.
int TrainingWindow::GetPlaceOffset(int place) const {
    const bool isFilled = place < chosen.GetCount();
    switch (phase) {
        case Phase::Dropping:
            // Filled places wait at rest while the empty ones sink out of the box.
            return isFilled ? 0 : EaseValue(0, BelowTheBox, MoveSteps, phaseSteps - place, 100);
        case Phase::Rising:
            // The empty ones stay where Dropping left them, so they don't jump back into sight
            // when the filled ones rise.
            return isFilled ? EaseValue(0, AboveTheBox, MoveSteps, phaseSteps - 2 * place, -50) : BelowTheBox;
        case Phase::Consuming:
            // Starts at the height where Rising ended and comes down to the trainee, one after
            // another at the interval between bites.
            return EaseValue(
                AboveTheBox, AtTheTrainee, MoveSteps, phaseSteps - StepsBetweenBites * place, -50);
        case Phase::Returning:
            return EaseValue(BelowTheBox, 0, MoveSteps, phaseSteps - place, 100);
        default:
            return 0;
    }
}

void TrainingWindow::DrawPlaces(Graphics2D& g) const {
    for (int place = 0; place < TrainingGoods::PlaceCount; ++place) {
        const int x = 27 + 37 * place;
        DrawPlace(g, chosen.GetGoods(), place, x, PlacesY + GetPlaceOffset(place), AddLabelShown::Yes);
        // The touch areas exist only in the menu, where the places are at rest. All of them send
        // the same key, so it makes no difference which place is touched.
        if (phase == Phase::Menu)
            Touch::Key(ButtonKey::Third).AddTo(g, {x, PlacesY, GoodsCellSize, GoodsCellSize});
    }
}

// Goods still on their way are drawn as icons. From its bite on, each one adds its points to the
// total and shows a sparkle for one run of that animation. With goods worth 10, 20 and 30, the
// number reads 10, then 30, then 60.
void TrainingWindow::DrawConsuming(Graphics2D& g) const {
    const int sparkleLength = GetPackEntry(Sheet::Interface, InterfacePicture::Sparkle).GetPeriod();
    int gained = 0;
    for (int place = 0; place < chosen.GetCount(); ++place) {
        GoodsDefinition& goods = *chosen.GetGoods()[place];
        const int y = PlacesY + GetPlaceOffset(place);
        const int sinceBite = CountStepsSinceBite(place);
        if (sinceBite < 0) {
            DrawGoodsIcon(g, goods, 101, y);
            continue;
        }
        gained += chosen.GetPoints(goods);
        if (sinceBite < sparkleLength)
            DrawInterfacePicture(g, 117, y + 16, InterfacePicture::Sparkle, sinceBite);
    }
    // Place 0 is the first to arrive, so before its bite there is no gain to show and the word and
    // number are left out.
    if (CountStepsSinceBite(0) < 0) return;
    DrawInterfacePicture(g, 16, 50, InterfacePicture::ExperienceWord);
    DrawNumberBox(g, gained, DigitFont::Bonus, 54, 43, Anchor::LeftTop, 200);
}

void TrainingWindow::DrawNewLevel(Graphics2D& g) const {
    // The width grows from 0 to 150 about the centre at 118. At 100 the clip runs from 68 to 168,
    // and at 150 it starts at 43, the left edge of the banner.
    const int unrolled = EaseValue(0, 150, LevelShownSteps, phaseSteps, -100);
    {
        const DrawingGuard clip = ClipTo(g, {118 - unrolled / 2, 92, unrolled, 26});
        DrawPanelPicture(g, 43, 92, PanelPicture::LevelUpBanner);
    }

    const CharacterBonusDefinition& bonus = slot.GetBonusDefinition();
    const int level = slot.GetCharacterLevel();
    // For a bonus of the CarLevel type the level itself is the value, while the others are worked
    // out from the level.
    const auto valueAt = [&](int atLevel) {
        return bonus.bonusType == BonusType::CarLevel ? atLevel : bonus.GetValueAtLevel(atLevel);
    };
    // Compares startLevel with the slot's present level, so startLevel must still hold the level
    // from before the training.
    DrawChange(g,
               bonus.name,
               FormatLocalized(LevelChange, FormatNumber(startLevel) + u"\t" + FormatNumber(level)),
               167);
    DrawChange(g, bonus.DescribeTargets(), bonus.FormatChange(valueAt(startLevel), valueAt(level)), 184);
}

void TrainingWindow::DrawFoot(Graphics2D& g) const {
    const auto drawButton = [&](const Text& label) {
        DrawHeader(g, label, 71, 212, ButtonWidth, Touch::Key(ButtonKey::Primary, 10));
    };
    if (phase == Phase::Consuming)
        return DrawTextColoured(g, ConsumingText, 118, 217, Anchor::HCenter, Palette::Ink);
    if (phase == Phase::LevelShown) {
        // The button and its touch region appear only when the steps reach LevelShownSteps, the
        // length over which the banner unrolls.
        if (phaseSteps >= LevelShownSteps) drawButton(OkText);
        return;
    }
    // The note about the top level replaces the button in the menu alone. In the remaining phases
    // the button stays in view even if the trainee is at that level.
    if (phase != Phase::Menu || !slot.IsAtMaxLevel()) return drawButton(FeedLabel);
    DrawTextColoured(g, TopLevelLabel, 118, 217, Anchor::HCenter, Palette::Quiet);
}

}  // namespace game
