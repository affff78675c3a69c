/*
 * Checks an atlas whose numbered pages take in many images, give them back, are repacked or
 * replaced, and can be saved and restored through a text index. Images enter through SetAtlasPage,
 * or through the atlas and its pages, and from then on read their pixels from the page. Since each
 * test image is filled with a colour made from its number, reading it back after a move shows
 * wrong offsets, overlaps and lost pixels alike. The index knows images by name, so a name has to
 * stay the same between saving and loading.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

#include "engine/pictures/ImageFile.h"
#include "engine/program/Thread.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/files/TextTools.h"
#include "tests/MainThreadGuard.h"
#include "tests/library/graphics/MakePng.h"

namespace vorel {
namespace {

using Placement = ImageTexture::Placement;

class TextureAtlasTest : public testing::Test {
protected:
    // The atlas is a single shared instance, so pages left here would already be filled when the
    // next test starts. Tests that turn off enabled turn it on again themselves.
    ~TextureAtlasTest() override { atlas.Clear(); }

    /// Its name and its colour tell it from all others.
    static Ref<ImageTexture> Make(int32_t number, int32_t width, int32_t height) {
        const auto image = ImageTexture::Create(width, height);
        image->SetName(u"image" + BoxedInt::ToText(number));
        image->Fill(ColorOf(number));
        return image;
    }
    // Splits the number into a low byte and the rest, so that numbers above 255 stay distinct: 300
    // gives (44, 1, 99).
    static ColorArgb ColorOf(int32_t number) { return ColorArgb(number % 256, number / 256, 99); }

    static void ExpectWhole(ImageTexture& image, int32_t number) {
        SCOPED_TRACE(number);
        const Array<ColorArgb> pixels = image.GetPixels({0, 0, image.GetWidth(), image.GetHeight()});
        EXPECT_TRUE(std::ranges::all_of(pixels, [&](ColorArgb pixel) { return pixel == ColorOf(number); }));
    }
    static IntPair PlaceOf(const Ref<ImageTexture>& image) {
        const engine::Box area = image->GetArea();
        return {area.left, area.top};
    }
    static bool IsPlaced(const Ref<ImageTexture>& image) {
        return image->GetAtlasEntry() && image->GetAtlasEntry()->placed;
    }

    TextureAtlas& atlas = TextureAtlas::Instance();
};

TEST_F(TextureAtlasTest, PlacesImagesSideBySide) {
    // The fixed seed gives the same sizes, and so the same packing problem, on every run.
    std::mt19937 random(7);
    std::vector<Ref<ImageTexture>> images;
    for (int32_t i = 0; i < 300; ++i)
        images.push_back(
            Make(i, 1 + static_cast<int32_t>(random() % 200), 1 + static_cast<int32_t>(random() % 200)));
    atlas.AddImages(0, 3, -1, images);
    // Some go, others come into their places
    for (int32_t i = 0; i < 300; i += 3) images[static_cast<size_t>(i)] = Make(i, 1 + i / 5, 1 + i / 4);
    atlas.AddImages(0, 3, -1, images);

    for (int32_t i = 0; i < 300; ++i) {
        const Ref<ImageTexture>& image = images[static_cast<size_t>(i)];
        EXPECT_TRUE(IsPlaced(image));
        EXPECT_EQ(image->GetTexture(), atlas.GetPage(image->GetAtlasPage())->GetImage()->GetTexture());
        ExpectWhole(*image, i);
    }
    atlas.RepackPages(-1);
    atlas.CreatePage(1, 512, 512);  // whose images get their pixels back
    for (int32_t i = 0; i < 300; ++i) ExpectWhole(*images[static_cast<size_t>(i)], i);
}

TEST_F(TextureAtlasTest, TakesImagesFromWorkers) {
    const MainThreadGuard mainThread;
    constexpr int32_t Count = 100;
    const auto late = ImageTexture::LoadInBackground([] { return Make(Count, 5, 6); });
    std::vector<Ref<ImageTexture>> images;
    engine::Thread worker([&] {
        for (int32_t i = 0; i < Count; ++i) {
            // Encodes the colour ColorOf(i) by hand; the second component can be 0 because i stays
            // below 256.
            const engine::Image picture = {{1, 1}, {static_cast<uint8_t>(i), 0, 99, 255}};
            images.push_back(ImageTexture::FromEncodedBytes(Bytes::Of(engine::EncodePng(picture))));
        }
        atlas.AddImages(0, 1, -1, images);
        for (int32_t i = 0; i < Count; i += 2) images[static_cast<size_t>(i)] = nullptr;
    });
    worker.Start();
    // The main thread has to run queued work while it waits. The Drain after the loop takes what
    // was queued between the last one inside and the end of the worker. images needs no lock, as
    // it is read here after the worker has ended.
    while (worker.IsRunning() || !late->GetTexture()) {
        MainThreadInvoker::Drain();
        engine::Thread::Sleep(1);
    }
    MainThreadInvoker::Drain();
    for (int32_t i = 1; i < Count; i += 2) ExpectWhole(*images[static_cast<size_t>(i)], i);
    ExpectWhole(*late, Count);
    EXPECT_EQ(atlas.GetPage(0)->GetUsage().placed, Count / 2);
}

TEST_F(TextureAtlasTest, LeavesAGapBetweenImages) {
    // One pixel stays free on each side where images meet: 100 wide puts the next at 101, 50 high
    // puts the next row at 51. After 201 used columns, 2000 more do not fit into 2048, so below
    // starts that row.
    const auto first = Make(1, 100, 50), second = Make(2, 100, 50), below = Make(3, 2000, 50);
    for (const auto& image : {first, second, below}) EXPECT_EQ(image->SetAtlasPage(0), Placement::Done);
    EXPECT_EQ(PlaceOf(first).ToString(), (IntPair{0, 0}).ToString());
    EXPECT_EQ(PlaceOf(second).ToString(), (IntPair{101, 0}).ToString());
    EXPECT_EQ(PlaceOf(below).ToString(), (IntPair{0, 51}).ToString());
}

TEST_F(TextureAtlasTest, AnswersWhetherAnImageFits) {
    const auto smooth = Make(1, 8, 8), pointed = ImageTexture::Create(8, 8, {.filter = Filter::Point});
    EXPECT_EQ(Make(1, 2048, 2048)->SetAtlasPage(0), Placement::Done);
    EXPECT_EQ(smooth->SetAtlasPage(0), Placement::Done);  // the large one is gone
    EXPECT_EQ(Make(1, 2049, 1)->SetAtlasPage(0), Placement::NotPossible);
    EXPECT_EQ(pointed->SetAtlasPage(0), Placement::NotPossible);

    const auto large = Make(2, 2048, 2048);
    // PageFull means the size is allowed but the room is taken, here by smooth; 2049 pixels could
    // not fit on an empty page either and give NotPossible. A refused image keeps its own pixels.
    EXPECT_EQ(large->SetAtlasPage(0), Placement::PageFull);
    ExpectWhole(*large, 2);
    EXPECT_EQ(large->SetAtlasPage(1), Placement::Done);
    EXPECT_EQ(large->SetAtlasPage(-1), Placement::Done);
    ExpectWhole(*large, 2);

    atlas.enabled = false;
    EXPECT_EQ(large->SetAtlasPage(1), Placement::NotPossible);
    atlas.enabled = true;
}

TEST_F(TextureAtlasTest, PlacesAnImageOnceAndOnlyWhereThereCanBeAPage) {
    const auto image = Make(1, 10, 10);
    EXPECT_EQ(image->SetAtlasPage(TextureAtlas::MaxPages), Placement::NotPossible);
    EXPECT_EQ(atlas.AddImage(0, *image), Placement::Done);
    EXPECT_EQ(atlas.AddImage(0, *image), Placement::Done);
    EXPECT_EQ(atlas.GetPage(0)->GetUsage().count, 1);

    const auto sharp = ImageTexture::Create(4, 4, {.filter = Filter::Point});
    atlas.CreatePage(1, 512, 512, Filter::Point);
    EXPECT_EQ(sharp->SetAtlasPage(0), Placement::NotPossible);
    EXPECT_EQ(sharp->SetAtlasPage(1), Placement::Done);

    // Switching the atlas off stops new placements, but an image already placed can still be taken
    // out and gets its pixels back.
    atlas.enabled = false;
    EXPECT_EQ(atlas.AddImage(2, *Make(2, 4, 4)), Placement::NotPossible);
    atlas.TakeOutImage(*image);
    atlas.enabled = true;
    EXPECT_FALSE(image->GetAtlasEntry());
    ExpectWhole(*image, 1);
}

TEST_F(TextureAtlasTest, BeginsABandOrTheWholePageAnew) {
    const auto first = Make(1, 100, 50), second = Make(2, 30, 30), third = Make(3, 10, 10);
    atlas.AddImage(0, *first);
    TextureAtlasPage& page = *atlas.GetPage(0);
    // Closes the band of the first image, so the next one starts at 50 + 1 = 51 although there is
    // room to its right. In AddSized a height of 0 keeps the image's own: 20 wide and 30 high ends
    // at 81.
    page.LevelSkyline();
    EXPECT_EQ(page.AddSized(*second, 20, 0), Placement::Done);
    EXPECT_EQ(second->GetArea(), (engine::Box{0, 51, 20, 81}));
    ExpectWhole(*second, 2);

    page.Reset();
    EXPECT_FALSE(first->GetAtlasEntry());
    page.Add(*third);
    EXPECT_EQ(third->GetArea(), (engine::Box{0, 0, 10, 10}));
}

TEST_F(TextureAtlasTest, APrebuiltPageKeepsItsPixels) {
    const auto picture = ImageTexture::FromEncodedBytes(MakePng(2, 2));
    picture->EnsureLoaded();
    // The index gives the width, a line for each of the two columns, the number of entries and
    // then name, left, top, width and height. sign reads from this picture, so Unload must not
    // take the pixels away although they could be decoded again.
    atlas.SetPrebuiltPage(0, picture, u"2\n0,0\n1,0\n1\nsign,0,0,1,1");
    const Ref<ImageTexture> sign = atlas.FindPrebuiltImage(u"sign", MakePng(1, 1));
    picture->Unload();
    EXPECT_TRUE(sign->GetTexture());
}

TEST_F(TextureAtlasTest, ReplacesAPageOfAnotherSizeOnly) {
    const auto image = Make(1, 8, 8);
    image->SetAtlasPage(3);
    EXPECT_FALSE(atlas.GetPage(0));
    // Both 512 and 0 leave the page as it is, while 256 replaces it. The image is then turned out
    // and has to take its pixels along.
    atlas.EnsurePage(3, 512);
    atlas.EnsurePage(3, 0);
    EXPECT_TRUE(IsPlaced(image));
    atlas.EnsurePage(3, 256);
    EXPECT_FALSE(IsPlaced(image));
    ExpectWhole(*image, 1);
    EXPECT_THROW(atlas.GetPage(99), IndexError);
}

TEST_F(TextureAtlasTest, AnIndexBringsImagesBackToTheirPlaces) {
    std::vector<Ref<ImageTexture>> images;
    std::vector<IntPair> places;
    for (int32_t i = 0; i < 20; ++i) {
        images.push_back(Make(i, 10 + 7 * i, 90 - 3 * i));
        images.back()->SetAtlasPage(0);
        places.push_back(PlaceOf(images.back()));
    }
    const auto tooLarge = Make(99, 2048, 2048);
    EXPECT_EQ(tooLarge->SetAtlasPage(0), Placement::PageFull);
    const Text index = atlas.GetPage(0)->BuildIndexLines();

    atlas.CreatePage(0, 512, 512);
    atlas.GetPage(0)->LoadIndex(index);
    EXPECT_EQ(tooLarge->SetAtlasPage(0), Placement::Done);  // known not to fit
    ExpectWhole(*tooLarge, 99);
    const auto stranger = Make(50, 30, 30);
    EXPECT_EQ(stranger->SetAtlasPage(0), Placement::Done);
    // Goes backwards, so that packing in order of arrival would give other places. Matching ones
    // have to come from the index, and stranger, which it does not know, must not have taken any
    // of them.
    for (int32_t i = 19; i >= 0; --i) {
        const auto& image = images[static_cast<size_t>(i)];
        EXPECT_EQ(image->SetAtlasPage(0), Placement::Done);
        EXPECT_EQ(PlaceOf(image).ToString(), places[static_cast<size_t>(i)].ToString());
    }
    for (int32_t i = 0; i < 20; ++i) ExpectWhole(*images[static_cast<size_t>(i)], i);
    ExpectWhole(*stranger, 50);
}

TEST_F(TextureAtlasTest, KeepsTheIndexedPlaceOfARemovedImage) {
    const auto first = Make(1, 40, 40);
    first->SetAtlasPage(0);
    // Loading its own index makes the page reserve the place of image1 by name. other has the same
    // size and would fit there exactly, but must go elsewhere so that first can return.
    atlas.GetPage(0)->LoadIndex(atlas.GetPage(0)->BuildIndexLines());
    first->SetAtlasPage(0);
    first->SetAtlasPage(-1);
    const auto other = Make(2, 40, 40);
    other->SetAtlasPage(0);
    first->SetAtlasPage(0);
    ExpectWhole(*first, 1);
    ExpectWhole(*other, 2);
}

/// An index of an empty page with these entries.
Text MakeIndex(const std::vector<Text>& entries, int32_t width = TextureAtlasPage::Side) {
    Text text = BoxedInt::ToText(width);
    for (int32_t x = 0; x < width; ++x) text += u"\r\n" + BoxedInt::ToText(x) + u",0";
    text += u"\r\n" + BoxedInt::ToText(static_cast<int32_t>(entries.size()));
    for (const Text& entry : entries) text += u"\r\n" + entry;
    return text;
}

TEST_F(TextureAtlasTest, RefusesADamagedIndex) {
    atlas.CreatePage(0, 512, 512);
    TextureAtlasPage& page = *atlas.GetPage(0);
    const auto image = Make(1, 8, 8);
    image->SetAtlasPage(0);
    const Text whole = MakeIndex({u"image1,0,0,8,8,0"});
    // Dropping 9 characters leaves the entry as "image1,". The replaced line gives column 7 a
    // negative number. The last case turns the count 0 into 05, which promises five entries where
    // none follow.
    for (const Text& damaged : {Text(u""),
                                Text(u"2048"),
                                Text(u"2147483647\n0,0"),
                                MakeIndex({}, 1024),
                                whole.Substring(0, whole.Length() - 9),
                                whole.Replace(u"\n7,0", u"\n-7,0"),
                                MakeIndex({u"image1,a,0,8,8,0"}),
                                MakeIndex({}) + u"5"}) {
        SCOPED_TRACE(damaged.Length());
        EXPECT_THROW(page.LoadIndex(damaged), Error);
        // A refused index must leave the page as it was, so it has to be checked in full before
        // anything is changed.
        EXPECT_TRUE(IsPlaced(image));
    }
}

TEST_F(TextureAtlasTest, DropsImpossiblePlacesOfAnIndex) {
    atlas.CreatePage(0, 512, 512);
    // image1 ends at 2040 + 9 = 2049, one past the page, and for image3 that sum would overflow.
    // image4 covers 5 to 13 and so collides with image5 at 10. Images without a usable place are
    // still placed, just somewhere else.
    atlas.GetPage(0)->LoadIndex(MakeIndex({u"image1,2040,0,9,9",
                                           u"image2,0,-5,9,9",
                                           u"image3,2147483647,0,9,9",
                                           u"image4,5,5,9,9",
                                           u"image5,10,10,9,9",  // over image4
                                           u"image6,0,0,-9,9"}));
    std::vector<Ref<ImageTexture>> images;
    for (int32_t i = 0; i < 7; ++i) {
        images.push_back(Make(i, 9, 9));
        EXPECT_EQ(images.back()->SetAtlasPage(0), Placement::Done);
    }
    for (int32_t i = 0; i < 7; ++i) ExpectWhole(*images[static_cast<size_t>(i)], i);
}

TEST_F(TextureAtlasTest, TakesImagesFromAPrebuiltPage) {
    const auto source = Make(1, 30, 20);
    // This temporary image is gone after the statement, so source is the one image left and the
    // cropped picture has exactly its 30 x 20 pixels.
    Make(2, 30, 20)->SetAtlasPage(0);
    source->SetAtlasPage(0);
    TextureAtlasPage& page = *atlas.GetPage(0);
    const std::vector<uint8_t> picture = page.EncodePng(TextureAtlasPage::Crop::No);
    const std::vector<uint8_t> cropped = page.EncodePng(TextureAtlasPage::Crop::ToImages);
    EXPECT_EQ(engine::DecodeImage(cropped).size, (engine::Size{30, 20}));
    const Text index = page.BuildIndexLines();
    // The encoded pixels are all zero, so the colour checked below can come from the page alone.
    // The lookup has to compare name and size: 31 x 20 is refused.
    const auto encode = [](engine::Size size) {
        return Bytes::Of(engine::EncodePng(
            {size, std::vector<uint8_t>(static_cast<size_t>(size.width * size.height * 4))}));
    };

    atlas.SetPrebuiltPage(1, ImageTexture::LoadFromBytes(Bytes::Of(picture)), index);
    EXPECT_FALSE(atlas.FindPrebuiltImage(u"image1", encode({31, 20})));
    EXPECT_FALSE(atlas.FindPrebuiltImage(u"image3", encode({30, 20})));
    const auto found = atlas.FindPrebuiltImage(u"image1", encode({30, 20}));
    ASSERT_TRUE(found);
    EXPECT_EQ(found->GetWidth(), 30);
    ExpectWhole(*found, 1);
    atlas.ClearPage(1);
    ExpectWhole(*found, 1);
}

TEST_F(TextureAtlasTest, ExportsWhatAPageHolds) {
    // large comes last and finds no room, so it is listed as left out. The other two share a name
    // and are listed as repeated; side by side they take 8 + 1 + 8 = 17 columns.
    const auto large = Make(3, 2048, 2048), one = Make(1, 8, 8), again = Make(1, 8, 8);
    for (const auto& image : {one, again, large}) image->SetAtlasPage(0);
    atlas.ExportAll();
    const StoragePaths storage(DataKind::UserFiles);
    const Text base = u"atlas/" + atlas.GetPage(0)->GetImage()->GetName();
    EXPECT_EQ(engine::DecodeImage(storage.ReadBytes(base + u".png").Span()).size, (engine::Size{17, 8}));
    EXPECT_EQ(TextTools::DecodeText(storage.ReadBytes(base + u"-left-out.txt")), u"image3\n");
    EXPECT_EQ(TextTools::DecodeText(storage.ReadBytes(base + u"-repeated.txt")), u"image1,8,8\n");
    // Clearing the atlas does not remove exported files, so the test deletes its folder itself.
    storage.Delete(u"atlas/");
}

}  // namespace
}  // namespace vorel
