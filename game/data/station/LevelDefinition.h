#pragma once

#include <cstdint>
#include <vector>

#include "game/data/tables/DataRecord.h"

namespace game {

enum class LevelFlag : int32_t { GrowsTown = 1, GrowsSites = 2 };

/// How a level of the station ends: the record at L - 1 tells it for level L.
struct LevelDefinition : FlaggedRecord<LevelFlag> {
    void Parse(TokenReader& reader) override;

    std::vector<int32_t> pointsToNext;  // by stage: points in all
};

}  // namespace game
