#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "tools/PackWriter.h"
#include "tools/painter/MapOrders.h"

namespace painter {
class Studio;
}

/// The columns of the tables that only the painter knows, by the ids of the records.
struct MapPictures {
    struct Object {
        int32_t animation = 0;
        int32_t glowAnimation = -1;
        int32_t frameCount = 1;  // rotations and variants are below it
    };
    struct Character {
        int32_t image = 0, icon = 0;
    };
    struct Car {
        int32_t bodyAnimation = 0, bodyImage = 0, litImage = -1;
        int32_t iconColumn = 0, iconRow = 0;
        std::array<std::vector<std::array<int32_t, 2>>, 3> doorLayouts;  // by frame: x and y of each door
    };

    std::map<int32_t, Object> objects;
    std::map<int32_t, Character> characters;
    std::map<int32_t, Car> cars;
    std::map<int32_t, int32_t> goodsIcons;
};

/// Paints the packs of the map from the models that the records name: `objects` with `objects-summer`,
/// `objects-autumn` and `objects-winter`, `characters`, `props` and `trains`.
class MapPacks {
public:
    explicit MapPacks(painter::Studio& studio) : studio(studio) {}

    /// Once. Ends the build with the faults of all models. The model of a stair's upper end is not looked at.
    MapPictures Paint(const MapOrders& newOrders);

    /// Both are empty until it has painted.
    const MapOrders& Orders() const { return orders; }
    const std::map<std::string, PackWriter>& Packs() const { return packs; }

private:
    painter::Studio& studio;
    MapOrders orders;
    std::map<std::string, PackWriter> packs;  // by their names
};
