#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "game/data/characters/CharacterBonusDefinition.h"
#include "game/data/characters/CharacterDefinition.h"
#include "game/data/characters/CommandChoiceTable.h"
#include "game/data/goods/GoodsDefinition.h"
#include "game/data/messages/DialogTextTemplate.h"
#include "game/data/messages/HintDefinition.h"
#include "game/data/messages/MessageTemplate.h"
#include "game/data/messages/RewardDefinition.h"
#include "game/data/projects/ProjectDefinition.h"
#include "game/data/scripts/EventScript.h"
#include "game/data/station/LevelDefinition.h"
#include "game/data/station/MissionDefinition.h"
#include "game/data/station/ObjectDefinition.h"
#include "game/data/station/StageDefinition.h"
#include "game/data/tables/SmallRecords.h"
#include "game/data/tables/Table.h"
#include "game/data/trains/CarTypeDefinition.h"
#include "game/data/trains/MapSpotDefinition.h"
#include "game/data/trains/TrainServiceDefinition.h"
#include "library/foundation/text/Text.h"

namespace vorel {
class ResourcePack;
}

namespace game {

class GameContext;

/// The game's fixed data, with the state that its records keep.
class MasterDataTables {
public:
    static constexpr int TableCount = 25;
    /// Answers the lines of a table, given its number.
    using LineSource = std::function<std::vector<vorel::Text>(int table)>;

    explicit MasterDataTables(GameContext& context) : context(context) {}

    /// Replaces all records. The objects take their points from their animations, so that sheet is loaded
    /// first. A fault raises a `FormatError` that names table and line.
    void Load(const vorel::ResourcePack& pack, const std::function<void()>& onEachTable = {});
    void Load(const LineSource& linesOf);

    /// The records of `neighbours` that change a rating of this type of object.
    std::span<const ObjectEffectDefinition* const> GetEffectsOn(int receiver) const;

    // In the order of their numbers
    Table<ObjectDefinition> objects{"objects"};  // by id, with gaps
    Table<StageDefinition> stages{"stages"};
    Table<MessageTemplate> templates{"templates"};
    Table<DialogTextTemplate> dialogs{"dialogs"};
    Table<RewardSubjectDefinition> letters{"letters"};
    Table<TextListDefinition> help{"help"};
    Table<GoodsDefinition> goods{"goods"};
    Table<CharacterDefinition> characters{"characters"};
    Table<CommandChoiceTable> levelRewards{"level-rewards"};
    Table<RewardDefinition> notices{"notices"};
    Table<CarTypeDefinition> cars{"cars"};
    Table<EventScript> scripts{"scripts"};  // by id, with gaps
    Table<MapSpotDefinition> lines{"lines"};
    Table<ProjectDefinition> projects{"projects"};
    Table<ObjectEffectDefinition> neighbours{"neighbours"};
    Table<StagePartSequenceDefinition> layoutSequences{"layout-sequences"};
    Table<ObjectOptionDefinition> tenants{"tenants"};
    Table<CharacterBonusDefinition> staffBonuses{"staff-bonuses"};
    Table<RankDefinition> rivals{"rivals"};
    Table<LevelDefinition> levels{"levels"};
    Table<MissionDefinition> missions{"missions"};
    Table<IncomeBonusDefinition> seasonBonuses{"season-bonuses"};
    Table<TrainServiceDefinition> charters{"charters"};
    Table<StageCommentDefinition> comments{"comments"};
    Table<HintDefinition> hints{"hints"};

    // Objects that are found by their kind or a flag
    int32_t plotId = -1, grassId = -1, closedAreaId = -1, hallId = -1, floorOpeningId = -1, removeToolId = -1;
    /// The car that stands for an empty place in a train.
    int32_t placeholderCarId = -1;

private:
    void ParseTables(const LineSource& linesOf);
    void ReadObjectPoints();
    void FindSpecialIds();
    int32_t* FindSpecialIdOf(const ObjectDefinition& object);
    void IndexEffects();

    GameContext& context;
    std::vector<std::vector<const ObjectEffectDefinition*>> effectsByReceiver;
};

}  // namespace game
