#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct CharacterDefinition;

enum class CharacterListMode {
    Browse,
    PickForCrew,     // answers the id of one who isn't in it
    PickForLevelUp,  // answers the id of one who can rise
};

/// The passengers whom the player has met, a page for each group.
class CharacterListWindow : public GameWindow {
public:
    explicit CharacterListWindow(CharacterListMode mode)
        : GameWindow(WindowKind::CharacterList), mode(mode) {}

private:
    using Characters = std::vector<CharacterDefinition*>;

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    void PointAtFirstChoice();
    void ReportAchievements() const;
    void FillPage();
    bool TurnPageByArrows();
    void Choose(CharacterDefinition& character);
    void AskToOpenGate(const CharacterDefinition& character);
    void AskToOpenAllGates();
    void DrawFooter(vorel::Graphics2D& g) const;
    void DrawLevelUpAllButton(vorel::Graphics2D& g, int x, int y) const;

    const CharacterListMode mode;
    Characters roster;
    Characters page;
    Characters affordableGates;
    int crowd = 0;  // in the station
};

vorel::Ref<CharacterListWindow> CreateCharacterList(CharacterListMode mode);

}  // namespace game
