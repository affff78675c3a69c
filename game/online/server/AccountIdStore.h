#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class Graphics2D;
struct InputEvent;
}  // namespace vorel

namespace game {

/// Who the player is to the server, kept with the preferences. The ids are for any thread, and for no log.
class AccountIdStore {
public:
    static vorel::Text GetAccountId();  // the server's; empty: none
    static bool HasAccountId() { return !GetAccountId().IsEmpty(); }
    static void SetAccountId(const vorel::Text& id);

    // The button that tells whether there is an account. Held for five seconds, it forgets it.
    static void DrawAccountButton(vorel::Graphics2D& g, vorel::IntPair middle);

    // Nothing asks for these now

    static vorel::Text GetInstallId();  // empty until it is made
    static void CreateInstallId();

    // The button that tells whether there is an account
    static bool HandleAccountButton(const vorel::InputEvent& event);  // false: it has taken the event

private:
    static inline std::optional<int64_t> pressTime;  // ms since 1970
};

/// On a worker. Without an account, and after any error, they have nothing to tell.
namespace AccountRequests {

// Nothing asks for these now

bool PostValue(const vorel::Text& value);
std::optional<std::array<vorel::Text, 3>> FetchThree();

}  // namespace AccountRequests

}  // namespace game
