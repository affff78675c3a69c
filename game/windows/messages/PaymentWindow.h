#pragma once

#include <functional>

#include "game/context/accounts/Currency.h"
#include "game/windows/GameWindow.h"

namespace game {

/// Runs once the price is paid: in the currency that was asked for (true), or in tokens instead. It is
/// stored, so it names its window weakly.
using PaidCallback = std::function<void(bool inAskedCurrency)>;

/// Shows nothing: takes a price, and offers a player who is short of it to pay in tokens, if they suffice.
class PaymentWindow : public GameWindow {
public:
    PaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid);

private:
    void UpdateKind() override;

    int32_t GetPriceInTokens() const;
    void Finish(Currency paidIn);

    const int64_t amount;
    const Currency currency;
    PaidCallback onPaid;
};

vorel::Ref<PaymentWindow> CreatePaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid);
/// On top of the running screen.
void OpenPaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid);

}  // namespace game
