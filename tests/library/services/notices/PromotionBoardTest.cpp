/*
 * PromotionBoard picks products to show from a packed list, which is either shipped with the game
 * or sent by the server. Each pick offers the server the version at hand, takes over a newer list
 * if it is sound, then weighs the products and gets their pictures from the pack, the cache or the
 * server. The fixture ships packs in a temporary folder, and its client records what is asked.
 * User files and the random seed outlast a board, so the fixture restores them.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "engine/pictures/ImageFile.h"
#include "library/foundation/maths/RandomSource.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/services/client/WebResourceClient.h"
#include "library/services/notices/PromotionBoard.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/packing/HuffmanCodec.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tools/PackWriter.h"

namespace vorel {
namespace {

std::vector<uint8_t> ToVector(const Bytes& bytes) {
    return {bytes.begin(), bytes.end()};
}

Bytes PackList(std::string_view text) {
    return HuffmanCodec::Compress(Bytes::Of({reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

// Two pixels of four bytes each make up the eight bytes.
const std::vector<uint8_t> Picture = engine::EncodePng({{2, 1}, std::vector<uint8_t>(8, 255)});

/// Knows the products 1 to 9.
class TestClient : public WebResourceClient {
public:
    // Notes the name even when there is no picture to give, so the tests can tell a request from a
    // cache hit.
    Array<Bytes> RequestByName(const Text& name) override {
        asked.push_back(name);
        return picture.IsNull() ? nullptr : Array<Bytes>{picture};
    }
    Array<Bytes> RequestByNameIfEnabled(const Text& version) override {
        asked.push_back(version);
        return news;
    }
    Array<LocalTableRow> GetTableRows(bool, bool) override {
        Array<LocalTableRow> rows(9);
        // Products outside this table weigh nothing, so the lists in these tests stay within 1 to
        // 9.
        for (int32_t i = 0; i < rows.Length(); ++i) rows[i].applicationNumber = i + 1;
        return rows;
    }

    std::vector<Text> asked;
    Array<Bytes> news;
    Bytes picture;
};

class PromotionBoardTest : public testing::Test {
protected:
    PromotionBoardTest() { RandomSource::FixedSeed = true; }
    ~PromotionBoardTest() override {
        RandomSource::FixedSeed = false;
        for (const Text& name : StoragePaths(DataKind::UserFiles).ListFiles())
            StoragePaths::DeleteFile(DataKind::UserFiles, name);
    }

    // Writes a pack with the list, the version "5" and the same picture under each name. Refresh
    // makes the resources find a pack that wasn't there before.
    void Ship(std::string_view list, const std::vector<std::string>& pictures) {
        PackWriter writer;
        writer.Add({}, "list", ToVector(PackList(list)));
        writer.Add({}, "version", std::vector<uint8_t>{'5'});
        for (const std::string& name : pictures) writer.Add({}, name, Picture);
        engine::Files::Write(content / "promotions.pack", writer.ToBytes().Span());
        engine::Resources::Refresh();
    }

    // Joins the picked IDs without a separator, which works because they have one digit. A pick
    // that finds nothing new leaves the earlier selection to be read.
    std::string Pick(int32_t count) {
        board.WeightedPick(count);
        std::string ids;
        for (const auto& item : board.GetSelection()) ids += std::to_string(item->productId);
        return ids;
    }

    // The order matters: the variable needs the folder's path, and both must be there before the
    // board. Destruction runs the other way.
    const TemporaryFolder content;
    const EnvironmentGuard folder{"CONCOURSE_CONTENT", content.Path().c_str()};
    TestClient client;
    PromotionBoard board;
};

TEST_F(PromotionBoardTest, TellsOfNewProductsFirst) {
    EXPECT_EQ(Pick(1), "") << "nothing is shipped";
    // A line holds an ID and one column for each language. A column holds title, link, picture
    // suffix, a mark for new products, and pairs of application and weight, where application 0
    // means all.
    Ship(
        "7\told|http://a||0|0,1000000\tOld|http://a||0|0,1000000\n"
        "8\tnew|http://b|-b|1|0,1\tNew|http://b|-b|1|0,1\n"
        "9\thidden|http://c||1|0,0\tHidden|http://c||1|0,0",
        {"product7.png", "product8-b.png", "product9.png"});

    // The mark for new outdoes the weight, which is 1 against 1000000.
    EXPECT_EQ(Pick(1), "8");
    EXPECT_EQ(board.GetSelection()[0]->title, u"New");
    EXPECT_EQ(board.GetSelection()[0]->image->GetWidth(), 2);
    EXPECT_EQ(Pick(1), "7") << "the new one was shown";
    // Product 9 weighs 0, so only two can be shown, and the answer is still 7.
    EXPECT_EQ(Pick(3), "7") << "there are no three to show";

    const Bytes counts = board.SaveCounts();
    // Two bytes give the number of counts, 9, and one byte follows for each ID from 0 to 8.
    // Products 7 and 8 were shown once.
    EXPECT_EQ(ToVector(counts), (std::vector<uint8_t>{0, 9, 0, 0, 0, 0, 0, 0, 0, 1, 1}));
    board.LoadCounts({0, 0});
    EXPECT_EQ(Pick(1), "8") << "nothing was shown";
    // The last byte belongs to product 8. One more showing must not wrap 255 round to 0, which
    // would make it new again.
    board.LoadCounts({0, 9, 0, 0, 0, 0, 0, 0, 0, 0, 255});
    EXPECT_EQ(Pick(2).size(), 2u);
    EXPECT_EQ(board.SaveCounts()[10], 255) << "stays as high as it can be stored";
}

TEST_F(PromotionBoardTest, KeepsTheListUntilTheServerSendsASoundOne) {
    Ship("3\tFirst column only|http://a||0|0,1", {});
    client.picture = Bytes::Of(Picture);
    const Bytes damaged = PackList("3\tno parts");
    // The second column has neither link nor suffix, yet the product is picked with the first
    // column's "-x" picture.
    const Bytes sound = PackList("4\tA|http://a|-x|0|0,1;25,-1;25,3\tB|||0|0,1");

    client.news = {damaged, {'6'}};
    EXPECT_EQ(Pick(1), "3") << "in the nearest language before the player's";
    // A list counts only together with its version, so this one is passed over although it is
    // sound.
    client.news = {sound};
    EXPECT_EQ(Pick(1), "3") << "no version came";
    client.news = {sound, {'7'}};
    EXPECT_EQ(Pick(1), "4");
    client.news = nullptr;
    client.picture = nullptr;
    EXPECT_EQ(Pick(1), "4") << "the list and its picture are kept";
    // Each pick first sends its version, "5" until the sound list brings "7". Each picture is
    // asked for once and then comes from the cache.
    EXPECT_EQ(client.asked, (std::vector<Text>{u"5", u"product3.png", u"5", u"5", u"product4-x.png", u"7"}));
}

TEST_F(PromotionBoardTest, ListsItsItemsWithoutAskingTheServer) {
    EXPECT_TRUE(board.GetItems().empty()) << "nothing is shipped";
    Ship(
        "1\tShipped|http://a||0|0,1\n2\tCached|http://a||0|0,1\n3\tBare|http://a||0|0,1\n4\tHidden|http://"
        "a||0|0,0",
        {"product1.png"});
    PromotionBoard::WriteCache(u"product2.png", Bytes::Of(Picture));
    EXPECT_FALSE(PromotionBoard::CacheExists(u"product3.png"));

    std::string loaded;
    for (const auto& item : board.GetItems()) loaded += item->LoadImage() ? 'y' : 'n';
    // Product 1 has a shipped picture, product 2 a cached one and product 3 none. The fourth
    // weighs 0 and isn't listed.
    EXPECT_EQ(loaded, "yyn");
    EXPECT_TRUE(client.asked.empty());

    // Holds a reference of its own, so the image can still be checked after the board has let it
    // go.
    const Ref<ImageTexture> image = board.GetItems()[1]->image;
    board.ReleaseImages();
    EXPECT_TRUE(image->IsDisposed());
    // Only two of the three have a picture and the client gives none, so the pick fails.
    EXPECT_EQ(Pick(3), "");
    for (const auto& item : board.GetItems()) EXPECT_FALSE(item->image) << "a pick that fails keeps none";
}

TEST_F(PromotionBoardTest, CollectsWhatTheServerHasWhereADeveloperMadeAFolder) {
    Ship("3\tA|http://a||0|0,1", {"product3.png"});
    client.picture = Bytes::Of(Picture);
    client.news = {PackList("3\tA|http://a||0|0,1\tB|http://a|-b|0|0,0"), {'6'}};
    const std::filesystem::path collected = engine::Folders::Data() / "promotions-to-ship";
    Pick(1);
    // The folder is the switch: without it a pick collects nothing and doesn't create it either.
    EXPECT_FALSE(engine::Files::IsFolder(collected));

    engine::Files::CreateFolders(collected);
    Pick(1);
    // The picture of the second column is collected too, although its weight of 0 keeps it from
    // being shown.
    EXPECT_EQ(engine::Files::List(collected),
              (std::vector<std::filesystem::path>{"list", "product3-b.png", "product3.png", "version"}));
    EXPECT_EQ(engine::Files::Read(collected / "list"), ToVector(client.news[0]));
    client.asked.clear();
    Pick(1);
    EXPECT_EQ(client.asked, std::vector<Text>{u"6"}) << "each picture comes once";
    engine::Files::DeleteTree(collected);
}

TEST_F(PromotionBoardTest, KeepsNoPictureThatIsCut) {
    Ship("3\tA|http://a||0|0,1", {});
    // Half of a PNG file: it is asked for, but must not reach the cache, where it would pass for
    // the picture.
    client.picture = Bytes::Of({Picture.data(), Picture.size() / 2});
    Pick(1);
    EXPECT_EQ(client.asked.back(), u"product3.png");
    EXPECT_EQ(StoragePaths(DataKind::UserFiles).ListFiles().Length(), 0);
}

TEST(PromotionItem, WeighsByTheApplicationThatShowsIt) {
    // The application that shows the item is 25. A weight for it goes before the one for 0, and
    // the first of two counts, so {0, 5}, {25, 8}, {25, 9} give 8. A weight of -1 counts as
    // missing and falls back to 5.
    const struct {
        const char* name;
        int32_t productId;
        Text link;
        std::vector<PromotionItem::Weight> weights;
        int32_t expected;
    } cases[] = {
        {"for all", 7, u"http://a", {{0, 5}, {24, 8}}, 5},
        {"for this one", 7, u"http://a", {{0, 5}, {25, 8}, {25, 9}}, 8},
        {"-1 is none", 7, u"http://a", {{0, 5}, {25, -1}}, 5},
        {"below 0", 7, u"http://a", {{0, -5}}, 0},
        {"no page", 7, u"", {{0, 5}}, 0},
        {"no weights", 7, u"http://a", {}, 0},
        {"this very application", 25, u"http://a", {{0, 5}}, 0},
        {"not in the table", 8, u"http://a", {{0, 5}}, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        PromotionItem item;
        item.productId = c.productId;
        item.title = u"title";
        item.link = c.link;
        item.weights = c.weights;
        // The table holds only 7 and 25, which is why product 8 weighs 0.
        EXPECT_EQ(item.GetWeight({7, 25}), c.expected);
    }
}

TEST(PromotionBoard, RefusesDamagedLists) {
    // In order: an ID that is no number, a missing weight part, a suffix that would lead out of
    // the folder, a mark that is no number, a third number in a weight, and an empty line.
    const char* lists[] = {
        "x\ta|b|c|0|0,1",
        "1\ta|b|c|0",
        "1\ta|b|../c|0|0,1",
        "1\ta|b|c|new|0,1",
        "1\ta|b|c|0|0,1,2",
        "1\ta|b|c|0|0,1\n\n2",
    };
    for (const char* list : lists) EXPECT_THROW(PromotionBoard::Parse(PackList(list)), FormatError) << list;
    // The ID 32767 is well formed, so nothing is thrown, but it gives no item.
    EXPECT_TRUE(PromotionBoard::Parse(PackList("32767\ta|b|c|0|0,1")).empty());
}

}  // namespace
}  // namespace vorel
