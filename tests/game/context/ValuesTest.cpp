#include <gtest/gtest.h>

#include "game/context/accounts/HistoryStore.h"
#include "game/context/progress/ValueMeter.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"

namespace game {
namespace {

TEST(Formatting, GroupsDigitsByThree) {
    const struct {
        int64_t value;
        vorel::Text text;
    } cases[] = {
        {0, u"0"},
        {999, u"999"},
        {-999, u"-999"},
        {-1000, u"-1,000"},
        {123456, u"123,456"},
        {1234567, u"1,234,567"},
        {INT64_MIN, u"-9,223,372,036,854,775,808"},
    };
    for (const auto& [value, text] : cases) EXPECT_EQ(FormatGrouped(value), text);
}

TEST(Numbers, ShareOutLengths) {
    EXPECT_EQ(PercentOfLongs(3, 4), 75);
    EXPECT_EQ(PercentOfLongs(INT64_MAX, 4), 100);
    EXPECT_EQ(PercentOfLongs(1, 0), 0);
    EXPECT_EQ(ScaleLongs(1, 2, 150), 75);
    EXPECT_EQ(ScaleLongs(4, 5, 150), 150);

    const PixelSpan last = RowCellSpan({0, 100}, 5, 2, 3);
    EXPECT_EQ(std::pair(last.start, last.end), std::pair(70, 100));
}

TEST(StoredArrays, BelieveNoCountThatTheDataCannotHold) {
    for (const vorel::Bytes& bytes : {vorel::Bytes{0x7F, 0xFF, 0xFF, 0xFF, 0, 0, 0, 1},
                                      vorel::Bytes{0xFF, 0xFF, 0xFF, 0xFE},
                                      vorel::Bytes{0, 0, 0, 2, 0, 0, 0, 1}}) {
        vorel::ByteArrayInputStream input(bytes);
        EXPECT_THROW(ReadIntArrayBare(input), vorel::FormatError);
    }
}

TEST(StoredArrays, TellNoListFromAnEmptyOne) {
    vorel::ByteArrayOutputStream output;
    WriteIntArray(output, std::nullopt);
    WriteIntArray(output, std::span<const int32_t>());
    const IntRows rows = {{1, -2}, {}};
    WriteJaggedIntArray(output, &rows);

    vorel::ByteArrayInputStream input(output.ToByteArray());
    EXPECT_EQ(ReadIntArray(input), std::nullopt);
    EXPECT_EQ(ReadIntArray(input), std::vector<int32_t>());
    EXPECT_EQ(ReadJaggedIntArray(input), rows);
}

TEST(ValueMeter, CountsOneChangeAfterTheOtherAndDropsWhatOverflows) {
    ValueMeter meter(200, 50);
    const auto run = [&](int steps) {
        while (steps-- > 0) meter.Step();
        return meter.GetCurrent();
    };
    meter.AddChange(190);
    meter.AddChange(30);
    EXPECT_TRUE(meter.WillBeFull());

    EXPECT_EQ(run(10), 0);
    EXPECT_EQ(run(21), 190);
    EXPECT_EQ(run(19), 190);
    EXPECT_EQ(meter.PendingCount(), 2);
    EXPECT_EQ(run(1), 190);
    EXPECT_EQ(meter.PendingCount(), 1);
    EXPECT_EQ(run(51), 200);

    meter.LevelUp();
    EXPECT_EQ(meter.GetCurrent(), 0);
    EXPECT_EQ(meter.GetThreshold(), 250);
}

TEST(HistoryStore, KeepsItsPeriodsApartThroughASave) {
    HistoryStore written;
    written.AddToFirstSeries(Period::Month, HistoryCategory::General, 5);
    written.AddToSecondSeries(Period::Month, HistoryCategory::Wages, 3);
    written.AddToFirstSeries(Period::Year, HistoryCategory::Other, 1LL << 40);
    written.StoreMonthBalance(11);

    HistoryStore read;
    read.AddToFirstSeries(Period::Day, HistoryCategory::General, 9);
    read.Read(written.Write());
    EXPECT_EQ(read.SumSeriesDifference(Period::Day), 0);
    EXPECT_EQ(read.GetSecondSeriesValue(Period::Month, HistoryCategory::Wages), 3);
    EXPECT_EQ(read.SumFirstSeries(Period::Year), 1LL << 40);
    EXPECT_EQ(read.GetMonthBalances()[11], 2);
}

}  // namespace
}  // namespace game
