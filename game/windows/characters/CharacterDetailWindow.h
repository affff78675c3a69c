#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct CharacterDefinition;

enum class CharacterDetailMode { Browse, CrewMember };

/// A passenger's figures, and what they give as they gain levels.
class CharacterDetailWindow : public GameWindow {
public:
    static constexpr int32_t Replace = 0;  // its answer when somebody else is to have the place in the crew

    CharacterDetailWindow(CharacterDefinition& character, CharacterDetailMode mode);

private:
    enum class Button { OpenGate, Replace };
    struct Gift {
        int level;
        vorel::Text label;
    };

    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void ListGifts();
    void ListButtons();
    void Press(Button button);
    void DrawGifts(vorel::Graphics2D& g) const;
    void DrawGift(vorel::Graphics2D& g, const Gift& gift, int x, int y) const;
    void DrawButtons(vorel::Graphics2D& g) const;

    CharacterDefinition& character;
    const CharacterDetailMode mode;
    std::vector<Gift> gifts;
    std::vector<Button> buttons;  // from the left
};

vorel::Ref<CharacterDetailWindow> CreateCharacterDetail(CharacterDefinition& character,
                                                        CharacterDetailMode mode);

}  // namespace game
