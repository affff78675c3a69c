#include "game/context/progress/Crew.h"
#include "game/windows/characters/CharacterListWindow.h"
#include "game/windows/characters/CrewWindow.h"
#include "tests/gallery/Gallery.h"
#include "tests/game/People.h"

namespace game {
namespace {

using Keys = std::vector<SDL_Keycode>;

/// The first of the crew stands at a level gate.
void Show(PlayedGame& game, const vorel::Ref<GameWindow>& window, const Keys& keys, int frames) {
    GameContext& context = game.GetContext();
    RaiseToLevelGate(context.tables.characters[context.crew.GetSlotRowEntry(0)]);
    game.Open(window);
    for (const SDL_Keycode key : keys) game.Tap(key);
    game.Frame(frames);
}

auto ShowList(CharacterListMode mode, Keys keys = {}) {
    return [=](PlayedGame& game) { Show(game, CreateCharacterList(mode), keys, 5); };
}

auto ShowCrew(Keys keys = {}, int frames = 5) {
    return [=](PlayedGame& game) { Show(game, vorel::MakeRef<CrewWindow>(), keys, frames); };
}

const Exhibits characterExhibits = {
    {"people-list", ShowList(CharacterListMode::Browse)},
    {"people-list-stars", ShowList(CharacterListMode::Browse, {SDLK_LEFT})},
    {"people-list-for-crew", ShowList(CharacterListMode::PickForCrew)},
    {"people-all-gates", ShowList(CharacterListMode::Browse, {SDLK_x})},
    {"people-detail", ShowList(CharacterListMode::Browse, {SDLK_LEFT, SDLK_RETURN})},
    {"people-crew", ShowCrew()},
    {"people-crew-service", ShowCrew({}, 40)},
    {"people-crew-member", ShowCrew({SDLK_RETURN})},
    {"people-gate", ShowCrew({SDLK_RETURN, SDLK_LEFT, SDLK_RETURN})},
    {"people-crew-auto", ShowCrew({SDLK_x}, 30)},
};

}  // namespace
}  // namespace game
