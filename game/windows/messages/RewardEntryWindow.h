/*
 * Declares the letter window, which keeps its caption, reward entry and text box unchanged as
 * members from construction on.
 */
#pragma once

#include <memory>

#include "game/windows/GameWindow.h"

namespace vorel {
class TextBox;
}

namespace game {

struct RewardEntry;

/// A letter, page by page, whose gift the player can claim.
class RewardEntryWindow : public GameWindow {
public:
    RewardEntryWindow(vorel::Text caption, const vorel::Text& body, vorel::Ref<RewardEntry> entry);
    // Defined in the source file, where TextBox is complete: the unique_ptr can't delete a type
    // that is only declared.
    ~RewardEntryWindow() override;

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void Claim();

    const vorel::Text caption;
    const vorel::Ref<RewardEntry> entry;
    const std::unique_ptr<vorel::TextBox> textBox;
};

vorel::Ref<RewardEntryWindow> CreateRewardEntryWindow(int letter, const vorel::Text& arguments,
                                                      const vorel::Ref<RewardEntry>& entry);

}  // namespace game
