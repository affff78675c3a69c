#pragma once

#include <cstdint>

#include "game/data/ids/MenuEntry.h"
#include "game/data/scripts/ScriptRows.h"
#include "game/data/tables/DataRecord.h"
#include "library/foundation/text/Text.h"

namespace game {

enum class HintPointer : int32_t { None, Menu, Meter, FloorButtons };
enum class HintState : int32_t { Waiting = 0, SetAside = 1, Pinned = 2, Done = 3 };

/// A line of guidance, shown while its start conditions hold, until its end conditions do, once a profile.
/// Without end conditions it tells what a station lacks, and comes in every town.
struct HintDefinition : DataRecord {
    void Parse(TokenReader& reader) override;
    void Reset() override { state = HintState::Waiting; }
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    bool TellsLack() const { return endConditions.empty(); }

    vorel::Text text;
    ConditionList startConditions, endConditions;
    HintPointer pointer = HintPointer::None;
    MenuEntry menuEntry{};  // counts only when it points at the menu

    HintState state = HintState::Waiting;
};

}  // namespace game
