/*
 * Rebuilds from nothing what the objects around a facility do to it. CollectRingObjects gathers
 * the neighbours ring by ring, and ApplyNeighbourEffects adds their effects and auras to
 * baseValues, noting which ones count. A blocked front ends the work with all three results empty.
 */
#include "game/context/GameContext.h"
#include "game/context/values/CollectionUtil.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/simulation/facilities/RatedMapObject.h"

namespace game {
namespace {

constexpr int EffectRings = 2;
constexpr int AuraRing = 1;

}  // namespace

/// Each finished object once, in the first ring that meets it.
std::vector<RatedMapObject::Neighbour> RatedMapObject::CollectRingObjects(int ringCount) const {
    std::vector<Neighbour> neighbours;
    // Goes outwards, so a wide object that lies in both rings is kept with ring 1, the nearer.
    for (int ring = 1; ring <= ringCount; ++ring) {
        for (const MapCell* cell : RingCells(map, GetAnchorCell()->GetFloor(), GetAnchoredRect(), ring)) {
            const RatedMapObject* object = cell->GetOccupant();
            if (!object || object->IsTimerRunning()) continue;
            if (!Contains(neighbours, object, &Neighbour::object)) neighbours.push_back({object, ring});
        }
    }
    return neighbours;
}

void RatedMapObject::ApplyNeighbourEffects() {
    appliedEffects.clear();
    neighbourSources.clear();
    baseValues = {};
    // The fault must be up to date by now, since it decides here whether neighbours count.
    if (HasFlag(ObjectFault::FrontBlocked)) return;

    for (const auto& [object, ring] : CollectRingObjects(EffectRings)) {
        const ObjectDefinition& neighbour = object->GetDefinition();
        for (const ObjectEffectDefinition* effect : context.tables.GetEffectsOn(definition->id)) {
            if (effect->neighbour != neighbour.id) continue;
            appliedEffects.push_back({effect->id, ring});
            baseValues[effect->rating] += effect->GetAmount(ring);
        }
        // An object in ring 2 can still give an effect, but no aura.
        if (ring != AuraRing || !neighbour.HasAura()) continue;
        neighbourSources.push_back(neighbour.id);
        for (const Rating rating : AllRatings) baseValues[rating] += neighbour.aura[rating];
    }
}

}  // namespace game
