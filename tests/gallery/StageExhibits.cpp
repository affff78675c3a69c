#include "game/context/saving/StageRecords.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/windows/stages/StageActionMenuWindow.h"
#include "game/windows/stages/StageSelectWindow.h"
#include "tests/gallery/Gallery.h"

namespace game {
namespace {

constexpr int SecondStage = 1;
constexpr int FramesUntilBlack = 10;

void ShowActions(PlayedGame& game, std::vector<StageAction> actions) {
    game.Open(CreateStageSelect(SaveFirst::Yes));
    game.Open(CreateStageActionMenu(SecondStage, std::move(actions), SaveFirst::Yes));
}

using enum StageAction;

const Exhibits stageExhibits = {
    {"stage-select",
     [](PlayedGame& game) {
         game.GetContext().tables.stages[SecondStage].Unlock();
         game.Open(CreateStageSelect(SaveFirst::Yes));
         game.Frame(40);
     }},
    {"stage-select-on-title",
     [](PlayedGame& game) {
         game.GetContext().saves.EndGame();
         game.GetManager().PushTitleScreen();
         game.GoToTitle();
         game.Open(CreateStageSelect(SaveFirst::No));
     }},
    {"stage-transition",
     [](PlayedGame& game) {
         game.GetManager().PostOpen(CreateStageTransition(SecondStage, SaveFirst::No, Saves::Start::Afresh));
         game.Frame(FramesUntilBlack);
     }},
    {"stage-actions-new",
     [](PlayedGame& game) {
         ShowActions(game, {MoveHere, Rename});
     }},
    {"stage-actions-played",
     [](PlayedGame& game) {
         ShowActions(game, {StartOverForTokens, Continue, Rename});
     }},
};

}  // namespace
}  // namespace game
