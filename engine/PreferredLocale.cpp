/*
 * Joins language and country of the first entry in SDL's list into one tag, copying both before
 * SDL_free releases the list.
 */
#include "engine/PreferredLocale.h"

#include <SDL.h>

#include <memory>

namespace engine {

std::string PreferredLocale() {
    const std::unique_ptr<SDL_Locale, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(), &SDL_free);
    if (!locales || !locales->language) return {};
    std::string locale = locales->language;
    if (locales->country) locale = locale + "-" + locales->country;
    return locale;
}

}  // namespace engine
