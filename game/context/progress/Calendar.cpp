#include "game/context/progress/Calendar.h"

#include <algorithm>
#include <array>
#include <ctime>

#include "game/context/GameContext.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Formatting.h"
#include "library/services/client/SyncedClock.h"

namespace game {

using vorel::Text;

namespace {

constexpr EnumArray<Season, Text, SeasonCount> SeasonNames = {u"Spring", u"Summer", u"Autumn", u"Winter"};

constexpr int32_t FirstDayHour = 6;
constexpr int32_t FirstNightHour = 22;
constexpr int32_t LastHour = 23;
constexpr int32_t NightSecondsPerStep = 5 * SecondsPerStep;
constexpr int32_t LastHourSecondsPerStep = SecondsPerStep / 2;

int32_t GetSecondsPerStep(int32_t hour) {
    if (hour < FirstDayHour) return NightSecondsPerStep;
    return hour < LastHour ? SecondsPerStep : LastHourSecondsPerStep;
}

/// By the player's own clock: a day that ended at any other hour would take a mission from him.
std::tm ToLocalTime(int64_t millis) {
    const std::time_t seconds = millis / 1000;
    std::tm local = {};
    localtime_r(&seconds, &local);
    return local;
}

}  // namespace

Season SeasonOfMonth(int32_t month) {
    constexpr int32_t March = 3, November = 11;
    return month < March || month > November ? Season::Winter : static_cast<Season>((month - March) / 3);
}

Text GetSeasonName(Season season) {
    return Localize(SeasonNames[season]);
}

int32_t Calendar::CurrentHour() const {
    return SecondsToHours(context.game[GameInt::SecondOfDay]);
}

int32_t Calendar::CurrentMinute() const {
    return SecondsToMinutes(context.game[GameInt::SecondOfDay] % SecondsPerHour);
}

bool Calendar::IsDaytime() const {
    const int32_t hour = CurrentHour();
    return hour >= FirstDayHour && hour < FirstNightHour;
}

TimeBand Calendar::TimeBand() const {
    const int32_t hour = CurrentHour();
    if (hour < 6 || hour >= 21) return TimeBand::Night;
    if (hour < 7) return TimeBand::Dawn;
    if (hour < 8) return TimeBand::Morning;
    if (hour < 16) return TimeBand::Day;
    return hour < 19 ? TimeBand::Afternoon : TimeBand::Dusk;
}

bool Calendar::IsLampTime() const {
    const game::TimeBand band = TimeBand();
    return band == TimeBand::Dawn || band == TimeBand::Dusk || band == TimeBand::Night;
}

int32_t Calendar::IntervalForTimeOfDay() const {
    return GetSecondsPerStep(CurrentHour());
}

int32_t Calendar::CountStepsUntil(int32_t second) const {
    int32_t now = context.game[GameInt::SecondOfDay], steps = 0;
    if (second <= now) second += SecondsPerDay;
    for (; now < second; ++steps) now += GetSecondsPerStep(SecondsToHours(now % SecondsPerDay));
    return steps;
}

int32_t Calendar::GetMonthIndex() const {
    return context.game[GameInt::Month];
}

Season Calendar::GetSeason() const {
    return static_cast<Season>(context.game[GameInt::Season]);
}

int32_t Calendar::GetYearIndex() const {
    return context.profile[ProfileInt::Year];
}

void Calendar::AddYears(int32_t years) {
    context.profile[ProfileInt::Year] += years;
}

void Calendar::SubtractYears(int32_t years) {
    context.profile[ProfileInt::Year] = std::max(GetYearIndex() - years, 0);
}

int32_t Calendar::YearScaleBase() const {
    constexpr int32_t FirstYear = 60, PerYear = 30;
    return FirstYear + GetYearIndex() * PerYear + context.profile[ProfileInt::YearScaleBonus] / 5;
}

int32_t Calendar::ScaleByYear(int32_t amount) const {
    int32_t percent = context.meter.GetPercentage(PriceKind::HiddenGoods);
    if (IsSeason(Season::Winter)) percent /= 2;
    return amount * YearScaleBase() * std::max(percent, 1) / 100;
}

int64_t Calendar::NowMillis() const {
    return fixedMillis ? *fixedMillis : vorel::SyncedClock::GetTimeMillis();
}

int32_t Calendar::CurrentDayOfMonth() const {
    return ToLocalTime(NowMillis()).tm_mday;
}

int32_t Calendar::CurrentMonth() const {
    return ToLocalTime(NowMillis()).tm_mon + 1;
}

int32_t Calendar::CurrentWeekday() const {
    return ToLocalTime(NowMillis()).tm_wday + 1;
}

void Calendar::StartPlayPeriod() {
    context.profile[ProfileLong::PlayPeriodStart] = NowMillis();
}

void Calendar::UpdatePlayTime() {
    int64_t& start = context.profile[ProfileLong::PlayPeriodStart];
    const int64_t now = NowMillis();
    const bool wasStarted = start != 0;
    if (wasStarted && now > start) context.profile[ProfileLong::PlayTime] += now - start;
    start = now;
}

}  // namespace game
