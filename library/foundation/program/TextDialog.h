#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"

namespace vorel {

/// What is selected of the text that is there: the first letter takes its place.
enum class TextSelection { None, All };

/// The dialog in which the host lets the player type a text. Main thread only.
class TextDialog {
public:
    virtual ~TextDialog() = default;

    /// Takes the place of one that is open.
    virtual void OpenTextDialog(const Text& title, const Text& text, const Text& okLabel,
                                const Text& cancelLabel, TextSelection selection) = 0;
    /// Once a frame while it is open: takes the keys, and answers whether it is closed now.
    virtual bool PollDialog() = 0;
    virtual void CancelDialog() = 0;

    // Of the last dialog, until the next one
    static constexpr int32_t Confirmed = 1;
    virtual int32_t GetDialogResult() const = 0;
    virtual Text GetDialogText() const = 0;
};

}  // namespace vorel
