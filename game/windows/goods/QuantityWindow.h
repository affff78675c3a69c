#pragma once

#include <functional>

#include "game/windows/GameWindow.h"

namespace game {

struct GoodsDefinition;

/// A green panel on which the player chooses how many of some goods.
class QuantityWindow : public GameWindow {
protected:
    QuantityWindow(WindowKind kind, GoodsDefinition& goods, int first, int most)
        : GameWindow(kind), goods(goods), quantity(first), most(most) {}

    /// With a quantity of at least 1.
    virtual void Accept() = 0;
    /// On the panel of 160 x 160, whose upper left corner is the origin.
    virtual void DrawChoice(vorel::Graphics2D& g) const = 0;

    GoodsDefinition& goods;
    int quantity;

private:
    void UpdateKind() final;
    void DrawKind(vorel::Graphics2D& g) final;

    void DrawArrows(vorel::Graphics2D& g) const;

    const int most;
};

/// Buys so many.
class GoodsBuyWindow : public QuantityWindow {
public:
    GoodsBuyWindow(GoodsDefinition& goods, int most);

private:
    void Accept() override;
    void DrawChoice(vorel::Graphics2D& g) const override;
};

/// Answers how many are to be used.
class GoodsUseWindow : public QuantityWindow {
public:
    explicit GoodsUseWindow(GoodsDefinition& goods);

private:
    void Accept() override { CloseWindow(quantity); }
    void DrawChoice(vorel::Graphics2D& g) const override;
};

vorel::Ref<GoodsBuyWindow> CreateGoodsBuyWindow(GoodsDefinition& goods);
vorel::Ref<GoodsUseWindow> CreateGoodsUseWindow(GoodsDefinition& goods);

/// Asks for their price and hands them over. `then`, which may be empty, runs after that.
void BuyGoods(GoodsDefinition& goods, int count, std::function<void()> then = nullptr);

}  // namespace game
