#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/data/station/ObjectKind.h"

/// What a record asks of the painter.
struct ModelOrder {
    int32_t id = 0;
    std::string model;  // a line of the model language: `bun-trolley`, `person coat=red`
    std::string place;  // of the record, as file:line
};

/// What the painter, the stages and the other tables need to know of a record of the table `objects`: a tile,
/// a fixture or something to build.
struct ObjectTraits {
    bool Has(game::ObjectFlag flag) const { return (flags & static_cast<int32_t>(flag)) != 0; }
    void Add(game::ObjectFlag flag) { flags |= static_cast<int32_t>(flag); }
    bool IsRated() const { return Has(game::ObjectFlag::HasRatings) && Has(game::ObjectFlag::InBuildMenu); }
    bool IsUsable() const {
        using enum game::ObjectKind;
        return (kind == Facility && Has(game::ObjectFlag::HasRatings)) || kind == Gate ||
               kind == TicketMachine;
    }

    game::ObjectKind kind = game::ObjectKind::Ground;
    int32_t flags = 0;
    int32_t width = 1, depth = 1;  // cells
    int32_t height = 0;
    int32_t userSlots = 0;
};

struct ObjectOrder : ModelOrder, ObjectTraits {
    bool hasPlaceForEachGender = false;
};

/// All records that have a picture. Icons are numbered in the order of these lists.
struct MapOrders {
    std::vector<ObjectOrder> objects;
    std::vector<ModelOrder> characters, cars, goods;
};
