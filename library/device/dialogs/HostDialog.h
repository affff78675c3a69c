#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/drawing/Geometry.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/program/TextDialog.h"
#include "library/foundation/text/Text.h"

namespace vorel {

class Graphics2D;

/// The host's own dialog, over all screens: the player types a text, or chooses a button. There is one at a
/// time; its outcome stays until the next one opens. Main thread only.
class HostDialog : public TextDialog {
public:
    HostDialog();
    ~HostDialog() override;
    HostDialog(const HostDialog&) = delete;
    HostDialog& operator=(const HostDialog&) = delete;

    enum Mode : int32_t { Closed, TypingText, Choosing };
    static HostDialog* GetInstance() { return current; }  // null: there is no host
    /// `Closed` without a host.
    static Mode GetOpenMode() { return current ? current->mode : Closed; }

    /// On while an input method has the keys, which are then not for this dialog. That of the system turns it
    /// on by itself.
    static bool GetNavigationSwitch();

    void OpenTextDialog(const Text& newTitle, const Text& newText, const Text& okLabel,
                        const Text& cancelLabel, TextSelection selection) override;

    /// Takes what the player does in this frame, once, and answers whether it is closed now. The screen stack
    /// sees to that, and the screens wait meanwhile.
    bool PollDialog() override;
    /// Closes it with this result.
    void ChooseDialogValue(int32_t newResult);
    void CancelDialog() override { ChooseDialogValue(Cancelled); }
    /// The player wants to leave: that cancels a text, and takes the choice under the cursor. Returns the
    /// mode before.
    Mode BackOutOfDialog();

    static constexpr int32_t Cancelled = 2;  // beside `Confirmed`
    int32_t GetDialogResult() const override { return result; }
    Text GetDialogText() const override { return Text(text); }

    /// Over the frame that was drawn.
    void Draw() const;

    // Nothing asks for these now

    Mode GetMode() const { return mode; }
    static void SetNavigationSwitch(bool on) { navigationSwitch = on; }
    /// The buttons and their results are those of `LibraryMessageWindow::MakeButtons`.
    void OpenChoiceDialog(int32_t kind, const Text& newTitle, const Text& newMessage, const Text& labels);
    void ConfirmDialog() { ChooseDialogValue(Confirmed); }

private:
    struct Control {
        Text label;      // of a button
        int32_t result;  // that pressing it has
        IntRect area;    // in units, from the corner of the panel
    };
    // The controls while a text is typed
    enum : int32_t { Field, CancelButton, OkButton };

    void Open(Mode newMode, const Text& newTitle);
    void PlaceButtons(size_t first);
    void Press(int32_t control);

    // What the player does
    void TakePointer();
    void TakeTyped();
    void TakeKeys();
    void MoveCaret(int32_t units);
    void EraseSelected();
    void PlaceCaret(float x);  // in units, from the edge of the field

    // How it looks
    struct Panel {
        IntRect area;   // pixels of the screen
        int32_t scale;  // pixels to a unit
    };
    Panel GetPanel() const;
    std::optional<int32_t> FindControl(engine::Point point) const;
    float GetTextStart() const;
    void DrawField(Graphics2D& g) const;

    static inline HostDialog* current = nullptr;
    static inline bool navigationSwitch = false;

    Mode mode = Closed;
    Text title, message;
    std::vector<Control> controls;
    int32_t focus = 0;
    int32_t result = 0;

    std::u16string text;
    size_t caret = 0;            // before this code unit
    bool isSelected = false;     // the whole text, with the caret at its end
    std::u16string composition;  // that the system's input method still works on

    int32_t lastPoll = 0;            // of the keys, when it last took them
    std::optional<int32_t> pressed;  // where the pointer went down
};

}  // namespace vorel
