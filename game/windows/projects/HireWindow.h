#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct CharacterDefinition;

/// Those who can be hired for a slot, one to a page.
class HireWindow : public GameWindow {
public:
    explicit HireWindow(int position) : GameWindow(WindowKind::Hire), position(position) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void Hire(CharacterDefinition& staff);
    void DrawHireButton(vorel::Graphics2D& g) const;

    const int position;
    std::vector<CharacterDefinition*> candidates;
};

vorel::Ref<HireWindow> CreateHireWindow(int position);

}  // namespace game
