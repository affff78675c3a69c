/*
 * Draws the map with what stands, moves and floats on it into a render layer, and puts that
 * layer's image on the screen. DrawMap takes the camera's origin and size, sorts the cells near
 * the view into two lists, queues sprites and signs, and then draws the sorted queue. With depth
 * sorting, unchanging cells go to DrawDepthPass, which is repeated only when the view or the map
 * changes. Widgets found on the way wait until RegisterWidgets. The visibility helpers rely on the
 * origin, size, cover and signs of the current pass, so they make sense only within it.
 */
#include "game/field/painting/MapPainter.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/Settings.h"
#include "game/context/packs/Sheets.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/CursorPicture.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ObjectId.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/drawing/Sprites.h"
#include "game/field/Camera.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/field/editing/PlacementPreview.h"
#include "game/field/hud/MapPanels.h"
#include "game/field/painting/AgentPainting.h"
#include "game/field/painting/EffectPainting.h"
#include "game/field/painting/ObjectOverlays.h"
#include "game/field/painting/ObjectPainting.h"
#include "game/field/painting/Sky.h"
#include "game/field/painting/TrainPainting.h"
#include "game/map/GridMap.h"
#include "game/map/cells/Facing.h"
#include "game/map/cells/ShownFloors.h"
#include "game/screens/views/MainView.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/simulation/passengers/Agent.h"
#include "library/foundation/maths/Geometry2D.h"
#include "library/foundation/maths/GridDirection.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/drawing/RenderLayer.h"

