#pragma once

#include <string>

namespace engine {

/// Shows the page above the program, where the platform's client can, else in the player's browser, without
/// waiting for it. False: the address is not a whole one of the web (http or https), or nothing opened it.
bool OpenWebPage(const std::string& address);

}  // namespace engine
