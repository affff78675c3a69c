#include "game/windows/projects/TrainingWindow.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/windows/goods/GoodsDrawing.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text Hints[] = {
    u"Give me some goods, and I'll learn from them.",
    u"What I'm keen on teaches me twice as much.",
    u"With enough practice I could reach level {0}.",
    u"The more I learn, the more my bonus is worth.",
};
constexpr Text TopLevelHint = u"Level {0}! There's nothing left to teach me.";
constexpr Text NoGoodsHint = u"We're out of goods. The shop may have some.";

constexpr int FillSteps = 30;

}  // namespace

TrainingWindow::TrainingWindow(ProjectSlot& slot)
    : GameWindow(WindowKind::Training), slot(slot), chosen(slot) {}

void TrainingWindow::StartKind() {
    stock = ListAvailableItems(context, GoodsFilter::All);
    SetList({.columns = 6,
             .visibleRows = 4,
             .count = static_cast<int>(stock.size()),
             .cellWidth = GoodsCellSize,
             .cellHeight = GoodsCellSize,
             .highlightHeight = GoodsCellSize,
             .rowGap = 2,
             .columnGap = 4},
            [this](vorel::Graphics2D& g, int index, int x, int y) {
                DrawGoodsCell(g, *stock[index], x, y);
                if (index == cursor) DrawGoodsCellFrame(g, x, y, frameCount);
            })
        .SetScrollbarGap(4);
    OpenMenu();
    context.scripts.RunEventScript(ScriptId::Training);
}

void TrainingWindow::Settle() {
    slot.AddExperience(std::exchange(pointsLeft, 0));
    CloseWindow();
}

void TrainingWindow::OnClosed() {
    chosen.ReturnAll();
}

void TrainingWindow::Enter(Phase next) {
    phase = next;
    phaseSteps = 0;
}

void TrainingWindow::EnterAfter(int steps, Phase next) {
    if (phaseSteps >= steps) Enter(next);
}

void TrainingWindow::OpenMenu() {
    Enter(Phase::Menu);
    isOnFeedButton = false;
    hint = FormatLocalizedNumber(PickHint(), slot.GetTopLevel());
    SetCommandLabels(CommandLabel::None, CommandLabel::Back);
}

Text TrainingWindow::PickHint() const {
    if (slot.IsAtMaxLevel()) return TopLevelHint;
    if (std::ranges::none_of(stock, &GoodsDefinition::GetCount)) return NoGoodsHint;
    return PickRandom(context.random, Hints);
}

void TrainingWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    phaseSteps = NextCount(phaseSteps);
    const int count = chosen.GetCount();
    switch (phase) {
        case Phase::Menu:
            return UpdateMenu();
        case Phase::Choosing:
            return UpdateChoosing();
        case Phase::Dropping:
            return EnterAfter(13 - count, Phase::Rising);
        case Phase::Rising:
            return EnterAfter(2 * count + 6, Phase::Consuming);
        case Phase::Consuming:
            if (phaseSteps < StepsBetweenBites * count + 26) return;
            points = pointsLeft = chosen.Consume();
            return Enter(Phase::Filling);
        case Phase::Filling:
            return UpdateFilling();
        case Phase::LevelShown:
            return UpdateLevelShown();
        case Phase::Returning:
            if (phaseSteps > TrainingGoods::PlaceCount + MoveSteps) OpenMenu();
    }
}

void TrainingWindow::UpdateMenu() {
    const bool canLearn = !slot.IsAtMaxLevel();
    if (canLearn && (Repeated(vorel::VirtualKey::Up) || Repeated(vorel::VirtualKey::Down)))
        isOnFeedButton = !isOnFeedButton;

    const bool confirms = ConfirmPressed();
    if (canLearn && (PrimaryPressed() || (confirms && isOnFeedButton))) return Feed();
    if (confirms || Pressed(ButtonKey::Third)) {
        cursor = 0;
        list->ResetScroll();
        return Enter(Phase::Choosing);
    }
    CloseOnBack();
}

void TrainingWindow::UpdateChoosing() {
    UpdateList();
    // Y also presses Confirm, and the pad's cancel button Back
    const bool removes = PadClicked(PadButton::Y) || PadClicked(device.pad.GetCancelPadButton()) ||
                         Pressed(ButtonKey::Secondary);
    if (!removes && ConfirmPressed() && !stock.empty()) {
        if (chosen.IsFull() && stock[cursor]->GetCount() > 0)
            context.scripts.RunEventScript(ScriptId::FiveGoodsAtMost);
        chosen.Add(*stock[cursor]);
        return;
    }

    const bool leaves = BackPressed() || PrimaryPressed();
    if (removes ? chosen.ReturnLast() : !leaves) return;

    ClearMarkedFlags(context.tables.goods);
    isOnFeedButton = chosen.GetCount() > 0 && !slot.IsAtMaxLevel();
    Enter(Phase::Menu);
}

void TrainingWindow::Feed() {
    isOnFeedButton = true;
    if (chosen.GetCount() == 0) {
        context.scripts.RunEventScript(ScriptId::NoGoodsChosen);
        return;
    }
    startLevel = slot.GetCharacterLevel();
    SetCommandLabels(CommandLabel::None, CommandLabel::None);
    Enter(Phase::Dropping);
}

void TrainingWindow::UpdateFilling() {
    if (sparkleTime &&
        ++*sparkleTime >= GetPackEntry(Sheet::Interface, InterfacePicture::Sparkle).GetPeriod())
        sparkleTime.reset();

    const int rest = vorel::IntCurveMath::EaseValue(points, 0, FillSteps, phaseSteps, 0);
    if (slot.AddExperience(std::exchange(pointsLeft, rest) - rest)) sparkleTime = 0;
    if (!sparkleTime)
        EnterAfter(FillSteps, slot.GetCharacterLevel() > startLevel ? Phase::LevelShown : Phase::Returning);
}

void TrainingWindow::UpdateLevelShown() {
    if (phaseSteps >= LevelShownSteps && (ConfirmPressed() || PrimaryPressed())) Enter(Phase::Returning);
}

vorel::Ref<TrainingWindow> CreateTrainingWindow(int position) {
    return vorel::MakeRef<TrainingWindow>(*GameContext::Instance().projects.GetSlot(position));
}

}  // namespace game
