/*
 * Offers what can be done with the member of staff in one slot: the three categories of projects,
 * training, replacement and dismissal. A single number identifies a button everywhere, as the
 * cursor, as its place in the grid, as its touch choice and, for the first three, as the project
 * category. UpdateKind moves the cursor and then lets Choose open the matching window. Dismissal
 * alone comes back as an answer, which empties the slot and closes the menu.
 */
#include "game/windows/projects/SlotMenuWindow.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/characters/CharacterBonusDefinition.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/scripts/Scripts.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/projects/HireWindow.h"
#include "game/windows/projects/ProjectDrawing.h"
#include "game/windows/projects/ProjectListWindow.h"
#include "game/windows/projects/TrainingWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text SlotMenuTitle = u"Projects";
constexpr Text TrainingLabel = u"Training", SlotMenuReplaceLabel = u"Replace", DismissLabel = u"Dismiss";
constexpr Text DismissQuestion = u"Dismiss {0}?";

/// Two to a row. The first three are the categories of projects.
enum Button { TrainButton = ProjectCategoryCount, ReplaceButton, DismissButton, ButtonCount };
constexpr int Columns = 2;

// Columns start at x 28 and 123. Button 3, training, is in column 1 of row 1 and so gets x 123 and
// y 122. The last two are flat buttons with a y of their own, 208, instead of the 209 that a third
// row of cards would have.
IntRect GetButtonBox(int button) {
    const int x = 28 + 95 * (button % Columns);
    if (button >= ReplaceButton) return {x, 208, 80, ButtonHeight};
    return {x, 35 + 87 * (button / Columns), 80, 80};
}

void DrawBonus(Graphics2D& g, int x, int y, const ProjectSlot& slot) {
    const CharacterBonusDefinition& bonus = slot.GetBonusDefinition();
    DrawLayeredFrame(g, {x, y, 224, 28}, {Palette::Disabled, Palette::White});
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawTextInBoxColoured(g, bonus.name, {x + 6, y + 1, 170, 13}, Anchor::VCenter, Palette::Ink);
    DrawStaffLevel(g, slot, x + 218, y + 3, Palette::Ink);
    DrawTextInBoxColoured(g, bonus.description, {x + 6, y + 13, 212, 13}, Anchor::VCenter, Palette::Quiet);
}

}  // namespace

// Null once nobody has the slot, which happens here after a dismissal.
const ProjectSlot* SlotMenuWindow::FindSlot() const {
    return context.projects.GetSlot(position);
}

void SlotMenuWindow::UpdateKind() {
    // Returns at once, since after the dismissal there is nobody left for the other buttons to act
    // on.
    if (const auto answer = TakeAnswer(); answer && answer->Is(Request::Dismiss, YesButton)) {
        DismissStaff(context, position);
        return CloseWindow();
    }
    // Comes before Confirm, so that a choice in the same update takes the button the cursor has
    // just reached.
    MoveCursor();
    if (ConfirmPressed()) return Choose();
    CloseOnBack();
}

// Splits the cursor into column and row, moves one of them and joins them again. Cursor 3 is
// column 1 of row 1, and with the row at 2 it becomes 5. A sideways move skips the check for up
// and down, so one update never moves both ways.
void SlotMenuWindow::MoveCursor() {
    if (IsWheelTurned()) return;
    int column = cursor % Columns, row = cursor / Columns;
    if (CycleSideways(column, Columns) || CycleUpDown(row, ButtonCount / Columns))
        cursor = row * Columns + column;
}

void SlotMenuWindow::Choose() {
    switch (cursor) {
        case TrainButton:
            return OpenChild(CreateTrainingWindow(position));
        case ReplaceButton:
            return OpenChild(CreateHireWindow(position));
        case DismissButton: {
            context.scripts.RunEventScript(ScriptId::BeforeDismissal);
            // The slot is used without a check: somebody has it when the menu is created, and the
            // menu closes on dismissal.
            const Text question = FormatLocalized(DismissQuestion, FindSlot()->GetCharacter().name);
            return Ask(CreateSimpleMessageWindow(question, YesNoLabels, NoButton, SlotMenuTitle),
                       Request::Dismiss);
        }
        // Cursors 0 to 2 are left, and they equal the values of ProjectCategory, so the cast needs
        // no table. When no project can begin now, a script runs in place of the list.
        default:
            if (CanBeginProject(context))
                OpenChild(CreateProjectList(static_cast<ProjectCategory>(cursor), position));
            else
                context.scripts.RunEventScript(ScriptId::TooManyMessages);
    }
}

void SlotMenuWindow::DrawKind(Graphics2D& g) {
    const ProjectSlot* slot = FindSlot();
    if (!slot) return;  // just dismissed

    DrawTitleBar(g, SlotMenuTitle, TitleFlag::CloseButton);
    // Buttons 0 to 3 are cards with pictures. The two after them are plain headers and are drawn
    // separately.
    for (int button = 0; button <= TrainButton; ++button) DrawCard(g, button, *slot);
    for (const Button button : {ReplaceButton, DismissButton}) {
        const IntRect box = GetButtonBox(button);
        DrawHeader(g,
                   button == ReplaceButton ? SlotMenuReplaceLabel : DismissLabel,
                   box.x,
                   box.y,
                   box.width,
                   Touch::Choice(button));
    }
    const IntRect chosen = GetButtonBox(cursor);
    // Points at the middle of the button's left edge, for button 0 at 28, 75.
    DrawCursorOnTop(g, chosen.x, chosen.y + chosen.height / 2);
    if (IsTopScreen()) DrawBonus(g, 6, 241, *slot);
}

void SlotMenuWindow::DrawCard(Graphics2D& g, int button, const ProjectSlot& slot) const {
    const IntRect box = GetButtonBox(button);
    const int centreX = box.x + box.width / 2;
    DrawPanelPicture(g, box.x, box.y, PanelPicture::ActionCard);
    // The button's number is passed as the time, which selects that button's picture from the
    // animation.
    DrawPackEntryAtTimeAnchored(
        g, centreX, box.y + 48, Sheet::Interface, InterfacePicture::ProjectButton, button, Anchor::Center);
    Touch::Choice(button).AddTo(g, box);

    // Must return before the cast below, because the number of the training button isn't a project
    // category.
    if (button == TrainButton) {
        DrawTextColoured(g, TrainingLabel, centreX, box.y + 11, Anchor::HCenter, Palette::Ink);
        return DrawCompositeSpriteOf(
            g, centreX, box.y + 64, Pose::Stand + FacingRight, frameCount, slot.GetCharacter());
    }
    const auto category = static_cast<ProjectCategory>(button);
    DrawTextColoured(g, GetProjectCategoryName(category), centreX, box.y + 11, Anchor::HCenter, Palette::Ink);
    // Set 9 to the left of the card and 7 above it, so the badge overlaps the corner.
    DrawCountBadge(g, box.x - 9, box.y - 7, context.projects.GetAvailableCount(category));
}

vorel::Ref<SlotMenuWindow> CreateSlotMenu(int position) {
    return vorel::MakeRef<SlotMenuWindow>(position);
}

}  // namespace game
