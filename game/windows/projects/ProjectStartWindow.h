#pragma once

#include "game/windows/projects/ProjectStarting.h"

namespace game {

/// What a campaign is about and what it brings, before it is started.
class ProjectStartWindow : public ProjectStartingWindow {
public:
    ProjectStartWindow(int position, ProjectDefinition& project)
        : ProjectStartingWindow(WindowKind::ProjectStart, position), project(project) {}

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawEffects(vorel::Graphics2D& g) const;

    ProjectDefinition& project;
};

vorel::Ref<ProjectStartWindow> CreateProjectStart(int position, ProjectDefinition& project);

}  // namespace game
