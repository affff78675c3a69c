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
    GameContext& context;  // stands first: the tables are made with it

public:
    static constexpr int TableCount = 25;
    /// Answers the lines of a table, given its number.
    using LineSource = std::function<std::vector<vorel::Text>(int table)>;

    explicit MasterDataTables(GameContext& context) : context(context) {}

    /// Replaces all records. The objects take their points from their animations, so that sheet is loaded
    /// first. A fault raises a `FormatError` that names table and line.
    void Load(const vorel::ResourcePack& pack);
    void Load(const LineSource& linesOf);

    /// The records of `neighbours` that change a rating of this type of object.
    std::span<const ObjectEffectDefinition* const> GetEffectsOn(int receiver) const;

    // In the order of their numbers
    Table<ObjectDefinition> objects{context, "objects"};  // by id, with gaps
    Table<StageDefinition> stages{context, "stages"};
    Table<MessageTemplate> templates{context, "templates"};
    Table<DialogTextTemplate> dialogs{context, "dialogs"};
    Table<RewardSubjectDefinition> letters{context, "letters"};
    Table<TextListDefinition> help{context, "help"};
    Table<GoodsDefinition> goods{context, "goods"};
    Table<CharacterDefinition> characters{context, "characters"};
    Table<CommandChoiceTable> levelRewards{context, "level-rewards"};
    Table<RewardDefinition> notices{context, "notices"};
    Table<CarTypeDefinition> cars{context, "cars"};
    Table<EventScript> scripts{context, "scripts"};  // by id, with gaps
    Table<MapSpotDefinition> lines{context, "lines"};
    Table<ProjectDefinition> projects{context, "projects"};
    Table<ObjectEffectDefinition> neighbours{context, "neighbours"};
    Table<StagePartSequenceDefinition> layoutSequences{context, "layout-sequences"};
    Table<ObjectOptionDefinition> tenants{context, "tenants"};
    Table<CharacterBonusDefinition> staffBonuses{context, "staff-bonuses"};
    Table<RankDefinition> rivals{context, "rivals"};
    Table<LevelDefinition> levels{context, "levels"};
    Table<MissionDefinition> missions{context, "missions"};
    Table<IncomeBonusDefinition> seasonBonuses{context, "season-bonuses"};
    Table<TrainServiceDefinition> charters{context, "charters"};
    Table<StageCommentDefinition> comments{context, "comments"};
    Table<HintDefinition> hints{context, "hints"};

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

    std::vector<std::vector<const ObjectEffectDefinition*>> effectsByReceiver;
};

}  // namespace game
