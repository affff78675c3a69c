#pragma once

#include <cstdint>
#include <vector>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GridMap;
class MapCell;

/// The cells that the building of a site covers.
struct PlacedPartRecord {
    int32_t anchorKey = 0;  // the site's index
    int32_t floor = 0;
    std::vector<MapCell*> cells;  // row by row

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input, const GridMap& map);
};

}  // namespace game
