/*
 * Lets the player build a train on a draft, which is then either saved or discarded. Two choices
 * run side by side: `cursor` names a place in the draft, `picked` a cell in the list of known
 * cars. Confirm opens an exchange for that pair as a child window, and a later UpdateKind takes
 * its result and puts the car into the draft. Putting in and removing a car both end in
 * ScrollToCursor, so the place in hand stays in view. The drawing methods read the draft anew each
 * time, so they need no refresh after a change.
 */
#include "game/windows/trains/FormationEditorWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainCar.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/trains/CarExchangeWindow.h"
#include "game/windows/trains/FormationNoticeWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
namespace VirtualKey = vorel::VirtualKey;
using vorel::ColorArgb;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::LayoutOptionPool;
using vorel::Text;

namespace {

constexpr Text FormationEditorTitle = u"Room for {0} more", FullTitle = u"Full length";
constexpr Text RemoveLabel = u"Remove car", SaveLabel = u"Save";
constexpr Text NoCarChosen = u"Choose a car first.", SameCar = u"This car is there already.";
constexpr Text DiscardQuestion = u"Leave without saving?<br>Cars you bought are refunded.";
constexpr Text DiscardLabels = u"Leave|Stay";
// An answer is the position of its label in DiscardLabels, so these numbers and the order of the
// labels must change together.
constexpr int LeaveButton = 0, StayButton = 1;
constexpr Text UnsavedTrain = u"The train that you are changing isn't saved, so it stays as it was.";

constexpr int ShownPlaces = 4;
// Each place is drawn 43 pixels right of the one before it and 22 below, so the third shown place
// is shifted by 86 and 44.
constexpr vorel::IntPair PlaceStep = {43, 22};
constexpr IntRect Yard = {6, 30, 224, 148};
constexpr int LineHeadingHeight = 13;
constexpr int CarCellWidth = 50, CarCellHeight = 51;
constexpr ColorArgb Plate[] = {{207, 192, 163}, Palette::Linen};

void DrawCellPicture(Graphics2D& g, const CarTypeDefinition& car, int frame, int x, int y, ColorArgb ground) {
    const IntRect cell = {x, y, CarCellWidth, CarCellHeight};
    DrawLayeredFrame(g, cell, {Palette::Linen, ground});
    const DrawingGuard clip = ClipTo(g, Inset(cell, 1));
    DrawObjectImageTile(g, x + 39, y + 45, car, frame, 50);
    // A placeholder gets neither mark nor name. For other cars the new mark and the name of the
    // kind share the top left corner, so only one of them is drawn.
    if (car.HasFlag(CarFlag::Placeholder)) return;
    if (car.isNew) return DrawInterfacePicture(g, x + 1, y + 1, InterfacePicture::NewMark);
    const DrawingGuard font = g.PushFontSize(7);
    DrawTextOutlined(g, GetCarKindName(car.carKind), x + 3, y + 2, Anchor::LeftTop);
}

void DrawButtons(Graphics2D& g) {
    DrawHeader(g, RemoveLabel, 22, 242, ButtonWidth, Touch::Key(ButtonKey::Fourth));
    DrawHeader(g, SaveLabel, 126, 242, ButtonWidth, Touch::Key(ButtonKey::Primary));
    DrawSecondPrompt(g, 22, 242);
    DrawPadPrompt(g, 220, 242, PadButton::X);
}

}  // namespace

FormationEditorWindow::FormationEditorWindow(int slot)
    : GameWindow(WindowKind::FormationEditor), draft(context, slot), choices(ListKnownCars(context)) {}

void FormationEditorWindow::StartKind() {
    // The window opens at the last place. With six places the cursor is 5, and ScrollToCursor
    // moves the view from 0 to 2, so that places 2 to 5 show.
    cursor = draft.CountPlaces() - 1;
    ScrollToCursor();
    // The cells use the group TabCursor because the places on the track use Cursor; the two
    // setting methods below need that split to reach `picked`. Cells lie 51 pixels apart, so a
    // view of 175 holds three of them and 22 pixels of a fourth.
    SetList({.columns = 4,
             .count = static_cast<int32_t>(choices.size()),
             .cellWidth = CarCellWidth,
             .cellHeight = CarCellHeight,
             .highlightHeight = CarCellHeight,
             .columnGap = 1,
             .rowGroup = RegionGroup::TabCursor},
            [this](Graphics2D& g, int index, int x, int y) { DrawPickerCell(g, *choices[index], x, y); })
        .SetHorizontal()
        .SetScrollbarGap(1)
        .SetMaxViewWidth(175)
        .SetOffsetY(-14)
        .SetMaxViewHeight(65);
    context.scripts.RunEventScript(ScriptId::FormationEditor);
}

