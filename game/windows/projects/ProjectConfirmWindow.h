#pragma once

#include "game/windows/projects/ProjectStarting.h"

namespace game {

/// The car that a project makes, before it is started.
class ProjectConfirmWindow : public ProjectStartingWindow {
public:
    ProjectConfirmWindow(int position, const ProjectDefinition& project)
        : ProjectStartingWindow(WindowKind::ProjectConfirm, position), project(project) {}

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawTerms(vorel::Graphics2D& g) const;
    void DrawCar(vorel::Graphics2D& g) const;

    const ProjectDefinition& project;
};

vorel::Ref<ProjectConfirmWindow> CreateCarProjectConfirm(int position, const ProjectDefinition& project);

}  // namespace game
