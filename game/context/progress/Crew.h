#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class GameContext;

/// The six passengers whom the player has chosen to gain experience in the facilities.
class Crew {
public:
    static constexpr int SlotCount = 6;
    static constexpr int32_t Nobody = -1;
    using Members = std::array<int32_t, SlotCount>;  // characters

    explicit Crew(GameContext& context) : context(context) { members.fill(Nobody); }

    /// The first two passengers that a new game knows.
    void ResetCharacterSlots();
    void SetSlot(int32_t character, int slot);
    void ClearSlot(int slot) { SetSlot(Nobody, slot); }
    void AddDaysToSlots(int32_t count);

    const Members& GetMembers() const { return members; }
    int32_t GetSlotRowEntry(int slot) const;
    std::optional<int> FindInSlotRow(int32_t character) const;
    bool SlotsContain(int32_t character) const { return FindInSlotRow(character).has_value(); }
    /// Nobody is missing who could fill a place.
    bool IsFull() const;
    int32_t SlotDaysOf(int32_t character) const;  // 0: not of the crew
    /// Whether exactly these are the crew, in this order.
    bool CrewEquals(std::span<const int32_t> characters) const;

    /// Up to six who would gain most: those in season who can rise, then the others, lowest levels first.
    std::vector<int32_t> PickSlotCandidates() const;

    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

private:
    GameContext& context;
    Members members;
    std::array<int32_t, SlotCount> days{};  // since the slot was filled
};

}  // namespace game
