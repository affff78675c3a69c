#include "game/context/progress/Crew.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/MasterDataTables.h"

namespace game {

namespace {

constexpr int StartCount = 2;
constexpr int32_t StoredRows = 2;

}  // namespace

void Crew::ResetCharacterSlots() {
    members.fill(Nobody);
    days.fill(0);
    int slot = 0;
    for (const CharacterDefinition& character : context.tables.characters)
        if (slot < StartCount && character.HasFlag(CharacterFlag::StartsKnown)) SetSlot(character.id, slot++);
}

void Crew::SetSlot(int32_t character, int slot) {
    members.at(static_cast<size_t>(slot)) = character;
    days.at(static_cast<size_t>(slot)) = 0;
}

void Crew::AddDaysToSlots(int32_t count) {
    for (size_t slot = 0; slot < members.size(); ++slot)
        if (members[slot] != Nobody) days[slot] += count;
}

int32_t Crew::GetSlotRowEntry(int slot) const {
    return members.at(static_cast<size_t>(slot));
}

std::optional<int> Crew::FindInSlotRow(int32_t character) const {
    const int slot = IndexOf(members, character);
    return slot < 0 ? std::nullopt : std::optional(slot);
}

bool Crew::IsFull() const {
    const auto filled = std::ranges::count_if(members, [](int32_t member) { return member != Nobody; });
    return filled >= std::ssize(PickSlotCandidates());
}

int32_t Crew::SlotDaysOf(int32_t character) const {
    const std::optional<int> slot = FindInSlotRow(character);
    return slot ? days[static_cast<size_t>(*slot)] : 0;
}

bool Crew::CrewEquals(std::span<const int32_t> characters) const {
    const auto isFilled = [](int32_t character) { return character != Nobody; };
    return Filter(members, isFilled) == Filter(characters, isFilled);
}

std::vector<int32_t> Crew::PickSlotCandidates() const {
    std::vector<const CharacterDefinition*> known;
    for (const CharacterDefinition& character : context.tables.characters)
        if (character.IsKnownPassenger()) known.push_back(&character);

    SortByKey(SortOrder::Ascending, known, &CharacterDefinition::level);
    const Season season = context.calendar.CurrentSeason();
    std::ranges::stable_partition(known, [season](const CharacterDefinition* character) {
        return character->season == season && !character->IsLevelGateClosed();
    });
    if (known.size() > SlotCount) known.resize(SlotCount);
    return Map(known, &CharacterDefinition::id);
}

void Crew::Write(vorel::OutputStream& output) const {
    WriteCount(output, StoredRows);
    WriteIntArrayBare(output, members);
    WriteIntArrayBare(output, days);
}

void Crew::Read(vorel::InputStream& input) {
    ReadInRange(input, StoredRows, StoredRows, "the rows of the crew");
    ReadIntArrayBareInto(input, members);
    ReadIntArrayBareInto(input, days);
    for (const int32_t character : members)
        CheckRange(character, Nobody, context.tables.characters.GetSize() - 1, "a member of the crew");
}

}  // namespace game
