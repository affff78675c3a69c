/*
 * A report registers itself as the current one while it lives, and serializes a header to which
 * mode 1 adds rows.
 */
#include <gtest/gtest.h>

#include <vector>

#include "library/services/notices/EnvironmentReport.h"

namespace vorel {
namespace {

class TestReport : public EnvironmentReport {
    std::vector<std::vector<int64_t>> GetRows() const override { return {{1, -2}, {}}; }
    bool IsAlwaysAllowed() const override { return true; }
};

TEST(EnvironmentReport, IsCurrentAsLongAsItLives) {
    {
        const TestReport report;
        EXPECT_EQ(EnvironmentReport::GetCurrent(), &report);
    }
    EXPECT_EQ(EnvironmentReport::GetCurrent(), nullptr);
}

TEST(EnvironmentReport, AddsTheRowsInMode1) {
    // The header is the number 25 in four bytes and -3 in eight.
    const Bytes plain = TestReport().Serialize(0, -3);
    EXPECT_EQ(std::vector<uint8_t>(plain.begin(), plain.end()),
              (std::vector<uint8_t>{0, 0, 0, 25, 255, 255, 255, 255, 255, 255, 255, 253}));
    const Bytes full = TestReport().Serialize(1, -3);
    // After the 12 header bytes come the number of rows, 2, then each row's length and its
    // eight-byte values: 2, 1, -2, and 0 for the empty row.
    const std::vector<uint8_t> rows(full.begin() + plain.Length(), full.end());
    EXPECT_EQ(rows, (std::vector<uint8_t>{0, 0, 0,   2,   0,   0,   0,   2,   0,   0,   0, 0, 0, 0,
                                          0, 1, 255, 255, 255, 255, 255, 255, 255, 254, 0, 0, 0, 0}));
}

}  // namespace
}  // namespace vorel
