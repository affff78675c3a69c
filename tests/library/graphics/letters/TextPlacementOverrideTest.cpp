/*
 * Checks how a written placement of size, x, y and anchor is read and then applied to a text's own
 * values, and that malformed ones throw.
 */
#include <gtest/gtest.h>

#include "library/foundation/maths/Anchor.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/letters/TextPlacementOverride.h"

using namespace vorel;

TEST(TextPlacementOverride, ReadsItsWrittenForm) {
    // A sign adds, * and / scale, and a bare number replaces; an empty part changes nothing. An
    // anchor replaces just the direction it names: 17 is left 1 and top 16, so 2 gives 18, 64
    // gives 65, and 36 replaces both.
    const struct {
        Text source;
        int32_t fontSize;
        float x, y;      // of a text at 10, 20
        int32_t anchor;  // of one on the upper left
    } cases[] = {
        {nullptr, -1, 10, 20, 17},
        {u"", -1, 10, 20, 17},
        {u"9", 9, 10, 20, 17},
        {u", +3, /2", -1, 13, 10, 17},
        {u"14, -2.5, *1.5, 2", 14, 7.5f, 30, 18},
        {u", 7.25, 0, 64", -1, 7.2f, 0, 65},  // tenths are kept
        {u",, /0, 36", -1, 10, 20, 36},       // divided by nothing
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source);
        const auto placement = TextPlacementOverride::FromSpec(c.source);
        EXPECT_EQ(placement.fontSize, c.fontSize);
        EXPECT_FLOAT_EQ(placement.ApplyX(10), c.x);
        EXPECT_FLOAT_EQ(placement.ApplyY(20), c.y);
        EXPECT_EQ(placement.ApplyAnchor(Anchor::LeftTop), c.anchor);
    }
    EXPECT_THROW(TextPlacementOverride::FromSpec(u"big"), FormatError);
    EXPECT_THROW(TextPlacementOverride::FromSpec(u"12, +"), FormatError);
}
