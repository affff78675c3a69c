#pragma once

#include <vector>

#include "game/data/projects/ProjectBoard.h"
#include "game/windows/projects/ProjectStarting.h"

namespace game {

/// The projects of one category on two pages: those that can be started, and those that are locked.
class ProjectListWindow : public ProjectStartingWindow {
public:
    ProjectListWindow(ProjectCategory category, int position);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    bool ShowsLocked() const;
    bool ShowsTown() const { return category == ProjectCategory::Campaign && !ShowsLocked(); }
    void ShowPage(int page);
    void Choose(ProjectDefinition& project);
    void Unlock(ProjectDefinition& project);
    void DrawRow(vorel::Graphics2D& g, int index, int x, int y) const;
    void DrawProjects(vorel::Graphics2D& g) const;
    void DrawTabs(vorel::Graphics2D& g) const;

    const ProjectCategory category;
    ProjectBoard::ProjectList projects;                  // of this page
    std::vector<std::vector<ConditionText>> conditions;  // of each of the locked ones
};

/// For the member of staff in that slot.
vorel::Ref<ProjectListWindow> CreateProjectList(ProjectCategory category, int position);

}  // namespace game
