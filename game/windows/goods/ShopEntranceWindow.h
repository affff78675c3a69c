#pragma once

#include "game/windows/GameWindow.h"

namespace game {

/// Two tiles: the way into the shop, and the player's tokens.
class ShopEntranceWindow : public GameWindow {
public:
    ShopEntranceWindow() : GameWindow(WindowKind::ShopEntrance) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;

    bool IsShopOpen() const;
    void EnterShop();
    void DrawShopTile(vorel::Graphics2D& g) const;
    void DrawTokenTile(vorel::Graphics2D& g) const;
    void DrawSaleBanner(vorel::Graphics2D& g) const;
};

}  // namespace game
