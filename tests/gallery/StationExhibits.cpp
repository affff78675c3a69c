#include "game/data/tables/DefinitionQueries.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/simulation/facilities/RatedMapObject.h"
#include "game/windows/station/AreaMethodChoiceWindow.h"
#include "game/windows/station/BuildMenuWindow.h"
#include "game/windows/station/FacilitiesByFloorWindow.h"
#include "game/windows/station/FacilityWindow.h"
#include "game/windows/station/FloorListWindow.h"
#include "game/windows/station/ObjectDetailWindow.h"
#include "game/windows/station/ZoneChoiceWindow.h"
#include "game/windows/station/ZoneKindWindow.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/TestGame.h"

namespace game {
namespace {

using vorel::MakeRef;

void ShowBuildTab(PlayedGame& game, BuildTab tab) {
    const auto menu = MakeRef<BuildMenuWindow>();
    game.Open(menu);
    menu->SetSettingById(RegionGroup::Cursor, ToIndex(tab));
    game.Frame();
}

void PressView(PlayedGame& game) {
    game.Click(game.PlaceOfCommand(CommandLabel::View));
    game.Frame(8);
}

void ShowShop(PlayedGame& game) {
    const auto shop = GetShop(game.GetContext(), Shop::Let);
    shop->SetGoodsSlot(0, ListAvailableItems(game.GetContext(), GoodsFilter::ForShelves).front()->id);
    game.Open(CreateObjectDetailFromHolder(*shop));
}

void ShowPlainObject(PlayedGame& game) {
    const auto& objects = game.GetContext().tables.objects;
    game.Open(CreateObjectDetailForDefinition(
        *std::ranges::find(objects, ObjectKind::Lift, &ObjectDefinition::kind)));
}

/// With the question before one is opened. No stairs would fit, which it tells.
void AskForFloor(PlayedGame& game) {
    GameContext& context = game.GetContext();
    std::vector<vorel::Ref<RatedMapObject>> stalls;
    while (auto stall = BuildAtOnce(context, BunTrolley)) stalls.push_back(std::move(stall));
    OfferFloor(context);
    game.Open(CreateFloorList(FloorListMode::Open));
    game.Tap(SDLK_RETURN);
    for (const auto& stall : stalls) RemoveAt(context, stall->GetAnchorCell());
}

const Exhibits stationExhibits = {
    {"station-build-shops",
     [](PlayedGame& game) {
         ShowBuildTab(game, BuildTab::Shops);
         PressView(game);
     }},
    {"station-build-decor", [](PlayedGame& game) { ShowBuildTab(game, BuildTab::Decor); }},
    {"station-build-ways", [](PlayedGame& game) { ShowBuildTab(game, BuildTab::Ways); }},
    {"station-area", [](PlayedGame& game) { game.Open(CreateAreaMethodChoice(0, 0, Opens::Area)); }},
    {"station-floors-open",
     [](PlayedGame& game) {
         OfferFloor(game.GetContext());
         game.Open(CreateFloorList(FloorListMode::Open));
     }},
    {"station-floors-question", AskForFloor},
    {"station-floors-pick", [](PlayedGame& game) { game.Open(CreateFloorList(FloorListMode::Pick)); }},
    {"station-detail", ShowShop},
    {"station-detail-goods",
     [](PlayedGame& game) {
         ShowShop(game);
         game.Tap(SDLK_RETURN);
     }},
    {"station-detail-sources",
     [](PlayedGame& game) {
         ShowShop(game);
         game.Tap(SDLK_UP);
     }},
    {"station-detail-plain", ShowPlainObject},
    {"station-lines", [](PlayedGame& game) { game.Open(CreateZoneKindWindow(nullptr)); }},
    {"station-platforms", [](PlayedGame& game) { game.Open(MakeRef<ZoneChoiceWindow>()); }},
    {"station-tenants",
     [](PlayedGame& game) { game.Open(CreateFacilityWindow(GetShop(game.GetContext(), Shop::ToLet))); }},
    {"station-facilities", [](PlayedGame& game) { game.Open(MakeRef<FacilitiesByFloorWindow>()); }},
    {"station-rents",
     [](PlayedGame& game) {
         game.Open(MakeRef<FacilitiesByFloorWindow>());
         PressView(game);
     }},
};

}  // namespace
}  // namespace game
