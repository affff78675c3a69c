#include <gtest/gtest.h>

#include "library/foundation/GameConfig.h"

namespace vorel {
namespace {

class ServerAddressesTest : public testing::Test {
protected:
    void SetUp() override { Clear(); }
    void TearDown() override {
        GameConfig::BuildKind = 4;
        GameConfig::DevelopmentMode = true;
        GameConfig::SiteAddress = u"";
        Clear();
    }

    static void Clear() {
        for (Text* address :
             {&GameConfig::PostAddress, &GameConfig::FormPostAddress, &GameConfig::ReportAddress})
            *address = u"";
        for (Text* address : {&GameConfig::BaseAddress,
                              &GameConfig::WebPageAddress,
                              &GameConfig::ServerAddressA,
                              &GameConfig::ServerAddressB,
                              &GameConfig::ServerAddressC,
                              &GameConfig::ServerAddressD,
                              &GameConfig::ServerAddressE,
                              &GameConfig::ServerAddressF,
                              &GameConfig::ServerAddressG})
            *address = nullptr;
    }
};

TEST_F(ServerAddressesTest, AreOfTheHostAndFolderOfTheBaseAddress) {
    GameConfig::BuildKind = 0;
    const struct {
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
        GameConfig::ComposeLabel(c.base);
        EXPECT_EQ(GameConfig::WebPageAddress, c.root + u"page/title/25");
        EXPECT_EQ(GameConfig::ServerAddressA, c.folder + u"services/ranking/title/25");
        EXPECT_EQ(GameConfig::ServerAddressG, c.folder + u"files");
    }
}

TEST_F(ServerAddressesTest, OfPlayersComeFromTheSettings) {
    GameConfig::ComposeLabel(u"https://other/");
    EXPECT_TRUE(GameConfig::ServerAddressA.IsNull()) << "without a site there is no server";
    EXPECT_EQ(GameConfig::PostAddress, u"");

    GameConfig::SiteAddress = u"https://site/";
    GameConfig::ComposeLabel(u"https://other/");
    EXPECT_EQ(GameConfig::BaseAddress, u"https://site/test/25-concourse/");
    EXPECT_EQ(GameConfig::PostAddress, u"https://site/test/post/");

    GameConfig::DevelopmentMode = false;
    GameConfig::ComposeLabel(nullptr);
    EXPECT_EQ(GameConfig::ServerAddressA, u"https://site/live/25-concourse/services/ranking/title/25");
    EXPECT_EQ(GameConfig::WebPageAddress, u"https://site/live/games/25");
}

}  // namespace
}  // namespace vorel
