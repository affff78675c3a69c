#pragma once

#include <cstdint>
#include <vector>

#include "game/online/languages/LanguageButton.h"
#include "game/screens/ScreenBase.h"

namespace game {

/// Lets the player choose the game's language from the library's list, fetch one, or help to translate.
class LanguageScreen : public ScreenBase {
public:
    /// After a download has failed, the cursor begins on the row for that, with the address as it was typed.
    explicit LanguageScreen(LanguageListener onChanged, const vorel::Text& failedSource = nullptr);

private:
    enum class Action { Choose, Download, Share, ShareFromBase, Inform };
    struct Row {
        vorel::Text name;
        Action action;
        vorel::Text selector = nullptr;
    };
    enum class Stage { Unlisted, Listed, Typing };

    bool Update() override;

    void ListRows();
    int32_t FindFirstRow() const;
    void Act(const Row& row);
    void AskForSource();
    void Download(const vorel::Text& source);
    void Share(bool fromBase);

    const LanguageListener onChanged;
    const vorel::Text failedSource;
    std::vector<Row> rows;
    Stage stage = Stage::Unlisted;
};

}  // namespace game
