#pragma once

#include <optional>
#include <span>

#include "game/context/progress/Season.h"
#include "game/data/ids/MenuEntry.h"
#include "library/foundation/text/Text.h"

namespace game {

class GameContext;

enum class NewMark { No, Yes };

/// What costs half in one season, in the order of the seasons.
enum class Sale : int32_t { Objects, ShopGoods, Cars, WinterGoods };

/// The entries under a tab of the menu, from the top.
std::span<const MenuEntry> GetCategoryGroup(int tab);
std::optional<int> FindCategoryGroup(MenuEntry entry);  // its tab
vorel::Text GetCategoryName(MenuEntry entry);           // translated

/// What is on sale in a season, translated.
vorel::Text GetSaleName(Season season);  // empty: nothing is cheaper

/// Takes the new mark from those records of a table that the player has looked at.
void ClearMarkedFlags(auto& table) {
    for (auto& record : table)
        if (record.wasShown) record.isNew = false;
}

/// Which entries of the menu are open, and which hold something that the player hasn't seen.
class Unlocks {
public:
    explicit Unlocks(GameContext& context) : context(context) {}

    void UnlockCategory(MenuEntry entry, NewMark mark);
    void UnlockStartCategories();
    bool IsCategoryUnlocked(MenuEntry entry) const;
    /// For a profile that has not seen the past of the running station. Its finished projects can't be done
    /// again; the story can, and opens the rest.
    void UnlockFromStation();
    /// For a station of another player's: what only they have learned to make can still be learned here.
    void ReopenProjects();

    void ClearCategoryNewMark(MenuEntry entry);
    bool HasNewInCategory(MenuEntry entry) const;
    int CountNewInGroup(int tab) const;

    bool IsPriceInSeason(Sale sale) const;
    /// Whether something under the entry is on sale.
    bool IsCategoryInSeason(MenuEntry entry) const;

    // Nothing asks for these now

    bool GroupHasNew(int tab) const { return CountNewInGroup(tab) > 0; }

private:
    GameContext& context;
};

}  // namespace game
