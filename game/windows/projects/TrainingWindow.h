#pragma once

#include <optional>
#include <vector>

#include "game/data/projects/TrainingGoods.h"
#include "game/windows/GameWindow.h"

namespace game {

class ProjectSlot;

/// The player lays out up to five goods, and watches a member of staff turn them into experience.
class TrainingWindow : public GameWindow {
public:
    explicit TrainingWindow(ProjectSlot& slot);

private:
    enum class Phase {
        Menu,
        Choosing,
        Dropping,   // the empty places fall away
        Rising,     // the goods fly up
        Consuming,  // they come down on the member, one after the other
        Filling,    // the gauge
        LevelShown,
        Returning,  // empty places come back
    };
    static constexpr int StepsBetweenBites = 3, MoveSteps = 5, LevelShownSteps = 10;

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void Settle() override;
    void OnClosed() override;

    void Enter(Phase next);
    void EnterAfter(int steps, Phase next);
    void OpenMenu();
    vorel::Text PickHint() const;
    void UpdateMenu();
    void UpdateChoosing();
    void Feed();
    void UpdateFilling();
    void UpdateLevelShown();

    // TrainingDrawing.cpp
    int GetPlaceOffset(int place) const;
    int CountStepsSinceBite(int place) const {
        return phaseSteps - StepsBetweenBites * place - MoveSteps - 1;
    }
    void DrawChooser(vorel::Graphics2D& g) const;
    void DrawTrainee(vorel::Graphics2D& g) const;
    void DrawPlaces(vorel::Graphics2D& g) const;
    void DrawConsuming(vorel::Graphics2D& g) const;
    void DrawNewLevel(vorel::Graphics2D& g) const;
    void DrawFoot(vorel::Graphics2D& g) const;

    ProjectSlot& slot;
    TrainingGoods chosen;
    std::vector<GoodsDefinition*> stock;  // `cursor` is among these
    vorel::Text hint;
    bool isOnFeedButton = false;  // else the menu's cursor is on the places

    Phase phase = Phase::Menu;
    int phaseSteps = 0;
    int startLevel = 0;
    int points = 0, pointsLeft = 0;  // of this meal; not yet given
    std::optional<int> sparkleTime;  // after a level was gained
};

/// Somebody must have the slot.
vorel::Ref<TrainingWindow> CreateTrainingWindow(int position);

}  // namespace game
