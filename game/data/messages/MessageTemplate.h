#pragma once

#include <cstdint>

#include "game/data/tables/DataRecord.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class TemplateLayout : int32_t {
    Cheer,
    Gloom,
    Portrait,
    Gift,
    ObjectOffer,
    Introduction,
    Celebration,
    ObjectLevel,
    Stage,
    Object,
    Car,
    CarBackdrop,
    Reward,
    StaffPortrait,
    GoodsReveal,
    WalkOn,
};
inline constexpr int TemplateLayoutCount = 16;

/// An illustrated message.
struct MessageTemplate : DataRecord {
    void Parse(TokenReader& reader) override;

    TemplateLayout layout = TemplateLayout::Cheer;
    vorel::Text title;
    vorel::Text body;
    bool framed = true;
};

}  // namespace game
