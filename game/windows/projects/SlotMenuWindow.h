#pragma once

#include "game/windows/GameWindow.h"

namespace game {

class ProjectSlot;

/// What a member of staff who is free can do: a project, training, or making way.
class SlotMenuWindow : public GameWindow {
public:
    explicit SlotMenuWindow(int position) : GameWindow(WindowKind::SlotMenu), position(position) {}

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    const ProjectSlot* FindSlot() const;
    void MoveCursor();
    void Choose();
    void DrawCard(vorel::Graphics2D& g, int button, const ProjectSlot& slot) const;

    const int position;
};

/// Somebody must have the slot.
vorel::Ref<SlotMenuWindow> CreateSlotMenu(int position);

}  // namespace game
