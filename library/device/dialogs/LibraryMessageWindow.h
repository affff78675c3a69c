#pragma once

#include <cstdint>
#include <vector>

#include "library/device/screens/WidgetScreen.h"
#include "library/graphics/textboxes/TextBox.h"

namespace vorel {

/// Tells the player something, or asks: a title, a text, and buttons.
class LibraryMessageWindow : public WidgetScreen {
public:
    static constexpr int32_t Id = 203;
    static constexpr int32_t Notice = 0, YesOrNo = 3, YesNoOrCancel = 4, PlainButtons = 5;  // kinds
    // Results. The buttons of kind 4 answer `Yes`, `No` and `Neither`, those of higher kinds their place.
    static constexpr int32_t Open = -99, Cancelled = -1, Confirmed = 1, Yes = 4, No = 8, Neither = 16;

    static constexpr Text LabelSeparator = u"\t";
    struct Buttons {
        std::vector<Text> labels;
        std::vector<int32_t> codes;  // what they answer; those beyond the last one answer the same as that

        int32_t CodeOf(int32_t button) const;
    };
    /// Kinds 0 to 2 have one button, 3 two and 4 three. Null or empty labels stand for the usual ones.
    static Buttons MakeButtons(int32_t kind, const Text& labels);

    static constexpr Text ExitQuestion = u"Do you want to quit the game?";

    /// The buttons of `MakeButtons` stand side by side, unless they are too long or to be `vertical`.
    LibraryMessageWindow(int32_t kind, const Text& title, const Text& text, const Text& labels = nullptr,
                         bool vertical = false);

    /// On top of all screens. Any thread.
    static Ref<LibraryMessageWindow> Show(int32_t kind, const Text& title, const Text& text,
                                          const Text& labels = nullptr);

    /// In place of the size that fits the text, which shrinks if it must. `lineSpacing` -1: by its lines.
    void SetSize(int32_t newWidth, int32_t newHeight, int32_t lineSpacing = -1);
    int32_t GetResult() const { return result; }
    void SetDimBackground(bool on) { dimBackground = on; }
    void SetFirstButton(int32_t button) { firstButton = button; }

    // Answers close the window; the first one counts
    void Choose() { Answer(buttons.CodeOf(cursor)); }
    void Cancel() { Answer(Cancelled); }
    /// The player closes the program instead of answering. That is an answer to the question whether to quit.
    void AnswerClosing();

    bool OnEnter() override;
    bool OnStep() override;
    void OnDraw(Graphics2D& g) override;
    bool OutlivesCloseAll() const override { return true; }

private:
    int32_t GetButtonCount() const { return static_cast<int32_t>(buttons.labels.size()); }
    int32_t GetFrameHeight() const;              // of all but the text
    IntRect GetButtonArea(int32_t index) const;  // from the corner of the window
    void SetText(const Text& newText);
    void Answer(int32_t code);
    void CountResetPress();

    const Text title;
    const Buttons buttons;
    const bool vertical;
    const int32_t buttonWidth;
    bool dimBackground = true;
    int32_t firstButton = 0;  // what is chosen to begin with

    Text text;
    int32_t width, height = 0;
    TextBox body{true, true};

    int32_t result = Open;
    int32_t resetPresses = 0;
};

}  // namespace vorel
