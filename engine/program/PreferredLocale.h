#pragma once

#include <string>
#include <vector>

namespace engine {

/// The user's languages, the most wanted first, each with its region if the system names one: "de-AT", "de".
std::vector<std::string> PreferredLocales();

}  // namespace engine
