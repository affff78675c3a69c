/*
 * Brings a station to a state far along in play, with money, goods, unlocked records and shops
 * both let and to let. The order in EnterRichStation counts: lessons are marked as done before the
 * simulation plays, riches come before the building because only unlocked objects are built, and
 * windows are closed at the end. Records are picked by id and not by chance, so the same tables
 * give the same riches.
 */
#include "tests/game/RichStation.h"

#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Unlocks.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/map/GridMap.h"
#include "game/simulation/Simulation.h"
#include "game/simulation/building/Building.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "library/foundation/values/Error.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

constexpr int MorningSteps = 900;
constexpr int SmallFacilities = 6;

/// Two records in three.
bool IsGiven(const DataRecord& record) {
    // Ids 0 and 1 are given and 2 is not, 3 and 4 are and 5 is not, so the tables hold records of
    // both sorts.
    return record.id % 3 != 2;
}

bool IsShopToLet(const ObjectDefinition& object) {
    return object.IsUnlocked() && object.GetBaseRating(Rating::Rent) > 0;
}

vorel::Ref<RatedMapObject> FindShop(GameContext& context, Shop wanted) {
    // Rent is asked about first, as only objects with rent count as shops. For Shop::Let the right
    // side is false, so an object that is not to let matches.
    for (const vorel::Ref<RatedMapObject>& object : context.FirstMap().GetPlacedObjects())
        if (object->HasRent() && object->IsToLet() == (wanted == Shop::ToLet)) return object;
    return nullptr;
}

void BuildFacilities(GameContext& context) {
    int shops = 0, others = 0;
    // BuildAtOnce stands last in the condition: nothing is built once the limit is reached, and
    // only what found room is counted.
    for (const ObjectDefinition& object : context.tables.objects)
        if (IsShopToLet(object) && shops < 2 && BuildAtOnce(context, object.id)) ++shops;
    for (const ObjectDefinition& object : context.tables.objects) {
        const bool isSmall = object.kind == ObjectKind::Facility && object.width == 1 && object.depth == 1;
        if (isSmall && object.IsUnlocked() && others < SmallFacilities && BuildAtOnce(context, object.id))
            ++others;
    }
    if (FindShop(context, Shop::Let)) return;  // a saved station, which may have had no room for more
    // Without a let shop there must be one to let, or GetShop raises an error. The first tenant of
    // the same trade moves in, and the return ends the search.
    const vorel::Ref<RatedMapObject> shop = GetShop(context, Shop::ToLet);
    for (const ObjectOptionDefinition& tenant : context.tables.tenants)
        if (tenant.trade == shop->GetDefinition().trade) return shop->MoveTenantIn(tenant);
}

}  // namespace

void SkipLessons(GameContext& context) {
    for (EventScript& script : context.tables.scripts)
        if (!script.repeat) script.runCount = 1;
}

void GiveRiches(GameContext& context) {
    context.wallet.AddMoney(250'000);
    context.wallet.AddGoodwill(800);
    context.wallet.AddTokens(120);
    // The cast needs the menu entries to be numbered from 0 without gaps.
    for (int entry = 0; entry < MenuEntryCount; ++entry)
        context.unlocks.UnlockCategory(static_cast<MenuEntry>(entry), NewMark::No);

    MasterDataTables& tables = context.tables;
    for (ObjectDefinition& object : tables.objects) {
        if (!IsGiven(object) || !object.HasFlag(ObjectFlag::InBuildMenu)) continue;
        object.SetUnlocked(true);
        object.AddStock(3);
    }
    for (CarTypeDefinition& car : tables.cars) {
        if (!IsGiven(car) || car.HasFlag(CarFlag::Placeholder)) continue;
        car.SetUnlocked(true);
        car.AddOwned(2);
    }
    // Between 1 and 7 of each, by id: goods 9 get 3, goods 13 get 7.
    for (GoodsDefinition& goods : tables.goods)
        if (IsGiven(goods)) goods.AddCount(1 + goods.id % 7);
    for (MapSpotDefinition& line : tables.lines)
        if (IsGiven(line) && line.reputationNeeded.at(FirstStage) > 0) line.SetUnlocked(true);
    // Only people still unknown are changed, so a saved station's staff who are further along
    // aren't set back.
    for (CharacterDefinition& person : tables.characters)
        if (IsGiven(person) && person.role != Role::None && person.state == CharacterState::Unknown)
            person.SetState(CharacterState::Known);
}

vorel::Ref<RatedMapObject> BuildAtOnce(GameContext& context, int definitionId) {
    constexpr int Rotation = 2;
    // The cell is sought before anything is changed: without room the answer is null, and the
    // object isn't counted as placed.
    const MapCell* cell = FindFreeCell(context, definitionId, Rotation);
    if (!cell) return nullptr;
    context.tables.objects[definitionId].AddPlaced(1);
    return context.FirstMap().PlaceDefinition(definitionId, cell->GetPosition(), Rotation)->ShareOccupant();
}

void CloseWindows(PlayedGame& game) {
    // The frame after the closing may open further windows, so it goes on until a frame leaves
    // none.
    do {
        game.GetManager().CloseAllWindows();
        game.Frame();
    } while (game.GetManager().CountOpenWindows() > 0);
}

void EnterRichStation(PlayedGame& game) {
    game.EnterStage(FirstStage);
    GameContext& context = game.GetContext();
    SkipLessons(context);
    GiveRiches(context);
    BuildFacilities(context);
    for (int step = 0; step < MorningSteps; ++step) context.simulation.PlayStep();
    CloseWindows(game);
}

vorel::Ref<RatedMapObject> GetShop(GameContext& context, Shop wanted) {
    if (const vorel::Ref<RatedMapObject> shop = FindShop(context, wanted)) return shop;
    throw vorel::Error("the station has no such shop");
}

}  // namespace game
