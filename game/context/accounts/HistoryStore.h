#pragma once

#include <array>
#include <cstdint>

#include "game/context/progress/Calendar.h"
#include "library/foundation/lists/Array.h"

namespace game {

// Saves hold the amounts in the order of these two.

enum class Period { Day, Month, Year };
inline constexpr int PeriodCount = 3;

/// The rows of the statistics.
enum class HistoryCategory { General, Trains, Wages, Goods, Other };
inline constexpr int HistoryCategoryCount = 5;

/// The accounts of the running game. The first series is what came in, the second what went out.
class HistoryStore {
public:
    using MonthBalances = std::array<int32_t, MonthsPerYear>;

    void Reset() { *this = {}; }

    void AddToFirstSeries(Period period, HistoryCategory category, int64_t amount);
    void AddToSecondSeries(Period period, HistoryCategory category, int64_t amount);
    int64_t GetFirstSeriesValue(Period period, HistoryCategory category) const;
    int64_t GetSecondSeriesValue(Period period, HistoryCategory category) const;
    int64_t SumFirstSeries(Period period) const;
    int64_t SumSecondSeries(Period period) const;
    int64_t SumSeriesDifference(Period period) const {
        return SumFirstSeries(period) - SumSecondSeries(period);
    }
    void ClearFirstSeries(Period period) { Of(period).received = {}; }
    void ClearSecondSeries(Period period) { Of(period).spent = {}; }

    /// Notes the balance of `Period::Month` as that of a month of this year.
    void StoreMonthBalance(int month);
    void ClearMonthBalances() { monthBalances = {}; }
    const MonthBalances& GetMonthBalances() const { return monthBalances; }

    vorel::Bytes Write() const;
    void Read(const vorel::Bytes& block);

private:
    using Series = std::array<int64_t, HistoryCategoryCount>;
    struct HistoryPeriod {
        Series received{};
        Series spent{};
    };

    HistoryPeriod& Of(Period period) { return periods.at(static_cast<size_t>(period)); }
    const HistoryPeriod& Of(Period period) const { return periods.at(static_cast<size_t>(period)); }

    std::array<HistoryPeriod, PeriodCount> periods;
    MonthBalances monthBalances{};
};

}  // namespace game
