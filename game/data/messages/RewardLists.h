#pragma once

#include <vector>

#include "game/data/messages/RewardDefinition.h"
#include "game/data/messages/RewardEntry.h"
#include "library/foundation/values/Ref.h"

namespace game {

class GameContext;

enum class Letters { Skip, Show };

/// The notice list: offers of a floor first, then the rest, and at last the news that has passed over the
/// map; each from the newest to the oldest. Windows share the entries, so that one can still be shown after
/// it has left the list.
class RewardLists {
public:
    using Entry = vorel::Ref<RewardEntry>;

    explicit RewardLists(GameContext& context) : context(context) {}
    void Reset() { entries.clear(); }

    /// `project` is -1 for none.
    void CreateEntry(int notice, int character, int project, const vorel::Text& text);
    void Insert(Entry entry);
    /// Shows a notice for each thing that the entry gives: once only, but its letter as often as asked.
    void Grant(Entry entry, Letters letters);

    void RemoveNews();
    void RemoveAllOfGame();  // the others are the profile's
    /// Of those, what still gives the player something stays.
    void KeepEarnings();
    // Each removes one entry at most, and tells whether it did
    bool RemoveEntry(const RewardEntry* entry);
    bool RemoveFirstByReward(int notice);
    bool RemoveLastByKey(NoticeAction action);
    bool RemoveByKeyAndCharacter(NoticeAction action, int character);

    const std::vector<Entry>& GetEntries() const { return entries; }
    Entry GetEntry(int index) const;  // null outside the list
    int Count() const { return static_cast<int>(entries.size()); }
    bool Has(NoticeAction action) const;
    int CountByCategory(NoticeGroup group) const;
    int CountUnseen() const;

    // Reading adds to the list. It passes over entries whose records the tables no longer have, and over
    // those that belong into the other block: a stranger's station could bring letters with presents.
    void WriteGameEntries(vorel::OutputStream& output) const { WriteEntries(output, false); }
    void WriteProfileEntries(vorel::OutputStream& output) const { WriteEntries(output, true); }
    void ReadGameEntries(vorel::InputStream& input) { ReadEntries(input, false); }
    void ReadProfileEntries(vorel::InputStream& input) { ReadEntries(input, true); }

private:
    void WriteEntries(vorel::OutputStream& output, bool ofProfile) const;
    void ReadEntries(vorel::InputStream& input, bool ofProfile);
    bool Remove(std::vector<Entry>::const_iterator found);

    GameContext& context;
    std::vector<Entry> entries;
};

}  // namespace game
