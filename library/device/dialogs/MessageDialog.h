#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

class LibraryMessageWindow;

/// A message to the player, from wherever in the program: shows the library's message window, and tells the
/// answer once that has closed. One is shown at a time; the next one takes its place, and nobody hears what
/// the player answers to the first.
class MessageDialog : public std::enable_shared_from_this<MessageDialog> {
public:
    /// The kind is that of `LibraryMessageWindow`, and so are the answers.
    static Ref<MessageDialog> Create(int32_t kind, const Text& title);

    /// Behind `LinkSeparator` can stand the address of a page, which opens when the player agrees. A
    /// backslash and an n, as tables have to write it, begin a new line.
    void SetMessage(const Text& text);
    static constexpr Text LinkSeparator = u"\u001F";
    Array<Text> buttons;      // their labels; null: the usual ones of the kind
    int32_t firstButton = 0;  // what is chosen to begin with

    // Any thread. Before there are screens, the message waits for them.
    using Listener = std::function<void(int32_t result)>;
    void Show() { ShowWithListener(nullptr); }
    void ShowWithListener(Listener newListener);

    /// The one that is shown; null: none.
    static const Ref<MessageDialog>& GetCurrent() { return current; }
    /// Once a pass of the screens. True: it has been answered.
    bool Poll();
    /// The screens end, and nobody will answer.
    static void Drop() { current = nullptr; }

    // Nothing asks for these now

    // Any thread

    /// Would wait for the answer in a box of the platform. A desktop has none, so it is -1 at once; with
    /// `GameConfig::PostHostActions` the message is shown all the same.
    int32_t ShowModal();

private:
    void OpenWindow();

    static inline Ref<MessageDialog> current;

    int32_t kind = 0;
    Text title;
    Text message = u"";
    Text link;  // null: none
    Listener listener;
    Ref<LibraryMessageWindow> window;  // null: there were no screens yet
};

}  // namespace vorel
