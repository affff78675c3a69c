#pragma once

#include <memory>
#include <optional>

#include "game/data/messages/HintDefinition.h"

namespace vorel {
class TextBox;
}

namespace game {

class GameContext;

/// Picks the one hint that is shown, and ends it when the player has done what it says.
class HintMessages {
public:
    static constexpr int BoxWidth = 219, BoxHeight = 19, FontSize = 10;

    explicit HintMessages(GameContext& context) : context(context) {}
    void Reset();

    void Update();
    void CheckEnd();
    /// What wasn't followed for a month makes room, and comes back with the next season.
    void EndMonth(bool beginsSeason);
    void SetCurrent(HintDefinition* hint);

    const HintDefinition* GetCurrent() const { return current; }  // null: none
    std::optional<HintPointer> GetCurrentKind() const;            // nothing without a hint
    std::optional<MenuEntry> GetCurrentTarget() const;            // nothing unless it points at the menu
    /// The current hint, laid out when it is first asked for. The updates after that reveal it.
    vorel::TextBox& GetTextBox() const;

    // Nothing asks for these now

    void ShowPinnedHint();
    HintDefinition* FindNextHint(const HintDefinition& other) const;
    HintDefinition* FindPinnedHint() const;

private:
    GameContext& context;
    HintDefinition* current = nullptr;
    const HintDefinition* atLastMonthsEnd = nullptr;
    mutable std::shared_ptr<vorel::TextBox> textBox;
};

}  // namespace game
