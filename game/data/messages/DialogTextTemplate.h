#pragma once

#include <cstdint>

#include "game/data/tables/DataRecord.h"
#include "library/foundation/text/Text.h"

namespace game {

/// What somebody says.
struct DialogTextTemplate : DataRecord {
    void Parse(TokenReader& reader) override;

    int32_t speaker = 0;  // a character
    vorel::Text text;     // '|' separates its pages
};

}  // namespace game
