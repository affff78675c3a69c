#include "game/field/hud/SelectionPanel.h"

#include <algorithm>
#include <span>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelPicture.h"
#include "game/drawing/FrameDraw.h"
#include "game/drawing/KeptText.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/HudLayout.h"
#include "game/field/hud/MonthReport.h"
#include "game/field/hud/PriceDrawing.h"
#include "game/map/GridMap.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/station/ObjectDetailWindow.h"
#include "library/device/canvas/DeviceCanvas.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;
using vorel::Text;

constexpr Text SerialNumber = u"No. {0}";
constexpr Text VisitsText = u"Visits {0}";

constexpr int SelectionPanelHeight = 29;
constexpr int SlideFrames = 5;
constexpr int TextLeft = 39, FirstRow = 4, SecondRow = 16;
constexpr int MoveButtonTime = 2, DetailButtonTime = 1;

/// One for each shelf; lit where goods lie.
void DrawShelves(Graphics2D& g, int count, std::span<const int32_t> goods = {}) {
    for (int shelf = 0; shelf < count; ++shelf) {
        const bool isFilled = shelf < std::ssize(goods) && goods[shelf] != RatedMapObject::NoGoods;
        DrawInterfacePicture(g, 106 + 10 * shelf, SecondRow + 1, InterfacePicture::SlotPip, isFilled ? 1 : 0);
    }
}

/// They get their numbers once they are open.
int CountUnnumbered(const GridMap& map, const ObjectDefinition& definition) {
    return CountWhere(map.GetPlacedObjects(), [&](const vorel::Ref<RatedMapObject>& object) {
        return &object->GetDefinition() == &definition && object->GetSerialNumber() == 0;
    });
}

void DrawButton(Graphics2D& g, int x, int time, uint32_t key) {
    DrawPanelPicture(g, x, 2, PanelPicture::SelectionButton, time);
    MainView::DrawWidget(g,
                         RegionType::Button,
                         {x, 2, 29, 14},
                         KeyWidgetValue(key),
                         vorel::LayoutOptionPool::Get()->SetPadding(30, 30, 10, 13));
}

}  // namespace

// The selection

void SelectionPanel::SelectCell(MapCell& cell) {
    selectedCell = &cell;
    ticking = true;
}

void SelectionPanel::ResetSelection() {
    ClearSelection();
    ticking = true;
}

void SelectionPanel::ClearSelection() {
    End();
    frames = 0;
}

void SelectionPanel::End() {
    selectedCell = nullptr;
    ticking = false;
}

RatedMapObject* SelectionPanel::FindSelectedObject() const {
    return selectedCell ? selectedCell->GetOccupant() : nullptr;
}

bool SelectionPanel::CanActOn(const MapCell* cell) const {
    return cell && cell == selectedCell && cell->GetOccupant() && frames > 0 && !HasTimedOut() &&
           !field.monthReport.IsOpen();
}

void SelectionPanel::Prolong() {
    frames = HasTimedOut() ? 0 : std::min(frames, ShownFrames / 2);
}

void SelectionPanel::Tick() {
    if (ticking) UpdateSelection();
}

void SelectionPanel::UpdateSelection() {
    const EditMode mode = field.editor.GetMode();
    if (!IsPlacing(mode) && (!FindSelectedObject() || HandleButtons())) return End();
    const int32_t frame = field.GetFrameCounter();  // at fast speed, several steps share one
    if (std::exchange(countedFrame, frame) != frame) frames = std::min(frames + 1, ShownFrames);
    if (HasTimedOut() && !CarriesObject(mode)) End();
}

bool SelectionPanel::HandleButtons() {
    if (device.keys.KeyPressed(ButtonKey::Fourth) && !selectedCell->HasDefinitionFlag(ObjectFlag::Permanent))
        RemoveAt(context, selectedCell);
    else if (device.keys.KeyPressed(ButtonKey::Secondary) &&
             selectedCell->HasDefinitionFlag(ObjectFlag::InBuildMenu))
        OpenDetails();
    else
        return false;
    return true;
}

void SelectionPanel::OpenDetails() {
    field.OpenChild(CreateObjectDetailForCell(*selectedCell));
    End();
}

// The bar

int SelectionPanel::GetSelectionPanelOffset() const {
    constexpr int LeavesAt = ShownFrames - SlideFrames;
    if (frames < LeavesAt || IsPlacing(field.editor.GetMode()))
        return vorel::IntCurveMath::EaseValue(0, -SelectionPanelHeight, SlideFrames, frames, 80);
    return vorel::IntCurveMath::EaseValue(-SelectionPanelHeight, 0, SlideFrames, frames - LeavesAt, 80);
}

