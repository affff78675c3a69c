#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "game/data/ids/ScriptId.h"
#include "game/data/scripts/EventScript.h"
#include "game/data/scripts/ScriptRows.h"
#include "library/foundation/text/Text.h"

namespace game {

class GameContext;

/// What the caller of a script adds to it: `RunEventScript(id, {.text = name})`.
struct ScriptArguments {
    vorel::Text text = u"";                          // fills "{0}", "{1}" and so on; tabs separate them
    std::optional<int> speaker = {};                 // in place of the dialog's own
    std::optional<CommandRow> overrideCommand = {};  // in place of each command with its code
};

/// Runs the event scripts, and keeps those that wait. A run answers whether its last command opened a window.
class Scripts {
public:
    explicit Scripts(GameContext& context) : context(context) {}
    void Reset();

    /// Does nothing when there is no such script, or it may not run again.
    bool RunEventScript(int id, const ScriptArguments& arguments = {});
    /// Runs the script at the next step of play.
    void QueueEventScriptRequest(int id);
    bool RunCommandList(const CommandList& commands, const ScriptArguments& arguments = {}, int start = 0);
    bool EventCommandDispatch(const CommandRow& command, const ScriptArguments& arguments = {});

    // Once a step; the second only when the first has opened no window
    bool RunDueScripts();
    void ResumeRequests();

    bool EventConditionTest(const ConditionRow& condition) const;
    bool AllConditionsHold(const ConditionList& conditions) const;  // false when there are none
    /// How far the game has come in what the condition asks for; nothing where that is no number.
    std::optional<int64_t> Measure(const ConditionRow& condition) const;
    bool IsScriptDue(int id) const;
    // A script that doesn't exist counts as run
    bool HasScriptRun(int id) const;
    bool HasScriptNotRun(int id) const { return !HasScriptRun(id); }

    const std::vector<EventScriptRequest>& GetRequests() const { return requests; }
    void WriteRequests(vorel::OutputStream& output) const;
    void ReadRequests(vorel::InputStream& input);

private:
    const EventScript* BeginRun(int id);
    bool IsDue(const EventScript& script) const;
    std::optional<int32_t> FindWait(const CommandRow& command) const;  // steps
    bool NamesExistingRecords(const CommandRow& command) const;
    bool UnlockStage(int stage);

    GameContext& context;
    std::vector<EventScriptRequest> requests;
    std::optional<int> unlockedStage;  // by the running list, for its announcement
    int depth = 0;                     // of scripts that run scripts
};

}  // namespace game
