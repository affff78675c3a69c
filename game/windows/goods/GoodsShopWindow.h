#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct GoodsDefinition;

/// The goods that goodwill buys today.
class GoodsShopWindow : public GameWindow {
public:
    GoodsShopWindow() : GameWindow(WindowKind::GoodsShop) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    void Buy(GoodsDefinition& goods);
    void DrawOffer(vorel::Graphics2D& g, int index, int x, int y) const;

    std::vector<GoodsDefinition*> onSale;
};

}  // namespace game
