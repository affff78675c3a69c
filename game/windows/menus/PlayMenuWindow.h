#pragma once

#include <span>

#include "game/data/ids/MenuEntry.h"
#include "game/windows/TabbedWindow.h"
#include "game/windows/menus/PlayMenuPanel.h"

namespace game {

/// The menu of the play screen, which keeps it and opens it again: the tab stays.
class PlayMenuWindow : public TabbedWindow {
public:
    PlayMenuWindow();

    /// Before it is opened: the tab that it begins on.
    void ChooseTab(int tab) { cursor = tab; }

    int32_t GetSettingById(int32_t id) override;
    void SetSettingById(int32_t id, int32_t value) override;

private:
    static constexpr int OnTabs = -1;  // in place of an entry

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnTabChanged() override;

    // PlayMenuWindow.cpp
    std::span<const MenuEntry> GetEntries() const;
    bool ActOnAnswer();
    void Confirm();
    bool UpdateMissionKeys();
    void UpdateCommands();
    void UpdateArrows();
    void ReturnToTabs();
    void Choose(MenuEntry entry);
    void ChooseExtension();
    void ChooseNewArea();
    void StartMission();
    void AskPauseMission();

    // PlayMenuDrawing.cpp
    void DrawTab(vorel::Graphics2D& g, int tab) const;
    void DrawEntry(vorel::Graphics2D& g, MenuEntry entry, int x, int y) const;
    void DrawEntryMarks(vorel::Graphics2D& g, MenuEntry entry, int x, int y) const;
    void DrawPointers(vorel::Graphics2D& g, vorel::IntPair listCorner) const;
    void BringPadCursorToTab(const vorel::Graphics2D& g);

    StationFigures figures;  // as they were when it was opened
    bool isPadCursorAway = false;
};

}  // namespace game
