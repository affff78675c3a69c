/*
 * Carries out a new player's first steps through a single input device, from the start of the
 * program to building. Each step makes a choice and then reads whatever pages come up until the
 * window or screen it needs is on top, and throws if that takes too long. StartProgram has to run
 * first, because it makes the game and the player that the other steps use.
 */
#include "tests/game/Newcomer.h"

#include <algorithm>

#include "game/data/tables/MasterDataTables.h"
#include "game/field/editing/Editor.h"
#include "game/map/cells/MapCell.h"
#include "game/screens/start/TitleScreen.h"
#include "game/screens/views/Keys.h"
#include "game/windows/messages/FadeNoticeWindow.h"

namespace game {

namespace {

/// Behind the two tools, in the first tab.
int FindPlaceInTab(const MasterDataTables& tables, const ObjectDefinition& wanted) {
    // Counts the objects that the tab shows ahead of the wanted one, in table order. With three of
    // them in the shops tab, the place is 2 + 3 = 5.
    int place = wanted.buildTab == BuildTab::Shops ? 2 : 0;
    for (const ObjectDefinition& object : tables.objects) {
        // Compared by address, so the wanted object must be the table's own and not a copy.
        if (&object == &wanted) break;
        const bool isTool = object.id == tables.removeToolId || object.id == tables.floorOpeningId;
        if (!isTool && object.IsUnlocked() && object.HasFlag(ObjectFlag::InBuildMenu) &&
            object.buildTab == wanted.buildTab)
            ++place;
    }
    return place;
}

}  // namespace

void Newcomer::StartProgram() {
    // The earlier game is gone before another starts on the same home folder. The player is made
    // anew as well, since it was bound to the old game.
    game.reset();
    game.emplace(PlayedGame::Options{.home = home.Path()});
    player = Player::With(device, *game);
    game->AwaitBoot();
    // The title screen can be on top before its menu is shown, and a choice needs the menu.
    const auto showsMenu = [] {
        const auto title = std::dynamic_pointer_cast<TitleScreen>(PlayedGame::GetManager().GetTop());
        return title && title->IsMenuShown();
    };
    if (!game->FrameUntil(showsMenu, 400)) throw vorel::Error("the title shows no menu");
    game->Frame(5);
}

void Newcomer::BeginGame() {
    player->Choose(RegionGroup::Choice | 0);
    ReadUntil(WindowKind::StageSelect);
    player->Press(vorel::VirtualKey::Confirm);
    ReadUntil(WindowKind::StageActionMenu);
    player->Choose(RegionGroup::Cursor | 0);
    game->Frame(40);
    ReadUntil(ScreenId::Field);
}

/// A notice passes by itself. A tap would reach what lies beneath it.
void Newcomer::ReadPage() {
    // The notice is over when something else is on top, or nothing.
    const vorel::Ref<GameWindow> window = game->GetManager().GetTopWindow();
    if (std::dynamic_pointer_cast<FadeNoticeWindow>(window))
        game->FrameUntil([&] { return game->GetManager().GetTopWindow() != window; }, 100);
    else
        player->GoOn();
}

void Newcomer::ReadUntilShown(auto goal) {
    // The goal is checked before each page, so nothing is tapped away once it shows.
    for (int page = 0; page < 60 && !game->Shows(goal); ++page) ReadPage();
    if (game->Shows(goal)) return;
    throw vorel::Error("stuck in " + DescribeTopScreen() + " before " +
                       std::to_string(static_cast<int>(goal)));
}

void Newcomer::OpenFromMenu(MenuEntry entry, WindowKind window) {
    // Dereferenced unchecked: the entry must belong to one of the menu's groups.
    const int tab = *FindCategoryGroup(entry);
    const auto entries = GetCategoryGroup(tab);
    ReadUntil(ScreenId::Field);
    player->Give(CommandLabel::Menu);
    // Pointing at the tab brings up its entries, which are then chosen by their position: the
    // third is TabCursor | 2.
    player->PointAt(RegionGroup::Cursor | tab);
    player->Choose(RegionGroup::TabCursor |
                   static_cast<int>(std::ranges::find(entries, entry) - entries.begin()));
    ReadUntil(window);
}

void Newcomer::BackTo(WindowKind window) {
    player->Give(CommandLabel::Back);
    ReadUntil(window);
}

void Newcomer::BackToPlay() {
    player->Give(CommandLabel::Back);
    ReadUntil(ScreenId::Field);
}

void Newcomer::TakeToBuild(const ObjectDefinition& object) {
    OpenFromMenu(MenuEntry::Build, WindowKind::BuildMenu);
    player->PointAt(RegionGroup::Cursor | ToIndex(object.buildTab));
    const int32_t item = RegionGroup::TabCursor | FindPlaceInTab(Context().tables, object);
    // A lesson may take the place of the menu before or after a choice, so the item is chosen
    // again each time the menu is back, until the field shows.
    while (!game->Shows(ScreenId::Field)) {
        if (game->Shows(WindowKind::BuildMenu))
            player->Choose(item);
        else
            player->GoOn();  // a lesson on the tab, or on what is pointed at
    }
}

vorel::IntPair Newcomer::GetPointOf(const MapCell& cell) {
    // The middle of the cell, raised by the height at which the editor aims, so that the aim and
    // not the pointer meets the cell.
    return {cell.GetScreenX() + HalfCellWidth, cell.GetScreenY() + HalfCellHeight - Editor::AimHeight};
}

void Newcomer::PutDownAt(const MapCell& cell) {
    player->PlaceAt(GetPointOf(cell));
    // With more of the kind left, building goes on and has to be left by going back. Either way
    // the build menu is on top before the last step returns to play.
    if (!game->Shows(WindowKind::BuildMenu)) {  // the last of its kind leads there by itself
        ReadUntil(ScreenId::Field);
        BackTo(WindowKind::BuildMenu);
    }
    BackToPlay();
}

}  // namespace game
