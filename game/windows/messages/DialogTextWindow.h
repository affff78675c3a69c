#pragma once

#include <memory>
#include <vector>

#include "game/windows/GameWindow.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class TextBox;
}

namespace game {

/// What somebody says, page by page and letter by letter.
class DialogTextWindow : public GameWindow {
public:
    /// "|" separates the pages.
    DialogTextWindow(int speaker, const vorel::Text& text, const vorel::Text& arguments);
    ~DialogTextWindow() override;

    /// Adds what the same person says next, while nobody has seen this yet. False: it needs its own window.
    bool GoOnWith(const DialogTextWindow& other);

    const vorel::Text& GetPage() const { return pages[pageIndex]; }
    void FinishPage();         // shows all its letters
    bool IsPageShown() const;  // all of them

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawSpeaker(vorel::Graphics2D& g) const;

    const int speaker;  // a character
    std::vector<vorel::Text> pages;
    const std::unique_ptr<vorel::TextBox> textBox;
};

// Tabs separate the arguments. An entry is one of the dialogs.
vorel::Ref<DialogTextWindow> CreateTextWindow(int speaker, const vorel::Text& text,
                                              const vorel::Text& arguments = nullptr);
vorel::Ref<DialogTextWindow> CreateTextWindowFromEntry(int entry, const vorel::Text& arguments = nullptr);
vorel::Ref<DialogTextWindow> CreateTextWindowFromTable(int entry, int speaker,
                                                       const vorel::Text& arguments = nullptr);

}  // namespace game
