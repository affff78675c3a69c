/*
 * Checks that copying between arrays copes with overlap, converts between element types and
 * refuses ranges outside either array.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/foundation/program/SystemUtil.h"

namespace vorel {
namespace {

TEST(SystemUtil, CopiesInsideOneArray) {
    // In the first case a plain loop from the front would read what it had just written and end
    // with {1, 1, 1, 1, 1}. An offset equal to the length is fine as long as nothing is copied.
    const struct {
        const char* name;
        int32_t from, to, count;
        std::vector<int32_t> expected;
    } cases[] = {
        {"forward over itself", 0, 1, 4, {1, 1, 2, 3, 4}},
        {"back over itself", 1, 0, 4, {2, 3, 4, 5, 5}},
        {"nothing at the end", 5, 5, 0, {1, 2, 3, 4, 5}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Made anew for each case, because the copy changes it.
        const Array<int32_t> array = {1, 2, 3, 4, 5};
        SystemUtil::ArrayCopy(array, c.from, array, c.to, c.count);
        EXPECT_EQ(std::vector<int32_t>(array.begin(), array.end()), c.expected);
    }
}

TEST(SystemUtil, RefusesToCopyBeyondAnArray) {
    const Array<int32_t> source = {1, 2, 3};
    const Array<int64_t> target(2);
    SystemUtil::ArrayCopy(source, 1, target, 0, 2);
    EXPECT_EQ(target[1], 3);
    EXPECT_THROW(SystemUtil::ArrayCopy(source, 0, target, 0, 3), IndexError);
    EXPECT_THROW(SystemUtil::ArrayCopy(source, -1, target, 0, 1), IndexError);
    EXPECT_THROW(SystemUtil::ArrayCopy(source, 0, target, 0, -1), IndexError);
    // Offset plus count would overflow int32_t here, so a check by simple addition could let it
    // through.
    EXPECT_THROW(SystemUtil::ArrayCopy(source, INT32_MAX, target, 0, 1), IndexError);
    // A null array is an error even when there is nothing to copy.
    EXPECT_THROW(SystemUtil::ArrayCopy(Array<int32_t>(), 0, target, 0, 0), NullError);
}

}  // namespace
}  // namespace vorel
