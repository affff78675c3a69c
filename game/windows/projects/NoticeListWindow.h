#pragma once

#include "game/windows/GameWindow.h"

namespace game {

struct RewardEntry;

/// The letters and results that wait for the player.
class NoticeListWindow : public GameWindow {
public:
    NoticeListWindow() : GameWindow(WindowKind::NoticeList) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnCursorSet() override;

    void FollowCount();
    void OpenEntry(const vorel::Ref<RewardEntry>& entry);
    void DrawRow(vorel::Graphics2D& g, int index, int x, int y) const;

    int pointerUpdates = 0;  // for which an arrow still points at the chosen row
};

}  // namespace game
