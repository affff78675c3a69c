/*
 * Parses small byte arrays into ImageCells and checks both layouts, a grid looked up by column and
 * row and a list of frames looked up by rectangle, as well as the refusal of incomplete data.
 */
#include <gtest/gtest.h>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageCells.h"

namespace vorel {
namespace {

ImageCells Parse(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    return ImageCells(input);
}

// A grid of 2 x 1 cells of 16 x 8 pixels, the first empty; the second has a part of image 2 and one of its
// own
const Bytes Grid = {16, 8, 2, 1,    0,    2,    0,    2, 0, 1, 0,  2, 0, 3, 0,  4, 0,
                    5,  0, 6, 0xFF, 0xFF, 0xFF, 0xFE, 0, 0, 1, 44, 0, 0, 0, 10, 0, 10};
// Frames (0, 0, 4, 4) without parts and (255, 1, 2, 3) with one
const Bytes Frames = {255, 2, 0, 0, 0, 4, 4, 1, 255, 1, 2, 3, 0, 0, 0, 0, 0, 0, 0, 7, 0, 0, 0, 2, 0, 3};

// Grid starts with cell width, cell height, columns and rows, and each cell with its number of
// parts. A part is seven signed 16-bit numbers, high byte first: image, dx, dy, then x, y, width
// and height of the source. So 0xFF 0xFE is -2, and 1, 44 is 256 + 44 = 300.
TEST(ImageCells, ReadsAGrid) {
    const ImageCells cells = Parse(Grid);
    EXPECT_TRUE(cells.IsGrid());
    EXPECT_EQ(cells.GetCellWidth(), 16);
    EXPECT_EQ(cells.GetCellHeight(), 8);
    EXPECT_TRUE(cells.GetCellParts(0, 0).empty());
    // Column 2 lies outside a grid of two; a place outside gives no parts instead of an error.
    EXPECT_TRUE(cells.GetCellParts(2, 0).empty());
    EXPECT_TRUE(cells.GetCellParts(0, -1).empty());

    const std::span<const ImagePart> parts = cells.GetCellParts(1, 0);
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].image, 2);
    EXPECT_EQ(parts[0].source.height, 6);
    EXPECT_EQ(parts[1].image, -1);
    EXPECT_EQ(parts[1].dx, -2);
    EXPECT_EQ(parts[1].source.x, 300);
}

// A first byte of 255 announces frames, followed by their count. Each frame has its number of
// parts, then its rectangle in single unsigned bytes, then the parts as in a grid.
TEST(ImageCells, FindsFramesByTheirRectangles) {
    const ImageCells cells = Parse(Frames);
    EXPECT_FALSE(cells.IsGrid());
    EXPECT_TRUE(cells.GetFrameParts({0, 0, 4, 4}).empty());
    // Only the height differs from the stored frame, which is enough for no match.
    EXPECT_TRUE(cells.GetFrameParts({255, 1, 2, 4}).empty());
    ASSERT_EQ(cells.GetFrameParts({255, 1, 2, 3}).size(), 1u);
    EXPECT_EQ(cells.GetFrameParts({255, 1, 2, 3})[0].source.x, 7);
    EXPECT_EQ(cells.GetFrameRect(cells.GetFrameCount() - 1).x, 255);
    EXPECT_THROW(cells.GetFrameRect(cells.GetFrameCount()), IndexError);
}

TEST(ImageCells, RefusesDamagedData) {
    // Every proper beginning of valid data has to fail, the empty one included.
    for (const Bytes& whole : {Grid, Frames})
        for (int32_t length = 0; length < whole.Length(); ++length)
            EXPECT_THROW(Parse(Bytes::Of(whole.Range(0, length))), Error) << length;
    // It promises 200 cells and brings none.
    EXPECT_THROW(Parse({16, 8, 200, 1}), Error);
    EXPECT_THROW(Parse({0, 8, 0, 0}), Error);
}

}  // namespace
}  // namespace vorel
