/*
 * Shows two tiles, one leading into the goods shop and one that merely explains how tokens are
 * earned, and acts on the player's choice. Starting the window runs an event script; from then on
 * each update moves the cursor between the tiles and answers confirm or back. Whether the shop is
 * open is asked afresh of the script records both when drawing and when confirming, so the picture
 * and the answer to a tap agree.
 */
#include "game/windows/goods/ShopEntranceWindow.h"

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/progress/Unlocks.h"
#include "game/context/values/Formatting.h"
#include "game/data/ids/InterfacePicture.h"
#include "game/data/ids/Pose.h"
#include "game/data/ids/RecordIds.h"
#include "game/data/scripts/Scripts.h"
#include "game/data/tables/MasterDataTables.h"
#include "game/drawing/Sprites.h"
#include "game/windows/WindowDrawing.h"
#include "game/windows/goods/GoodsShopWindow.h"

namespace game {

namespace Anchor = vorel::Anchor;
using vorel::ColorArgb;
using vorel::Graphics2D;
using vorel::IntRect;
using vorel::Text;

namespace {

constexpr Text ShopEntranceTitle = u"Shop";
constexpr Text ShopCaption = u"Goods", TokenCaption = u"Tokens";
constexpr Text NotOpenYet = u"Opening soon";
constexpr Text TokensNotSold = u"Tokens aren't sold. Levels, missions and the year's rank bring them.";
constexpr Text SaleNow = u"Half price: {0}";

// The values serve as cursor positions, as touch choices and as the factor in GetTileBox, so they
// must run from 0 without gaps, with TileCount last.
enum Tile { ShopTile, TokenTile, TileCount };

constexpr int Cashier = 2;  // the character who stands beside the tokens

// Tiles are 100 wide and 104 apart: tile 0 spans x 13 to 113 and tile 1 spans 117 to 217.
constexpr IntRect GetTileBox(int tile) {
    return {13 + 104 * tile, 35, 100, 100};
}

void DrawTile(Graphics2D& g, const IntRect& box, const Text& caption, ColorArgb wall, ColorArgb floor) {
    DrawLayeredFrame(g, box, {Palette::Taupe, Palette::Paper, wall});
    // The floor strip stops 2 short of the box at the sides and the bottom, so the edge of the
    // frame stays visible.
    FillRectColor(g, {box.x + 2, box.Bottom() - 22, box.width - 4, 20}, floor);
    DrawTextColoured(g, caption, box.x + 50, box.y + 11, Anchor::HCenter, Palette::Ink);
}

}  // namespace

void ShopEntranceWindow::StartKind() {
    context.scripts.RunEventScript(ScriptId::ShopEntrance);
}

void ShopEntranceWindow::UpdateKind() {
    ChooseButton(TileCount);
    // A confirm ends the update here, so CloseOnBack isn't also asked in the same frame.
    if (ConfirmPressed()) return cursor == ShopTile ? EnterShop() : OpenMessageWindow(TokensNotSold);
    CloseOnBack();
}

bool ShopEntranceWindow::IsShopOpen() const {
    return context.scripts.HasScriptRun(ScriptId::ShopOpen);
}

void ShopEntranceWindow::EnterShop() {
    // A closed shop answers with a script and leaves this window standing.
    if (!IsShopOpen()) {
        context.scripts.RunEventScript(ScriptId::NotYetAvailable);
        return;
    }
    OpenChild(vorel::MakeRef<GoodsShopWindow>());
    CloseWindow();
}

void ShopEntranceWindow::DrawKind(Graphics2D& g) {
    DrawTitleBar(g, ShopEntranceTitle, TitleFlag::CloseButton);
    DrawShopTile(g);
    DrawTokenTile(g);
    // Both tiles stay tappable even while the shop is closed; EnterShop then gives the refusal.
    for (const Tile tile : {ShopTile, TokenTile}) Touch::Choice(tile).AddTo(g, GetTileBox(tile));
    DrawCursorOnTop(g, GetTileBox(cursor).x, 85);
    DrawSaleBanner(g);
}

void ShopEntranceWindow::DrawShopTile(Graphics2D& g) const {
    constexpr IntRect Box = GetTileBox(ShopTile);
    if (!IsShopOpen())
        return DrawFramedCentredText(
            g, NotOpenYet, Palette::White, Box, {Palette::Taupe, Palette::White, Palette::Taupe});

    DrawTile(g, Box, ShopCaption, Palette::Mist, Palette::Haze);
    DrawGoodsIcon(g, context.tables.goods[GoodsId::ShopSign], Box.x + 35, 70);
    DrawCharacterSprite(g, 28, 132, Pose::Stand + FacingRight, frameCount, CharacterId::Shopkeeper);
}

void ShopEntranceWindow::DrawTokenTile(Graphics2D& g) const {
    constexpr IntRect Box = GetTileBox(TokenTile);
    DrawTile(g, Box, TokenCaption, Palette::Linen, Palette::BrassLight);
    DrawPackEntryAnchored(
        g, Box.x + 50, 111, Sheet::Interface, InterfacePicture::TokenStand, Anchor::HCenter | Anchor::Bottom);
    DrawInterfacePicture(g, Box.x + 50, 86, InterfacePicture::LargeToken);
    DrawCharacterSprite(g, 201, 132, Pose::Stand + FacingLeft, frameCount, Cashier);
}

void ShopEntranceWindow::DrawSaleBanner(Graphics2D& g) const {
    if (!context.unlocks.IsPriceInSeason(Sale::ShopGoods)) return;
    const Text text = FormatLocalized(SaleNow, GetSaleName(context.calendar.GetSeason()));
    DrawBanner(g, text, 4, GetWindowSize(WindowStyle::Message).y + 1);
}

}  // namespace game
