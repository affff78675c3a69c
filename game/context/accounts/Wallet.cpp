/*
 * Changes the balances in the profile and sees to what follows from that: statistics, mission
 * progress, the money record and a redraw. Money is a 64-bit sum without limits here and may fall
 * below zero, while goodwill and tokens go through Change, which holds them between 0 and
 * MaxBalance. Neither way refuses a payment that is too large, so purchases belong in TryPay,
 * which asks CanAfford first.
 */
#include "game/context/accounts/Wallet.h"

#include <array>

#include "game/context/GameContext.h"
#include "game/context/Presenter.h"
#include "game/context/accounts/HistoryStore.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/saving/Records.h"
#include "game/context/values/Numbers.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/station/MissionDefinition.h"

namespace game {

namespace {

// Indexed by Currency, so the order must follow its numbers: goodwill, money, tokens.
constexpr EnumArray<Currency, int32_t, CurrencyCount> CannotPayScripts = {
    ScriptId::NotEnoughGoodwill, ScriptId::NotEnoughMoney, ScriptId::NotEnoughTokens};
constexpr Period AllPeriods[] = {Period::Day, Period::Month, Period::Year};
constexpr int32_t MaxSpareCounter = 999;

bool IsCurrency(Currency currency) {
    // One comparison rejects both sides, because a negative number becomes a huge one as `size_t`:
    // -1 and 3 both fail.
    return static_cast<size_t>(currency) < CurrencyCount;
}

}  // namespace

int64_t Wallet::GetMoney() const {
    return context.profile[ProfileLong::Money];
}

int64_t Wallet::AddMoney(int64_t amount, Counted counted) {
    context.profile[ProfileLong::Money] += amount;
    // Has to follow the addition, since it compares the new balance with the record.
    NoteMoneyRecord();
    if (counted == Counted::Yes) {
        for (const Period period : AllPeriods)
            context.history.AddToFirstSeries(period, HistoryCategory::General, amount);
        if (context.missions.MatchesType(MissionType::EarnMoney)) context.missions.AddProgress(amount);
    }
    return GetMoney();
}

void Wallet::NoteMoneyRecord() {
    if (!context.game.IsRunning() || context.game[GameInt::ExcludedFromRecords] != 0) return;
    // A balance that only equals the record leaves the old holder in place.
    if (GetMoney() <= context.profile[ProfileLong::MoneyRecord]) return;
    context.profile[ProfileLong::MoneyRecord] = GetMoney();
    context.profile[ProfileText::MoneyRecordHolder] = context.game[GameText::StationName];
}

// Checks no balance: 300 from 100 leaves -200. A counted payment goes into the second series of
// day, month and year, but towards no mission.
int64_t Wallet::SubtractMoney(int64_t amount, Counted counted) {
    if (counted == Counted::Yes) {
        for (const Period period : AllPeriods)
            context.history.AddToSecondSeries(period, HistoryCategory::General, amount);
    }
    return context.profile[ProfileLong::Money] -= amount;
}

int32_t Wallet::GetGoodwill() const {
    return context.profile[ProfileInt::Goodwill];
}

int32_t Wallet::AddGoodwill(int64_t amount, Counted counted) {
    Change(ProfileInt::Goodwill, amount);
    // The mission gets the whole amount even where Change stops at the limit: 50 on 9980 leaves
    // 9999, and progress grows by 50.
    if (counted == Counted::Yes && context.missions.MatchesType(MissionType::EarnGoodwill))
        context.missions.AddProgress(amount);
    return GetGoodwill();
}

int32_t Wallet::GetTokens() const {
    return context.profile[ProfileInt::Tokens];
}

int64_t Wallet::GetBalance(Currency currency) const {
    if (currency == Currency::Money) return GetMoney();
    return currency == Currency::Goodwill ? GetGoodwill() : GetTokens();
}

bool Wallet::CanAfford(int64_t amount, Currency currency) const {
    // A price of zero or less can be paid even in debt. A number that is no currency can never be
    // paid with, which also keeps TryPay from charging the wrong balance.
    return IsCurrency(currency) && (amount <= 0 || GetBalance(currency) >= amount);
}

bool Wallet::TryPay(int64_t amount, Currency currency) {
    if (!CanAfford(amount, currency)) {
        TellOfShortage(currency);
        return false;
    }
    if (currency == Currency::Money)
        SubtractMoney(amount);
    else
        Change(currency == Currency::Goodwill ? ProfileInt::Goodwill : ProfileInt::Tokens, -amount);
    return true;
}

bool Wallet::TellOfShortage(Currency currency) {
    // The check comes first because the currency is the index into the scripts.
    return IsCurrency(currency) && context.scripts.RunEventScript(CannotPayScripts[currency]);
}

int32_t Wallet::SubtractSpareCounter(int32_t amount) {
    int32_t& counter = context.game[GameInt::SpareCounter];
    // Computed in 64 bits so that the subtraction can't overflow. 5 less 8 stays at 0, and a
    // negative amount raises the counter up to 999.
    counter = static_cast<int32_t>(Clamp<int64_t>(int64_t{counter} - amount, 0, MaxSpareCounter));
    RefreshUnderWindows();
    return counter;
}

int32_t Wallet::Change(ProfileInt balance, int64_t amount) {
    int32_t& held = context.profile[balance];
    // The sum is 64 bits wide and is clamped before it is narrowed: 20 on 9990 gives 9999, and -20
    // on 5 gives 0.
    held = static_cast<int32_t>(Clamp<int64_t>(held + amount, 0, MaxBalance));
    RefreshUnderWindows();
    return held;
}

/// The play screen shows the balances, but draws itself anew only while it is on top.
void Wallet::RefreshUnderWindows() {
    if (context.presenter.IsPlaying()) return;
    context.presenter.InvalidateMapCache();
    context.presenter.RequestRepaint();
}

}  // namespace game
