#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// A menu with tabs, each over a list of its own. `cursor` is the tab; a touch on one only shows it.
class TabbedWindow : public GameWindow {
public:
    bool HandleWidgetEvent(const vorel::InputEvent& event) override;
    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;

protected:
    using GameWindow::GameWindow;

    virtual void OnTabChanged() = 0;
    virtual void OnTabTouched(vorel::IntPair /*corner*/) {}  // after that, if the pointer did it
    virtual void OnEntryPointed() {}

    static void AddTab(vorel::Graphics2D& g, int tab, const vorel::IntRect& area);

    int entryCursor = 0;  // within the tab: give the list `RegionGroup::TabCursor`

private:
    void OnCursorSet() final { OnTabChanged(); }
};

}  // namespace game
