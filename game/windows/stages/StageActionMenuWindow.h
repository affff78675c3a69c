#pragma once

#include <vector>

#include "game/windows/GameWindow.h"
#include "game/windows/stages/SaveFirst.h"
#include "game/windows/stages/StageTransitionWindow.h"

namespace game {

enum class StageAction {
    NewGame,
    Continue,
    StartOver,
    StartOverForTokens,
    Rename,
    MoveHere,  // a new game there, coming from another station
};

/// What can be done with a station that isn't the running one.
std::vector<StageAction> ListStageActions(const GameContext& context, int stage, SaveFirst saveFirst);

/// A row of cards, one for each thing that can be done with a station.
class StageActionMenuWindow : public GameWindow {
public:
    StageActionMenuWindow(int stage, std::vector<StageAction> actions, SaveFirst saveFirst);

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    int CountActions() const { return static_cast<int>(actions.size()); }
    void Act(StageAction action);
    void AskToStartOver(Request request);
    void PayToStartOver();
    void ResetSlotAndRestart();
    void Enter(Saves::Start start);

    vorel::Text GetSecondLine(StageAction action) const;  // null: none
    void DrawCard(vorel::Graphics2D& g, int index, int x) const;
    void DrawStockNote(vorel::Graphics2D& g) const;

    const int stage;
    const std::vector<StageAction> actions;
    const SaveFirst saveFirst;
};

vorel::Ref<StageActionMenuWindow> CreateStageActionMenu(int stage, std::vector<StageAction> actions,
                                                        SaveFirst saveFirst);

}  // namespace game
