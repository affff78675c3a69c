#pragma once

#include <string>

namespace engine {

/// The user's first language and region, such as "de-DE" or "de"; empty when the system doesn't say.
std::string PreferredLocale();

}  // namespace engine