void FormationEditorWindow::OnClosed() {
    ClearMarkedFlags(context.tables.cars);
}

int32_t FormationEditorWindow::GetSettingById(int32_t id) {
    return RegionGroup::Of(id) == RegionGroup::TabCursor ? picked : GameWindow::GetSettingById(id);
}

void FormationEditorWindow::SetSettingById(int32_t id, int32_t value) {
    if (RegionGroup::Of(id) == RegionGroup::TabCursor)
        picked = value;
    else
        GameWindow::SetSettingById(id, value);
}

// Editing

void FormationEditorWindow::UpdateKind() {
    TickPicture(InterfacePicture::NewMark);
    TickPicture(InterfacePicture::SaleMark);
    // Results of child windows are taken before input is read, so keys of the same frame act on
    // the changed draft. An exchange that wasn't taken leaves the draft alone.
    if (const auto exchange = TakeChild<CarExchangeWindow>()) {
        if (exchange->GetResultCode() == CarExchangeWindow::Taken) TakePickedCar(exchange->GetPayment());
    } else if (const auto answer = TakeAnswer(); answer && answer->button == LeaveButton) {
        return Discard();
    }

    UpdateList(picked);
    // CycleUpDown works on `cursor` directly, so the view and the reaction to an empty place must
    // be brought up to date here.
    if (CycleUpDown(cursor, draft.CountPlaces())) {
        ScrollToCursor();
        OnCursorSet();
    }
    ReadKeys();
}

// Every action returns, so one call carries out at most one, and the order of the tests decides
// which key wins.
void FormationEditorWindow::ReadKeys() {
    // Y also presses Confirm
    const bool removes = PadClicked(PadButton::Y) || PadClicked(device.pad.GetCancelPadButton());
    // This has to precede ConfirmPressed, or Y would offer an exchange instead of removing the
    // car. The return also keeps the pad's cancel button from going on to the leaving code below.
    if (removes || Pressed(ButtonKey::Fourth)) return RemoveCar();
    if (ConfirmPressed()) return OfferExchange();
    if (PrimaryPressed()) return Save();
    if (ChooseView(view)) return;
    if (!InputPressed(CommandLabel::Cancel)) return;
    // Only a changed draft is worth a question. Its answer comes back through TakeAnswer in
    // UpdateKind.
    if (draft.HasChanges())
        Ask(CreateSimpleMessageWindow(DiscardQuestion, DiscardLabels, StayButton), Request::DiscardFormation);
    else
        CloseWindow();
}

// There is no scrolling here, since DrawPlace offers only shown places to touch. The draft must
// have at least one place, or the cursor would become -1.
void FormationEditorWindow::OnCursorSet() {
    cursor = std::min(cursor, draft.CountPlaces() - 1);  // a touch may name a place of the frame before
    if (draft.IsEmptyPlace(cursor)) context.scripts.RunEventScript(ScriptId::EmptyCarPlace);
}

void FormationEditorWindow::ScrollToCursor() {
    // Moves the view no further than needed to include the cursor: for cursor 5 the first shown
    // place must lie between 2 and 5.
    firstShownPlace = std::clamp(firstShownPlace, cursor - ShownPlaces + 1, cursor);
    // Then keeps the view from running past the end: with five places it can start at 1 at most.
    // The inner max matters for trains shorter than the view, as std::clamp needs a lower bound
    // that isn't above the upper one.
    firstShownPlace = std::clamp(firstShownPlace, 0, std::max(draft.CountPlaces() - ShownPlaces, 0));
}

void FormationEditorWindow::OfferExchange() {
    // With no cars to choose from, `picked` is 0 but names no cell, and at() would throw.
    if (choices.empty()) return;
    CarTypeDefinition &present = draft.GetCarAt(cursor), &chosen = *choices.at(picked);
    // Compares addresses, so it is the same definition object that counts as the same car.
    if (&present == &chosen) return OpenChild(CreateTextNotice(SameCar));
    // The mark goes as soon as the car is offered, even if the exchange is then declined.
    chosen.isNew = false;
    Ask(CreateCarExchange({present, chosen, draft.GetCars(), cursor, draft.GetZoneKey()}),
        Request::ExchangeCar);
}

void FormationEditorWindow::TakePickedCar(std::optional<Payment> payment) {
    // Must be read before Put, which fills the place. Only a car put into an empty place moves the
    // cursor on to the last place; a swap within the train leaves it where it was.
    const bool lengthens = draft.IsEmptyPlace(cursor);
    draft.Put(cursor, *choices.at(picked), payment);
    if (lengthens) cursor = draft.CountPlaces() - 1;
    ScrollToCursor();
}

