#pragma once

#include <array>
#include <cstdint>

#include "game/map/cells/GridRect.h"
#include "library/foundation/maths/Vectors.h"

namespace game {

class GridMap;
class MapCell;
struct ObjectDefinition;

enum class LinkType : int32_t { Stairs = 0, Door = 1, Lift = 2 };

/// Through a door, `Up` leads from its own cell to the one beside it.
enum class LinkWay : uint8_t { Up = 0, Down = 2 };

enum class RideEnd { Start, End };

/// A passage between two walk regions: stairs, steps, or one storey of a lift. It is a value: a passenger's
/// copy stays good when the object has gone. Its four cells are never null.
struct FacingAnchor {
    using ByFacing = std::array<vorel::IntPair, 4>;

    // In cells, from the entry cell
    static constexpr ByFacing ClimbApproachOffsets{{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}};
    static constexpr ByFacing DescendApproachOffsets{{{0, 1}, {-1, 0}, {0, -1}, {1, 0}}};
    // In pixels, from the centre of the exit cell
    static constexpr ByFacing ClimbExitPixelOffsets{{{-22, 4}, {-8, -11}, {22, -4}, {8, 11}}};
    static constexpr ByFacing DescendExitPixelOffsets{{{15, 4}, {7, 11}, {-22, 4}, {-7, -11}}};

    LinkType linkType = LinkType::Stairs;
    CellPosition position;  // of the object's anchor
    int32_t facing = 0;     // 0 to 3
    int32_t definitionId = 0;
    MapCell* lowerEntryCell = nullptr;
    MapCell* upperExitCell = nullptr;
    MapCell* upperEntryCell = nullptr;
    MapCell* lowerExitCell = nullptr;

    ObjectDefinition& GetDefinition() const;
    MapCell& GetEntryCell(LinkWay way) const {
        return way == LinkWay::Up ? *lowerEntryCell : *upperEntryCell;
    }
    MapCell& GetExitCell(LinkWay way) const { return way == LinkWay::Up ? *upperExitCell : *lowerExitCell; }

    // A ride on an escalator runs between two points, each the use point plus the anchor offset

    MapCell& GetUseCell(LinkWay way, RideEnd end) const;
    vorel::IntPair GetUseScreenPoint(LinkWay way, RideEnd end) const;
    static vorel::IntPair GetAnchorOffset(int facing, LinkWay way, RideEnd end,
                                          const ObjectDefinition& definition);

    void Write(vorel::OutputStream& output) const;
    /// A cell that the map doesn't have is an error.
    void Read(vorel::InputStream& input, const GridMap& map);
};

/// One leg of a route through several regions.
struct FacingAnchorEntry {
    FacingAnchor anchor;
    LinkWay way = LinkWay::Up;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input, const GridMap& map);
};

}  // namespace game
