/*
 * Runs the atlas build on small inputs and checks what it places, what it takes over from a stored
 * index and what it refuses. The fixture's Build leaves the finished pack in a member and returns
 * the index, which a test can hand to the next Build. The counts read that member, so they
 * describe the latest Build alone.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "game/screens/start/AtlasBuildJob.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/TextureAtlas.h"
#include "tests/game/PlayedGame.h"

using vorel::Bytes;
using vorel::ImagePack;
using vorel::Ref;
using vorel::TextureAtlas;

namespace game {
namespace {

/// The library's own pictures stand in for a sheet.
class Atlas : public testing::Test, protected PlayedGame {
protected:
    Bytes Build(const Bytes& stored, int32_t side = 512) {
        const auto load = [](Sheet) {
            const Ref<ImagePack> loaded = ImagePack::Create();
            loaded->LoadFromFile(u"common.pack");
            return loaded;
        };
        AtlasBuildJob job(
            {{Sheet::Marks, side}}, load, [this](Sheet, const Ref<ImagePack>& made) { pack = made; });
        return job.Build(stored, progress);
    }
    /// The images that have a place, and those that an index has told theirs.
    std::pair<int, int> CountPlacedAndHinted() const {
        std::pair<int, int> counts;
        for (const auto& image : pack->GetImages()) {
            const auto& entry = image->GetAtlasEntry();
            // An image without an entry adds nothing to either count, because the && stops before
            // the entry is read.
            counts.first += entry && entry->placed;
            counts.second += entry && entry->hinted;
        }
        return counts;
    }

    const Ref<Progress> progress = vorel::MakeRef<Progress>();
    Ref<ImagePack> pack;
};

TEST_F(Atlas, CountsASheetWhileOthersAreStillLoaded) {
    std::atomic<int> seen = 0;
    const auto load = [&](Sheet sheet) {
        // Polls for at most 500 times 10 ms, five seconds, so that a job which counts its sheets
        // too late fails the test instead of hanging it. The loop stops at the first count above
        // zero, which is why seen is 1 although done ends at 2.
        for (int wait = 0; sheet == Sheet::Objects && wait < 500 && seen == 0; ++wait) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            seen = progress->done.load();
        }
        return ImagePack::Create();
    };
    AtlasBuildJob job({{Sheet::Marks}, {Sheet::Objects}}, load, [](Sheet, const Ref<ImagePack>&) {});
    job.Build(nullptr, progress);
    EXPECT_EQ(seen, 1);
    EXPECT_EQ(progress->done, 2);
}

TEST_F(Atlas, KeepsToTheLastStartsLayoutUnlessThatIsOfNoUse) {
    const Bytes index = Build(nullptr);
    const auto [placed, hinted] = CountPlacedAndHinted();
    // Without this the pairs compared below could match as (0, 0) and prove nothing.
    ASSERT_GT(placed, 5);
    EXPECT_EQ(hinted, 0);

    Build(index);
    EXPECT_EQ(CountPlacedAndHinted(), std::pair(placed, placed));

    // Three bytes short, the index tells no image its place, yet as many are placed as before.
    Bytes cut(index.Length() - 3);
    std::copy_n(index.begin(), cut.Length(), cut.begin());
    Build(cut);
    EXPECT_EQ(CountPlacedAndHinted(), std::pair(placed, 0));

    Build(index, 1024);
    EXPECT_EQ(CountPlacedAndHinted().second, 0);
}

TEST_F(Atlas, MakesNoPageThatHoldsNothing) {
    Build(nullptr);
    TextureAtlas& atlas = TextureAtlas::Instance();
    // The empty page has to be there while the index is saved, or the build from that index would
    // have nothing to leave out.
    atlas.CreatePage(40, vorel::TextureAtlasPage::Side, vorel::TextureAtlasPage::Side);
    const AtlasGroup groups[] = {{Sheet::Marks, 512}};
    Build(StoredAtlas::SaveAtlasIndex(groups));
    EXPECT_EQ(CountPlacedAndHinted().first, CountPlacedAndHinted().second);
    EXPECT_NE(atlas.GetPage(0), nullptr);
    EXPECT_EQ(atlas.GetPage(40), nullptr);
}

TEST_F(Atlas, RefusesBadGroups) {
    EXPECT_THROW(AtlasBuildJob({{Sheet::Marks, 255}}, nullptr, nullptr), vorel::Error);
    EXPECT_THROW(AtlasBuildJob({{Sheet::Marks}, {Sheet::Marks, 512}}, nullptr, nullptr), vorel::Error);
}

}  // namespace
}  // namespace game
