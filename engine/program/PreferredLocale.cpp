#include "engine/program/PreferredLocale.h"

#include <SDL.h>

#include <memory>

namespace engine {

std::vector<std::string> PreferredLocales() {
    const std::unique_ptr<SDL_Locale, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(), &SDL_free);
    std::vector<std::string> names;
    for (const SDL_Locale* locale = locales.get(); locale && locale->language; ++locale) {
        names.emplace_back(locale->language);
        if (locale->country) names.back().append("-").append(locale->country);
    }
    return names;
}

}  // namespace engine
