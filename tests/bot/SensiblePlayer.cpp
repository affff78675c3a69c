#include "tests/bot/SensiblePlayer.h"

#include <utility>

#include "game/context/Calendar.h"
#include "game/context/GameContext.h"
#include "game/context/StatusMeterPanel.h"
#include "tests/bot/Dispatcher.h"
#include "tests/bot/Office.h"

namespace game {

namespace {

constexpr int ThinkingSteps = 60;  // between two looks at the station

/// When it does its daily rounds.
enum Hour { Morning = 7, Rush = 8, CharterOffer = 12, Afternoon = 15 };

}  // namespace

void SensiblePlayer::Act() {
    if (const int hour = context.calendar.CurrentHour(); std::exchange(lastHour, hour) != hour)
        OnNewHour(hour);
    if (++step % ThinkingSteps != 0) return;
    CollectEverything(context);
    KeepMissionGoing(context);
    AssignLines(context);
    ManageStaff(context, purse);
    StartProjects(context, purse);
    HurryProjects(context);
    builder.Think();
    ImproveTrains(context, purse);
    UseGoods(context);
}

void SensiblePlayer::OnNewHour(int hour) {
    const bool seasonBegins =
        SeasonOfMonth(context.calendar.GetMonthIndex() + 1) !=
        SeasonOfMonth((context.calendar.GetMonthIndex() + MonthsPerYear - 1) % MonthsPerYear + 1);
    if (hour == Hour::Morning || hour == Hour::Afternoon) ChooseCrew(context);
    if (hour == Hour::Rush) context.meter.TryStartEvent();
    if (hour == Hour::CharterOffer && seasonBegins) BookCharters(context, purse);
}

}  // namespace game
