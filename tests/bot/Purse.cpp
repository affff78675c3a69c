#include "tests/bot/Purse.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/saving/StageRecords.h"
#include "game/simulation/Simulation.h"

namespace game {

namespace {

constexpr int PatienceMonths = 3;
constexpr int SmallShare = 8;

}  // namespace

int64_t Purse::GetMonthlyIncome() const {
    return context.simulation.GetMonthFigures().income +
           context.stages.OtherStagesEarnings(StageRecords::SharePercent);
}

bool Purse::IsWorthSavingFor(int64_t coins) const {
    return coins <= context.wallet.GetMoney() + PatienceMonths * GetMonthlyIncome();
}

bool Purse::CanSpare(int64_t coins) const {
    return context.wallet.CanAffordMoney(coins * SmallShare <= goal ? coins : coins + goal);
}

bool Purse::IsTrifle(int64_t coins) const {
    return context.wallet.CanAffordMoney(coins * SmallShare);
}

bool Purse::Pay(int64_t coins) {
    return context.wallet.CanAffordMoney(coins) && context.wallet.TryPay(coins, Currency::Money);
}

}  // namespace game
