/*
 * Holds the columns of one charter and its saved progress: whether it is unlocked and how often it
 * was completed. Parse comes before Reset, which needs the flags to decide whether the charter
 * starts unlocked.
 */
#include "game/data/trains/TrainServiceDefinition.h"

#include "game/data/tables/TokenReader.h"
#include "library/storage/records/BinarySerializer.h"

namespace game {

using vorel::BinarySerializer;

void TrainServiceDefinition::Parse(TokenReader& reader) {
    id = reader.NextInt();
    name = reader.NextString();
    reader.Skip();
    month = reader.NextInt();
    currency = reader.NextEnum<Currency>();
    price = reader.NextRange();
    passengerGroup = reader.NextEnum<PassengerGroup>();
    gender = reader.NextEnum<Gender>();
    riders = reader.NextRange();
    interest = reader.NextEnum<Interest>();
    interestNeeded = reader.NextRange();
    guest = reader.NextInt();
    description = reader.NextString();
    flags = reader.NextInt();
}

void TrainServiceDefinition::Reset() {
    unlocked = false;
    completionCount = 0;
    if (HasFlag(CharterFlag::StartsUnlocked)) SetUnlocked(true);
}

void TrainServiceDefinition::WriteGameState(vorel::OutputStream& output) const {
    BinarySerializer::WriteInt32(output, unlocked);
    BinarySerializer::WriteInt32(output, completionCount);
}

void TrainServiceDefinition::ReadGameState(vorel::InputStream& input) {
    // Set directly, since SetUnlocked would mark a loaded charter as new.
    unlocked = BinarySerializer::ReadInt32(input) == 1;
    completionCount = BinarySerializer::ReadInt32(input);
}

void TrainServiceDefinition::SetUnlocked(bool value) {
    // Only the step from locked to unlocked marks it new; unlocking it a second time changes
    // nothing.
    if (value && !unlocked) isNew = true;
    unlocked = value;
}

}  // namespace game
