#pragma once

#include <vector>

#include "game/context/GameContext.h"
#include "game/data/tables/MasterDataTables.h"

namespace game {

/// The records of a table that pass a test.
template <typename Record>
std::vector<Record*> Select(Table<Record>& table, auto&& test) {
    std::vector<Record*> selected;
    for (Record& record : table)
        if (std::invoke(test, record)) selected.push_back(&record);
    return selected;
}

/// What the build menu has of a kind, once all is unlocked.
inline std::vector<ObjectDefinition*> ListBuildable(GameContext& context, ObjectKind kind) {
    return Select(context.tables.objects, [kind](const ObjectDefinition& object) {
        return object.kind == kind && object.HasFlag(ObjectFlag::InBuildMenu);
    });
}

inline std::vector<CharacterDefinition*> ListCharacters(GameContext& context, Role role) {
    return Select(context.tables.characters,
                  [role](const CharacterDefinition& character) { return character.role == role; });
}

}  // namespace game
