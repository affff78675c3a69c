#include "game/context/progress/MissionTracker.h"
#include "game/context/saving/StageRecords.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/windows/menus/HelpPagesWindow.h"
#include "game/windows/menus/NotedListWindow.h"
#include "game/windows/menus/PlayMenuWindow.h"
#include "game/windows/menus/SaveNoticeWindow.h"
#include "game/windows/menus/SettingsWindow.h"
#include "tests/gallery/Gallery.h"

namespace game {
namespace {

using vorel::MakeRef;

void ShowMenu(PlayedGame& game, MenuEntry tab) {
    const auto menu = MakeRef<PlayMenuWindow>();
    menu->ChooseTab(ToIndex(tab));
    game.Open(menu);
}

void ShowRunningMission(PlayedGame& game) {
    game.GetContext().missions.Start();
    ShowMenu(game, MenuEntry::Office);
    game.Tap(SDLK_RIGHT);
    game.GetContext().missions.AddProgress(1);
}

void ShowOtherStations(PlayedGame& game) {
    const StageSummary played = game.GetContext().stages.GetStageRecord(3);
    played[StageInt::SaveDate] = 20240612;
    played[StageInt::YearBalance] = 86'000;
    game.Open(MakeRef<OtherStagesWindow>());
}

void ShowVolumes(PlayedGame& game) {
    game.Open(MakeRef<SettingsWindow>());
    game.Tap(SDLK_UP);
    game.Frame(10);
}

bool TurnHelp(PlayedGame& game, int page) {
    game.Tap(SDLK_RIGHT);
    return page < game.GetContext().tables.help.GetSize() - 1;
}

void ShowEffects(PlayedGame& game) {
    const MasterDataTables& tables = game.GetContext().tables;
    const auto countEffects = [&](const ObjectDefinition& object) {
        return tables.GetEffectsOn(object.id).size();
    };
    game.Open(CreateEffectList(*std::ranges::max_element(tables.objects, {}, countEffects)));
}

const Exhibits menuExhibits = {
    {"menu-station", [](PlayedGame& game) { ShowMenu(game, MenuEntry::Station); }},
    {"menu-manage", [](PlayedGame& game) { ShowMenu(game, MenuEntry::Manage); }},
    {"menu-office", [](PlayedGame& game) { ShowMenu(game, MenuEntry::Office); }},
    {"menu-office-mission", ShowRunningMission},
    {"menu-more", [](PlayedGame& game) { ShowMenu(game, MenuEntry::More); }},
    {"menu-settings", [](PlayedGame& game) { game.Open(MakeRef<SettingsWindow>()); }},
    {"menu-settings-volumes", ShowVolumes},
    {.name = "menu-help",
     .show = [](PlayedGame& game) { game.Open(MakeRef<HelpPagesWindow>()); },
     .turnTo = TurnHelp},
    {"menu-save", [](PlayedGame& game) { game.Open(MakeRef<SaveNoticeWindow>()); }},
    {"menu-other-stations", ShowOtherStations},
    {"menu-effects", ShowEffects},
};

}  // namespace
}  // namespace game
