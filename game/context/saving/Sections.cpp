#include "game/context/saving/Sections.h"

#include <string>

#include "game/context/saving/StoredArrays.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

int16_t CountRecords(const RecordTable& table) {
    int16_t count = 0;
    for (int position = 0; position < table.GetSize(); ++position)
        if (table.FindRecord(position)) ++count;
    return count;
}

void ReadRecords(const RecordTable& table, StateOf owner, const vorel::Bytes& block) {
    const auto read = owner == StateOf::Game ? &DataRecord::ReadGameState : &DataRecord::ReadProfileState;
    vorel::ByteArrayInputStream input(block);
    for (int left = BinarySerializer::ReadInt16(input); left > 0; --left) {
        DataRecord* record = table.FindRecord(BinarySerializer::ReadInt16(input));
        const int32_t length = ReadCount(input);
        // A stream of its own: however much the record reads, the next one begins at its place.
        vorel::ByteArrayInputStream state(block, block.Length() - input.Available(), length);
        if (record) (record->*read)(state);
        input.Skip(length);
    }
}

}  // namespace

std::vector<Section<GameBlock>> GameSectionList(const MasterDataTables& tables) {
    return {
        {tables.characters, GameBlock::Characters},
        {tables.objects, GameBlock::Objects},
        {tables.goods, GameBlock::Goods},
        {tables.cars, GameBlock::CarTypes},
        {tables.lines, GameBlock::Lines},
        {tables.projects, GameBlock::Projects},
        {tables.stages, GameBlock::Stages},
        {tables.scripts, GameBlock::Scripts},
        {tables.charters, GameBlock::Charters},
    };
}

std::vector<Section<ProfileBlock>> ProfileSectionList(const MasterDataTables& tables) {
    return {
        {tables.characters, ProfileBlock::Characters},
        {tables.objects, ProfileBlock::Objects},
        {tables.goods, ProfileBlock::Goods},
        {tables.cars, ProfileBlock::CarTypes},
        {tables.projects, ProfileBlock::Projects},
        {tables.scripts, ProfileBlock::Scripts},
        {tables.hints, ProfileBlock::Hints},
        {tables.missions, ProfileBlock::Missions},
    };
}

vorel::Bytes WriteSection(const RecordTable& table, StateOf owner) {
    const auto write = owner == StateOf::Game ? &DataRecord::WriteGameState : &DataRecord::WriteProfileState;
    vorel::ByteArrayOutputStream output, state;
    BinarySerializer::WriteInt16(output, CountRecords(table));
    for (int position = 0; position < table.GetSize(); ++position) {
        const DataRecord* record = table.FindRecord(position);
        if (!record) continue;
        state.Reset();
        (record->*write)(state);
        BinarySerializer::WriteInt16(output, static_cast<int16_t>(position));
        BinarySerializer::WriteByteArray(output, state.ToByteArray());
    }
    return output.ToByteArray();
}

void ReadSection(const RecordTable& table, StateOf owner, const vorel::Bytes& block) {
    try {
        ReadRecords(table, owner, block);
    } catch (const vorel::Error& error) {
        throw vorel::FormatError(std::string("saved ") + table.GetName() + ": " + error.what());
    }
}

}  // namespace game
