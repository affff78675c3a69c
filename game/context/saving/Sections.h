#pragma once

#include <vector>

#include "game/context/saving/RecordSlots.h"
#include "library/foundation/lists/Array.h"

// What play has made of the records of a table is stored as one block: their number, then for each its
// position, the length of its state, and that state.

namespace game {

class MasterDataTables;
class RecordTable;

/// A table, and the block of the game or of the profile that holds its state.
template <typename Block>
struct Section {
    const RecordTable& table;
    Block block;
};

// In the order in which they are written and read. A table in both lists has two states.
std::vector<Section<GameBlock>> GameSectionList(const MasterDataTables& tables);
std::vector<Section<ProfileBlock>> ProfileSectionList(const MasterDataTables& tables);

enum class StateOf { Game, Profile };

vorel::Bytes WriteSection(const RecordTable& table, StateOf owner);
/// Passes over records that the table no longer has. An error names the table.
void ReadSection(const RecordTable& table, StateOf owner, const vorel::Bytes& block);

}  // namespace game
