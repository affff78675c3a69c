/*
 * Takes a project from the question to work begun, for the windows that build on this class.
 * AskToStart asks, AskForPrice opens the payment, and StartPaid begins the work and returns to the
 * slots, each step called back from the one before. The callbacks hold the window weakly, so
 * nothing happens if it has gone by then, but they hold the project by reference, so its
 * definition must outlive them.
 */
#include "game/windows/projects/ProjectStarting.h"

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/values/Formatting.h"
#include "game/data/projects/ProjectDefinition.h"
#include "game/data/projects/ProjectWork.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/MessageWindow.h"
#include "game/windows/messages/PaymentWindow.h"

namespace game {

using vorel::Text;

namespace {

constexpr Text ProjectStartingTitle = u"Project";
constexpr Text Question = u"Start this project?<br>{0}<br>Cost: {1} {2}";
constexpr Text AgreeLabel = u"Start", HasteLabel = u"At once";
constexpr Text StartedText = u"Work has begun:<br>{0}", FinishedText = u"Finished at once:<br>{0}";

// The values follow the order in which CreateStartQuestion joins its labels: the start first, then
// haste, then the refusal.
enum StartAnswer { StartButton, HasteButton, NoStartButton };
// Looked up by the currency of the cost, so the icons must keep the order of Currency.
constexpr EnumArray<Currency, Text, CurrencyCount> CurrencyIcons = {
    u"<i=goodwill>", u"<i=coin>", u"<i=token>"};

vorel::Ref<MessageWindow> CreateStartQuestion(const ProjectDefinition& project) {
    // Tabs separate the arguments: the name for {0}, the icon for {1} and the cost for {2}.
    const Text arguments = project.name + u"\t" + CurrencyIcons[project.startCostCurrency] + u"\t" +
                           FormatGrouped(project.startCost);
    const Text labels = Localize(AgreeLabel) + u"|" + PayOrNoLabels(HasteTokens, HasteLabel);
    return CreateMessageWindow(MessageMode::SideHosts,
                               FormatLocalized(Question, arguments),
                               labels,
                               NoStartButton,
                               ProjectStartingTitle);
}

}  // namespace

void ProjectStartingWindow::AskToStart(const ProjectDefinition& project) {
    OpenChildWithCallback(CreateStartQuestion(project), [self = WeakSelf(this), &project](int32_t button) {
        const auto window = self.lock();
        if (window && (button == StartButton || button == HasteButton))
            window->AskForPrice(project, button == HasteButton ? Haste::Yes : Haste::No);
    });
}

void ProjectStartingWindow::AskForPrice(const ProjectDefinition& project, Haste haste) {
    // The payment below is given only the cost of the start, so the tokens for haste are checked
    // before it opens. If they are short, nothing has been paid yet.
    if (haste == Haste::Yes && !context.wallet.CanAffordTokens(HasteTokens)) {
        context.wallet.TellOfShortage(Currency::Tokens);
        return;
    }
    OpenPaymentWindow(
        project.startCost, project.startCostCurrency, [self = WeakSelf(this), &project, haste](bool) {
            if (const auto window = self.lock()) window->StartPaid(project, haste);
        });
}

void ProjectStartingWindow::StartPaid(const ProjectDefinition& project, Haste haste) {
    BeginProject(context, position, project, haste);
    // Opened through the manager and not as a child, because the next step leaves this window for
    // the slots.
    manager.OpenWindowOnTop(
        CreateTextNotice(FormatLocalized(haste == Haste::Yes ? FinishedText : StartedText, project.name)));
    ReturnToWindowKind(WindowKind::ProjectSlots);
}

}  // namespace game
