#include "game/windows/goods/QuantityWindow.h"

#include <algorithm>
#include <utility>

#include "game/context/GameContext.h"
#include "game/context/values/Formatting.h"
#include "game/data/goods/GoodsDeeds.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/ids/DigitFont.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/PanelImage.h"
#include "game/data/ids/PanelPicture.h"
#include "game/drawing/SpriteNumbers.h"
#include "game/drawing/Sprites.h"
#include "game/screens/GameScreenManager.h"
#include "game/windows/SlideIn.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/messages/FadeNoticeWindow.h"
#include "game/windows/messages/PaymentWindow.h"
#include "library/graphics/drawing/Graphics2D.h"

namespace game {

namespace Anchor = vorel::Anchor;
namespace VirtualKey = vorel::VirtualKey;
using vorel::Graphics2D;
using vorel::Text;

namespace {

constexpr Text NameAndStock = u"{0} (you have {1})";
constexpr Text BuyQuestion = u"Buy how many?", UseQuestion = u"Use how many?";
constexpr Text TotalLabel = u"Total";
constexpr Text BuyLabel = u"Buy", QuantityUseLabel = u"Use";

constexpr int PanelSize = 160, CentreX = PanelSize / 2;
constexpr int DeafUpdates = 5;  // while it slides in

int64_t GetTotalPrice(const GoodsDefinition& goods, int count) {
    return int64_t{goods.GetCost()} * count;
}

/// The two lines above the arrows, the quantity between them, and the button.
void DrawQuestion(Graphics2D& g, const Text& subject, const Text& question, const Text& quantity,
                  const Text& button) {
    DrawTextInBoxColoured(g, subject, {6, 20, PanelSize - 12, 14}, Anchor::Center, Palette::Ink);
    DrawTextInBoxColoured(g, question, {6, 40, PanelSize - 12, 14}, Anchor::Center, Palette::Ink);
    DrawTextBoxDefaultFont(g, quantity, DigitFont::Dark, CentreX, 83, Anchor::Center);
    DrawValueHeader(g, button, 33, 131, VirtualKey::Confirm);
}

}  // namespace

void QuantityWindow::UpdateKind() {
    if (frameCount <= DeafUpdates) return;
    if (int index = quantity - 1; CycleSideways(index, most)) quantity = index + 1;
    if (int missing = most - quantity; CycleUpDown(missing, most)) quantity = most - missing;  // Up: one more
    if (ConfirmPressed() && quantity > 0) return Accept();
    CloseOnBack();
}

void QuantityWindow::DrawKind(Graphics2D& g) {
    const vorel::DrawingGuard fade = SlideInPanel(g, {PanelSize, PanelSize}, frameCount);
    DrawLayeredFrame(g, {0, 0, PanelSize, PanelSize}, {Palette::Ink, Palette::Brass, Palette::Linen});
    DrawLayeredFrame(g, {12, 67, PanelSize - 24, 32}, Palette::ListRow);
    DrawChoice(g);
    DrawArrows(g);
    DrawImageTile(g, 17, 154, PanelPicture::StandRight, frameCount, PanelImage::Driver);
    DrawImageTile(g, 144, 154, PanelPicture::StandLeft, frameCount, PanelImage::Narrator);
}

void QuantityWindow::DrawArrows(Graphics2D& g) const {
    const auto drawArrow = [&](int x, int track) {
        DrawPackEntryAtTime(g,
                            x,
                            83,
                            Sheet::Interface,
                            InterfacePicture::PageArrows,
                            frameCount,
                            vorel::AnimationTrack(track));
    };
    const auto holding = [](uint32_t key, int left, int right) {
        return Touch{RegionType::SilentHold,
                     KeyWidgetValue(key),
                     vorel::LayoutOptionPool::Get()->SetPadding(left, right, 30, 15)};
    };
    drawArrow(35, 0);
    drawArrow(125, 1);
    holding(VirtualKey::Left, 30, 45).AddTo(g, {22, 74, 13, 18});
    holding(VirtualKey::Right, 45, 30).AddTo(g, {125, 74, 13, 18});
}

// Buying

GoodsBuyWindow::GoodsBuyWindow(GoodsDefinition& goods, int most)
    : QuantityWindow(WindowKind::GoodsBuy, goods, std::min(most, 1), most) {}

void GoodsBuyWindow::Accept() {
    BuyGoods(goods, quantity, [self = WeakSelf(this)] {
        if (const auto window = self.lock()) window->CloseWindow();
    });
}

void GoodsBuyWindow::DrawChoice(Graphics2D& g) const {
    const Text subject = FormatLocalized(NameAndStock, goods.name + u"\t" + FormatNumber(goods.GetCount()));
    DrawQuestion(g, subject, BuyQuestion, FormatNumber(quantity), BuyLabel);
    DrawTextColoured(g, TotalLabel, 65, 105, Anchor::Right, Palette::Ink);
    DrawCurrencyIcon(g, goods.currency, 72, 104, Anchor::LeftTop);
    DrawGroupedNumber(g, GetTotalPrice(goods, quantity), DigitFont::Dark, 88, 106);
}

vorel::Ref<GoodsBuyWindow> CreateGoodsBuyWindow(GoodsDefinition& goods) {
    return vorel::MakeRef<GoodsBuyWindow>(goods, CountAffordableGoods(GameContext::Instance(), goods));
}

void BuyGoods(GoodsDefinition& goods, int count, std::function<void()> then) {
    OpenPaymentWindow(
        GetTotalPrice(goods, count), goods.currency, [&goods, count, then = std::move(then)](bool) {
            GameScreenManager::GetInstance().OpenWindowOnTop(CreateGoodsObtainedNotice(goods));
            ReceiveBoughtGoods(GameContext::Instance(), goods, count);
            if (then) then();
        });
}

// Using

GoodsUseWindow::GoodsUseWindow(GoodsDefinition& goods)
    : QuantityWindow(WindowKind::GoodsUse, goods, goods.GetCount(), goods.GetCount()) {}

void GoodsUseWindow::DrawChoice(Graphics2D& g) const {
    DrawQuestion(g,
                 goods.name,
                 UseQuestion,
                 FormatNumber(quantity) + u"/" + FormatNumber(goods.GetCount()),
                 QuantityUseLabel);
}

vorel::Ref<GoodsUseWindow> CreateGoodsUseWindow(GoodsDefinition& goods) {
    return vorel::MakeRef<GoodsUseWindow>(goods);
}

}  // namespace game
