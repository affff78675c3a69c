/*
 * Runs load requests for image packs and checks when a request fills its field, leaves it alone or
 * fails, and that a callback request passes its text to its functions in list order.
 */
#include <gtest/gtest.h>

#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/ImagePackLoadRequest.h"

namespace vorel {
namespace {

TEST(ImagePackLoadRequest, FillsAFieldThatHasNoPack) {
    struct Screen {
        Ref<ImagePack> pack;
    };
    const auto screen = MakeRef<Screen>();
    const ImagePackLoadRequest::Field field(screen, &screen->pack);

    auto missing = ImagePackLoadRequest::CreateForFile(field, u"missing.pack");
    // A failed run leaves the request undone and the field empty, so it can be run again below.
    EXPECT_THROW(missing.Run(), IoError);
    EXPECT_FALSE(missing.IsDone());
    EXPECT_FALSE(screen->pack);
    const Ref<ImagePack> given = ImagePack::Create();
    ImagePackLoadRequest::CreateForFile(field, u"common.pack", given).Run();
    EXPECT_EQ(screen->pack, given);
    EXPECT_GE(given->GetImages().size(), 26u);
    // The file is still missing, but the field now has a pack: the request counts as done without
    // loading and without replacing that pack.
    missing.Run();
    EXPECT_TRUE(missing.IsDone());
    EXPECT_EQ(screen->pack, given);
    given->Dispose();
}

TEST(ImagePackLoadRequest, CallsAllFunctionsInTheirOrder) {
    Text called = u"";
    ImagePackLoadRequest::CreateCallback({[&](const Text& text) { called += u"first " + text; },
                                          [&](const Text& text) { called += u", then " + text; }},
                                         u"map")
        .Run();
    EXPECT_EQ(called, u"first map, then map");
}

}  // namespace
}  // namespace vorel
