#pragma once

#include "library/foundation/text/Text.h"

namespace vorel {

/// Makes the server's addresses, which stand in `GameConfig`, from one.
class ServerAddresses {
public:
    /// Once, when the game begins. Builds that are given to players have them from `GameConfig::SiteAddress`,
    /// others from the base address. Without one, all stay as the settings gave them.
    static void Compose(const Text& baseAddress);
    /// Whether the program speaks with the server for tests, in place of the one that players use.
    static bool UsesTestServer();
};

}  // namespace vorel
