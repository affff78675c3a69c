#pragma once

#include "library/foundation/program/GameConfig.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

/// Pages of the game's web site, for the player's browser; empty without a site.
class ServiceTexts {
public:
    static Text GetInformationPage() {
        return GetPage(TextResources::IsBaseLanguage() ? Text(u"information/ja") : Text(u"information/en"));
    }

    // Nothing asks for these now

    static Text GetBaseAddress() { return GameConfig::SiteAddress; }
    static Text GetSupportPage() { return GetPage(u"support"); }
    static Text GetPrivacyPage() { return GetPage(u"privacy"); }
    static Text GetProductPage(const Text& product) { return GetPage(u"open/" + product); }

private:
    static Text GetPage(const Text& path) {
        return GameConfig::SiteAddress.IsNullOrEmpty() ? Text(u"") : GameConfig::SiteAddress + path;
    }
};

}  // namespace vorel
