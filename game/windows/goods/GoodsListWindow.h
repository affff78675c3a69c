#pragma once

#include <utility>
#include <vector>

#include "game/windows/GameWindow.h"

namespace game {

struct GoodsDefinition;
class RatedMapObject;

enum class GoodsListMode {
    Use,
    PickForShelf,  // these two answer the id of goods that are in stock
    Pick,
};

/// The player's goods, to use them or to pick one.
class GoodsListWindow : public GameWindow {
public:
    explicit GoodsListWindow(GoodsListMode mode, vorel::Weak<RatedMapObject> facility = {})
        : GameWindow(WindowKind::GoodsList), mode(mode), facility(std::move(facility)) {}

private:
    void StartKind() override;
    void UpdateKind() override;
    void DrawKind(vorel::Graphics2D& g) override;
    void OnClosed() override;

    GoodsDefinition& GetChosen() const { return *listed[cursor]; }
    void PickChosen();
    void DrawCell(vorel::Graphics2D& g, int index, int x, int y) const;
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
    const vorel::Weak<RatedMapObject> facility;  // whose shelf they are picked for
    std::vector<GoodsDefinition*> listed;
    std::vector<std::vector<vorel::Text>> gains;  // of each of them, on a shelf
};

vorel::Ref<GoodsListWindow> CreateGoodsList(GoodsListMode mode);
vorel::Ref<GoodsListWindow> CreateGoodsListForShelf(const vorel::Ref<RatedMapObject>& facility);

}  // namespace game
