/*
 * Takes a price from the wallet and runs a callback once it is paid. If the asked currency falls
 * short but the tokens suffice, it asks whether to pay in tokens, and the answer is handled in a
 * later update. A refusal or a failed payment closes the window without the callback.
 */
#include "game/windows/messages/PaymentWindow.h"

#include <utility>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/Formatting.h"
#include "game/context/values/Numbers.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/MessageWindow.h"

namespace game {

namespace {

constexpr vorel::Text TokenOffer = u"Pay with tokens instead?<br>Tokens needed: {0}";
constexpr vorel::Text PayLabel = u"Pay";

}  // namespace

PaymentWindow::PaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid)
    : GameWindow(WindowKind::Payment), amount(amount), currency(currency), onPaid(std::move(onPaid)) {}

void PaymentWindow::UpdateKind() {
    // The answer comes first; otherwise the price would be tried and the question asked again.
    if (const auto answer = TakeAnswer()) {
        const bool isPaid =
            answer->button == YesButton && context.wallet.TryPay(GetPriceInTokens(), Currency::Tokens);
        return isPaid ? Finish(Currency::Tokens) : CloseWindow();
    }
    if (context.wallet.TryPay(amount, currency)) return Finish(currency);
    const int32_t tokens = GetPriceInTokens();
    if (currency == Currency::Tokens || !context.wallet.CanAffordTokens(tokens)) return CloseWindow();

    Ask(CreateSimpleMessageWindow(
        FormatLocalizedNumber(TokenOffer, tokens), PayOrNoLabels(tokens, PayLabel), NoButton));
}

int32_t PaymentWindow::GetPriceInTokens() const {
    // The 64-bit amount is brought into 32 bits before money is converted; an amount in another
    // currency is used as the number of tokens.
    return currency == Currency::Money ? StepForCount(Saturate(amount)) : Saturate(amount);
}

void PaymentWindow::Finish(Currency paidIn) {
    // Emptied before the call, so it can't run twice. The window closes only after the callback
    // returns.
    if (const PaidCallback callback = std::exchange(onPaid, nullptr)) callback(paidIn == currency);
    CloseWindow();
}

vorel::Ref<PaymentWindow> CreatePaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid) {
    return vorel::MakeRef<PaymentWindow>(amount, currency, std::move(onPaid));
}

void OpenPaymentWindow(int64_t amount, Currency currency, PaidCallback onPaid) {
    GameScreenManager::GetInstance().OpenWindowOnTop(
        CreatePaymentWindow(amount, currency, std::move(onPaid)));
}

}  // namespace game
