#pragma once

#include <memory>

#include "game/windows/GameWindow.h"
#include "library/foundation/lists/Array.h"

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

    const vorel::Text& GetPage() const { return pages[pageIndex]; }
    void FinishPage();         // shows all its letters
    bool IsPageShown() const;  // all of them

private:
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    void DrawSpeaker(vorel::Graphics2D& g) const;

    const int speaker;  // a character
    const vorel::Array<vorel::Text> pages;
    const std::unique_ptr<vorel::TextBox> textBox;
};

// Tabs separate the arguments. An entry is one of the dialogs.
vorel::Ref<DialogTextWindow> CreateTextWindow(int speaker, const vorel::Text& text,
                                              const vorel::Text& arguments = nullptr);
vorel::Ref<DialogTextWindow> CreateTextWindowFromEntry(int entry, const vorel::Text& arguments = nullptr);
vorel::Ref<DialogTextWindow> CreateTextWindowFromTable(int entry, int speaker,
                                                       const vorel::Text& arguments = nullptr);

}  // namespace game
