#pragma once

#include <cstdint>
#include <optional>

#include "game/data/scripts/ScriptRows.h"
#include "game/data/tables/DataRecord.h"

namespace game {

enum class ScriptFlag : int32_t { SkippedInBuildKind3 = 1 };

/// Something that happens: by itself when its conditions hold, or when code names it.
struct EventScript : FlaggedRecord<ScriptFlag> {
    void Parse(TokenReader& reader) override;
    void Reset() override { runCount = 0; }
    void WriteGameState(vorel::OutputStream& output) const override;
    void ReadGameState(vorel::InputStream& input) override;
    void WriteProfileState(vorel::OutputStream& output) const override;
    void ReadProfileState(vorel::InputStream& input) override;

    bool MayRun() const { return repeat || runCount <= 0; }

    bool repeat = false;
    ConditionList conditions;  // none: it runs only when named
    CommandList commands;
    bool inProfile = false;  // its count outlives the game

    int32_t runCount = 0;

private:
    void ReadRunCount(vorel::InputStream& input);
};

/// The rest of a command list, waiting for its step.
struct EventScriptRequest {
    void Write(vorel::OutputStream& output) const;
    void Read(vorel::InputStream& input);

    CommandList commands = {};
    int32_t resumeIndex = 0;
    int32_t waitTicks = 0;
    std::optional<CommandRow> overrideCommand = {};
};

}  // namespace game
