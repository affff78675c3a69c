#pragma once

#include <cstdint>
#include <memory>

#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

enum class TextSelection;

/// What stands above the field, in the player's language.
struct TextEntryTitle {
    TextEntryTitle() = default;
    explicit TextEntryTitle(const Text& text);

    Text text = u"";

    // Nothing asks for these now

    /// In halves of a wide letter.
    static int32_t DisplayWidth(const Text& text);
    static bool IsHalfWidth(char16_t letter);
};

/// What the player types, without the mark that keeps it from being translated.
struct TextEntryField {
    TextEntryField() = default;
    explicit TextEntryField(const Text& text);

    Text text = u"";
};

struct TextEntryButton {
    TextEntryButton() = default;
    explicit TextEntryButton(const Text& label);

    Text text = u"";
};

/// Lets the player type a text, in the host's dialog or on the keyboard of the platform's client. There is
/// one at a time, and it lives until the player has ended it. Main thread only.
class GamepadTextEntry : public std::enable_shared_from_this<GamepadTextEntry> {
public:
    virtual ~GamepadTextEntry() = default;
    GamepadTextEntry(const GamepadTextEntry&) = delete;
    GamepadTextEntry& operator=(const GamepadTextEntry&) = delete;

    /// Null when none is open.
    static const Ref<GamepadTextEntry>& GetCurrentRequest() { return current; }
    /// Once a frame: whether the player has just ended the current one.
    static bool Poll();
    /// Lets the player change the text in the platform's own field. A desktop has none and returns it as it
    /// is.
    static Text InputNative(const Text& text);
    /// Drops the current one without a result: for when the device that it would tell has gone.
    static void Abandon() { current = nullptr; }

protected:
    GamepadTextEntry() = default;

    /// `selection` is of the text that is there.
    void Show(TextSelection selection);
    /// Would wait for the player, and raises an error: see `PlatformFacade::BeginGamepadTextInputModal`.
    [[noreturn]] void ShowModal() const;
    /// The field's text is what the player typed; null: cancelled.
    virtual void OnResult() = 0;

    TextEntryTitle titleElement;
    TextEntryField fieldElement;
    TextEntryButton confirmElement, cancelElement;

private:
    static void OnKeyboardDismissed(bool submitted);
    void Finish(const Text& entered);

    bool isNew = false;  // no frame has passed since it was shown

    static inline Ref<GamepadTextEntry> current;
    static inline bool keyboardDismissed = false;
    static inline Text enteredText;  // on the client's keyboard; null: cancelled
};

}  // namespace vorel
