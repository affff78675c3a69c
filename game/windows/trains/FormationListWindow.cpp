/*
 * Lists the slots for trains and leads on to the editor or to the choice of a platform. Confirming
 * a filled slot asks which of the two is wanted, and a later UpdateKind acts on the answer, using
 * `cursor` as the slot. An empty slot leads straight to the editor, provided that its turn has
 * come. Leaving is held up while a platform lacks a train that the player could provide.
 */
#include "game/windows/trains/FormationListWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/messages/HintMessages.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/trains/FormationDrawing.h"
#include "game/windows/trains/FormationEditorWindow.h"
#include "game/windows/trains/FormationPlacementWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text FormationListTitle = u"Trains {0}/{1}";
constexpr Text QuestionTitle = u"Train", QuestionLabels = u"Edit|Place";
constexpr Text PlatformUnserved = u"A line has no train. Put one on its platform first.";
constexpr Text Served = u"Platforms with a train: {0}/{1}";

// The values follow the order of the labels in QuestionLabels, "Edit|Place".
enum QuestionButton { EditButton, PlaceButton };

Text FormatShare(const Text& pattern, int64_t part, int64_t whole) {
    // The arguments travel in one string, separated by a tab: for 3 of 8, {0} becomes 3 and {1}
    // becomes 8.
    return FormatLocalized(pattern, FormatNumber(part) + u"\t" + FormatNumber(whole));
}

}  // namespace

void FormationListWindow::StartKind() {
    // The count is that of the slots, not of the trains, so empty slots get a row too.
    SetList({.visibleRows = 4,
             .count = FormationTable::MaxFormations,
             .cellWidth = CardWidth,
             .cellHeight = CardHeight,
             .highlightHeight = CardHeight,
             .rowGap = 1},
            [this](Graphics2D& g, int slot, int x, int y) { DrawSlotRow(g, slot, x, y); })
        .SetScrollbarGap(2)
        .SetMaxViewHeight(199);
    context.scripts.RunEventScript(ScriptId::FormationList);
}

void FormationListWindow::UpdateKind() {
    // The question is asked only for a filled slot, so both answers refer to an existing train.
    // Any other answer falls through to the usual input.
    if (const auto answer = TakeAnswer()) {
        if (answer->button == EditButton) return OpenChild(CreateFormationEditor(cursor));
        if (answer->button == PlaceButton)
            return OpenChild(CreateFormationPlacement(context.formations.GetSlot(cursor)));
    }
    UpdateList();
    if (ConfirmPressed())
        ChooseSlot();
    else if (BackPressed())
        Leave();
}

/// Slots are filled in their order.
bool FormationListWindow::CanBeChosen(int slot) const {
    // With trains in slots 0 and 1, slot 2 can be chosen but slot 3 can't. Testing for slot 0
    // first keeps the last lookup from asking for slot -1.
    return slot == 0 || context.formations.GetSlot(slot) || context.formations.GetSlot(slot - 1);
}

void FormationListWindow::ChooseSlot() {
    if (const vorel::Ref<TrainFormation> formation = context.formations.GetSlot(cursor))
        Ask(CreateMessageWindow(
            MessageMode::Formation, u"", QuestionLabels, EditButton, QuestionTitle, formation));
    else if (CanBeChosen(cursor))
        OpenChild(CreateFormationEditor(cursor));
}

void FormationListWindow::Leave() {
    // With trains on two of three such platforms the player is told to place one, and the window
    // stays open.
    const bool areAllServed = context.formations.CountUsed() >= CountKeyedStationZones(context.FirstMap());
    if (areAllServed || !CanProvideTrain()) return CloseWindow();
    OpenChild(CreateMessageWindow(MessageMode::HostPair, PlatformUnserved, OkLabel));
}

/// Whoever can't must not be kept here.
bool FormationListWindow::CanProvideTrain() const {
    // More trains than those in use means that one is waiting and only has to be placed.
    if (context.formations.CountExisting() > context.formations.CountUsed()) return true;
    const auto canBeHad = [this](const CarTypeDefinition* car) {
        // A single car that is in stock, or affordable in either currency, is enough. The price in
        // tokens is derived from the price in money.
        return car->GetOwned() > 0 || context.wallet.CanAffordMoney(car->GetCost()) ||
               context.wallet.CanAffordTokens(StepForCount(car->GetCost()));
    };
    // Without a free slot no new train could be made, so the cars aren't even looked at.
    return context.formations.FirstFreeSlot() && std::ranges::any_of(ListKnownCars(context), canBeHad);
}

void FormationListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(
        g,
        FormatShare(FormationListTitle, context.formations.CountExisting(), FormationTable::MaxFormations));
    DrawListWithCursor(g, 6, 29);
    if (IsTopScreen()) DrawFooter(g);
}

void FormationListWindow::DrawSlotRow(Graphics2D& g, int slot, int x, int y) const {
    DrawFormationCard(g, x, y, context.formations.GetSlot(slot).get(), {.frames = frameCount});
    // Uses the same test as ChooseSlot, so the paled rows are those that don't react to Confirm.
    if (!CanBeChosen(slot)) PaleRect(g, {x, y, CardWidth, CardHeight});
    if (slot == 0 && context.hints.GetCurrentTarget() == MenuEntry::Trains)
        DrawInterfacePicture(g, x + 52 + Bob(frameCount), y + 21, InterfacePicture::HintArrow);
}

void FormationListWindow::DrawFooter(Graphics2D& g) const {
    const int64_t platforms = std::ssize(context.FirstMap().zones.GetStationZones());
    DrawFootnote(g, FormatShare(Served, context.formations.CountUsed(), platforms));
}

}  // namespace game
