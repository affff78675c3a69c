#pragma once

#include <string>

namespace engine {

/// Shows the page in the player's browser, without waiting for it. False: the address is not a whole one of
/// the web (http or https), or there is no browser.
bool OpenWebPage(const std::string& address);

}  // namespace engine
