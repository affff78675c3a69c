#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Who plays here: a number that this installation gives itself, and one that the server gives to players who
/// sign in with their browser. Any thread.
class ClientIdentity {
public:
    /// Made once, and kept with the preferences.
    static Text GetInstallId();

    /// Whether somebody waits for the player to sign in. Turning it off ends the wait.
    static void SetBusy(bool on);
    /// Asks the server who has signed in here, and ends the wait with its answer.
    static void StartUserIdFetch();
    /// The player has come back to the program: asks, if somebody waits for it.
    static void ResumeUserIdFetch();

    // Nothing asks for these now

    static Text GetUserId();  // empty: none yet
    static bool HasUserId() { return !GetUserId().IsEmpty(); }
    /// Shows the page to sign in on, and waits until the player comes back from it: only on workers. False
    /// when the player didn't sign in. An error when the server can't be asked.
    static bool RequestUserIdAndWait();
    static bool IsBusy();
};

}  // namespace vorel
