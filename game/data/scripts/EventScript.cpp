#include "game/data/scripts/EventScript.h"

#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

namespace {

std::vector<int32_t> ToStoredRow(const CommandRow& command) {
    return Concat(std::vector{ToIndex(command.code)}, command.operands);
}

}  // namespace

void EventScript::Parse(TokenReader& reader) {
    id = reader.NextInt();
    repeat = reader.NextByte() != 0;
    conditions = ToScriptRows<Condition>(reader.NextIntArray2());
    commands = ToScriptRows<Command>(reader.NextIntArray2());
    flags = reader.NextInt();
    inProfile = reader.NextBool();
}

void EventScript::WriteGameState(vorel::OutputStream& output) const {
    if (!inProfile) BinarySerializer::WriteInt32(output, runCount);
}

void EventScript::ReadGameState(vorel::InputStream& input) {
    if (!inProfile) ReadRunCount(input);
}

void EventScript::WriteProfileState(vorel::OutputStream& output) const {
    if (inProfile) BinarySerializer::WriteInt32(output, runCount);
}

void EventScript::ReadProfileState(vorel::InputStream& input) {
    if (inProfile) ReadRunCount(input);
}

void EventScript::ReadRunCount(vorel::InputStream& input) {
    // There is none if the table had the script on the other side when this was saved
    if (input.Available() > 0) runCount = BinarySerializer::ReadInt32(input);
}

void EventScriptRequest::Write(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt32(output, resumeIndex);
    BinarySerializer::WriteInt32(output, waitTicks);
    BinarySerializer::WriteValue(output, false);  // whether the list is missing
    WriteJaggedIntArrayBare(output, Map(commands, ToStoredRow));
    if (overrideCommand)
        WriteIntArrayBare(output, ToStoredRow(*overrideCommand));
    else
        BinarySerializer::WriteInt32(output, -1);
}

void EventScriptRequest::Read(vorel::InputStream& input) {
    *this = {};
    resumeIndex = ReadInRange(input, 0, INT32_MAX, "the place of a waiting script");
    waitTicks = BinarySerializer::ReadInt32(input);
    const bool listIsMissing = BinarySerializer::ReadBoolean(input);
    if (!listIsMissing) commands = ToScriptRows<Command>(ReadJaggedIntArrayBare(input));

    const vorel::Array<int32_t> row = BinarySerializer::ReadTypedArray<int32_t>(input);
    if (row.IsNull() || row.Length() == 0) return;
    overrideCommand = {static_cast<Command>(row[0]), {row.begin() + 1, row.end()}};
}

}  // namespace game
