/*
 * Decides which menu entries are open, which carry a new mark and which have a sale in the current
 * season. Open entries and new marks are two sets of bits in the profile, one bit for each entry,
 * while projects, cars and objects keep their own state in the tables. UnlockFromStation and
 * ReopenProjects settle differences between finished projects and what is unlocked, each in the
 * opposite direction. The free functions sort the entries into the tabs of the menu.
 */
#include "game/context/progress/Unlocks.h"

#include <algorithm>
#include <array>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/Records.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/services/client/WebResourceClient.h"

namespace game {

using vorel::Text;

namespace {

constexpr MenuEntry StationEntries[] = {MenuEntry::Build, MenuEntry::Extend, MenuEntry::NewArea};
constexpr MenuEntry ManageEntries[] = {
    MenuEntry::Projects, MenuEntry::Trains, MenuEntry::Lines, MenuEntry::Crew};
constexpr MenuEntry OfficeEntries[] = {
    MenuEntry::Goods, MenuEntry::Shop, MenuEntry::Records, MenuEntry::Accounts};
constexpr MenuEntry MoreEntries[] = {MenuEntry::People,
                                     MenuEntry::Cars,
                                     MenuEntry::Facilities,
                                     MenuEntry::Save,
                                     MenuEntry::Settings,
                                     MenuEntry::Help,
                                     MenuEntry::Online,
                                     MenuEntry::Quit};
// The array is one shorter than its source, so Online must stand in MoreEntries exactly once. Were
// it missing, the copy would run past the end, which stops the build because this is worked out at
// compile time.
constexpr auto OfflineMoreEntries = [] {
    std::array<MenuEntry, std::size(MoreEntries) - 1> kept = {};
    std::ranges::remove_copy(MoreEntries, kept.begin(), MenuEntry::Online);
    return kept;
}();
// The place here is the tab's number. MenuEntry::Office and MenuEntry::More are also used as tab
// numbers, so they must keep the values 2 and 3.
constexpr std::array<std::span<const MenuEntry>, MenuTabCount> CategoryGroups = {
    StationEntries, ManageEntries, OfficeEntries, MoreEntries};

constexpr MenuEntry LockedAtStart[] = {MenuEntry::Projects, MenuEntry::Shop, MenuEntry::Missions};

constexpr EnumArray<Season, Text, SeasonCount> SaleNames = {u"Facilities", u"Goods", u"Cars", u""};

int64_t BitOf(MenuEntry entry) {
    // Unsigned, so that a single comparison also catches negative numbers: -1 becomes 4294967295
    // and throws. Entry 5 gives the bit 32.
    const auto number = static_cast<uint32_t>(entry);
    if (number >= 64) throw vorel::IndexError("menu: there is no entry " + std::to_string(number));
    return int64_t{1} << number;
}

bool AnyIsNew(const auto& table, auto&& isListed) {
    return std::ranges::any_of(
        table, [&](const auto& record) { return record.isNew && std::invoke(isListed, record); });
}

}  // namespace

std::span<const MenuEntry> GetCategoryGroup(int tab) {
    if (tab == static_cast<int>(MenuEntry::More) && vorel::WebResourceClient::IsOffline())
        return OfflineMoreEntries;
    // A negative tab turns into a huge index, so at() throws for it as it does for one past the
    // end.
    return CategoryGroups.at(static_cast<size_t>(tab));
}

std::optional<int> FindCategoryGroup(MenuEntry entry) {
    // Missions stands in none of the groups, so its tab is named here. When offline, Online isn't
    // found in any tab either.
    if (entry == MenuEntry::Missions) return static_cast<int>(MenuEntry::Office);
    for (int tab = 0; tab < MenuTabCount; ++tab)
        if (Contains(GetCategoryGroup(tab), entry)) return tab;
    return std::nullopt;
}

Text GetCategoryName(MenuEntry entry) {
    return Localize(GetMenuEntryName(entry));
}

Text GetSaleName(Season season) {
    return Localize(SaleNames[season]);
}

void Unlocks::UnlockCategory(MenuEntry entry, NewMark mark) {
    // Bits are only ever added, so unlocking twice does no harm, and NewMark::No leaves an earlier
    // mark standing.
    context.profile[ProfileLong::UnlockedCategories] |= BitOf(entry);
    if (mark == NewMark::Yes) context.profile[ProfileLong::NewCategories] |= BitOf(entry);
}

void Unlocks::UnlockStartCategories() {
    for (int number = 0; number < MenuEntryCount; ++number) {
        const auto entry = static_cast<MenuEntry>(number);
        if (!Contains(LockedAtStart, entry)) UnlockCategory(entry, NewMark::No);
    }
}

bool Unlocks::IsCategoryUnlocked(MenuEntry entry) const {
    return (context.profile[ProfileLong::UnlockedCategories] & BitOf(entry)) != 0;
}

void Unlocks::UnlockFromStation() {
    UnlockStartCategories();
    for (const ProjectDefinition& project : context.tables.projects) {
        if (project.state != ProjectState::Done) continue;
        if (project.category == ProjectCategory::Car) context.tables.cars[project.subject].SetUnlocked(true);
        if (project.category != ProjectCategory::Object) continue;
        ObjectDefinition& object = context.tables.objects[project.subject];
        // Asked before SetUnlocked, which would hide that the object was still locked. An object
        // that is already unlocked keeps its stock, so a second run adds nothing.
        if (!object.IsUnlocked()) object.AddStock(1);  // how many are left, only the other profile knew
        object.SetUnlocked(true);
    }
}

// Here the unlocked state wins over the project: a finished one whose car or object is still
// locked can be done again. After UnlockFromStation it would find nothing to reopen, as that
// unlocks those very subjects. Projects of other categories stay done.
void Unlocks::ReopenProjects() {
    const MasterDataTables& tables = context.tables;
    for (ProjectDefinition& project : context.tables.projects) {
        if (project.state != ProjectState::Done) continue;
        const bool isMissing =
            (project.category == ProjectCategory::Car && !tables.cars[project.subject].IsUnlocked()) ||
            (project.category == ProjectCategory::Object && !tables.objects[project.subject].IsUnlocked());
        if (isMissing) project.state = ProjectState::Available;
    }
}

void Unlocks::ClearCategoryNewMark(MenuEntry entry) {
    // Clears only the entry's own mark. HasNewInCategory can still be true afterwards through
    // records that are new themselves.
    context.profile[ProfileLong::NewCategories] &= ~BitOf(entry);
}

bool Unlocks::HasNewInCategory(MenuEntry entry) const {
    if ((context.profile[ProfileLong::NewCategories] & BitOf(entry)) != 0) return true;

    const MasterDataTables& tables = context.tables;
    switch (entry) {
        case MenuEntry::Build:
            return AnyIsNew(tables.objects, &ObjectDefinition::IsOffered);
        case MenuEntry::Lines:
            return AnyIsNew(tables.lines, &MapSpotDefinition::IsUnlocked);
        case MenuEntry::Goods:
            // Goods go by HasArrived alone; isNew isn't asked for them.
            return std::ranges::any_of(tables.goods, &GoodsDefinition::HasArrived);
        case MenuEntry::People:
            return AnyIsNew(tables.characters, &CharacterDefinition::IsKnownPassenger);
        case MenuEntry::Cars:
            return AnyIsNew(tables.cars, &CarTypeDefinition::IsUnlocked);
        default:
            return false;
    }
}

int Unlocks::CountNewInGroup(int tab) const {
    // Counts entries, not records: three new objects make Build count once. Locked entries are
    // left out, even when something in them is new.
    return CountWhere(GetCategoryGroup(tab), [this](MenuEntry entry) {
        return IsCategoryUnlocked(entry) && HasNewInCategory(entry);
    });
}

bool Unlocks::IsPriceInSeason(Sale sale) const {
    // The cast needs Sale to use the same numbers as Season.
    return context.calendar.IsSeason(static_cast<Season>(sale));
}

bool Unlocks::IsCategoryInSeason(MenuEntry entry) const {
    switch (entry) {
        case MenuEntry::Build:
            return IsPriceInSeason(Sale::Objects);
        case MenuEntry::Shop:
            return IsPriceInSeason(Sale::ShopGoods);
        case MenuEntry::Trains:
            return IsPriceInSeason(Sale::Cars);
        default:
            return false;
    }
}

}  // namespace game
