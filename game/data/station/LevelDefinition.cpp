#include "game/data/station/LevelDefinition.h"

#include "game/data/tables/TokenReader.h"

namespace game {

void LevelDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    reader.Skip();
    pointsToNext = reader.NextIntArray();
    flags = reader.NextInt();
    reader.Skip();
}

}  // namespace game
