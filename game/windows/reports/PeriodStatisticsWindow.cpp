#include "game/windows/reports/PeriodStatisticsWindow.h"

#include <vector>

#include "game/context/Formatting.h"
#include "game/context/GameContext.h"
#include "game/context/HistoryStore.h"
#include "game/data/Scripts.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/ScriptId.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text PeriodStatisticsTitle = u"Accounts";
constexpr Text IncomeHeading = u"Income", CostsHeading = u"Costs", BalanceLabel = u"Profit";
constexpr Text RowNames[HistoryCategoryCount + 1] = {
    u"Station", u"Trains", u"Wages", u"Goods", u"Other", u"Total"};
// Translators: before an example of a kind of income or cost.
constexpr Text ExamplePrefix = u"e.g. ";

struct Page {
    Period period;
    Text name;
};
constexpr Page Pages[] = {{Period::Month, u"Month"}, {Period::Year, u"Year"}};

constexpr ColorArgb IncomeColor = Palette::Blue, CostsColor = Palette::Red;

void DrawGrid(Graphics2D& g) {
    DrawLayeredFrame(g, {8, 32, 220, 163}, {Palette::White, Palette::Parchment});
    g.SetColor(Palette::Sand);
    g.FillRect(9, 52, 218, 1);
    g.FillRect(9, 174, 218, 1);
    g.FillRect(52, 33, 1, 161);
    g.FillRect(138, 33, 1, 141);
}

void DrawAccounts(Graphics2D& g, const HistoryStore& history, Period period) {
    std::vector<int64_t> income, costs;
    for (int row = 0; row < HistoryCategoryCount; ++row) {
        income.push_back(history.GetFirstSeriesValue(period, static_cast<HistoryCategory>(row)));
        costs.push_back(history.GetSecondSeriesValue(period, static_cast<HistoryCategory>(row)));
    }
    income.push_back(history.SumFirstSeries(period));
    costs.push_back(history.SumSecondSeries(period));

    DrawTextColoured(g, IncomeHeading, 95, 36, Anchor::HCenter, IncomeColor);
    DrawTextColoured(g, CostsHeading, 183, 36, Anchor::HCenter, CostsColor);
    DrawTextLines(g, RowNames, {30, 57, 20, Anchor::HCenter}, Palette::Ink, 12);
    DrawAmountColumn(g, income, u"", {135, 57, 20, Anchor::Right}, IncomeColor, IncomeColor);
    DrawAmountColumn(g, costs, u"", {225, 57, 20, Anchor::Right}, CostsColor, CostsColor);

    const int64_t balance = history.SumSeriesDifference(period);
    DrawTextColoured(g, BalanceLabel, 30, 178, Anchor::HCenter, Palette::Ink);
    DrawTextColoured(
        g, FormatGrouped(balance), 211, 178, Anchor::Right, balance < 0 ? CostsColor : IncomeColor);
    DrawCurrencyIcon(g, Currency::Money, 225, 184, Anchor::Right | Anchor::VCenter);
}

/// How gains and losses of the other two currencies are coloured.
void DrawLegend(Graphics2D& g) {
    constexpr int64_t Examples[] = {100, 500};
    DrawLayeredFrame(g, {8, 197, 220, 39}, {Palette::White, Palette::Mint});
    g.SetColor(Palette::White);
    g.FillRect(9, 217, 218, 1);
    g.FillRect(52, 198, 1, 37);
    g.FillRect(138, 198, 1, 37);
    DrawInterfacePicture(g, 24, 201, InterfacePicture::Token);
    DrawInterfacePicture(g, 24, 220, InterfacePicture::Goodwill);
    const Text prefix = Localize(ExamplePrefix);
    DrawAmountColumn(g, Examples, prefix, {95, 201, 19, Anchor::HCenter}, IncomeColor, IncomeColor);
    DrawAmountColumn(g, Examples, prefix, {183, 201, 19, Anchor::HCenter}, CostsColor, CostsColor);
}

}  // namespace

void PeriodStatisticsWindow::StartKind() {
    pageCount = std::ssize(Pages);
    context.scripts.RunEventScript(ScriptId::Statistics);
}

void PeriodStatisticsWindow::UpdateKind() {
    TurnPage();
    CloseOnBack();
}

void PeriodStatisticsWindow::DrawKind(Graphics2D& g) {
    const Page& page = Pages[pageIndex];
    DrawTitleBar(g, WithPageNumber(PeriodStatisticsTitle));
    DrawPageArrows(g);
    DrawGrid(g);
    DrawTextColoured(g, page.name, 30, 36, Anchor::HCenter, Palette::Black);
    DrawAccounts(g, context.history, page.period);
    DrawLegend(g);
}

}  // namespace game
