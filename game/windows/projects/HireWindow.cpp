#include "game/windows/projects/HireWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterBonusDefinition.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/scripts/Scripts.h"
#include "game/drawing/Sprites.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/PaymentWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text HireTitle = u"Hire";
constexpr Text FeeLabel = u"Fee", BonusLabel = u"Bonus";
constexpr Text WageText = u"Wage <i=coin>{0}", LevelText = u"Lv {0}";
constexpr Text HireLabel = u"Hire", ReplaceLabel = u"Replace {0}";

void DrawInterview(Graphics2D& g, const CharacterDefinition& staff, int frames) {
    const DrawingGuard font = g.PushFontSize(10);
    DrawPanelPicture(g, 3, 30, PanelPicture::HireScene);
    DrawCompositeSpriteOf(g, 120, 120, Pose::Stand + FacingRight, frames, staff, 200);
    DrawTitledFrame(g, staff.motto, Palette::Bottle, {9, 31, 219, 22}, {135, Tail::Left});

    DrawLayeredFrame(g, {148, 106, 80, 18}, {Palette::White, Palette::Blackboard});
    DrawTextColoured(g, FeeLabel, 153, 115, Anchor::VCenter, Palette::White);
    DrawAmountWithIcon(
        g, Currency::Money, staff.hirePrice, GetPriceFont(staff.hirePrice, PriceGround::Dark), 224, 111);
}

void DrawCard(Graphics2D& g, const CharacterDefinition& staff) {
    const CharacterBonusDefinition& bonus = staff.GetBonusDefinition();
    const int wage = staff.GetWageAtLevel(staff.level, bonus.topLevel);

    DrawLayeredFrame(g, {11, 129, 214, 80}, {Palette::Green, Palette::White});
    DrawTextInBoxColoured(g, staff.name, {18, 133, 115, 14}, Anchor::VCenter, Palette::Blue);
    if (staff.isNew) DrawInterfacePicture(g, 13, 124, InterfacePicture::NewMark);
    DrawTextColoured(
        g, FormatLocalized(WageText, FormatGrouped(wage)), 220, 134, Anchor::Right, Palette::Blue);
    DrawTextColoured(g, BonusLabel, 30, 154, Anchor::LeftTop, Palette::Blue);
    DrawTextInBoxColoured(g, bonus.name, {83, 153, 137, 14}, Anchor::VCenter, Palette::Ink);
    DrawTextColoured(
        g, FormatLocalizedNumber(LevelText, staff.level), 30, 172, Anchor::LeftTop, Palette::Blue);
    DrawSheetAnimation(
        g, InterfacePicture::Gauge, 83, 173, ProjectSlot::GetCharacterExperiencePercent(staff));

    const DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, bonus.description, {15, 190, 206, 14}, Anchor::Center, Palette::Blue);
}

}  // namespace

void HireWindow::StartKind() {
    candidates = ListHireableStaff(context);
    pageCount = std::ssize(candidates);
    if (candidates.empty()) {
        context.scripts.RunEventScript(ScriptId::NobodyToHire);
        return CloseWindow();
    }
    if (context.projects.GetSlot(position)) context.scripts.RunEventScript(ScriptId::HireReplacement);
}

void HireWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    if (CloseOnBack() || candidates.empty()) return;
    TurnPage();
    if (!ConfirmPressed()) return;

    CharacterDefinition& staff = *candidates[pageIndex];
    OpenPaymentWindow(staff.hirePrice, Currency::Money, [self = WeakSelf(this), &staff](bool) {
        if (const auto window = self.lock()) window->Hire(staff);
    });
}

void HireWindow::Hire(CharacterDefinition& staff) {
    manager.CloseWindowOfKind(WindowKind::SlotMenu);  // of the one who leaves
    HireStaff(context, position, staff);
    CloseWindow();
}

void HireWindow::DrawKind(Graphics2D& g) {
    if (candidates.empty()) return;
    DrawTitleBar(g, WithPageNumber(HireTitle));
    if (pageCount > 1) DrawPageArrows(g);
    DrawInterview(g, *candidates[pageIndex], frameCount);
    DrawCard(g, *candidates[pageIndex]);
    DrawHireButton(g);
}

void HireWindow::DrawHireButton(Graphics2D& g) const {
    const ProjectSlot* slot = context.projects.GetSlot(position);
    if (!slot) {
        DrawHeader(g, HireLabel, 71, 212, ButtonWidth, Touch::Choice(0));
        return DrawCursorOnTop(g, 71, 224);
    }
    const CharacterDefinition& present = slot->GetCharacter();
    DrawHeaderWithPortrait(
        g, FormatLocalized(ReplaceLabel, present.name), 23, 212, 190, present, Touch::Choice(0));
    DrawCursorOnTop(g, 23, 224);
}

vorel::Ref<HireWindow> CreateHireWindow(int position) {
    return vorel::MakeRef<HireWindow>(position);
}

}  // namespace game
