#include "tests/bot/SensiblePlayer.h"

#include <functional>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/StatusMeterPanel.h"
#include "game/context/saving/StageRecords.h"
#include "tests/bot/Chronicle.h"
#include "tests/bot/Dispatcher.h"
#include "tests/bot/Office.h"
#include "tests/game/TestGame.h"

namespace game {

namespace {

constexpr int BusySteps = 60, BeginnerSteps = Chronicle::StepsPerMinute;  // between two looks at the station
constexpr int RestPeriod = 4;  // months, of which a beginner spends the last looking on

/// When it does its daily rounds.
enum Hour { Morning = 7, Rush = 8, CharterOffer = 12, Afternoon = 15 };

}  // namespace

bool SensiblePlayer::IsLookingOn() const {
    return pace == Pace::Beginner && context.calendar.GetMonthIndex() % RestPeriod == RestPeriod - 1;
}

void SensiblePlayer::Act() {
    if (IsLookingOn()) return;
    if (const int hour = context.calendar.CurrentHour(); std::exchange(lastHour, hour) != hour)
        OnNewHour(hour);
    if (++step % (pace == Pace::Beginner ? BeginnerSteps : BusySteps) != 0) return;
    CollectEverything(context);
    KeepMissionGoing(context);
    AssignLines(context);
    HurryProjects(context);
    UseGoods(context);
    DoDeeds();
}

/// What costs coins. A beginner stops after the first, which is building wherever that is possible. Only from
/// the second town on does every other purchase go to staff, projects and trains.
void SensiblePlayer::DoDeeds() {
    const std::function<void()> deeds[] = {
        [this] { builder.Think(); },
        [this] { ManageStaff(context, purse); },
        [this] { StartProjects(context, purse); },
        [this] { ImproveTrains(context, purse); },
    };
    const int first = hasJustBuilt && context.stages.GetCurrentStageId() != FirstStage ? 1 : 0;
    for (int i = 0; i < std::ssize(deeds); ++i) {
        const int64_t coins = context.wallet.GetMoney();
        const int deed = (first + i) % std::ssize(deeds);
        deeds[deed]();
        if (pace == Pace::Busy || context.wallet.GetMoney() == coins) continue;
        hasJustBuilt = deed == 0;
        return;
    }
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
