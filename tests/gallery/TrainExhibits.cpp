#include "game/context/accounts/Wallet.h"
#include "game/context/saving/Records.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/simulation/trains/FormationTable.h"
#include "game/simulation/trains/TrainFormation.h"
#include "game/windows/trains/CarTypeCollectionWindow.h"
#include "game/windows/trains/FormationEditorWindow.h"
#include "game/windows/trains/FormationListWindow.h"
#include "game/windows/trains/FormationNoticeWindow.h"
#include "game/windows/trains/FormationPlacementWindow.h"
#include "game/windows/trains/ServiceArrivalWindow.h"
#include "game/windows/trains/ServicePlanWindow.h"
#include "tests/gallery/Gallery.h"

namespace game {
namespace {

using vorel::MakeRef;

void Tap(PlayedGame& game, std::initializer_list<SDL_Keycode> keys) {
    for (const SDL_Keycode key : keys) game.Tap(key);
    game.Frame(5);
}

/// Gives the first train these types of cars.
void Edit(PlayedGame& game, std::initializer_list<int> types) {
    GameContext& context = game.GetContext();
    std::vector<const CarTypeDefinition*> cars;
    for (const int type : types) cars.push_back(&context.tables.cars[type]);
    context.formations.GetSlot(0)->SetCars(cars);
    game.Open(CreateFormationEditor(0));
}

void ShowList(PlayedGame& game) {
    GameContext& context = game.GetContext();
    const CarTypeDefinition* const cars[] = {&context.tables.cars[3]};
    context.formations.CreateFormation(*context.formations.FirstFreeSlot(), cars);
    game.Open(MakeRef<FormationListWindow>());
}

void ShowListEnd(PlayedGame& game) {
    game.Open(MakeRef<FormationListWindow>());
    for (int slot = 0; slot <= game.GetContext().formations.CountExisting(); ++slot) game.Tap(SDLK_DOWN);
}

void ShowQuestion(PlayedGame& game) {
    game.Open(MakeRef<FormationListWindow>());
    Tap(game, {SDLK_RETURN});
}

void ShowLongTrain(PlayedGame& game) {
    Edit(game, {2, 1, 0, 5, 12});
    Tap(game, {SDLK_UP, SDLK_z, SDLK_LEFT});
}

void ShowExchange(PlayedGame& game, int stock) {
    CarTypeDefinition& car = game.GetContext().tables.cars[CarId::Starter];
    car.AddOwned(stock - car.GetOwned());
    Edit(game, {1, 2});
    if (stock > 0) game.Tap(SDLK_UP);
    Tap(game, {SDLK_RETURN});
}

void ShowSale(PlayedGame& game) {
    game.GetContext().game[GameInt::Season] = ToIndex(Season::Autumn);
    ShowExchange(game, 0);
}

void ShowCollection(PlayedGame& game, CarKind kind) {
    for (CarTypeDefinition& car : game.GetContext().tables.cars)
        if (car.carKind == CarKind::Novelty) car.SetUnlocked(false);
    game.Open(MakeRef<CarTypeCollectionWindow>());
    if (kind == CarKind::Novelty) Tap(game, {SDLK_LEFT});
}

void ShowCharters(PlayedGame& game) {
    GameContext& context = game.GetContext();
    context.game[GameInt::Month] = 2;
    context.game[GameInt::Season] = ToIndex(Season::Spring);
    for (TrainServiceDefinition& charter : context.tables.charters)
        charter.SetUnlocked(charter.month % 3 != 1);
    const auto tooMuch = static_cast<int32_t>(context.wallet.GetMoney() + 1);
    context.tables.charters[3].price = {tooMuch, tooMuch};
    game.Open(MakeRef<ServicePlanWindow>());
}

void ShowArrival(PlayedGame& game) {
    game.Open(CreateServiceArrival({0, CharacterId::DefaultTraveller, 8, CharacterId::RarestCelebrity}));
    game.Frame(90);
}

const Exhibits trainExhibits = {
    {"train-list", ShowList},
    {"train-list-end", ShowListEnd},
    {"train-question", ShowQuestion},
    {"train-placement",
     [](PlayedGame& game) { game.Open(CreateFormationPlacement(game.GetContext().formations.GetSlot(0))); }},
    {"train-editor",
     [](PlayedGame& game) {
         Edit(game, {0, 1});
     }},
    {"train-editor-long", ShowLongTrain},
    {"train-editor-discard",
     [](PlayedGame& game) {
         Edit(game, {0});
         Tap(game, {SDLK_UP, SDLK_e});
     }},
    {"train-exchange", [](PlayedGame& game) { ShowExchange(game, 2); }},
    {"train-exchange-sale", ShowSale},
    {"train-saved",
     [](PlayedGame& game) { game.Open(CreateFormationNotice(*game.GetContext().formations.GetSlot(0))); }},
    {"train-collection", [](PlayedGame& game) { ShowCollection(game, CarKind::Local); }},
    {"train-collection-empty", [](PlayedGame& game) { ShowCollection(game, CarKind::Novelty); }},
    {"train-charters", ShowCharters},
    {"train-charters-chosen",
     [](PlayedGame& game) {
         ShowCharters(game);
         Tap(game, {SDLK_RETURN});
     }},
    {"train-charter-arrival", ShowArrival},
    {"train-charter-guest",
     [](PlayedGame& game) {
         ShowArrival(game);
         Tap(game, {SDLK_RETURN});
         game.Frame(90);
     }},
};

}  // namespace
}  // namespace game
