/*
 * Puts yes-or-no questions to the player and acts on the answers. Each Ask method stores what its
 * deed will need, then opens a window that `question` keeps along with a request code. TakeAnswer
 * polls that window and, once it has closed with Yes, uses the code to choose the deed. Since only
 * one question is held, a new one takes the place of the last.
 */
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/accounts/Wallet.h"
#include "game/context/progress/MissionTracker.h"
#include "game/context/values/Formatting.h"
#include "game/data/station/StageDefinition.h"
#include "game/field/FieldScreen.h"
#include "game/field/editing/Editor.h"
#include "game/map/GridMap.h"
#include "game/map/MapStatistics.h"
#include "game/map/zones/Zones.h"
#include "game/windows/Request.h"
#include "game/windows/messages/MessageWindow.h"

namespace game {
namespace {

using vorel::Text;

constexpr Text PauseMissionQuestion = u"Pause the mission? Its progress is kept.";
constexpr Text FinishWorkQuestion = u"Finish these works at once?<br>Tokens: {0}";
constexpr Text PayInTokensQuestion = u"Not enough coins. Pay in tokens instead?<br>Tokens: {0}";
// {0} takes the floor label and {1} the price, in the order AskExtension joins them.
constexpr Text ExtendPlatformQuestion = u"Extend this platform on {0}?<br>Price: {1}";
constexpr Text ExtendHallQuestion = u"Extend this hall on {0}?<br>Price: {1}";
constexpr Text BuildAreaQuestion = u"Build the platform like this?<br>Price: {0}";

int32_t GetHastePrice(const GridMap& map, const AreaWorkRecord& work) {
    const StageDefinition& stage = map.GetStageDefinition();
    return work.recordKind == WorkKind::Area ? stage.areaHastePrice : stage.extensionHastePrice;
}

}  // namespace

void Editor::Ask(Request request, const Text& text, int cursor) {
    question = CreateSimpleMessageWindow(text, YesNoLabels, cursor);
    question->SetRequestCode(request);
    field.OpenChild(question);
}

void Editor::AskPauseMission() {
    Ask(Request::PauseMission, PauseMissionQuestion, NoButton);
}

void Editor::AskFinishWork(const AreaWorkRecord& work) {
    // A copy, so the answer can still be matched to the work if the caller's record has changed or
    // gone by then.
    askedWork = work;
    Ask(Request::FinishWork,
        FormatLocalizedNumber(FinishWorkQuestion, GetHastePrice(context.FirstMap(), work)),
        NoButton);
}

void Editor::AskPayInTokens(int64_t coins) {
    const int32_t tokens = PriceInTokens(coins);
    // Only checks that the tokens would suffice; nothing is paid before the player says Yes.
    if (context.wallet.CanAffordTokens(tokens))
        return Ask(Request::PlaceForTokens, FormatLocalizedNumber(PayInTokensQuestion, tokens), NoButton);

    context.wallet.TellOfShortage(Currency::Money);
    field.OpenNews();  // the refusal can't wait
}

void Editor::AskExtension(const MapZone& zone, const MapCell& cell) {
    // BuyExtension's deed reads this cell after payment, so it has to outlast the question.
    askedCell = &cell;
    const GridMap& map = cell.GetMap();
    // The tab separates the two arguments of the text, so their order must match its placeholders.
    const Text arguments = FloorLabel(map, cell.GetFloor()) + u"\t" + FormatMoney(ComputeExtensionPrice(map));
    if (zone.GetLayoutKind() == LayoutKind::Platform)
        Ask(Request::ExtendPlatform, FormatLocalized(ExtendPlatformQuestion, arguments), NoButton);
    else
        Ask(Request::ExtendHall, FormatLocalized(ExtendHallQuestion, arguments), NoButton);
}

void Editor::AskBuildArea() {
    Ask(Request::BuildArea, FormatLocalized(BuildAreaQuestion, FormatMoney(GetAreaPrice())), NoButton);
}

bool Editor::TakeAnswer() {
    if (!question || question->GetState() != GameWindow::State::Closed) return false;
    // Emptied before the deed runs, so IsAsking is false by then and a question opened by the deed
    // isn't wiped out.
    const Answer answer = std::exchange(question, nullptr)->GetAnswer();
    if (answer.button != YesButton) return false;

    switch (answer.request) {
        case Request::PauseMission:
            context.missions.Pause();
            return false;
        case Request::FinishWork:
            FinishWork();
            return false;
        case Request::PlaceForTokens:
            // Uses the cell under the cursor at the time of the answer, not one remembered from
            // the question.
            Place(GetCursorCell(), Pay::Tokens);
            return false;
        case Request::ExtendHall:
        case Request::ExtendPlatform:
            BuyExtension();
            // True ends the step here, as the purchase has just opened a payment window; the other
            // deeds let the step go on.
            return true;
        case Request::BuildArea:
            BuyArea();
            return true;
        default:
            return false;
    }
}

void Editor::FinishWork() {
    GridMap& map = context.FirstMap();
    const AreaWorkRecord& work = askedWork;
    // The work may have ended while the question was open; then no tokens are taken.
    if (!map.zones.FindZoneLink(work.zoneListKind, work.floor, work.areaKey, work.direction)) return;
    // Payment comes first, and the work is finished only if it succeeds.
    if (context.wallet.TryPay(GetHastePrice(map, work), Currency::Tokens))
        map.zones.FinishZoneLinkFor(work.zoneListKind, work.floor, work.areaKey, work.direction);
}

}  // namespace game
