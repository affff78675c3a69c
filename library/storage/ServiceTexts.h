#pragma once

#include "library/foundation/GameConfig.h"
#include "library/text/TextResources.h"

namespace vorel {

/// Pages of the game's web site, for the player's browser; empty without a site.
class ServiceTexts {
public:
    static Text GetBaseAddress() { return GameConfig::SiteAddress; }
    static Text GetInformationPage() {
        if (GameConfig::SiteAddress.IsNullOrEmpty()) return u"";
        return GameConfig::SiteAddress +
               (TextResources::IsBaseLanguage() ? Text(u"information/ja") : Text(u"information/en"));
    }
};

}  // namespace vorel
