#pragma once

#include <cstdint>
#include <string>
#include <vector>

/// What a record asks of the painter.
struct ModelOrder {
    int32_t id = 0;
    std::string model;  // a line of the model language: `bun-trolley`, `person coat=red`
    std::string place;  // of the record, as file:line
};

/// A record of the table `objects`: a tile, a fixture or something to build.
struct ObjectOrder : ModelOrder {
    int32_t kind = 0, flags = 0;   // as the table stores them
    int32_t width = 1, depth = 1;  // cells
    int32_t height = 0;
    int32_t userSlots = 0;
};

/// All records that have a picture. Icons are numbered in the order of these lists.
struct MapOrders {
    std::vector<ObjectOrder> objects;
    std::vector<ModelOrder> characters, cars, goods;
};
