#include "game/screens/debug/DebugMenuScreen.h"
#include "tests/gallery/Gallery.h"

namespace game {
namespace {

enum class Then { Rest, Confirm };

Exhibit ShowItem(const char* name, int item, Then then) {
    return {name, [=](PlayedGame& game) {
                const auto menu = vorel::MakeRef<DebugMenuScreen>();
                game.Open(menu);
                menu->SetSettingById(RegionGroup::Cursor, item);
                menu->SetSettingById(RegionGroup::FirstVisible, item);
                if (then == Then::Confirm) game.Tap(SDLK_RETURN);
            }};
}

const Exhibits debugExhibits = {
    ShowItem("debug-counters", 12, Then::Rest),
    ShowItem("debug-choices", 66, Then::Rest),
    ShowItem("debug-notice", 77, Then::Rest),
    ShowItem("debug-hint", 78, Then::Rest),
    ShowItem("debug-remarks", 0, Then::Confirm),
    ShowItem("debug-balloons", 1, Then::Confirm),
    ShowItem("debug-poses", 48, Then::Confirm),
    ShowItem("debug-atlas", 74, Then::Confirm),
};

}  // namespace
}  // namespace game
