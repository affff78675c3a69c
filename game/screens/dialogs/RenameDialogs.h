#pragma once

#include <cstdint>

#include "library/foundation/values/Ref.h"

namespace game {

class GameContext;
class TrainFormation;

// The player types a new name, which is stored when they confirm. The screens stand still meanwhile.
void OpenStageRenameDialog(GameContext& context, int32_t stage);
void OpenFormationRenameDialog(const vorel::Ref<TrainFormation>& formation);

}  // namespace game