bool SelectionPanel::IsSelectionPanelShown() const {
    const EditMode mode = field.editor.GetMode();
    return (selectedCell || mode == EditMode::Place || mode == EditMode::PlaceLine) && !HasTimedOut();
}

void SelectionPanel::DrawSelectionPanel(Graphics2D& g) const {
    const EditMode mode = field.editor.GetMode();
    const RatedMapObject* object = FindSelectedObject();
    if ((!object && !IsPlacing(mode)) || (field.monthReport.IsOpen() && mode == EditMode::Play)) return;

    const vorel::DrawingGuard origin =
        g.PushOrigin(static_cast<float>(GetHudColumnLeft()),
                     static_cast<float>(GetViewSize().y + GetSelectionPanelOffset()));
    const vorel::DrawingGuard font = g.PushFontSize(10);
    DrawLayeredFrame(g, {0, 0, HudColumnWidth, SelectionPanelHeight}, Palette::MessageBody);
    if (!object) return DrawObjectToPlace(g);
    if (mode == EditMode::Play) DrawButtons(g);
    DrawPlacedObject(g, *object);
}

void SelectionPanel::DrawButtons(Graphics2D& g) const {
    const bool hasPrompts = !HasTimedOut() && field.IsTopScreen();
    if (CanBeMoved(*FindSelectedObject())) {
        DrawButton(g, 3, MoveButtonTime, vorel::VirtualKey::Soft3);
        if (hasPrompts) DrawPadPrompt(g, 0, 2, PadButton::LeftTrigger);
    }
    if (selectedCell->HasDefinitionFlag(ObjectFlag::InBuildMenu)) {
        DrawButton(g, 206, DetailButtonTime, ButtonKey::Secondary);
        if (hasPrompts) DrawPadPrompt(g, 238, 2, PadButton::A);
    }
}

void SelectionPanel::DrawHeading(Graphics2D& g, int floor, const ObjectDefinition& definition,
                                 int number) const {
    static KeptText<int, int> floorLabel;  // also with the ground floor, which is that of the station
    static KeptText<int> serialNumber;
    const GridMap& map = context.FirstMap();
    const auto makeLabel = [&](int, int) { return FloorLabel(map, floor); };
    const auto makeNumber = [](int shown) {  // it has none while it is being built
        return shown == 0 ? Text(u"") : FormatLocalizedNumber(SerialNumber, shown);
    };
    int x = TextLeft;
    for (const Text& word : {floorLabel.Get(makeLabel, floor, map.GroundFloorIndex()),
                             definition.name,
                             serialNumber.Get(makeNumber, number)}) {
        DrawTextColoured(g, word, x, FirstRow, Anchor::LeftTop, Palette::Ink);
        x += TextWidth(g, word) + 8;
    }
}

void SelectionPanel::DrawPlacedObject(Graphics2D& g, const RatedMapObject& object) const {
    DrawHeading(g, selectedCell->GetFloor(), object.GetDefinition(), object.GetSerialNumber());
    static KeptText<int64_t> visits;
    const auto makeVisits = [](int64_t count) { return FormatLocalizedNumber(VisitsText, count); };
    if (object.CountsUses())
        DrawTextColoured(g,
                         visits.Get(makeVisits, object.GetUseCount()),
                         TextLeft,
                         SecondRow,
                         Anchor::LeftTop,
                         Palette::Ink);
    DrawShelves(g, object.ComputeShelves(), object.GetGoodsSlots());
}

void SelectionPanel::DrawObjectToPlace(Graphics2D& g) const {
    const Editor& editor = field.editor;
    const ObjectDefinition& definition = editor.GetPlacedDefinition();
    const MapCell* cell = editor.GetCursorCell();
    DrawHeading(g,
                cell ? cell->GetFloor() : context.FirstMap().GroundFloorIndex(),
                definition,
                definition.builtCount + CountUnnumbered(context.FirstMap(), definition) + 1);

    const int count = std::max(static_cast<int>(editor.GetLineCells().size()), 1);
    const int64_t price = GetPlacementPrice(context, definition.id, count);
    DrawCoins(g, price, GetPriceFont(price, PriceGround::Light), TextLeft, SecondRow - 2);
    DrawShelves(g, definition.GetBaseRating(Rating::Shelves));
}

}  // namespace game
