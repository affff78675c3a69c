#include "engine/web/WebPage.h"

#include <SDL.h>

#include <algorithm>

#include "engine/program/Log.h"
#include "engine/program/PlatformClient.h"

namespace engine {

bool IsWebAddress(std::string_view address) {
    constexpr std::string_view Separator = "://";
    const size_t end = address.find(Separator);
    if (end == address.npos) return false;
    const std::string_view rest = address.substr(end + Separator.size());
    if (rest.find_first_of("/?#") == 0 || rest.empty()) return false;
    std::string scheme(address.substr(0, end));
    for (char& letter : scheme) letter = static_cast<char>(SDL_tolower(letter));
    if (scheme != "http" && scheme != "https") return false;

    return std::none_of(address.begin(), address.end(), [](char letter) {
        const auto byte = static_cast<unsigned char>(letter);
        return byte <= ' ' || byte == 0x7F;
    });
}

bool OpenWebPage(const std::string& address) {
    if (!IsWebAddress(address)) {
        Log("asked to open a web page by what is no address of the web");
        return false;
    }
    if (PlatformClient::Get().OpenOverlayPage(address)) return true;
    if (SDL_OpenURL(address.c_str()) == 0) return true;
    // The rest of the address may tell who the player is.
    Log("no browser for " + address.substr(0, address.find_first_of("?#")) + ": " + SDL_GetError());
    return false;
}

}  // namespace engine
