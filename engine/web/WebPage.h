#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Whether it is a whole address of http or https.
bool IsWebAddress(std::string_view address);

/// Shows the page above the program, where the platform's client can, else in the player's browser, without
/// waiting for it. False: the address is none of the web, or nothing opened it.
bool OpenWebPage(const std::string& address);

}  // namespace engine
