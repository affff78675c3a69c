#pragma once

#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct GoodsDefinition;

enum class GoodsListMode {
    Use,
    PickForShelf,  // these two answer the id of goods that are in stock
    Pick,
};

/// The player's goods, to use them or to pick one.
class GoodsListWindow : public GameWindow {
public:
    explicit GoodsListWindow(GoodsListMode mode) : GameWindow(WindowKind::GoodsList), mode(mode) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    GoodsDefinition& GetChosen() const { return *listed[cursor]; }
    void PickChosen();
    void DrawActionButton(vorel::Graphics2D& g) const;

    // GoodsUse.cpp: all of the chosen goods
    void UseChosen();
    void TakeChoiceOfChild();
    void Restock(std::optional<int> floor);
    void AimAtFacility();
    void LevelUp(int passenger);
    void UseSome(int count);
    void FillMeter(int count);
    void Open(int count);

    const GoodsListMode mode;
    std::vector<GoodsDefinition*> listed;
};

vorel::Ref<GoodsListWindow> CreateGoodsList(GoodsListMode mode);

}  // namespace game
