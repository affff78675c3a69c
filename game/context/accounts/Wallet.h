#pragma once

#include <cstdint>

#include "game/context/accounts/Counted.h"
#include "game/context/accounts/Currency.h"
#include "game/context/saving/RecordSlots.h"

namespace game {

class GameContext;

/// Money, goodwill and tokens, which all stations share. Whatever changes one answers what is left.
class Wallet {
public:
    static constexpr int32_t MaxBalance = 9999;  // of goodwill and of tokens

    explicit Wallet(GameContext& context) : context(context) {}

    int64_t GetMoney() const;
    int64_t AddMoney(int64_t amount, Counted counted = Counted::No);
    /// May leave a debt.
    int64_t SubtractMoney(int64_t amount, Counted counted = Counted::No);
    bool CanAffordMoney(int64_t amount) const { return CanAfford(amount, Currency::Money); }

    int32_t GetGoodwill() const;
    int32_t AddGoodwill(int64_t amount, Counted counted = Counted::No);
    int32_t SubtractGoodwill(int64_t amount) { return Change(ProfileInt::Goodwill, -amount); }
    bool CanAffordGoodwill(int64_t amount) const { return CanAfford(amount, Currency::Goodwill); }

    int32_t GetTokens() const;
    int32_t AddTokens(int64_t amount) { return Change(ProfileInt::Tokens, amount); }
    int32_t SubtractTokens(int64_t amount) { return Change(ProfileInt::Tokens, -amount); }
    bool CanAffordTokens(int64_t amount) const { return CanAfford(amount, Currency::Tokens); }

    int64_t GetBalance(Currency currency) const;
    bool CanAfford(int64_t amount, Currency currency) const;
    /// Pays, or tells the player what is lacking. No purchase counts as spending.
    bool TryPay(int64_t amount, Currency currency);
    /// Tells the player that there is too little of it. True: a window opened.
    bool TellOfShortage(Currency currency);

    int32_t SubtractSpareCounter(int32_t amount);

private:
    int32_t Change(ProfileInt balance, int64_t amount);
    void NoteMoneyRecord();
    void RefreshUnderWindows();

    GameContext& context;
};

}  // namespace game
