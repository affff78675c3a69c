#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "game/field/painting/FloorCover.h"
#include "game/field/painting/SignPlaces.h"
#include "game/field/painting/SpriteQueue.h"
#include "game/screens/views/RegionType.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/values/Ref.h"

namespace vorel {
class Graphics2D;
class ImageTexture;
class InputEvents;
struct LayerSize;
struct LayoutOptions;
class RenderLayer;
}  // namespace vorel

namespace game {

class FieldScreen;
class GameContext;
class MapCell;

/// What is added to a cell's draw key, from the back to the front. People and cars take the room between
/// `Object` and `ObjectInFront` by how far down the cell they are.
namespace CellOrder {
enum : int32_t {
    Tile = 0,
    FloorMark = 1,  // queued before the walls
    BackWall = 1,
    Object = 2,
    MiddleBalustrade = 500,
    ObjectInFront = 992,  // seen from behind: it covers its users
    Sign = 993,           // and up, among the signs
    NearBalustrade = 996,
    FrontBorder = 997,
    FrontFence = 998,
    Topmost = 999,
};
}  // namespace CellOrder

/// With the setting `DepthSorting`, cells on which nothing changes are kept from frame to frame.
enum class CellPass { EachFrame, Kept };

/// Paints the station into a layer that has the window's own pixels, once a frame and before the screens are
/// drawn. Places in that picture count map pixels from the view's corner.
class MapPainter {
public:
    MapPainter(FieldScreen& field, GameContext& context, const vorel::InputEvents& view)
        : field(field), context(context), view(view) {}
    ~MapPainter() { ReleaseMapLayer(); }
    MapPainter(const MapPainter&) = delete;
    MapPainter& operator=(const MapPainter&) = delete;

    // The layer
    void CreateMapLayer();
    void ReleaseMapLayer();
    void InvalidateMapCache() { keptFor.reset(); }
    /// Until the map moves again.
    void Blur();
    void SetDrawsWhileCovered(bool on) { drawsWhileCovered = on; }

    // For the screen's drawing
    void DrawMapImage(vorel::Graphics2D& g) const;
    void RegisterWidgets(vorel::Graphics2D& g);

    /// The middle of what the player sees, as a square of so many pixels. Null without a window.
    vorel::Ref<vorel::ImageTexture> TakePicture(int side) const;

    // For those who paint
    vorel::IntPair GetOrigin() const { return origin; }  // where the map's lies in the picture
    vorel::IntPair GetCellOrigin(const MapCell& cell) const;
    vorel::IntPair GetSize() const { return size; }
    bool IsInView(const vorel::IntRect& box) const;
    /// Of the floors that are shown, from the top one down: those whose pictures can reach into the view.
    std::span<const MapCell* const> GetCells(CellPass pass) const;
    bool IsNearView(const MapCell& cell) const;
    /// What is shown there. Beside the town, whose outer columns the map only repeats, that is the whole town
    /// once more.
    const MapCell& GetSight(const MapCell& place) const;
    /// Queues a sprite of that floor, unless it lies outside the view or beneath another floor. A sign is
    /// shown whole or not at all, so whoever paints one asks `CanBeSeen` for all its parts together.
    void Paint(int floor, const SpriteCommand& sprite);
    bool CanBeSeen(int floor, const vorel::IntRect& box) const;
    /// By how much a sign there must rise to be free, `reach` at most. Nothing: it is out of sight, or has no
    /// room.
    std::optional<int> PlaceSign(int floor, const vorel::IntRect& box, int reach = 0);
    /// All tracks of its animation, each one order nearer.
    void PaintTracks(int floor, SpriteCommand sprite);
    /// Makes an area of the picture touchable.
    void QueueWidget(RegionType::Id type, const vorel::IntRect& area, int32_t value,
                     const vorel::Ref<vorel::LayoutOptions>& options = nullptr);

    FieldScreen& field;
    GameContext& context;
    SpriteQueue sprites;
    FloorCover cover;
    SignPlaces signs;

    // For developers
    bool hasSkyBackground = true;
    bool showsAgentNumbers = false;

private:
    struct QueuedWidget {
        RegionType::Id type;
        vorel::IntRect area;  // in the view
        int32_t value;
        vorel::Ref<vorel::LayoutOptions> options;
    };
    /// What the kept cells were painted for.
    struct Sight {
        int x, y, zoom;
        uint32_t mapRevision;
        size_t cellCount;

        friend bool operator==(Sight, Sight) = default;
    };
    struct Columns {
        int first, last;
    };

    vorel::LayerSize GetMapLayerSize() const;
    vorel::ColorArgb GetBackground() const;
    bool DrawMap(vorel::Graphics2D& g);
    void DrawDepthPass(vorel::Graphics2D& g);
    void BeginPass(vorel::Graphics2D& g);
    bool IsDepthMode() const;
    void UpdateKeptCells();
    Columns GetColumnsNearView(int floor, int row) const;
    void RebuildCellLists();
    void HighlightCursor();
    void HighlightCell(const MapCell& cell);
    void MarkCell(const MapCell& cell, int marker, int32_t order);
    void DrawMapContents();
    void DrawSprites(vorel::Graphics2D& g);
    void DrawViewOverlay(vorel::Graphics2D& g) const;
    void DrawFocusMarker(vorel::Graphics2D& g) const;

    const vorel::InputEvents& view;
    vorel::Ref<vorel::RenderLayer> layer;
    bool drawsWhileCovered = false;
    std::optional<Sight> keptFor;

    vorel::IntPair origin, size;  // map pixels
    std::vector<const MapCell*> earlyCells, keptCells;
    std::vector<QueuedWidget> widgets;
};

}  // namespace game
