#pragma once

#include "game/windows/GameWindow.h"

namespace game {

struct ProjectDefinition;
enum class Haste;

/// A window from which the member of staff in one slot is set to work.
class ProjectStartingWindow : public GameWindow {
protected:
    ProjectStartingWindow(WindowKind kind, int position) : GameWindow(kind), position(position) {}

    /// Offers to start it, or to have it finished at once. Once that is paid, the player is back at the
    /// slots.
    void AskToStart(const ProjectDefinition& project);

    const int position;

private:
    void AskForPrice(const ProjectDefinition& project, Haste haste);
    void StartPaid(const ProjectDefinition& project, Haste haste);
};

}  // namespace game
