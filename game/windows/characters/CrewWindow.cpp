#include "game/windows/characters/CrewWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Crew.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/windows/SlideIn.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/characters/CharacterDetailWindow.h"
#include "game/windows/characters/CharacterDrawing.h"
#include "game/windows/characters/CharacterListWindow.h"
#include "game/windows/characters/LevelUpOffer.h"
#include "game/windows/messages/PaymentWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text CrewTitle = u"Regulars";
constexpr Text Explanation = u"These six rise by visits that please them.";
constexpr Text PickLabel = u"Pick for me";

constexpr int AutoCrewPrice = 5;  // goodwill

// One row after the other fades out, changes its member and fades in again
constexpr int FadeSteps = 5, StepsBetweenRows = 2;
constexpr int SwapStepCount = 4 * Crew::SlotCount;

}  // namespace

void CrewWindow::StartKind() {
    SetList({.columns = 2,
             .visibleRows = 3,
             .count = Crew::SlotCount,
             .cellWidth = CharacterCellWidth,
             .cellHeight = CharacterCellHeight,
             .highlightHeight = CharacterCellHeight,
             .hasScrollbar = false},
            [this](Graphics2D& g, int slot, int x, int y) { DrawSlot(g, slot, x, y); });
    recommended = context.crew.PickSlotCandidates();

    context.scripts.RunEventScript(ScriptId::Crew);
    const auto isAtGate = [this](int32_t member) {
        return member != Crew::Nobody && context.tables.characters[member].IsLevelGateClosed();
    };
    if (std::ranges::any_of(context.crew.GetMembers(), isAtGate))
        context.scripts.RunEventScript(ScriptId::CrewAtLevelGate);
}

CharacterDefinition* CrewWindow::FindMember(int slot) const {
    return context.tables.characters.Find(context.crew.GetSlotRowEntry(slot));
}

bool CrewWindow::IsBestCrew() const {
    return swapSteps || context.crew.CrewEquals(recommended);
}

void CrewWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    if (ActOnChild()) return;
    if (swapSteps) return StepAutoCrew();
    UpdateList();
    ReadKeys();
}

/// True: it has led to another window.
bool CrewWindow::ActOnChild() {
    const vorel::Ref<GameWindow> child = TakeChild<GameWindow>();
    if (!child || child->GetResultCode() == Cancelled) return false;

    if (child->GetKind() == WindowKind::CharacterList) {
        context.crew.SetSlot(child->GetResultCode(), cursor);
        return false;
    }
    if (child->GetKind() == WindowKind::CharacterDetail)
        OpenChooser();
    else if (AcceptsLevelUp(child->GetAnswer()))
        OfferLevelUp(*FindMember(cursor));
    return true;
}

void CrewWindow::ReadKeys() {
    CharacterDefinition* member = FindMember(cursor);
    if (ConfirmPressed())
        return member ? OpenChildKept(CreateCharacterDetail(*member, CharacterDetailMode::CrewMember))
                      : OpenChooser();
    if (Pressed(ButtonKey::Primary) && member && member->IsLevelGateClosed())
        return Ask(CreateLevelUpQuestion(*member), Request::LevelUp);
    if (PadClicked(PadButton::X) || Pressed(ButtonKey::Secondary)) return BuyAutoCrew();
    if (InputPressed(CommandLabel::Remove)) return context.crew.ClearSlot(cursor);
    CloseOnBack();
}

void CrewWindow::OpenChooser() {
    OpenChildKept(CreateCharacterList(CharacterListMode::PickForCrew));
}

void CrewWindow::BuyAutoCrew() {
    if (IsBestCrew()) {
        context.scripts.RunEventScript(ScriptId::CrewAlreadyBest);
        return;
    }
    OpenPaymentWindow(AutoCrewPrice, Currency::Goodwill, [self = WeakSelf(this)](bool) {
        if (const auto window = self.lock()) window->StartAutoCrew();
    });
}

void CrewWindow::StartAutoCrew() {
    context.scripts.RunEventScript(ScriptId::AutoCrew);
    swapSteps = 0;
    SetCommandLabels(CommandLabel::None, CommandLabel::None);
}

void CrewWindow::StepAutoCrew() {
    // With fewer than six, all who are known are among them: whoever stayed further down would be there twice
    for (int slot = 0; slot < Crew::SlotCount; ++slot) {
        if (*swapSteps - StepsBetweenRows * slot == FadeSteps)
            context.crew.SetSlot(IsValidIndex(recommended, slot) ? recommended[slot] : Crew::Nobody, slot);
    }
    if (++*swapSteps <= SwapStepCount) return;

    swapSteps.reset();
    const KindTraits traits = KindTable(GetKind());
    SetCommandLabels(traits.leftLabel, traits.rightLabel);
}

void CrewWindow::OnClosed() {
    ClearMarkedFlags(context.tables.characters);
}

void CrewWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, CrewTitle);
    {
        const DrawingGuard font = g.PushFontSize(10);
        DrawTitledFrame(g, Explanation, Palette::Ink, {6, 29, 196, 31}, {178});
    }
    DrawImageTile(g, 215, 70, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
    DrawListWithCursor(g, 9, 67);
    if (IsTopScreen()) DrawAutoCrewButton(g, 71, 241);
}

void CrewWindow::DrawSlot(Graphics2D& g, int slot, int x, int y) const {
    const int step = swapSteps ? *swapSteps - StepsBetweenRows * slot : 0;
    const auto fade = [step](int shown, int gone) {
        return step < FadeSteps ? EaseIn(shown, gone, step) : EaseIn(gone, shown, step - FadeSteps);
    };
    const DrawingGuard opacity = swapSteps ? g.PushOpacity(fade(255, 0)) : DrawingGuard();
    DrawCharacterRow(g, slot, x, y + fade(0, 10), FindMember(slot), RowOf::Crew, frameCount);
}

void CrewWindow::DrawAutoCrewButton(Graphics2D& g, int x, int y) const {
    DrawValueHeader(g, u"", x, y, ButtonKey::Secondary);
    DrawInterfacePicture(g, x + 5, y + 6, InterfacePicture::Goodwill, 0);
    DrawNumberBox(g, AutoCrewPrice, DigitFont::Dark, x + 18, y + 7);
    DrawTextInBoxColoured(
        g, PickLabel, {x + 28, y, ButtonWidth - 31, ButtonHeight}, Anchor::Center, Palette::Ink);
    if (IsBestCrew()) return ShadeRect(g, {x, y, ButtonWidth, ButtonHeight});
    DrawPadPrompt(g, x, y, PadButton::X);
}

}  // namespace game
