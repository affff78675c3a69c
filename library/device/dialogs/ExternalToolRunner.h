#pragma once

#include <functional>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace engine {
class ChildProcess;
}

namespace vorel {

/// Starts the program "companion" among the shipped files, where there is one, and tells it first where on
/// the desktop to open: "x,y". None is shipped with the game. Any thread.
class ExternalToolRunner {
public:
    /// As the first argument, with a number as the second: the program runs on beside this one.
    static constexpr Text NoWait = u"view";

    /// `onExit` comes on the main thread, if the program was started. It captures weakly.
    static Array<Text> RunWithCallback(std::function<void()> onExit, const Array<Text>& arguments);

    /// The one that was started last, until it was waited for; else null. It ends when nobody holds it.
    static Ref<engine::ChildProcess> GetCurrentProcess();
    static void SetCurrentProcess(Ref<engine::ChildProcess> process);

    // Nothing asks for these now

    /// Holds the frame until the program has ended, and returns the texts that it printed. Null: there is no
    /// such program or no window, the player has cancelled it, or it isn't waited for. Null arguments are
    /// left out.
    static Array<Text> Run(const Array<Text>& arguments) { return RunWithCallback(nullptr, arguments); }
};

}  // namespace vorel
