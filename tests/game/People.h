#pragma once

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/data/projects/ProjectBoard.h"
#include "game/data/projects/ProjectWork.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/values/Error.h"

// Short cuts to staff, passengers and goods in the states that their windows show.

namespace game {

/// The first record of the table that suits; raises an error when there is none.
auto& FirstOf(auto& table, auto&& suits) {
    const auto found = std::ranges::find_if(table, suits);
    if (found == table.end()) throw vorel::Error(std::string(table.GetName()) + ": no record suits");
    return *found;
}

inline void RecommendAllStaff(GameContext& context) {
    for (CharacterDefinition& passenger : context.tables.characters)
        if (passenger.recommendedStaff != -1 && !passenger.HasRecommended()) passenger.Recommend();
}

/// Opens the slot, and gives it to somebody if it is empty.
inline ProjectSlot& StaffSlot(GameContext& context, int position) {
    RecommendAllStaff(context);
    while (context.projects.GetOpenSlotCount() <= position) context.projects.AddOpenSlot();
    context.projects.OpenSlot(position, ListHireableStaff(context).at(0)->id);
    ClearWelcomes(context);
    return *context.projects.GetSlot(position);
}

/// Unlocks so many more of each category.
inline void UnlockProjectsAhead(GameContext& context, int count) {
    context.projects.Rebuild(UnlockProjects::No);
    for (const ProjectCategory category :
         {ProjectCategory::Car, ProjectCategory::Object, ProjectCategory::Campaign})
        for (int i = 0; i < count; ++i)
            context.projects.UnlockProject(*context.projects.GetLockedProjects(category).at(0));
}

inline void RaiseToLevelGate(CharacterDefinition& passenger) {
    while (!passenger.IsLevelGateClosed()) passenger.LevelUp({.consume = false, .notify = false});
}

/// Leaves the player so many of the first goods with this use.
inline GoodsDefinition& StockGoods(GameContext& context, GoodsUse use, int count) {
    GoodsDefinition& goods = FirstOf(context.tables.goods, [use](const GoodsDefinition& other) {
        return other.use == use && other.listing == GoodsListing::Listed;
    });
    goods.RemoveCount(goods.GetCount());
    goods.AddCount(count);
    return goods;
}

}  // namespace game
