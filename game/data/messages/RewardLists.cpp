#include "game/data/messages/RewardLists.h"

#include <algorithm>
#include <tuple>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/messages/Reward.h"

namespace game {

using vorel::Text;

namespace {

constexpr int MostNews = 5;

bool HasAction(const GameContext& context, const RewardLists::Entry& entry, NoticeAction action) {
    return entry->GetDefinition(context).action == action;
}

/// What comes earlier in the list is less.
using Place = std::tuple<int, int, int>;

Place GetPlace(const GameContext& context, const RewardEntry& entry) {
    const RewardDefinition& notice = entry.GetDefinition(context);
    const int group = notice.action == NoticeAction::OfferFloor ? 0 : entry.IsNews() ? 2 : 1;
    return {group, -entry.year, -entry.month};
}

}  // namespace

void RewardLists::CreateEntry(int notice, int character, int project, const Text& text) {
    Insert(vorel::MakeRef<RewardEntry>(RewardEntry{.year = context.calendar.GetYearIndex(),
                                                   .month = context.calendar.GetMonthIndex(),
                                                   .rewardIndex = notice,
                                                   .characterIndex = character,
                                                   .projectIndex = project,
                                                   .text = text,
                                                   .seen = notice == NoticeId::News}));
}

void RewardLists::Insert(Entry entry) {
    const Place place = GetPlace(context, *entry);
    const int position =
        CountWhere(entries, [&](const Entry& other) { return GetPlace(context, *other) < place; });
    entries.insert(entries.begin() + position, std::move(entry));
    // Old news goes by itself, and stands last
    if (CountWhere(entries, &RewardEntry::IsNews) > MostNews) entries.pop_back();
}

void RewardLists::Grant(Entry entry, Letters letters) {
    const CommandList& commands = entry->GetDefinition(context).rewardCommands;
    if (commands.empty()) return;

    for (const CommandRow& command : commands) {
        if (command.code == Command::ShowLetter && letters == Letters::Show)
            context.presenter.ShowRewardEntry(command.GetOperand(0), u"", entry);
        else if (const std::optional<Reward> reward = FindRewardOf(command); reward && !entry->granted)
            context.presenter.ShowReward(*reward);
    }
    entry->granted = true;
}

bool RewardLists::Remove(std::vector<Entry>::const_iterator found) {
    if (found == entries.end()) return false;
    entries.erase(found);
    return true;
}

bool RewardLists::RemoveEntry(const RewardEntry* entry) {
    return Remove(std::ranges::find_if(entries, [&](const Entry& other) { return other.get() == entry; }));
}

void RewardLists::RemoveNews() {
    std::erase_if(entries, [](const Entry& entry) { return entry->IsNews(); });
}

void RewardLists::RemoveAllOfGame() {
    std::erase_if(entries, [&](const Entry& entry) { return !entry->GetDefinition(context).inProfile; });
}

void RewardLists::KeepEarnings() {
    std::erase_if(entries, [&](const Entry& entry) {
        const RewardDefinition& notice = entry->GetDefinition(context);
        const bool isGift = notice.action == NoticeAction::Gift && !notice.rewardCommands.empty();
        const bool gives = !entry->granted && (isGift || notice.action == NoticeAction::ProjectDone);
        return !notice.inProfile && !gives;
    });
}

bool RewardLists::RemoveFirstByReward(int notice) {
    return Remove(std::ranges::find(entries, notice, &RewardEntry::rewardIndex));
}

bool RewardLists::RemoveLastByKey(NoticeAction action) {
    const auto last = std::find_if(entries.rbegin(), entries.rend(), [&](const Entry& entry) {
        return HasAction(context, entry, action);
    });
    return last != entries.rend() && Remove(last.base() - 1);
}

bool RewardLists::RemoveByKeyAndCharacter(NoticeAction action, int character) {
    return Remove(std::ranges::find_if(entries, [&](const Entry& entry) {
        return HasAction(context, entry, action) && entry->characterIndex == character;
    }));
}

RewardLists::Entry RewardLists::GetEntry(int index) const {
    return IsValidIndex(entries, index) ? entries[index] : nullptr;
}

bool RewardLists::Has(NoticeAction action) const {
    return std::ranges::any_of(entries,
                               [&](const Entry& entry) { return HasAction(context, entry, action); });
}

int RewardLists::CountByCategory(NoticeGroup group) const {
    return CountWhere(entries,
                      [&](const Entry& entry) { return entry->GetDefinition(context).group == group; });
}

int RewardLists::CountUnseen() const {
    return CountWhere(entries, [](const Entry& entry) { return !entry->seen; });
}

void RewardLists::WriteEntries(vorel::OutputStream& output, bool ofProfile) const {
    const std::vector<Entry> kept = Filter(
        entries, [&](const Entry& entry) { return entry->GetDefinition(context).inProfile == ofProfile; });
    WriteCount(output, kept.size());
    for (const Entry& entry : kept) entry->Write(output);
}

void RewardLists::ReadEntries(vorel::InputStream& input, bool ofProfile) {
    std::vector<RewardEntry> stored;
    for (int left = ReadCount(input); left > 0; --left) stored.emplace_back().Read(input);

    // From the last, since each goes in above those of its month
    for (auto entry = stored.rbegin(); entry != stored.rend(); ++entry) {
        if (entry->NamesExistingRecords(context) && entry->GetDefinition(context).inProfile == ofProfile)
            Insert(vorel::MakeRef<RewardEntry>(std::move(*entry)));
    }
}

}  // namespace game
