/*
 * Checks how the addresses of pages and services are put together from a base address or from the
 * settings. Compose takes its input from its argument and from the static fields of GameConfig,
 * and leaves its results in other fields there. The settings therefore have to be in place before
 * each call, and they outlast it.
 */
#include <gtest/gtest.h>

#include "library/foundation/program/GameConfig.h"
#include "library/services/client/ServerAddresses.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

TEST(ServerAddresses, AreOfTheHostAndFolderOfTheBaseAddress) {
    GameConfig::BuildKind = 0;
    const struct {
        // The root ends after the host, the folder after the last slash of the path. A base
        // without a path gets a slash, and one without a scheme is cut the same way.
        Text base, root, folder;
    } cases[] = {
        {u"http://host/games/station.cgi", u"http://host/", u"http://host/games/"},
        {u"https://host/games/", u"https://host/", u"https://host/games/"},
        {u"https://host", u"https://host/", u"https://host/"},
        {u"host/games/a", u"host/", u"host/games/"},
        {u"host", u"host/", u"host/"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.base);
        ServerAddresses::Compose(c.base);
        EXPECT_EQ(GameConfig::WebPageAddress, c.root + u"page/title/25");
        EXPECT_EQ(GameConfig::RankingAddress, c.folder + u"services/ranking/title/25");
        EXPECT_EQ(GameConfig::FilesAddress, c.folder + u"files");
    }
}

TEST(ServerAddresses, OfPlayersComeFromTheSettings) {
    ServerAddresses::Compose(u"https://other/");
    EXPECT_TRUE(GameConfig::RankingAddress.IsNull()) << "without a site there is no server";
    EXPECT_EQ(GameConfig::PostAddress, u"");

    GameConfig::SiteAddress = u"https://site/";
    // The address passed in has no effect here: all results begin with the site.
    ServerAddresses::Compose(u"https://other/");
    EXPECT_EQ(GameConfig::BaseAddress, u"https://site/test/25-concourse/");
    EXPECT_EQ(GameConfig::PostAddress, u"https://site/test/post/");

    // Turns "test" into "live" in the composed addresses.
    GameConfig::DevelopmentMode = false;
    ServerAddresses::Compose(nullptr);
    EXPECT_EQ(GameConfig::RankingAddress, u"https://site/live/25-concourse/services/ranking/title/25");
    EXPECT_EQ(GameConfig::WebPageAddress, u"https://site/live/games/25");
}

TEST(ServerAddresses, LeadToThePageOfTheStore) {
    const struct {
        int32_t build, server, language;
        // Language 1 adds "en/", and server 2 adds its number to the store's path. Server 3 leads
        // to the portal with neither language nor title, and the shop's address doesn't show the
        // server.
        Text page;
    } cases[] = {
        {2, 0, 0, u"store/title/25"},
        {2, 2, 1, u"store/2/en/title/25"},
        {2, 3, 1, u"portal/"},
        {3, 1, 0, u"shop/25"},
        {3, 0, 1, u"shop/en/25"},
    };
    GameConfig::SiteAddress = u"https://site/";
    for (const auto& c : cases) {
        GameConfig::BuildKind = c.build;
        GameConfig::ServerKind = c.server;
        GameConfig::LanguageIndex = c.language;
        // The language has to be set before this, so that the texts Compose uses are those of the
        // new language.
        TextResources::Reset();
        ServerAddresses::Compose(nullptr);
        EXPECT_EQ(GameConfig::WebPageAddress, u"https://site/test/" + c.page);
    }
    GameConfig::SetDefaults();  // the texts start over with them
    TextResources::Reset();
}

}  // namespace
}  // namespace vorel
