#pragma once

#include <span>
#include <vector>

namespace game {

struct GoodsDefinition;
class ProjectSlot;

/// The goods that are laid out to train a member of staff. Meanwhile they are out of the stock.
class TrainingGoods {
public:
    static constexpr int PlaceCount = 5;

    explicit TrainingGoods(const ProjectSlot& slot) : slot(slot) {}

    /// False: the member is at work, all places are taken, or none of them is in stock.
    bool Add(GoodsDefinition& goods);
    /// False: there was none.
    bool ReturnLast();
    void ReturnAll();
    /// Uses them up, and answers the experience that they give.
    int Consume();

    std::span<GoodsDefinition* const> GetGoods() const { return laidOut; }
    int GetCount() const { return static_cast<int>(laidOut.size()); }
    bool IsFull() const { return GetCount() == PlaceCount; }
    /// Twice as many for goods of the member's own interest.
    int GetPoints(const GoodsDefinition& goods) const;

private:
    const ProjectSlot& slot;
    std::vector<GoodsDefinition*> laidOut;
};

}  // namespace game
