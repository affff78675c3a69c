/*
 * Puts together the addresses that the game calls and keeps them in fields of `GameConfig`.
 * `ComposeLabel` reads the build's kind, the server's kind, the title and the site from other
 * fields, so these must be set before it runs, and a later change to them has no effect until it
 * runs again. `UsesTestServer` picks the site's test or live branch, and `StorePage` gives the end
 * of the web page's address.
 */
#include "library/device/InputRecordReplay.h"
#include "library/foundation/BoxedPrimitives.h"
#include "library/foundation/GameConfig.h"
#include "library/text/TextResources.h"

namespace vorel {
namespace {

/// Where the store that gave the build to the player shows the game, below the site.
Text StorePage(const Text& title) {
    if (GameConfig::BuildKind == GameConfig::DesktopBuild) return u"games/" + title;

    const Text language = TextResources::IsBaseLanguageHost() ? Text(u"") : Text(u"en/");
    if (GameConfig::BuildKind == 3) return u"shop/" + language + title;
    if (GameConfig::ServerKind == 3) return u"portal/";

    Text store = u"store/";
    if (GameConfig::ServerKind == 1) store += u"1/";
    if (GameConfig::ServerKind == 2) store += u"2/";
    return store + language + u"title/" + title;
}

}  // namespace

bool GameConfig::UsesTestServer() {
    return DevelopmentMode || InputRecordReplay::GetDevOverrideMode() != InputRecordReplay::Off;
}

void GameConfig::ComposeLabel(const Text& baseAddress) {
    if (ServerKind == 4) PlatformSwitchA = PostHostActions = PlatformSwitchC = true;

    const Text title = BoxedInt::ToText(TitleNumber);
    Text site;
    if (!SiteAddress.IsNullOrEmpty()) {
        site = SiteAddress + (UsesTestServer() ? Text(u"test/") : Text(u"live/"));
        PostAddress = site + u"post/";
        FormPostAddress = site + u"forms/";
        ReportAddress = site + u"reports/";
    }

    const bool isForPlayers = BuildKind >= 2 && BuildKind <= 4;
    Text base = baseAddress;
    // Builds for players ignore the address passed in. Without a site their base stays null, and
    // the return below leaves the server addresses as they were.
    if (isForPlayers) base = site.IsNull() ? site : site + title + u"-" + TitleCode + u"/";
    if (base.IsNullOrEmpty()) return;

    const int32_t scheme = base.IndexOf(u"://");
    const int32_t host = scheme < 0 ? 0 : scheme + 3;
    // Gives a bare host its slash; else the last slash found for `folder` could be one of the
    // scheme's. From "h/a/b", `root` is "h/" and `folder` is "h/a/".
    if (base.IndexOf(u'/', host) < 0) base += u"/";
    const Text root = base.Substring(0, base.IndexOf(u'/', host) + 1);
    const Text folder = base.Substring(0, base.LastIndexOf(u'/') + 1);
    const Text services = BuildKind == 2 ? folder : folder + u"services/";
    const Text ending = AddressPart + u"/title/" + title;

    BaseAddress = base;
    ServerAddressA = services + u"ranking" + ending;
    ServerAddressB = services + u"submit" + ending;
    ServerAddressC = services + u"startup" + ending;
    ServerAddressD = services + u"status" + ending;
    ServerAddressE = folder + u"request";
    ServerAddressF = folder + u"news" + ending;
    ServerAddressG = folder + u"files";
    WebPageAddress = isForPlayers ? site + StorePage(title) : root + u"page" + ending;
}

}  // namespace vorel
