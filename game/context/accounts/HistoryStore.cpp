/*
 * Holds what came in and went out per period and category, and packs it into a byte block for
 * saves. An amount goes into one period at a time, so a caller that wants day, month and year to
 * grow must add it three times. Write and Read must keep the same order: the count of periods, the
 * received and spent series of each, then the month balances.
 */
#include "game/context/accounts/HistoryStore.h"

#include <algorithm>
#include <numeric>

#include "game/context/saving/StoredArrays.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"

namespace game {

namespace {

int64_t Total(std::span<const int64_t> series) {
    return std::accumulate(series.begin(), series.end(), int64_t{0});
}

/// A save with other categories gives those that both have.
void ReadSeries(vorel::InputStream& input, std::span<int64_t> series) {
    // The stored array is read whole even when it is longer, so that the stream stands behind it
    // for the next read. With 7 stored categories the first 5 are kept; with 3, the last two stay
    // zero.
    const std::vector<int64_t> stored = ReadLongArrayBare(input);
    std::copy_n(stored.begin(), std::min(stored.size(), series.size()), series.begin());
}

}  // namespace

void HistoryStore::AddToFirstSeries(Period period, HistoryCategory category, int64_t amount) {
    Of(period).received.at(static_cast<size_t>(category)) += amount;
}

void HistoryStore::AddToSecondSeries(Period period, HistoryCategory category, int64_t amount) {
    Of(period).spent.at(static_cast<size_t>(category)) += amount;
}

int64_t HistoryStore::GetFirstSeriesValue(Period period, HistoryCategory category) const {
    return Of(period).received.at(static_cast<size_t>(category));
}

int64_t HistoryStore::GetSecondSeriesValue(Period period, HistoryCategory category) const {
    return Of(period).spent.at(static_cast<size_t>(category));
}

int64_t HistoryStore::SumFirstSeries(Period period) const {
    return Total(Of(period).received);
}

int64_t HistoryStore::SumSecondSeries(Period period) const {
    return Total(Of(period).spent);
}

void HistoryStore::StoreMonthBalance(int month) {
    // `at` throws for a month outside the array. 500 received and 700 spent this month are noted
    // as -200.
    monthBalances.at(static_cast<size_t>(month)) = static_cast<int32_t>(SumSeriesDifference(Period::Month));
}

vorel::Bytes HistoryStore::Write() const {
    vorel::ByteArrayOutputStream output;
    WriteCount(output, periods.size());
    for (const HistoryPeriod& period : periods) {
        WriteLongArrayBare(output, period.received);
        WriteLongArrayBare(output, period.spent);
    }
    WriteIntArrayBare(output, monthBalances);
    return output.ToByteArray();
}

void HistoryStore::Read(const vorel::Bytes& block) {
    // Whatever the block doesn't hold must end as zero, not as a remnant of the game before.
    Reset();
    vorel::ByteArrayInputStream input(block);
    const auto count = static_cast<size_t>(ReadCount(input));
    for (size_t i = 0; i < count; ++i) {
        HistoryPeriod period;
        ReadSeries(input, period.received);
        ReadSeries(input, period.spent);
        // Surplus periods are read and dropped, since the month balances come after them in the
        // stream.
        if (i < periods.size()) periods[i] = period;
    }
    ReadIntArrayBareInto(input, monthBalances);
}

}  // namespace game
