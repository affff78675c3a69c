#include "game/field/hud/HudButtons.h"

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/Mark.h"
#include "game/data/ids/Pose.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/Sprites.h"
#include "game/drawing/TextDrawing.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/MapPointer.h"
#include "game/field/editing/Editor.h"
#include "game/field/hud/HudPanels.h"
#include "game/field/hud/MonthReport.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/screens/views/Keys.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/foundation/program/GameConfig.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {
namespace {

namespace Anchor = vorel::Anchor;
using vorel::Graphics2D;

void DrawZoomReadout(Graphics2D& g, FieldScreen& field) {
    if (!field.pointer.HasJustZoomed()) return;
    field.pointer.EndZooming();
    ShadeRect(g, {0, 14, 32, 14});
    DrawTextColoured(g, FormatNumber(field.camera.GetZoom()) + u"%", 32, 15, Anchor::Right, Palette::White);
}

void DrawCellInfo(Graphics2D& g, const MapCell& cell) {
    const vorel::DrawingGuard font = g.PushFontSize(10);
    const vorel::Text line = u"floor " + FormatNumber(cell.GetFloor()) + u", " + FormatNumber(cell.GetX()) +
                             u", " + FormatNumber(cell.GetY()) + u": " + FormatNumber(cell.GetTileId()) +
                             u" " + cell.CellDefinition().name;
    DrawTextOutlined(g, line, 0, GetViewSize().y - 20, Anchor::LeftTop);
}

}  // namespace

void DrawSpecialPassengerButton(Graphics2D& g, const FieldScreen& field) {
    const GridMap& map = GameContext::Instance().FirstMap();
    const Agent* guest = field.IsPlaying() ? FindFlaggedAgent(map) : nullptr;
    if (!guest) return;

    const int right = GetViewSize().x;
    const vorel::IntRect area = {right - 40, 98 + (map.GetFloorCount() + 1) * GetFloorBadgePitch(), 40, 26};
    DrawPackEntryAnchored(g, right, area.y, Sheet::Marks, Mark::GuestButton, Anchor::Right);
    if (!field.monthReport.IsOpen()) DrawPadPrompt(g, right - 5, area.y, PadButton::Y);
    {
        const vorel::DrawingGuard head = ClipTo(g, {area.x, area.y, area.width, 23});
        DrawCompositeSpriteOf(g,
                              right - 9,
                              area.y + 28,
                              Pose::Stand + vorel::GridDirection::Down,
                              0,
                              guest->GetTypeDefinition());
    }
    MainView::DrawBoxWidget(
        g,
        HudButton::FindGuest,
        area,
        {.sheet = Sheet::Marks, .animation = Mark::GuestButton, .margins = {10, 0, 0, 10}});
}

void DrawOverlayToggleButton(Graphics2D& g, const FieldScreen& field) {
    if (!field.IsTopScreen() || !IsBuilding(field.editor.GetMode())) return;

    constexpr vorel::IntRect Area = {8, 8, 32, 32};
    const int time = field.editor.IsSeeThroughOn() ? 1 : 0;
    DrawPackEntryAtTime(g, Area.x, Area.y, Sheet::Cursors, CursorPicture::SeeThroughButton, time);
    DrawPadPrompt(g, Area.x, Area.y, PadButton::LeftTrigger);
    MainView::DrawBoxWidget(
        g,
        HudButton::HideTrains,
        Area,
        {.sheet = Sheet::Cursors, .animation = CursorPicture::SeeThroughButton, .time = time});
}

void DrawDeveloperOverlays(Graphics2D& g, FieldScreen& field) {
    if (!vorel::GameConfig::DevelopmentMode || vorel::GameConfig::SuppressDebugDisplay) return;
    DrawZoomReadout(g, field);
    if (const MapCell* cell = field.pointer.GetPressedCell(); cell && field.showsCellInfo)
        DrawCellInfo(g, *cell);
}

}  // namespace game
