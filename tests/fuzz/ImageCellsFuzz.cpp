/*
 * Builds image cells from arbitrary bytes and asks for their parts, inside the grid and just
 * outside it. An Error is accepted, but a grid whose cells have no width or height aborts.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImageCells.h"

using namespace vorel;

/// Whatever was read, every cell can be asked for.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ByteArrayInputStream input(Bytes::Of({data, size}));
    try {
        const ImageCells cells(input);
        if (cells.IsGrid() && (cells.GetCellWidth() < 1 || cells.GetCellHeight() < 1)) std::abort();
        // Both loops go one past each edge: 2 rows are asked for as -1, 0, 1 and 2.
        for (int32_t row = -1; row <= cells.GetRows(); ++row)
            for (int32_t column = -1; column <= cells.GetColumns(); ++column) cells.GetCellParts(column, row);
        cells.GetFrameParts({0, 0, 1, 1});
    } catch (const Error&) {
    }
    return 0;
}
