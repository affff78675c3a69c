/*
 * Builds small packs in memory and checks how ImagePack turns their text lists into numbered
 * images, animations and sounds, and how it reloads, shares, replaces and draws them. Most tests
 * load a pack from MakePack, then compare the image widths as one string and look into the log
 * that the fixture collects. Loading can come in stages: lines with a "later" folder stay empty
 * until a further load brings the contents. The atlas, the slice budget, the registry and the log
 * listener are shared by the whole program, so tests that change them put them back.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <string>
#include <thread>
#include <vector>

#include "engine/drawing/RecordingRenderer.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "engine/pictures/ImageFile.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/sound/SoundPlayer.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"
#include "tests/EnvironmentGuard.h"
#include "tests/MainThreadGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/library/graphics/MakePng.h"
#include "tests/library/graphics/animation/TestAnimation.h"

namespace vorel {
namespace {

// The span only points into the text, which has to outlive it.
std::span<const uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

using Entries = std::vector<std::pair<std::string, Bytes>>;

/// A grid of one empty cell.
Bytes MakeCells(uint8_t width) {
    return {width, 1, 1, 1, 0};
}

/// With the pictures small.png (4 x 2) and large.png (8 x 8), and the animation still.animation.
Bytes MakePack(std::string_view images, std::string_view animations = "", std::string_view sounds = "",
               const Entries& others = {}) {
    PackWriter pack;
    for (const auto& [name, bytes] : others) pack.Add({}, name, bytes.Span());
    pack.Add({}, "images.txt", AsBytes(images));
    pack.Add({}, "animations.txt", AsBytes(animations));
    pack.Add({}, "sounds.txt", AsBytes(sounds));
    pack.Add({}, "small.png", MakePng(4, 2).Span());
    pack.Add({}, "large.png", MakePng(8, 8).Span());
    // The signature and header chunk of a PNG take 8 + 25 = 33 bytes, so 40 bytes still tell the
    // size but break off in what follows.
    pack.Add({}, "torn.png", MakePng(8, 8).Range(0, 40));
    pack.Add(
        {}, "still.animation", BuildAnimation("picture 0 cell 0 0 4 2 at -10 -20\ncell 1 0 2 1\n").Span());
    return pack.ToBytes();
}

/// The widths of a pack's images, in units; a dot for a number without one.
std::string Widths(const ImagePack& pack) {
    // Widths are joined without separators, so the string is clear only while each has one digit,
    // as 3 to 8 do here.
    std::string widths;
    for (const Ref<ImageTexture>& image : pack.GetImages())
        widths += image ? std::to_string(image->GetDisplayWidth()) : ".";
    return widths;
}

class ImagePackTest : public testing::Test, LogListener {
protected:
    // The destructor detaches the listener before log is destroyed, so messages from the pack,
    // which goes later, can't reach a dead string.
    ImagePackTest() { DebugLog::SetListener(this); }
    ~ImagePackTest() override { DebugLog::SetListener(nullptr); }

    void OnLog(const Text& line) override { log += line.ToUtf8() + "\n"; }

    std::string log;
    const Ref<ImagePack> pack = ImagePack::Create();
};

TEST_F(ImagePackTest, GivesItemsTheirNumbers) {
    const struct {
        const char* name;
        std::string_view list;
        const char* widths;
        const char* complaint;
    } cases[] = {
        {"in their order", "small.png\nlarge.png", "48", ""},
        {"numbers first", "small.png\n5\tlarge.png\nsmall.png,6x3", "46...8", ""},
        {"the later of two", "3\tsmall.png\n3\tlarge.png\nsmall.png", "4..8", ""},
        {"what fails stays away", "torn.png\nlarge.png\nnone.png", ".8.", "images.txt: torn.png: "},
        {"a size that is none", "small.png,4xy\nsmall.png,12x9999999", "..", "small.png,12x9999999"},
        {"a page that is none", "small.png,g-1\nsmall.png,g4096\nlarge.png", "..8", "small.png,g4096"},
    };
    // Lines without a number count on from 0 by themselves: in "numbers first" large.png goes to 5
    // and the next small.png to 1, not 6, which gives 46...8.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        log.clear();
        pack->Dispose();
        pack->LoadFromResourcePack(MakePack(c.list));
        EXPECT_EQ(Widths(*pack), c.widths);
        // An empty complaint is found in any log, so the next check is the one that demands
        // silence in those cases.
        EXPECT_NE(log.find(c.complaint), log.npos) << log;
        EXPECT_EQ(log.empty(), std::string_view(c.complaint).empty()) << log;
        // Lines that failed count as progress too.
        EXPECT_EQ(pack->GetProgressPercent(), 100);
    }
    // The last case left three images, 0 to 2. Number 3 is an error, while a number within the
    // list whose image failed is merely empty.
    EXPECT_THROW(pack->GetImage(3), IndexError);
    EXPECT_THROW(pack->GetAnimation(-1), IndexError);
}

TEST_F(ImagePackTest, GivesImagesTheirTagNumbers) {
    pack->LoadFromResourcePack(MakePack("small.png\nsmall.png,#7\nsmall.png,#7,@+12\nsmall.png,@-3"));
    std::vector<int32_t> tags;
    for (const Ref<ImageTexture>& image : pack->GetImages()) tags.push_back(image->tagNumber);
    // The number after @ takes the place of the one after #: the third line gives 12, not 7 + 12.
    EXPECT_EQ(tags, (std::vector{0, 7, 12, -3}));
    EXPECT_EQ(log, "");
}

TEST_F(ImagePackTest, RefusesNumbersThatAreNone) {
    // The last accepted number lies below 65536, and 99999999999 would not even fit into 32 bits.
    // Unlike a picture that fails, a bad number ends the whole load, with the list and its line
    // counted from 1.
    for (const char* number : {"-5", "65536", "2000000000", "99999999999", "x"}) {
        SCOPED_TRACE(number);
        try {
            pack->LoadFromResourcePack(MakePack("small.png\n" + std::string(number) + "\tlarge.png"));
            ADD_FAILURE() << "loaded";
        } catch (const FormatError& error) {
            EXPECT_NE(std::string(error.what()).find("images.txt:2: "), std::string::npos) << error.what();
        }
    }
    EXPECT_THROW(pack->LoadFromFile(u"missing.pack"), IoError);
}

TEST_F(ImagePackTest, LoadsFromFilesToo) {
    // Declared first and so destroyed last, after the guards for the variables that name this
    // folder.
    const TemporaryFolder home;
    const EnvironmentGuard data("XDG_DATA_HOME", home.Path().c_str());
    const EnvironmentGuard content("CONCOURSE_CONTENT", home.Path().c_str());
    const Bytes bytes = MakePack("small.png\nlarge.png,bytes", "still.animation");
    engine::Files::Write(home / "signs.pack", bytes.Span());
    engine::Files::Write(home / "signs/small.png", MakePng(6, 6).Span());
    // The new files and the changed variable have to be in place before the resources are looked
    // through again.
    engine::Resources::Refresh();
    // The key is pushed before anything is saved and popped only at the end, so that saving and
    // loading happen under the same one.
    XorScrambler::PushKey({7, 1, 200});
    SaveDataFile::InitDefaultStorage();
    SaveDataFile::SaveData(0, 3, bytes);

    pack->LoadFromFile(u"signs.pack");
    EXPECT_EQ(Widths(*pack), "68");  // a loose file takes the place of a packed one
    pack->Dispose();
    pack->LoadFromDataFile(0, 3);
    pack->RestoreTextures();
    // The data file has no loose files beside it that count, so small.png is 4 wide again and not
    // 6.
    EXPECT_EQ(Widths(*pack), "48");
    EXPECT_EQ(pack->GetAnimation(0)->GetPeriod(), 2);
    ImagePack::CloseDataFilePacks();
    // After this the images have no texture, and the pack of the data file is closed as well, so
    // drawing has to fetch the picture anew.
    pack->ReleaseTextures();
    EXPECT_FALSE(pack->GetImage(1)->GetTexture());
    EXPECT_TRUE(pack->GetImage(1)->PrepareForDraw());  // opens the file again

    for (const uint8_t width : {uint8_t{3}, uint8_t{5}}) {
        // The new pack has empty lists, yet image 0 returns: reloading goes by the lists read
        // before. Only small.cells differs, and the width of its cell becomes the width of the
        // image.
        SaveDataFile::SaveData(0, 3, MakePack("", "", "", {{"small.cells", MakeCells(width)}}));
        pack->UnloadImages();
        pack->ReloadImages();
        EXPECT_EQ(pack->GetImage(0)->GetDisplayWidth(), width) << "as the file has its cells now";
    }

    ImagePack::CloseDataFilePacks();
    XorScrambler::PopKey();
}

TEST_F(ImagePackTest, DrawsPicturesOfAShippedPackThatWasReplaced) {
    const TemporaryFolder home;
    const EnvironmentGuard content("CONCOURSE_CONTENT", home.Path().c_str());
    engine::Files::Write(home / "signs.pack", MakePack("small.png\nlarge.png,bytes").Span());
    engine::Resources::Refresh();
    pack->LoadFromOpenPack(ResourcePack::OpenShipped(u"signs.pack"));
    EXPECT_EQ(Widths(*pack), "48");

    // The file is overwritten while the pack is open. Image 1 must still come from the old
    // contents, down to its last pixel.
    engine::Files::Write(home / "signs.pack", AsBytes("another"));
    EXPECT_TRUE(pack->GetImage(1)->PrepareForDraw()) << log;
    EXPECT_EQ(pack->GetImage(1)->GetPixelColor(7, 7), ColorArgb(255, 0, 0));
}

TEST_F(ImagePackTest, PrefersTheSoundsInItsOwnFolder) {
    // Read before the content folder is pointed at the temporary one, which has no sounds yet.
    const auto sound = engine::Files::Read(engine::Folders::Shipped() / "sounds/move.ogg");
    const TemporaryFolder home;
    const EnvironmentGuard content("CONCOURSE_CONTENT", home.Path().c_str());
    const Bytes bytes = MakePack("", "", "own.ogg\nshared.ogg\nother.wav");
    engine::Files::Write(home / "signs.pack", bytes.Span());
    engine::Files::Write(home / "sounds/signs/own.ogg", sound.value());
    engine::Files::Write(home / "sounds/shared.ogg", sound.value());
    engine::Resources::Refresh();

    pack->LoadFromFile(u"signs.pack");
    // The first lies only in the folder named after the pack, the second only in the common one.
    EXPECT_TRUE(pack->GetSounds()[0]->Clip());
    EXPECT_TRUE(pack->GetSounds()[1]->Clip());
    // A file for this lies in neither folder, and its place stays empty.
    EXPECT_FALSE(pack->GetSounds()[2]);
    pack->Dispose();
    pack->LoadFromResourcePack(bytes);
    EXPECT_FALSE(pack->GetSounds()[0]->Clip()) << "bytes have no folder";
}

TEST_F(ImagePackTest, CountsTheLinesOfAllLists) {
    // A null name stands for the usual list and an empty one for no list, so animations.txt is
    // passed over. The fourth list has no name of its own and is read from list3.txt.
    const Ref<ImagePack> named = ImagePack::Create(nullptr, u"", nullptr, {nullptr, u"notes"});
    named->LoadFromResourcePack(
        MakePack("5\tsmall.png", "not read", "", {{"list3.txt", {'a'}}, {"notes.txt", {'b', '\n', 'c'}}}));
    // One image, one line of list3.txt and two of notes.txt; the number 5 before the image doesn't
    // count as five.
    EXPECT_EQ(named->GetTotal(), 4);
    EXPECT_EQ(named->GetProgressPercent(), 100);
}

TEST_F(ImagePackTest, GivesSubstitutesUntilTheyAreDisposed) {
    pack->LoadFromResourcePack(MakePack("small.png"));
    const Ref<ImageTexture> substitute = pack->GetEntrySubstitutes()[0] = ImageTexture::Create(1, 1);
    EXPECT_EQ(pack->GetEntry(0), substitute);
    // The substitute stays in the array; being disposed is enough for GetEntry to return to the
    // pack's own image.
    substitute->Dispose();
    EXPECT_EQ(pack->GetEntry(0), pack->GetImage(0));
}

TEST_F(ImagePackTest, CutsCellsFromImagesThatComeLater) {
    pack->LoadFromResourcePack(
        MakePack("small.png\nlater/large.png\nlater/", "", "", {{"small.cells", MakeCells(3)}}));
    // The cells of image 0 are known, but the image that its part 1 belongs to has been put off.
    EXPECT_FALSE(pack->GetImage(0)->GetPartImage(1));
    // The lists of this pack are empty, as only its pictures matter now. Image 0 keeps its cell
    // width of 3, and "later/" names no picture, so number 2 stays empty.
    pack->LoadContentsFromBytes(MakePack(""));
    EXPECT_EQ(Widths(*pack), "38.");
    EXPECT_EQ(pack->GetImage(0)->GetPartImage(1), pack->GetImage(1));
}

TEST_F(ImagePackTest, LoadsLaterWhatWasPutOff) {
    pack->LoadFromResourcePack(
        MakePack("later/large.png\nsmall.png\nlater2/none.png", "later/still.animation", "later/move.ogg"));
    EXPECT_EQ(Widths(*pack), ".4.");
    EXPECT_FALSE(pack->GetSounds()[0]);
    const Ref<ImageTexture> first = pack->GetImage(1);
    // The second load only fills in what was put off: a name from this list would show up in the
    // widths or in the log. Image 1, already there, stays the same object.
    pack->LoadFromResourcePack(MakePack("nobody reads this list"));
    EXPECT_EQ(Widths(*pack), "84.");
    EXPECT_EQ(pack->GetImage(1), first);
    EXPECT_TRUE(pack->GetAnimation(0));
    EXPECT_TRUE(pack->GetSounds()[0]->Clip()) << "sounds don't lie in packs";
    EXPECT_EQ(log, "");

    // Two loads must not enter the pack twice.
    EXPECT_EQ(ImagePack::GetRegistry(), std::vector{pack});  // once
    pack->Dispose();
    EXPECT_TRUE(ImagePack::GetRegistry().empty());
    EXPECT_TRUE(first->IsDisposed());
}

TEST_F(ImagePackTest, SharesTheImagesThatItLacks) {
    const Ref<ImagePack> other = ImagePack::Create();
    other->LoadFromResourcePack(MakePack("large.png\nlarge.png\nlarge.png\nlarge.png"));
    pack->LoadFromResourcePack(MakePack("small.png\n2\tlater/small.png"));
    pack->ShareImagesOf(*other);
    // Sharing fills the gaps 1 and 2, the second of them a picture put off, and adds number 3
    // beyond the pack's own end.
    EXPECT_EQ(Widths(*pack), "4888");
    EXPECT_EQ(pack->GetImage(3), other->GetImage(3));

    pack->LoadContentsFromBytes(MakePack(""));
    // The pack's own small.png replaces the shared image at 2, hence 4848.
    EXPECT_EQ(Widths(*pack), "4848") << "its own comes later, and what lies behind stays";
}

TEST_F(ImagePackTest, SwapsItsItemsForOthersOfTheSameNames) {
    pack->LoadFromResourcePack(MakePack("3\tlarge.png\nsmall.png", "still.animation,u\nstill.animation"));
    EXPECT_TRUE(pack->GetAnimation(0)->IsMirroredX());
    EXPECT_FALSE(pack->GetAnimation(1)->IsMirroredX());
    // The images go but the lists stay, so the next load can restore each item under its old
    // number and with its old options.
    pack->DisposeKeepLists(true);
    EXPECT_EQ(Widths(*pack), "");
    pack->LoadContentsFromBytes(MakePack(""));
    EXPECT_EQ(Widths(*pack), "4..8");
    // The new animation has to refer to the new image 3, not to the one disposed.
    EXPECT_EQ(pack->GetAnimation(1)->GetPackImage(3), pack->GetImage(3));
}

TEST_F(ImagePackTest, LoadsOnAWorkerWhileFramesGoOn) {
    const MainThreadGuard mainThread;
    const int32_t usual = ImagePack::GetSliceBudget();
    // With no time allowed for a slice, the work is split up as finely as possible, so that the
    // loop below can see the count grow in between.
    ImagePack::SetSliceBudget(0);
    std::atomic<bool> done = false;
    std::thread worker([&] {
        pack->LoadFromResourcePack(MakePack("small.png,g\nlarge.png,g\nlarge.png", "still.animation"));
        done = true;
    });
    int32_t last = 0;
    int steps = 0;
    while (!done) {
        // The worker relies on the main thread for part of its work; without this call it could
        // wait forever and done would never be set.
        MainThreadInvoker::Drain();
        if (pack->GetLoadedCount() > last) ++steps;
        last = pack->GetLoadedCount();
        std::this_thread::yield();
    }
    worker.join();
    ImagePack::SetSliceBudget(usual);
    EXPECT_EQ(Widths(*pack), "488");
    // More than one step shows that frames could go on while loading, not just before and after
    // it.
    EXPECT_GT(steps, 1);
    EXPECT_EQ(pack->GetImage(0)->GetAtlasPage(), 0);
    EXPECT_EQ(pack->GetImage(2)->GetAtlasPage(), -1);
    // The atlas outlives this test, and its images would be found by the next one.
    TextureAtlas::Instance().Clear();
}

TEST_F(ImagePackTest, TakesImagesThatTheAtlasAlreadyHas) {
    pack->LoadFromResourcePack(MakePack("small.png,g"));
    TextureAtlas& atlas = TextureAtlas::Instance();
    const TextureAtlasPage& page = *atlas.GetPage(0);
    const Bytes picture = Bytes::Of(page.EncodePng(TextureAtlasPage::Crop::No));
    // Page 0 is copied as a finished page 1 along with the lines that say which picture lies
    // where.
    atlas.SetPrebuiltPage(1, ImageTexture::LoadFromBytes(picture), page.BuildIndexLines());

    const Ref<ImagePack> next = ImagePack::Create();
    next->LoadFromResourcePack(MakePack("large.png\nsmall.png"));
    EXPECT_EQ(next->GetImage(0)->GetAtlasPage(), -1);
    // small.png comes from the prebuilt page although its line has no g, while large.png isn't in
    // the atlas and stays on its own.
    EXPECT_EQ(next->GetImage(1)->GetAtlasPage(), 1);
    atlas.Clear();
}

TEST_F(ImagePackTest, DrawsAnimationsWhereTheyBelong) {
    pack->LoadFromResourcePack(MakePack("small.png", "0\tstill.animation\n2\tnone.animation"));
    engine::RecordingRenderer renderer;
    Graphics2D g(renderer);
    const DrawingGuard exact = g.PushLineOffset(0);
    const auto expectCorner = [&](const char* what, float x, float y, float width) {
        SCOPED_TRACE(what);
        // This ends only the lambda when it fails, so the frame isn't begun anew and the calls
        // pile up for the checks that follow.
        ASSERT_EQ(renderer.Calls().size(), 1u);
        const std::vector<engine::Vertex>& vertices = renderer.Calls()[0].vertices;
        EXPECT_EQ(vertices[0].x, x);
        EXPECT_EQ(vertices[0].y, y);
        EXPECT_EQ(vertices[2].x - vertices[0].x, width);
        // A new frame drops the recorded calls, so the next check again expects exactly one.
        renderer.BeginFrame({1280, 720});
    };

    // The first cell lies at -10, -20 from the point given: 100 - 10 = 90 and 50 - 20 = 30.
    pack->DrawAnimation(g, 100, 50, 0);
    expectCorner("at its own time", 90, 30, 4);
    // The period is 2 and 20001 is odd, so the second cell shows, which is 2 wide.
    pack->DrawAnimationAtTime(g, 100, 50, 0, 20'001);  // a counter, and no mirrored time
    expectCorner("after many cycles", 90, 30, 2);
    // Time 2 is back at the first cell. An anchor replaces the offset in the animation: 100 - 4 /
    // 2 = 98, with the top at 50.
    pack->DrawAnimationAtTimeAnchored(g, 100, 50, 0, 2, Anchor::HCenter);
    expectCorner("its upper edge", 98, 50, 4);
    {
        const DrawingGuard large = g.PushTransform(Matrix3x3::ScalingAbout(3, 3));
        // Scaled by 3 the cell is 12 x 6 and grows away from the anchored corner: 100 - 12 = 88
        // and 50 - 6 = 44.
        pack->DrawAnimationAnchored(g, 100, 50, 0, Anchor::Right | Anchor::Bottom);
    }
    expectCorner("grown from its corner", 88, 44, 12);
    pack->DrawAnimationLayeredAnchored(g, 100, 50, 7, 0, Anchor::LeftTop);
    expectCorner("in layers", 100, 50, 4);

    // Number 1 is a gap in the list and number 2 has no file; both draw nothing, while 3 lies past
    // the end and throws.
    pack->DrawAnimation(g, 0, 0, 1);
    pack->DrawAnimationLayered(g, 0, 0, 0, 2);
    pack->DrawAnimationAnchored(g, 0, 0, 2, Anchor::Center);
    EXPECT_TRUE(renderer.Calls().empty());
    EXPECT_THROW(pack->DrawAnimation(g, 0, 0, 3), IndexError);
}

}  // namespace
}  // namespace vorel
