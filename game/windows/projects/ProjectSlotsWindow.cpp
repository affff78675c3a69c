/*
 * Lists the staff slots and opens whatever suits the row that is chosen: the purchase of a slot,
 * hiring, the menu of a free member of staff, or the offer to finish work at once. The cursor
 * doubles as the slot's number throughout. ChooseRow asks the questions, and their answers come
 * back through UpdateKind to ActOn, which relies on the cursor not having moved. Welcomes run
 * alongside this and end by frame count or by a key press.
 */
#include "game/windows/projects/ProjectSlotsWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/scripts/Scripts.h"
#include "game/drawing/Shapes.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/projects/HireWindow.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "game/windows/projects/SlotMenuWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text ProjectSlotsTitle = u"Projects";
constexpr Text BuyQuestion = u"Open a slot for<br>one more member of staff?";
constexpr Text HurryQuestion = u"Finish this at once?<br>{0}";
constexpr Text BuyLabel = u"Open", HurryLabel = u"Finish";
constexpr Text AvailableHeading = u"Available";
constexpr Text WagesText = u"Wages each day: <i=coin> {0}";

void DrawAvailableCounts(Graphics2D& g, const ProjectBoard& board) {
    constexpr int ColumnWidth = 74;
    DrawTextColoured(g, AvailableHeading, 118, 30, Anchor::HCenter, Palette::Quiet);
    // The columns are 74 wide and start at 7, 81 and 155.
    for (int i = 0; i < ProjectCategoryCount; ++i) {
        const auto category = static_cast<ProjectCategory>(i);
        DrawCount(g,
                  GetProjectCategoryName(category),
                  board.GetAvailableCount(category),
                  {7 + ColumnWidth * i, 42, ColumnWidth, 13});
    }
}

}  // namespace

void ProjectSlotsWindow::StartKind() {
    // Comes first because the check for staff without work further down asks the same board.
    context.projects.Rebuild(UnlockProjects::No);
    // The count is that of all possible slots, so the cursor can also reach rows that aren't open
    // yet. ChooseRow tells them apart.
    SetList({.visibleRows = 4,
             .count = ProjectBoard::MaxSlots,
             .cellWidth = SlotRowWidth,
             .cellHeight = SlotRowHeight,
             .highlightHeight = SlotRowHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int position, int x, int y) {
                DrawProjectWorkSlotRow(g, x, y, position, frameCount);
            })
        .SetScrollbarGap(1)
        .SetMaxViewHeight(179);
    context.scripts.RunEventScript(ScriptId::ProjectSlots);
    if (context.projects.HasStaffWithoutWork()) context.scripts.RunEventScript(ScriptId::NothingToMake);
}

void ProjectSlotsWindow::UpdateKind() {
    // An answer takes up the whole update, so the list can't move the cursor before ActOn has used
    // it.
    if (const auto answer = TakeAnswer()) return ActOn(*answer);
    UpdateList();
    if (frameCount == welcomesEndAt) ClearWelcomes(context);

    // Back, and Confirm on somebody who is being welcomed, only end the welcome
    if (ConfirmPressed()) {
        // Whether this one is being welcomed must be read before ClearWelcomes, which would wipe
        // out the difference.
        const ProjectSlot* slot = context.projects.GetSlot(cursor);
        const bool isWelcomed = slot && slot->GetCharacter().showsWelcome;
        ClearWelcomes(context);
        if (!isWelcomed) ChooseRow();
    } else if (BackPressed() && !ClearWelcomes(context)) {
        CloseWindow();
    }
}

void ProjectSlotsWindow::ActOn(const Answer& answer) {
    if (answer.Is(Request::BuyProjectSlot, YesButton)) BuyProjectSlot(context);
    // This request is made only for a slot with somebody at work in it, so the slot can be used
    // without a check.
    if (answer.Is(Request::FinishProject, YesButton))
        HurryProject(context, *context.projects.GetSlot(cursor));
}

// Rows below the number of open slots are open, the row equal to it is for sale, and those after
// it do nothing. With 3 open slots, rows 0 to 2 are open, row 3 offers a purchase and row 4 is
// ignored. Once all slots are open, no row equals the count and nothing is offered.
void ProjectSlotsWindow::ChooseRow() {
    ProjectBoard& board = context.projects;
    // Pushes the end 30 updates on: chosen at frame 100, the welcomes end at frame 130.
    welcomesEndAt = frameCount + WelcomeUpdates;  // it may be somebody's first day
    if (cursor > board.GetOpenSlotCount()) return;
    if (cursor == board.GetOpenSlotCount()) {
        const Text labels = PayOrNoLabels(board.GetNextSlotPrice(), BuyLabel);
        return Ask(CreateSimpleMessageWindow(BuyQuestion, labels, NoButton, ProjectSlotsTitle),
                   Request::BuyProjectSlot);
    }

    const ProjectSlot* slot = board.GetSlot(cursor);
    if (!slot) return OpenChild(CreateHireWindow(cursor));
    if (!slot->IsWorking()) return OpenChild(CreateSlotMenu(cursor));

    // Only a slot that is occupied and working gets this far, so it has a project to name.
    const Text question = FormatLocalized(HurryQuestion, slot->GetProject()->name);
    const Text labels = PayOrNoLabels(HasteTokens, HurryLabel);
    Ask(CreateMessageWindow(MessageMode::RightHost, question, labels, NoButton, ProjectSlotsTitle),
        Request::FinishProject);
}

void ProjectSlotsWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ProjectSlotsTitle);
    DrawListWithCursor(g, 4, 57);
    const DrawingGuard font = g.PushFontSize(10);
    DrawAvailableCounts(g, context.projects);
    if (IsTopScreen())
        DrawFootnote(g, FormatLocalized(WagesText, FormatGrouped(context.projects.GetTotalDailyCost())));
}

}  // namespace game
