#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct TrainServiceDefinition;

/// Offers the charter trains of the season. Left alone, it closes after a while. The cursor runs over the
/// offers and then the two buttons.
class ServicePlanWindow : public GameWindow {
public:
    ServicePlanWindow() : GameWindow(WindowKind::ServicePlan) {}

private:
    static constexpr int SwitchSteps = 5;
    static constexpr int PatienceSeconds = 20;

    struct Offer {
        const TrainServiceDefinition* service;
        bool isOrdered = false;
        int switchSteps = SwitchSteps;  // since its switch was thrown
    };

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnCursorSet() override { secondsLeft.reset(); }

    bool CanBeSwitched(const Offer& offer) const;
    int CountOffers() const { return static_cast<int>(offers.size()); }
    std::vector<int> ListOrdered() const;
    void Confirm();
    void Decline();
    void Order();
    void CountDown();

    void DrawDescription(vorel::Graphics2D& g) const;
    void DrawServiceRow(vorel::Graphics2D& g, int index, int x, int y) const;
    void DrawButtons(vorel::Graphics2D& g) const;
    static void DrawSwitch(vorel::Graphics2D& g, const Offer& offer, int x, int y);

    std::vector<Offer> offers;
    std::optional<int> secondsLeft = PatienceSeconds;  // nothing: it waits for the player
};

}  // namespace game
