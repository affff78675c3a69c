#include "library/services/client/ServerAddresses.h"

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

/// Where the store that gave the build to the player shows the game, below the site.
Text StorePage(const Text& title) {
    if (GameConfig::BuildKind == GameConfig::DesktopBuildKind) return u"games/" + title;

    const Text language = TextResources::IsBaseLanguageHost() ? Text(u"") : Text(u"en/");
    if (GameConfig::BuildKind == 3) return u"shop/" + language + title;
    if (GameConfig::ServerKind == 3) return u"portal/";

    Text store = u"store/";
    if (GameConfig::ServerKind == 1) store += u"1/";
    if (GameConfig::ServerKind == 2) store += u"2/";
    return store + language + u"title/" + title;
}

}  // namespace

bool ServerAddresses::UsesTestServer() {
    return GameConfig::DevelopmentMode || InputRecordReplay::GetDevOverrideMode() != InputRecordReplay::Off;
}

void ServerAddresses::Compose(const Text& baseAddress) {
    if (GameConfig::ServerKind == 4)
        GameConfig::TextDialogEnabled = GameConfig::PostHostActions = GameConfig::OwnDialogsEnabled = true;

    const Text title = BoxedInt::ToText(GameConfig::TitleNumber);
    Text site;
    if (!GameConfig::SiteAddress.IsNullOrEmpty()) {
        site = GameConfig::SiteAddress + (UsesTestServer() ? Text(u"test/") : Text(u"live/"));
        GameConfig::PostAddress = site + u"post/";
        GameConfig::FormPostAddress = site + u"forms/";
        GameConfig::ReportAddress = site + u"reports/";
    }

    const bool isForPlayers = GameConfig::BuildKind >= 2 && GameConfig::BuildKind <= 4;
    Text base = baseAddress;
    if (isForPlayers) base = site.IsNull() ? site : site + title + u"-" + GameConfig::TitleCode + u"/";
    if (base.IsNullOrEmpty()) return;

    const int32_t scheme = base.IndexOf(u"://");
    const int32_t host = scheme < 0 ? 0 : scheme + 3;
    if (base.IndexOf(u'/', host) < 0) base += u"/";
    const Text root = base.Substring(0, base.IndexOf(u'/', host) + 1);
    const Text folder = base.Substring(0, base.LastIndexOf(u'/') + 1);
    const Text services = GameConfig::BuildKind == 2 ? folder : folder + u"services/";
    const Text ending = GameConfig::AddressPart + u"/title/" + title;

    GameConfig::BaseAddress = base;
    GameConfig::RankingAddress = services + u"ranking" + ending;
    GameConfig::ScoreAddress = services + u"submit" + ending;
    GameConfig::StartupAddress = services + u"startup" + ending;
    GameConfig::StatusAddress = services + u"status" + ending;
    GameConfig::QueryAddress = folder + u"request";
    GameConfig::FilesAddress = folder + u"files";
    GameConfig::WebPageAddress = isForPlayers ? site + StorePage(title) : root + u"page" + ending;
}

}  // namespace vorel
