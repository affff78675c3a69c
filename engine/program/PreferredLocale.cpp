/*
 * Builds the language list from the environment: the first of three variables that isn't empty
 * gives the locale, `LANGUAGE` goes before it, and the joined text is cut at its colons.
 */
#include "engine/program/PreferredLocale.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace engine {

namespace {

std::string_view ReadVariable(const char* name) {
    const char* const value = std::getenv(name);
    return value ? value : "";
}

bool IsNoLanguage(std::string_view locale) {
    return locale.empty() || locale == "C" || locale == "POSIX";
}

}  // namespace

std::vector<std::string> PreferredLocales() {
    std::string_view locale;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (locale.empty()) locale = ReadVariable(name);
    // What is set to no language on purpose stays so.
    std::string wanted(locale.empty() || !IsNoLanguage(locale) ? ReadVariable("LANGUAGE") : "");
    // "de_AT:en" and "de_DE.UTF-8" join to "de_AT:en:de_DE.UTF-8" and give "de-AT", "en", "de-DE".
    // An empty `LANGUAGE` leaves a leading colon, whose empty name is dropped below.
    wanted.append(":").append(locale);

    std::vector<std::string> names;
    for (size_t start = 0; start < wanted.size();) {
        const size_t end = std::min(wanted.find(':', start), wanted.size());
        std::string name = wanted.substr(start, end - start);
        start = end + 1;
        name.resize(std::min(name.find_first_of(".@"), name.size()));  // "de_AT.UTF-8"
        std::ranges::replace(name, '_', '-');
        if (!IsNoLanguage(name)) names.push_back(std::move(name));
    }
    return names;
}

}  // namespace engine
