/*
 * Switches tabs as the pointer reaches them, and keeps a second cursor for the list within the
 * tab; the group in an id tells the two apart.
 */
#include "game/windows/TabbedWindow.h"

#include "game/screens/views/MainView.h"

namespace game {

using vorel::InputEvent;

bool TabbedWindow::HandleWidgetEvent(const InputEvent& event) {
    // The base class sees tab events too, but its answer counts only for the others.
    const bool goesOn = GameWindow::HandleWidgetEvent(event);
    if (event.GetType() != RegionType::Choice || RegionGroup::Of(event.GetValue()) != RegionGroup::Cursor)
        return goesOn;

    const int tab = RegionGroup::IndexOf(event.GetValue());
    const bool touches = event.kind == InputEvent::Kind::Enter || event.kind == InputEvent::Kind::Release;
    if (touches && tab != cursor) {
        // Set before both calls, so that overrides already read the new tab.
        cursor = tab;
        OnTabChanged();
        OnTabTouched({event.region->x, event.region->y});
    }
    return false;
}

int32_t TabbedWindow::GetSettingById(int32_t id) {
    return RegionGroup::Of(id) == RegionGroup::TabCursor ? entryCursor : GameWindow::GetSettingById(id);
}

void TabbedWindow::SetSettingById(int32_t id, int32_t value) {
    if (RegionGroup::Of(id) != RegionGroup::TabCursor) return GameWindow::SetSettingById(id, value);
    // OnEntryPointed follows even if the value stays the same.
    entryCursor = value;
    OnEntryPointed();
}

void TabbedWindow::AddTab(vorel::Graphics2D& g, int tab, const vorel::IntRect& area) {
    MainView::DrawWidget(g,
                         RegionType::Choice,
                         area,
                         RegionGroup::Cursor | tab,
                         vorel::LayoutOptionPool::Get()->SetPadding(0, 0, 0, 0));
}

}  // namespace game