void FormationEditorWindow::RemoveCar() {
    if (draft.IsEmptyPlace(cursor)) return OpenChild(CreateTextNotice(NoCarChosen));
    draft.Remove(cursor);
    ScrollToCursor();
}

void FormationEditorWindow::Save() {
    // Save can return null. The window then closes without a notice.
    if (const vorel::Ref<TrainFormation> formation = draft.Save()) {
        OpenChild(CreateFormationNotice(*formation));
        // Car 0 is the front of the train, the place that DrawPlace gives the front mark.
        if (formation->GetCarDefinition(0).HasFlag(CarFlag::Locomotive))
            context.scripts.QueueEventScriptRequest(ScriptId::LocomotiveLeads);
    }
    CloseWindow();
}

void FormationEditorWindow::Discard() {
    // Reached from the answer to the question and from Settle, so it must not ask anything itself.
    draft.Discard();
    CloseWindow();
}

Text FormationEditorWindow::DescribeLoss() const {
    return draft.HasChanges() ? UnsavedTrain : Text();
}

// Drawing

void FormationEditorWindow::DrawKind(Graphics2D& g) {
    const int room = draft.CountFreePlaces();
    DrawTitleBar(
        g, room > 0 ? FormatLocalizedNumber(FormationEditorTitle, room) : FullTitle, TitleFlag::CloseButton);
    if (context.unlocks.IsPriceInSeason(Sale::Cars))
        DrawInterfacePicture(g, 4, 5, InterfacePicture::SaleMark);
    DrawTrack(g);
    DrawScrollArrows(g);

    DrawHeadings(g);
    if (!draft.IsEmptyPlace(cursor)) DrawValues(g);
    // Drawn after the plates because they touch this outline: it spans {5, 29, 226, 150}, and the
    // value plate ends at 140 + 39 = 179, just as the outline does.
    DrawRectColor(g, Inset(Yard, -1), Palette::Sand);

    // The present car is 50 wide and starts at 5, so with the list at 56 it keeps the same gap of
    // 1 as the cells have among themselves.
    DrawPresentCar(g, 5, 180);
    DrawList(g, 56, 180);
    if (IsTopScreen() && !choices.empty()) list->DrawCursor(g, 56, 180, picked);
    DrawButtons(g);
}

int FormationEditorWindow::GetCarFrame(int place) const {
    const bool isLocomotive = draft.GetCarAt(place).HasFlag(CarFlag::Locomotive);
    return TrainCar::FrameFor(place, draft.CountCars(), TrainDirection::UpLeft, isLocomotive);
}

void FormationEditorWindow::DrawTrack(Graphics2D& g) const {
    FillRectColor(g, Yard, {198, 209, 138});
    const DrawingGuard clip = ClipTo(g, Yard);
    // The rails stand still while the places scroll over them. Eleven pieces run from x -19 to
    // 221, beyond the left edge of the yard and up to its right one, and the clip cuts off what
    // sticks out.
    for (const int top : {49, 25})
        for (int i = 0; i < 11; ++i)
            DrawInterfacePicture(g, 24 * i - 19, top + 12 * i, InterfacePicture::EditorTrack);
    for (int place = 0; place < draft.CountPlaces(); ++place) DrawPlace(g, place);
}

void FormationEditorWindow::DrawPlace(Graphics2D& g, int place) const {
    // Negative for places scrolled out at the front: if the view starts at 2, place 1 has row -1
    // and is shifted by -43 and -22. Such places are still drawn, and the clip of DrawTrack trims
    // them.
    const int row = place - firstShownPlace;
    const DrawingGuard origin = g.PushOriginBy(PlaceStep.x * row, PlaceStep.y * row);
    const CarTypeDefinition& car = draft.GetCarAt(place);
    DrawObjectImageTile(g, 61, 85, car, GetCarFrame(place), 50);
    DrawNumberBox(g, place + 1, DigitFont::Small, 19, 65);
    if (place == cursor) {
        const int top = FindLineOf(draft.GetZoneKey()) ? 51 + LineHeadingHeight : 51;  // below the headings
        DrawPackEntryAtTime(g, 51, top + Bob(frameCount), Sheet::Cursors, CursorPicture::Pointer, 0);
    }
    if (place == 0) DrawInterfacePicture(g, 24, 72, InterfacePicture::FrontMark);
    DrawMisfitMark(g, 42, 64, GetFloorFit(car, draft.GetZoneKey()), frameCount);
    // Places outside the view get no touch region, though parts of them may be visible.
    if (row >= 0 && row < ShownPlaces)
        Touch{RegionType::HeldChoice, RegionGroup::Cursor | place}.AddTo(g, {18, 36, 40, 52});
}

