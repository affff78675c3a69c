#include "game/windows/stages/StageRank.h"

#include "game/context/GameContext.h"
#include "game/context/saving/StageRecords.h"
#include "game/context/values/Formatting.h"

namespace game {
namespace {

constexpr vorel::Text Ranked = u"Rank {0}", Unranked = u"No rank";
constexpr int32_t FirstRank = 1, LastRank = 100;

}  // namespace

vorel::Text DescribeRank(const GameContext& context, int stage) {
    const int32_t rank = context.stages.GetStageRank(stage);
    return rank >= FirstRank && rank <= LastRank ? FormatLocalizedNumber(Ranked, rank) : Localize(Unranked);
}

bool HasComeFirst(const GameContext& context) {
    for (int stage = 0; stage < SaveSlotCount; ++stage)
        if (context.stages.IsStageRecordUsed(stage) && context.stages.GetStageRank(stage) == FirstRank)
            return true;
    return false;
}

}  // namespace game
