#pragma once

#include <cstdint>

#include "game/data/scripts/ScriptRows.h"
#include "game/data/tables/DataRecord.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class NoticeGroup : int32_t { Station, Projects, Letters };
enum class NoticeAction : int32_t { OfferFloor, ProjectDelayed, ProjectDone, Gift };
enum class NoticeFlag : int32_t { RemovedWhenGranted = 1 };

vorel::Text GetNoticeGroupName(NoticeGroup group);

/// A kind of entry of the notice list.
struct RewardDefinition : FlaggedRecord<NoticeFlag> {
    void Parse(TokenReader& reader) override;

    vorel::Text name;
    NoticeGroup group = NoticeGroup::Station;
    NoticeAction action = NoticeAction::Gift;
    int32_t sender = 0;  // a character; -1 for projects, whose worker sends it
    CommandList rewardCommands;
    vorel::Text detailText;  // the entry's own text follows it
    vorel::Text messageText;
    bool inProfile = false;  // its entries outlive the game
};

}  // namespace game
