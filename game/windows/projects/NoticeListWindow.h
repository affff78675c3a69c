#pragma once

#include "game/windows/GameWindow.h"

namespace game {

struct RewardEntry;

/// The letters and results that wait for the player.
class NoticeListWindow : public GameWindow {
public:
    enum class Opens { List, OnlyNew };  // the one that nobody has read yet, if there is only one

    explicit NoticeListWindow(Opens opens = Opens::List)
        : GameWindow(WindowKind::NoticeList), opensOnlyNew(opens == Opens::OnlyNew) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnCursorSet() override;

    void FollowCount();
    vorel::Ref<RewardEntry> FindUnseen();  // and points at it
    void OpenEntry(const vorel::Ref<RewardEntry>& entry);
    static void DrawAcceptNewsButton(vorel::Graphics2D& g);
    void DrawRow(vorel::Graphics2D& g, int index, int x, int y) const;

    bool opensOnlyNew;
    int pointerUpdates = 0;  // for which an arrow still points at the chosen row
};

}  // namespace game