namespace game {
namespace {

using vorel::Graphics2D;
using vorel::IntPair;
using vorel::IntRect;
using vorel::RenderLayer;

constexpr vorel::ColorArgb PlainBackground(0, 140, 220), Rock(83, 70, 74);

/// How far the pictures of a cell, with the largest object and the signs over it, reach from its origin.
constexpr IntRect CellReach = {-100, -150, 260, 260};

/// Stretches a picture that is clear but for its corners, and spares the renderer the rest.
void DrawCornersOf(Graphics2D& g, const vorel::Ref<vorel::ImageTexture>& image, vorel::FloatVector2 size) {
    constexpr int Percent = 35;  // of each edge that a corner takes
    const IntPair whole = {image->GetDisplayWidth(), image->GetDisplayHeight()};
    // A picture 200 wide gives corners of 70, at 0 and at 130; the 60 between them are never
    // drawn.
    const IntPair corner = {whole.x * Percent / 100, whole.y * Percent / 100};
    const float scaleX = size.x / static_cast<float>(whole.x), scaleY = size.y / static_cast<float>(whole.y);
    for (const int x : {0, whole.x - corner.x})
        for (const int y : {0, whole.y - corner.y}) {
            const IntRect source = {x, y, corner.x, corner.y};
            const vorel::FloatRect area = source.ToFloatRect();
            g.DrawRegionScaled(
                image, {area.x * scaleX, area.y * scaleY, area.width * scaleX, area.height * scaleY}, source);
        }
}

}  // namespace

// The layer

void MapPainter::CreateMapLayer() {
    // A second call keeps the layer there is. The callbacks hold this painter, so the layer must
    // be released before the painter goes.
    if (layer) return;
    layer = RenderLayer::Create([this](Graphics2D& g, RenderLayer&) { return DrawMap(g); },
                                [this](Graphics2D& g, RenderLayer&) { DrawDepthPass(g); },
                                [this] { return GetMapLayerSize(); });
}

void MapPainter::ReleaseMapLayer() {
    // The member is emptied before the release, so nothing that runs meanwhile can reach the old
    // layer through it. Queued widgets belong to its picture and go with it.
    if (const vorel::Ref<RenderLayer> released = std::exchange(layer, nullptr)) released->Release();
    widgets.clear();
}

/// A unit of a layer has a whole number of pixels: so many units hold those of the view.
vorel::LayerSize MapPainter::GetMapLayerSize() const {
    const int pixelsPerUnit = RenderLayer::GetWindowScale();
    // Rounds up: at 2 pixels a unit, 1081 pixels need 541 units. The image may thus be slightly
    // larger than the view, which DrawMapImage allows for.
    const auto units = [&](int pixels) { return (pixels + pixelsPerUnit - 1) / pixelsPerUnit; };
    return {units(view.GetWidth()), units(view.GetHeight()), {.format = vorel::ImageFormat::Opaque}};
}

void MapPainter::Blur() {
    // A map that goes on being drawn while covered would lose the blur at its next DrawMap.
    if (layer && !drawsWhileCovered) layer->SetBlur(true);
}

vorel::ColorArgb MapPainter::GetBackground() const {
    if (!hasSkyBackground) return PlainBackground;
    const int ground = context.FirstMap().GroundFloorIndex();
    // One basement in sight is enough to show rock instead of sky.
    for (int basement = 0; basement < ground; ++basement)
        if (context.shownFloors.IsFloorShown(basement)) return Rock;
    return field.sky.GetBackground();
}

void MapPainter::DrawMapImage(Graphics2D& g) const {
    if (!layer || !layer->GetImage()) return;

    g.ClearTarget();  // spares the renderer all that lies beneath
    vorel::ImageTexture& image = *layer->GetImage();
    const vorel::FloatVector2 pixels = IntPair{view.GetWidth(), view.GetHeight()}.ToFloatVector2();
    const vorel::FloatVector2 texels = image.GetTexelsPerUnit();
    // The scale is in percent. The target is the size of the view in units, and the source is cut
    // to the texels that the view fills, which leaves out the part added by rounding up.
    const float scale = view.GetScale() / 100;
    g.DrawImageCore(
        image, {0, 0, pixels.x / scale, pixels.y / scale}, {0, 0, pixels.x / texels.x, pixels.y / texels.y});
}

vorel::Ref<vorel::ImageTexture> MapPainter::TakePicture(int side) const {
    // Without an image there is no picture, and the caller gets null.
    if (!layer || !layer->GetImage()) return nullptr;
    vorel::ImageTexture& seen = *layer->GetImage();
    const int width = seen.GetDisplayWidth(), height = seen.GetDisplayHeight(),
              part = std::min(width, height);
    const auto picture = vorel::ImageTexture::Create(part, part, seen.GetOptions());
    {
        const vorel::Ref<Graphics2D> g = picture->CreateGraphics();
        if (!g) return nullptr;
        // Cuts the largest square from the middle: of 1280 by 720 it takes 720 by 720, from x =
        // 280. The graphics end with this block, before the picture is resized.
        g->DrawRegion(layer->GetImage(), 0, 0, {(width - part) / 2, (height - part) / 2, part, part});
    }
    picture->Resize(side, side);
    return picture;
}

// Widgets

void MapPainter::QueueWidget(RegionType::Id type, const IntRect& area, int32_t value,
                             const vorel::Ref<vorel::LayoutOptions>& options) {
    if (IsPlacing(field.editor.GetMode())) return;  // a press belongs to what is carried, and to the map
    // The area is turned into view coordinates now, with the camera as it stands for this picture.
    widgets.push_back({type, field.camera.PictureToView(area), value, options});
}

void MapPainter::RegisterWidgets(Graphics2D& g) {
    for (const QueuedWidget& widget : widgets)
        MainView::DrawWidget(g, widget.type, widget.area, widget.value, widget.options);
    // Each queued widget is registered once; DrawMap fills the list anew.
    widgets.clear();
}

// What can be seen

IntPair MapPainter::GetCellOrigin(const MapCell& cell) const {
    return {origin.x + cell.GetScreenX(), origin.y + cell.GetScreenY()};
}

bool MapPainter::IsInView(const IntRect& box) const {
    return vorel::Geometry2D::RectsTouch(box, {0, 0, size.x + 1, size.y + 1});
}

bool MapPainter::CanBeSeen(int floor, const IntRect& box) const {
    // The box comes in view coordinates, while the cover works in map pixels: the origin is taken
    // off.
    return IsInView(box) && !cover.Hides(floor, {box.x - origin.x, box.y - origin.y, box.width, box.height});
}

std::optional<int> MapPainter::PlaceSign(int floor, const IntRect& box, int reach) {
    // Sight is asked first, so a hidden sign claims no place. The result is how far the sign has
    // to rise, or nothing if it must be left out.
    return CanBeSeen(floor, box) ? signs.Take(box, reach) : std::nullopt;
}

void MapPainter::Paint(int floor, const SpriteCommand& sprite) {
    // The frame at this time gives the true bounds; no frame means nothing to draw.
    const std::optional<vorel::AnimationPart> part = SampleSprite(sprite);
    if (!part) return;
    const IntRect box = {sprite.x + part->x, sprite.y + part->y, part->width, part->height};
    // Whoever queues a sign has already decided about covering floors for the whole of it. Asking
    // again for each part could tear plate and figures asunder, so here only the view counts.
    const bool isPartOfSign = sprite.order >= SignLayer;
    if (isPartOfSign ? IsInView(box) : CanBeSeen(floor, box)) sprites.AddSpriteCommand(sprite);
}

void MapPainter::PaintTracks(int floor, SpriteCommand sprite) {
    const int count = GetPackEntry(sprite.sheet, sprite.entry).GetTrackCount();
    // Begins at the track the command names and gives each further one the next order. A caller
    // must leave as many orders free as the entry has tracks.
    for (; sprite.track < count; ++sprite.track, ++sprite.order) Paint(floor, sprite);
}

// Along a row, each column lies half a cell further right and further down, so both edges of the
// view limit the range. CellReach widens it for pictures that stick out of their cell. If first
// exceeds last, the row has no cell near the view.
MapPainter::Columns MapPainter::GetColumnsNearView(int floor, int row) const {
    const GridMap& map = context.FirstMap();
    const IntPair start = origin + IsoScreenPoint(0, row) - IntPair{0, map.FloorOffsetPixels(floor)};
    // A cell reaches 160 to the right of its origin: with a start of -1000, the first column is
    // 840 / HalfCellWidth. Rounding down can only take in one too many.
    const int first = std::max({0,
                                (-start.x - CellReach.Right()) / HalfCellWidth,
                                (-start.y - CellReach.Bottom()) / HalfCellHeight});
    const int last = std::min({map.GetFloorWidth(floor) - 1,
                               (size.x - start.x - CellReach.x) / HalfCellWidth,
                               (size.y - start.y - CellReach.y) / HalfCellHeight});
    return {first, last};
}

bool MapPainter::IsNearView(const MapCell& cell) const {
    const auto [first, last] = GetColumnsNearView(cell.GetFloor(), cell.GetY());
    return cell.GetX() >= first && cell.GetX() <= last;
}

// Beyond the left and right ends of the visible part, the ground floor shows that part over again.
// This finds the cell whose picture stands in for the place, or gives back the place itself.
const MapCell& MapPainter::GetSight(const MapCell& place) const {
    const GridMap& map = context.FirstMap();
    const GridRect& town = map.GetVisibleRect();
    const int width = town.width, column = place.GetX() - town.x, y = place.GetY();
    // A width below 1 must leave here, since the remainder below divides by it.
    if (width < 1 || (column >= 0 && column < width) || place.GetFloor() != map.GroundFloorIndex())
        return place;

    // The remainder is made positive: with a town from 10 and 20 wide, place 7 is column -3, which
    // becomes 17 and so cell 27.
    const MapCell& sight = *map.GetCell(place.GetFloor(), town.x + (column % width + width) % width, y);
    if (y < town.y || y >= town.y + town.height) return sight;
    // In the station's own rows, only its street and the gardens along that go on
    const ObjectDefinition& tile = sight.CellDefinitionEx(Occupant::Excluded);
    // Compares addresses: both cells must refer to the very same definition.
    const bool isStreet = &tile == &place.CellDefinitionEx(Occupant::Excluded);
    return tile.height > 0 && (tile.kind == ObjectKind::Ground || isStreet) ? sight : place;
}

void MapPainter::RebuildCellLists() {
    earlyCells.clear();
    keptCells.clear();
    const bool keepsCells = IsDepthMode();
    // The light matters only in hours when it changes and while lighting is on.
    const bool lightChanges = field.sky.IsLightHour() && !context.settings.IsLightingOff();
    // What could look different in the next frame without a change to the map. Such cells can't be
    // kept in the depth pass, which would go on showing their old state.
    const auto changes = [&](const MapCell& cell) {
        return cell.IsAnimated() || (lightChanges && cell.GetPercentUnderSky() > 0) ||
               cell.GetTileId() == ObjectId::CrossingBarrier;
    };

    const GridMap& map = context.FirstMap();
    // Floors run from the top down, because a box is hidden by what the floors above it cover, and
    // that has to be known first.
    for (int floor = map.GetFloorCount() - 1; floor >= 0; --floor) {
        if (!context.shownFloors.IsFloorShown(floor)) continue;
        for (int y = 0; y < map.GetFloorHeight(floor); ++y) {
            const auto [first, last] = GetColumnsNearView(floor, y);
            for (int x = first; x <= last; ++x) {
                const MapCell* cell = map.GetCell(floor, x, y);
                // The question goes to the cell that GetSight returns, since its picture is the
                // one shown; the list still gets the place. Without depth sorting, every cell
                // found goes to earlyCells.
                if (cell && !cell->IsVoid())
                    (keepsCells && !changes(GetSight(*cell)) ? keptCells : earlyCells).push_back(cell);
            }
        }
    }
}

std::span<const MapCell* const> MapPainter::GetCells(CellPass pass) const {
    return pass == CellPass::EachFrame ? earlyCells : keptCells;
}

// Painting

bool MapPainter::IsDepthMode() const {
    return context.profile[ProfileInt::DepthSorting] == 1;
}

void MapPainter::BeginPass(Graphics2D& g) {
    // Both factors are percentages, so one division by 100 leaves a percentage: 200 and 150 give
    // 300.
    g.SetZoom(view.GetScale() * static_cast<float>(field.camera.GetZoom()) / 100);
    g.SetStencilClipping(false);
    g.quality = vorel::Quality::Quick;
    g.textCarrier = nullptr;  // the layer is as sharp as the screen

    const GridMap& map = context.FirstMap();
    // Both passes begin with empty cover, queue and signs. Leftovers of the other pass would hide
    // cells or draw sprites twice.
    cover.Reset(map.GetFloorCount(), map.GetMaxFloorWidth(), map.GetMaxFloorHeight());
    sprites.ClearSpriteCommands();
    signs.Clear();
}

bool MapPainter::DrawMap(Graphics2D& g) {
    const bool moves = drawsWhileCovered || field.IsTopScreen();
    // A map under another screen is drawn again only if its layer is dirty; false tells that
    // nothing was drawn.
    if (!field.HasStation() || (!moves && !layer->IsDirty())) return false;
    if (moves) layer->SetBlur(false);

    // Taken once, so that everything in this picture shares one camera position, including the
    // depth pass that reads them later.
    origin = field.camera.GetMapOrigin();
    size = field.camera.GetViewSizeInMap();
    widgets.clear();
    RebuildCellLists();
    // Must follow the rebuilding, because the number of kept cells is part of the comparison.
    UpdateKeptCells();

    g.ClearTarget(GetBackground());
    BeginPass(g);
    DrawMapContents();
    // Up to here sprites were only queued. What comes after is drawn directly and so lies over
    // them.
    DrawSprites(g);
    DrawViewOverlay(g);

    const EditMode mode = field.editor.GetMode();
    if (IsPlacing(mode)) {
        // The blink advances with the drawing, and only in this mode; other placing modes show the
        // preview without it.
        if (mode == EditMode::Place) field.editor.AdvanceBlink();
        DrawPlacementPreview(g, *this, field.editor.GetCursorCell());
    }
    field.mapPanels.Draw(g);
    DrawFocusMarker(g);
    DrawGoodsBubbles(g, context.notices, origin);
    return true;
}

void MapPainter::UpdateKeptCells() {
    // The revision covers changes to the map. The number of cells notices when some move between
    // the lists, as when the changing light begins or ends.
    const Sight sight = {
        origin.x, origin.y, field.camera.GetZoom(), context.FirstMap().GetRevision(), keptCells.size()};
    // Stores the new sight and compares the old one in a single step.
    if (std::exchange(keptFor, sight) != sight) layer->RedrawSubLayers();
}

void MapPainter::DrawDepthPass(Graphics2D& g) {
    if (!field.HasStation() || !IsDepthMode()) return;
    // Starts with an empty cover of its own, but uses the origin, size and kept cells of the last
    // DrawMap.
    BeginPass(g);
    DrawMapObjects(*this, CellPass::Kept);
    DrawSprites(g);
}

void MapPainter::DrawMapContents() {
    HighlightCursor();
    DrawMapObjects(*this, CellPass::EachFrame);
    DrawLiftCars(*this);

    // The most important signs come first, and so keep their places
    DrawRemarks(context.floatingSprites, *this);
    // Sorting settles later what lies in front. The sequence of these calls decides who claims
    // room for signs, so moving one changes which signs drop out when it is crowded.
    DrawFinds(*this);
    DrawIncomeLabels(context.income, *this);
    DrawSelectedProgress(*this);
    // Trains and passengers are left out while the editor sees through, so they don't hide what is
    // being edited.
    if (!field.editor.SeesThrough()) DrawTrains(context.fleet, *this);
    DrawCellOverlays(*this);
    if (!field.editor.SeesThrough()) DrawPassengers(*this);

    // These claim no places, so they take none from the signs above.
    DrawFloatingSprites(context.floatingSprites, *this);
    DrawTimedSprites(context.timedSprites, *this);
}

void MapPainter::DrawSprites(Graphics2D& g) {
    sprites.SortSpriteCommands();
    // With depth sorting, a sprite's order also gives its depth, which lets it mix rightly with
    // the kept cells drawn in another pass.
    sprites.DrawSpriteCommands(g, IsDepthMode() ? SpriteQueue::Depth::ByOrder : SpriteQueue::Depth::None);
    if (IsDepthMode()) SpriteQueue::StepInFront(g);
}

void MapPainter::HighlightCursor() {
    const EditMode mode = field.editor.GetMode();
    const MapCell* cell = field.editor.GetCursorCell();
    // In these modes no cell is marked here, nor when the cursor is on none.
    if (!cell || CarriesObject(mode) || mode == EditMode::Focus || mode == EditMode::Inspect ||
        mode == EditMode::CellEdit)
        return;
    // Removal marks its target even while the camera shows a cursor of its own; the other modes
    // then leave the marking to that.
    if (mode != EditMode::Remove && field.camera.IsCursorShown()) return;
    // Removing and using an item mark any cell; elsewhere only one that can be selected.
    if (mode != EditMode::Remove && mode != EditMode::UseItem && !IsSelectableCell(context, cell)) return;

    if (!cell->GetOccupant()) return HighlightCell(*cell);
    // An object is marked as a whole, whichever of its cells the cursor is on.
    for (const MapCell* part : cell->GetOccupant()->GetFootprint()) HighlightCell(*part);
}

/// On the floor, with a rim on the floor around it: most shops cover their own.
void MapPainter::HighlightCell(const MapCell& cell) {
    const MapCell& anchor = cell.GetAnchorCell();
    // Goes over the object, by the draw key of its anchor, so that no part of it covers the mark
    // on its other cells.
    if (field.editor.GetMode() == EditMode::Remove)
        return MarkCell(cell, CellMarker::Remove, anchor.GetDrawKey() + CellOrder::Topmost);

    MarkCell(cell, CellMarker::Cursor, cell.GetDrawKey() + CellOrder::FloorMark);
    const auto getHeight = [](const MapCell& ground) {
        return ground.CellDefinitionEx(Occupant::Excluded).height;
    };
    for (int side = 0; side < vorel::GridDirection::Count; ++side) {
        const MapCell* beside = context.FirstMap().GetNeighbourCell(cell, side);
        // Cells of the same object share an anchor and get no rim between them. A neighbour at
        // another height is skipped, as its floor wouldn't meet this one. The rim is the
        // neighbour's own edge, hence the opposite side.
        if (beside && &beside->GetAnchorCell() != &anchor && getHeight(*beside) == getHeight(cell))
            MarkCell(
                *beside, CellMarker::FirstRim + Opposite(side), beside->GetDrawKey() + CellOrder::FloorMark);
    }
}

void MapPainter::MarkCell(const MapCell& cell, int marker, int32_t order) {
    const IntPair place = GetCellOrigin(cell);
    sprites.AddSpriteCommand({.sheet = Sheet::Cursors,
                              .entry = CursorPicture::CellMarker,
                              .order = order,
                              .x = place.x,
                              .y = place.y - cell.CellDefinitionEx(Occupant::Excluded).height,
                              .time = marker});
}

void MapPainter::DrawViewOverlay(Graphics2D& g) const {
    if (context.settings.IsLightingOff()) return;
    // The graphics still carry the zoom of the pass, so the size is in map units. The 4 extra let
    // the picture reach past the right and lower edges.
    DrawCornersOf(g,
                  SampleAnimationImage(GetPackEntry(Sheet::Cursors, CursorPicture::Vignette), 0),
                  (size + IntPair{4, 4}).ToFloatVector2());
}

void MapPainter::DrawFocusMarker(Graphics2D& g) const {
    const EditMode mode = field.editor.GetMode();
    const vorel::Ref<Agent> agent = field.camera.GetFocusAgent();
    // The marker is shown while the camera truly follows someone and nothing else claims the
    // pointer: no screen on top, no object carried, no removal.
    if (!agent || !field.camera.IsFollowing() || !field.IsTopScreen() || CarriesObject(mode) ||
        mode == EditMode::Remove)
        return;
    const IntPair feet = origin + agent->GetFeet();
    DrawInterfacePicture(g, feet.x, feet.y - 40, InterfacePicture::PointerDown);
}

}  // namespace game
