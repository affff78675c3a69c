#pragma once

#include <cstdint>
#include <optional>

#include "game/context/progress/Season.h"
#include "library/foundation/text/Text.h"

namespace game {

class GameContext;

// A day of the game is also one of its months.
inline constexpr int32_t SecondsPerMinute = 60;
inline constexpr int32_t SecondsPerHour = 3600;
inline constexpr int32_t HoursPerDay = 24;
inline constexpr int32_t SecondsPerDay = HoursPerDay * SecondsPerHour;
inline constexpr int32_t MonthsPerYear = 12;
inline constexpr int32_t HoursPerYear = MonthsPerYear * HoursPerDay;
inline constexpr int32_t SecondsPerStep = 14;  // by day
inline constexpr int64_t MillisecondsPerHour = 1000 * SecondsPerHour;
inline constexpr int64_t MillisecondsPerDay = HoursPerDay * MillisecondsPerHour;

constexpr int32_t YearsToHours(int32_t years) {
    return years * HoursPerYear;
}
constexpr int32_t DaysToHours(int32_t days) {
    return days * HoursPerDay;
}
constexpr int32_t HoursToSeconds(int32_t hours) {
    return hours * SecondsPerHour;
}
constexpr int32_t MinutesToSeconds(int32_t minutes) {
    return minutes * SecondsPerMinute;
}
constexpr int32_t SecondsToHours(int32_t seconds) {
    return seconds / SecondsPerHour;
}
constexpr int32_t SecondsToMinutes(int32_t seconds) {
    return seconds / SecondsPerMinute;
}
constexpr int32_t StepsToGameSeconds(int32_t steps) {
    return steps * SecondsPerStep;
}

enum class TimeBand {
    Dawn,       // 6:00
    Morning,    // 7:00
    Day,        // 8:00
    Afternoon,  // 16:00
    Dusk,       // 19:00
    Night,      // 21:00
};

/// `month`: 1 to 12.
Season SeasonOfMonth(int32_t month);
vorel::Text GetSeasonName(Season season);  // translated

/// Tells the time and date of the game, which the simulation moves on, and those of the real world.
class Calendar {
public:
    explicit Calendar(GameContext& context) : context(context) {}

    // The game's clock

    int32_t CurrentHour() const;
    int32_t CurrentMinute() const;
    bool IsDaytime() const;  // 6:00 to 21:59
    game::TimeBand TimeBand() const;
    bool IsLampTime() const;
    /// The game seconds that one step takes: the night hurries, and the last hour lingers.
    int32_t IntervalForTimeOfDay() const;
    /// To the next time that the clock shows that second of the day.
    int32_t CountStepsUntil(int32_t second) const;

    // The game's date

    int32_t GetMonthIndex() const;  // from 0
    Season CurrentSeason() const { return SeasonOfMonth(GetMonthIndex() + 1); }
    /// As the record has it, which is what prices and bonuses go by.
    Season GetSeason() const;
    bool IsSeason(Season season) const { return GetSeason() == season; }
    int32_t GetYearIndex() const;  // from 0; shared by all stations
    void AddYears(int32_t years);
    void SubtractYears(int32_t years);

    // The real world, which missions and the shop follow

    int64_t NowMillis() const;
    int32_t CurrentDayOfMonth() const;
    int32_t CurrentMonth() const;    // 1 to 12
    int32_t CurrentWeekday() const;  // 1 to 7, Sunday first
    /// Stops the real clock at a moment, for games that must repeat exactly. Nothing: it runs.
    void FixRealTime(std::optional<int64_t> millis) { fixedMillis = millis; }

    void StartPlayPeriod();
    /// Books the time since the period began as played, and begins another.
    void UpdatePlayTime();

    // Nothing asks for these now

    int32_t TimeSpeedPercent() const { return IntervalForTimeOfDay() * 100 / SecondsPerStep; }
    /// Grows with the years that were played.
    int32_t YearScaleBase() const;
    int32_t ScaleByYear(int32_t amount) const;

private:
    GameContext& context;
    std::optional<int64_t> fixedMillis;
};

// Nothing asks for these now

constexpr int32_t DaysToSeconds(int32_t days) {
    return days * SecondsPerDay;
}
constexpr int64_t HoursToMilliseconds(int32_t hours) {
    return hours * MillisecondsPerHour;
}

}  // namespace game