void FormationEditorWindow::DrawHeadings(Graphics2D& g) const {
    // Null for a slot that has no train yet; the heading then shows the name that the next train
    // would get. `line` may be null as well, which makes the plate 13 pixels lower in height.
    const TrainFormation* formation = draft.GetFormation();
    const MapSpotDefinition* line = FindLineOf(draft.GetZoneKey());
    DrawLayeredFrame(g, {81, 29, 150, line ? 21 + LineHeadingHeight : 21}, Plate);
    DrawTrainHeading(
        g, 85, 34, formation ? formation->GetName() : context.formations.NextFormationName(), formation);
    if (line) DrawLineHeading(g, 85, 34 + LineHeadingHeight, *line);
}

void FormationEditorWindow::DrawScrollArrows(Graphics2D& g) const {
    // The arrows swing in opposite directions, two pixels across for each one down, like the slope
    // of the rails. Their touch regions stay put and send Up and Down, so they move the cursor by
    // the same path as the keys.
    const int bob = Bob(frameCount);
    DrawInterfacePicture(g, 35 - 2 * bob, 101 - bob, InterfacePicture::FormationArrows, 0);
    DrawInterfacePicture(g, 167 + 2 * bob, 69 + bob, InterfacePicture::FormationArrows, 1);
    Touch{RegionType::SilentHold,
          KeyWidgetValue(VirtualKey::Up),
          LayoutOptionPool::Get()->SetPadding(120, 5, 6, 10)}
        .AddTo(g, {35, 101, 26, 19});  // up to the second place
    Touch{RegionType::SilentHold,
          KeyWidgetValue(VirtualKey::Down),
          LayoutOptionPool::Get()->SetPadding(5, 120, 30, 4)}
        .AddTo(g, {167, 69, 32, 19});
}

void FormationEditorWindow::DrawValues(Graphics2D& g) const {
    const CarTypeDefinition& car = draft.GetCarAt(cursor);
    const int zoneKey = draft.GetZoneKey();
    DrawLayeredFrame(g, {5, 140, 150, 39}, Plate);
    if (view == ValueView::Train)
        DrawCarTypeValueLines(g, 9, 143, TrainValues::Of(draft.GetCars(), zoneKey));
    else
        DrawCarTypeValues(g, 9, 143, car, GetFloorFit(car, zoneKey));
    DrawViewTabs(g, 6, 127, view);
}

void FormationEditorWindow::DrawPresentCar(Graphics2D& g, int x, int y) const {
    CarTypeDefinition& car = draft.GetCarAt(cursor);
    DrawCellPicture(g, car, GetCarFrame(cursor), x, y, {239, 208, 83});
    DrawPackEntryAnchored(
        g, x + 25, y + 39, Sheet::Interface, InterfacePicture::CurrentMark, Anchor::HCenter);
    FinishCell(g, car, x, y);
}

void FormationEditorWindow::DrawPickerCell(Graphics2D& g, CarTypeDefinition& car, int x, int y) const {
    DrawCellPicture(g, car, ShownCarFrame, x, y, {155, 142, 105});

    DrawStockCount(g, car, x + 49, y + 11, Anchor::Right);
    // The price matters only when none is owned, so an owned car is never shaded for lack of
    // money. Shading is only a hint: OfferExchange accepts a shaded cell too.
    if (car.GetOwned() <= 0) {
        DrawAmountWithIcon(g, Currency::Money, car.GetCost(), DigitFont::Small, x + 48, y + 41);
        if (!context.wallet.CanAffordMoney(car.GetCost())) ShadeRect(g, {x, y, CarCellWidth, CarCellHeight});
    }
    // Comes after the shading, so that the misfit mark isn't darkened with the cell.
    FinishCell(g, car, x, y);
}

void FormationEditorWindow::FinishCell(Graphics2D& g, CarTypeDefinition& car, int x, int y) const {
    DrawMisfitMark(g, x + 25, y + 20, GetFloorFit(car, draft.GetZoneKey()), frameCount);
    // Written to the definition itself, which is why the const drawing methods take the car by
    // non-const reference.
    car.wasShown = true;
}

vorel::Ref<FormationEditorWindow> CreateFormationEditor(int slot) {
    return vorel::MakeRef<FormationEditorWindow>(slot);
}

}  // namespace game
