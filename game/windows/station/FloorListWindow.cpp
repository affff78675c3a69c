#include "game/windows/station/FloorListWindow.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/station/StageDefinition.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/building/PlaceSearch.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/station/AreaMethodChoiceWindow.h"
#include "game/windows/station/LandDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text OpenTitle = u"Open a floor", PickTitle = u"Choose a floor";
constexpr Text OpenAction = u"Open", OutOfReach = u"Not yet";
constexpr Text Prices = u"Floor: {0}<br>First area: {1}";
constexpr Text OpenPrompt = u"Open {0}?", PickPrompt = u"Use it on {0}?";
constexpr Text InTheWayOfStairs = u"In the way of stairs: {0}";
constexpr Text NoRoomForStairs = u"There's no room for stairs.";
constexpr Text AllOpen = u"Every floor is open.", CannotOpen = u"Choose a closed floor next to an open one.";
constexpr Text CannotPick = u"Choose an open floor.";
constexpr int32_t FloorListYes = 0;
constexpr int FirstArea = 0;

struct FloorListRowLook {
    ColorArgb frame[2];
    ColorArgb ink;
};
constexpr EnumArray<FloorState, FloorListRowLook, 3> RowLooks = {
    {{Palette::Linen, Palette::Linen}, Palette::Faint},
    {{Palette::Sand, Palette::Parchment}, Palette::Quiet},
    {{Palette::BrassShade, Palette::BrassLight}, Palette::Ink},
};

/// The times of `PanelPicture::FloorStrip`.
enum class Strip { Upper, Ground, Basement, Hoarding };

void DrawStrip(Graphics2D& g, Strip strip, int y) {
    DrawPanelPicture(g, 119, y, PanelPicture::FloorStrip, ToIndex(strip));
}

Text DescribePrices(const GridMap& map) {
    return FormatLocalized(Prices,
                           FormatMoney(ComputeFloorPrice(map)) + u"\t" + FormatMoney(ComputeAreaPrice(map)));
}

/// What would have to go for stairs to the floor. Empty when they have room.
Text DescribeMissingWay(GameContext& context, int floor) {
    const std::optional<PossiblePlace> way = FindWayToClosedFloor(context, floor);
    if (way && way->inTheWay.empty()) return u"";
    return way ? FormatLocalized(InTheWayOfStairs, ListNames(way->inTheWay)) : Localize(NoRoomForStairs);
}

Strip GetStripOf(const GridMap& map, int floor) {
    if (map.IsBasementIndex(floor)) return Strip::Basement;
    return floor == map.GroundFloorIndex() ? Strip::Ground : Strip::Upper;
}

}  // namespace

FloorListWindow::FloorListWindow(FloorListMode mode)
    : GameWindow(WindowKind::FloorList),
      mode(mode),
      map(context.FirstMap()),
      floorCount(map.StageFloorSpan()) {}

bool FloorListWindow::CanBeChosen(int floor) const {
    return mode == FloorListMode::Open ? CanOpenFloor(context, floor) : map.IsFloorOpen(floor);
}

bool FloorListWindow::HasNothingToOpen() const {
    return mode == FloorListMode::Open && ListFloorsWithinReach(map).empty();
}

void FloorListWindow::StartKind() {
    for (int row = 0; row < floorCount; ++row)
        if (CanBeChosen(GetFloorOfRow(row))) cursor = row;  // the lowest
    if (mode == FloorListMode::Open) context.scripts.RunEventScript(ScriptId::FloorList);
}

void FloorListWindow::UpdateKind() {
    if (const auto answer = TakeAnswer(); answer && answer->button == FloorListYes)
        return OpenChild(CreateAreaMethodChoice(GetChosenFloor(), FirstArea, Opens::AreaAndFloor));
    CycleUpDown(cursor, floorCount);
    if (ConfirmPressed())
        Choose();
    else if (BackPressed())
        CloseWindow(mode == FloorListMode::Pick ? NonePicked : Cancelled);
}

void FloorListWindow::Choose() {
    if (!CanBeChosen(GetChosenFloor())) return;
    if (mode == FloorListMode::Pick) return CloseWindow(Picked);
    const Text missingWay = DescribeMissingWay(context, GetChosenFloor());
    // There is no room for both, and the price comes once more
    const Text terms = missingWay.IsEmpty() ? DescribePrices(map) : missingWay;
    Ask(CreateSimpleMessageWindow(DescribeChoice() + u"<br>" + terms, YesNoLabels, NoButton, OpenTitle));
}

// Drawing

void FloorListWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, mode == FloorListMode::Open ? OpenTitle : PickTitle);
    for (int row = 0; row < floorCount; ++row) DrawRow(g, row);
    DrawFooter(g);
}

void FloorListWindow::DrawRow(Graphics2D& g, int row) const {
    const int floor = GetFloorOfRow(row), y = 31 + 27 * row;
    const FloorState state = map.GetFloorState(floor);
    const IntRect box = {14, y - 1, 208, 26};
    DrawLayeredFrame(g, box, RowLooks[state].frame);
    if (state == FloorState::Missing) return;

    if (state == FloorState::Open) {
        DrawStrip(g, GetStripOf(map, floor), y);
    } else if (CanBeChosen(floor)) {
        DrawStrip(g, Strip::Hoarding, y);
        DrawTextOutlined(g, OpenAction, 119, y + 11, Anchor::Center, Palette::Ink, Palette::White);
        DrawInterfacePicture(g, 198, y + 1, InterfacePicture::OpenFloor);
    } else if (mode == FloorListMode::Open) {
        DrawTextInBoxColoured(g, OutOfReach, box, Anchor::Center, Palette::Disabled);
    }
    DrawTextColoured(g, FloorLabel(map, floor), 39, y + 6, Anchor::HCenter, RowLooks[state].ink);
    if (CanBeChosen(floor)) MainView::DrawWidget(g, RegionType::GridCell, box, RegionGroup::Cursor | row);
    if (row == cursor && !HasNothingToOpen()) DrawCursorOnTop(g, 12, y + 11);
}

void FloorListWindow::DrawFooter(Graphics2D& g) const {
    if (mode == FloorListMode::Pick || HasNothingToOpen()) {
        DrawLandFooter(g, 166, map.GetStageDefinition().name, false, DescribeChoice());
    } else {
        const bool isTooDear = !context.wallet.CanAffordMoney(PriceOfArea(context, Opens::AreaAndFloor));
        DrawLandFooter(g, 166, DescribePrices(map), isTooDear, DescribeChoice());
    }
    DrawImageTile(g, 22, 197, PanelPicture::StandRight, frameCount, PanelImage::Porter);
    DrawImageTile(g, 214, 197, PanelPicture::StandLeft, frameCount, PanelImage::Porter);
}

Text FloorListWindow::DescribeChoice() const {
    if (HasNothingToOpen()) return AllOpen;
    const bool opens = mode == FloorListMode::Open;
    if (!CanBeChosen(GetChosenFloor())) return opens ? CannotOpen : CannotPick;
    return FormatLocalized(opens ? OpenPrompt : PickPrompt, FloorCaption(GetChosenFloor()));
}

vorel::Ref<FloorListWindow> CreateFloorList(FloorListMode mode) {
    return std::make_shared<FloorListWindow>(mode);
}

}  // namespace game
