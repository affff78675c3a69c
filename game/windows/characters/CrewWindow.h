#pragma once

#include <optional>
#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct CharacterDefinition;

/// The six places of the crew, which the player fills one by one, or buys the best choice for.
class CrewWindow : public GameWindow {
public:
    CrewWindow() : GameWindow(WindowKind::Crew) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    CharacterDefinition* FindMember(int slot) const;
    bool IsBestCrew() const;
    bool ActOnChild();
    void ReadKeys();
    void OpenChooser();
    void BuyAutoCrew();
    void StartAutoCrew();
    void StepAutoCrew();
    void DrawSlot(vorel::Graphics2D& g, int slot, int x, int y) const;
    void DrawAutoCrewButton(vorel::Graphics2D& g, int x, int y) const;

    std::vector<int32_t> recommended;
    std::optional<int> swapSteps;  // while those take their places
};

}  // namespace game
