#include "game/windows/reports/RankRewardWindow.h"

#include <array>

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Shapes.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "library/foundation/maths/IntCurveMath.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::DrawingGuard;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text RankRewardTitle = u"Prizes for rank {0}";
constexpr Text Congratulations = u"Well earned!";

constexpr vorel::IntRect Panel = {0, 0, 220, 227};
constexpr int PrizeCount = 6, PrizeWidth = 160;
constexpr int StepsBetweenPrizes = 5, SlideSteps = 10, RibbonStep = 12;
constexpr int ArrivalSteps = PrizeCount * StepsBetweenPrizes + 15;

struct Prize {
    PrizeType type;
    int32_t value;  // an amount, or which goods
};

std::array<Prize, PrizeCount> ListPrizes(const RankDefinition& prizes) {
    return {{{PrizeType::Tokens, prizes.prizeTokens},
             {PrizeType::Money, prizes.prizeMoney},
             {PrizeType::Goodwill, prizes.prizeGoodwill},
             {PrizeType::Goods, prizes.prizeGoods[0]},
             {PrizeType::Goods, prizes.prizeGoods[1]},
             {PrizeType::Goods, prizes.prizeGoods[2]}}};
}

Currency GetCurrency(PrizeType type) {
    if (type == PrizeType::Money) return Currency::Money;
    return type == PrizeType::Tokens ? Currency::Tokens : Currency::Goodwill;
}

void DrawRewardRow(Graphics2D& g, int x, int y, const Prize& prize) {
    DrawLayeredFrame(g, {x, y, PrizeWidth, 31}, Palette::ListRow);
    if (prize.type == PrizeType::Goods) {
        GoodsDefinition& goods = GameContext::Instance().tables.goods[prize.value];
        DrawGoodsIcon(g, goods, x, y, {.newMark = true});
        g.SetColor(Palette::Ink);
        g.DrawStringInBox(goods.name, x + 36, y + 15, PrizeWidth - 40, Anchor::Center);
        return;
    }
    DrawLayeredFrame(g, {x, y, 31, 31}, Palette::ChosenRow);
    DrawCurrencyIcon(g, GetCurrency(prize.type), x + 15, y + 15, Anchor::Center);
    const DrawingGuard font = g.PushFontSize(14);
    DrawTextColoured(
        g, FormatGrouped(prize.value), x + 16 + PrizeWidth / 2, y + 15, Anchor::Center, Palette::Ink);
}

}  // namespace

RankRewardWindow::RankRewardWindow(int32_t rank, const RankDefinition& prizes)
    : GameWindow(WindowKind::RankReward), rank(rank), prizes(prizes) {}

void RankRewardWindow::StartKind() {
    pendingSound = Sound::Reward;
}

bool RankRewardWindow::HaveAllArrived() const {
    return frameCount >= ArrivalSteps;
}

void RankRewardWindow::UpdateKind() {
    if (!HaveAllArrived() || !ConfirmPressed()) return;
    context.stages.GrantRankRewards(rank, prizes);
    CloseWindow();
}

void RankRewardWindow::DrawKind(Graphics2D& g) {
    PlaceRegionAtBottom(g, {Panel.width, Panel.height});
    DrawLayeredFrame(g, Panel, {Palette::Ink, Palette::Brass, Palette::Linen});
    DrawFramedCentredText(
        g, FormatLocalizedNumber(RankRewardTitle, rank), Palette::White, {9, -18, 202, 26}, Palette::Notice);
    DrawPrizes(g);
    DrawHosts(g);
    if (!HaveAllArrived()) return;
    DrawTextColoured(g, Congratulations, 110, 207, Anchor::HCenter, Palette::Ink);
    ConfirmByAnyTap();
}

void RankRewardWindow::DrawPrizes(Graphics2D& g) const {
    const DrawingGuard font = g.PushFontSize(10);
    const DrawingGuard clip = ClipTo(g, {2, 11, 216, 202});
    int y = 11, step = frameCount;
    for (const Prize& prize : ListPrizes(prizes)) {
        const int x = vorel::IntCurveMath::EaseValue(169, 0, SlideSteps, step, 80);
        DrawRewardRow(g, x + 49, y, prize);
        if (step >= RibbonStep) DrawInterfacePicture(g, x + 3, y + 5, InterfacePicture::Received);
        y += 32;
        step -= StepsBetweenPrizes;
    }
}

void RankRewardWindow::DrawHosts(Graphics2D& g) const {
    const bool cheer = HaveAllArrived();
    const int time = cheer ? frameCount - ArrivalSteps : frameCount;
    const int32_t onTheLeft = cheer ? PanelPicture::CheerRight : PanelPicture::StandRight;
    const int32_t onTheRight = cheer ? PanelPicture::CheerLeft : PanelPicture::StandLeft;
    DrawImageTile(g, 14, 223, onTheLeft, time, PanelImage::Driver);
    DrawImageTile(g, 33, 223, onTheLeft, time, PanelImage::Porter);
    DrawImageTile(g, 186, 223, onTheRight, time, PanelImage::Engineer);
    DrawImageTile(g, 205, 223, onTheRight, time, PanelImage::Narrator);
}

vorel::Ref<RankRewardWindow> CreateRankRewardWindow(int32_t rank, const RankDefinition& prizes) {
    return vorel::MakeRef<RankRewardWindow>(rank, prizes);
}

}  // namespace game
