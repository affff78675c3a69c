#pragma once

#include <cstdint>
#include <vector>

#include "game/context/progress/Season.h"
#include "game/data/tables/Vocabulary.h"

namespace game {

class GameContext;
struct IncomeBonusDefinition;
class RatedMapObject;

/// An amount that floats over the facility which paid it.
struct IncomeLabel {
    IncomeKind kind;  // `None`: rent
    int32_t amount;
    int floor, x, y;
    int32_t drawKey;
    int32_t definitionId;
    int age = 0;  // steps
};

enum class Announce { No, Yes };

/// What a season's bonus adds to an amount: at least 1.
int64_t IncomeBonusAmount(const IncomeBonusDefinition& bonus, int64_t amount);

/// Collects what the facilities have earned, with the bonus of the season, and tells the player.
class Income {
public:
    explicit Income(GameContext& context) : context(context) {}
    void Reset() { labels.clear(); }

    void CollectMoneyFromObjects();  // the rent
    void CollectIncomeByType(IncomeKind kind, Announce announce = Announce::Yes);
    void CollectLast(RatedMapObject& facility);  // which goes
    const IncomeBonusDefinition* FindIncomeBonus(Season season, IncomeSource source) const;

    void AddIncomeLabel(const IncomeLabel& label) { labels.push_back(label); }
    void TickIncomeLabels();
    const std::vector<IncomeLabel>& GetLabels() const { return labels; }

private:
    struct Bonus {
        int64_t amount = 0;
        int32_t percent = 0;
    };

    std::vector<RatedMapObject*> FindPayers(IncomeKind kind) const;
    Bonus WorkOutBonus(IncomeSource source, int64_t amount) const;
    Bonus Credit(IncomeKind kind, int64_t amount, Bonus bonus);
    void AddLabelOver(const RatedMapObject& facility, IncomeKind kind, int32_t amount);
    vorel::Text BonusLine(const Bonus& bonus, const vorel::Text& amount) const;
    void Tell(const vorel::Text& text) const;

    GameContext& context;
    std::vector<IncomeLabel> labels;  // oldest first
};

}  // namespace game
