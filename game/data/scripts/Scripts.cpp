#include "game/data/scripts/Scripts.h"

#include <algorithm>

#include "game/context/GameContext.h"
#include "game/context/progress/Calendar.h"
#include "game/context/saving/StoredArrays.h"
#include "game/context/values/CollectionUtil.h"
#include "game/context/values/Formatting.h"
#include "game/data/tables/MasterDataTables.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/values/ScopedValue.h"

namespace game {

using vorel::Text;

namespace {

constexpr int MaxDepth = 8;
constexpr int32_t SkippingBuildKind = 3;

void Log(int script, const Text& news) {
    if (vorel::GameConfig::LoggingEnabled)
        vorel::DebugLog::Write(Text(u"Script ") + FormatNumber(script) + u" " + news);
}

/// Why a script that could run doesn't; null when nothing speaks against it.
Text FindObjection(const EventScript& script) {
    if (vorel::GameConfig::BuildKind == SkippingBuildKind && script.HasFlag(ScriptFlag::SkippedInBuildKind3))
        return u"is left out of this build";
    if (Contains(ScriptId::Reserved, script.id)) return u"is reserved";
    return nullptr;
}

}  // namespace

void Scripts::Reset() {
    requests.clear();
    unlockedStage.reset();
}

const EventScript* Scripts::BeginRun(int id) {
    EventScript* script = context.tables.scripts.Find(id);
    if (!script && context.tables.scripts.IsValidIndex(id))
        vorel::DebugLog::LogAndNotify(u"there is no script " + FormatNumber(id));
    if (!script || !script->MayRun()) return nullptr;
    if (const Text objection = FindObjection(*script); !objection.IsNull()) {
        Log(id, objection);
        return nullptr;
    }

    ++script->runCount;
    if (script->commands.empty()) Log(id, u"has no commands");
    return script;
}

bool Scripts::RunEventScript(int id, const ScriptArguments& arguments) {
    if (depth >= MaxDepth) {
        Log(id, u"is run from too many others");
        return false;
    }
    const vorel::ScopedValue nested(depth, depth + 1);
    const EventScript* script = BeginRun(id);
    return script && RunCommandList(script->commands, arguments);
}

std::optional<int32_t> Scripts::FindWait(const CommandRow& command) const {
    if (command.code == Command::Wait) return command.GetOperand(0);
    if (command.code != Command::WaitUntil) return std::nullopt;
    return context.calendar.CountStepsUntil(MinutesToSeconds(command.GetOperand(0)));
}

void Scripts::QueueEventScriptRequest(int id) {
    if (const EventScript* script = BeginRun(id)) requests.push_back({.commands = script->commands});
}

bool Scripts::RunCommandList(const CommandList& commands, const ScriptArguments& arguments, int start) {
    unlockedStage.reset();
    const std::optional<CommandRow>& replacement = arguments.overrideCommand;
    bool openedWindow = false;
    for (int index = start; IsValidIndex(commands, index); ++index) {
        const CommandRow& listed = commands[index];
        const CommandRow& command = replacement && replacement->code == listed.code ? *replacement : listed;
        if (const std::optional<int32_t> steps = FindWait(command)) {
            requests.push_back({commands, index + 1, *steps, replacement});
            break;
        }
        openedWindow = EventCommandDispatch(command, arguments);
    }
    return openedWindow;
}

bool Scripts::RunDueScripts() {
    for (const EventScript& script : context.tables.scripts) {
        if (IsDue(script) && RunEventScript(script.id)) return true;
    }
    return false;
}

void Scripts::ResumeRequests() {
    // What a resumed list adds waits for the next step
    size_t index = 0;
    for (size_t left = requests.size(); left > 0; --left) {
        if (requests[index].waitTicks > 1) {
            --requests[index++].waitTicks;
            continue;
        }
        const EventScriptRequest request = std::move(requests[index]);
        requests.erase(requests.begin() + static_cast<ptrdiff_t>(index));
        RunCommandList(request.commands, {.overrideCommand = request.overrideCommand}, request.resumeIndex);
    }
}

bool Scripts::IsDue(const EventScript& script) const {
    return !script.conditions.empty() && script.MayRun() && AllConditionsHold(script.conditions);
}

bool Scripts::IsScriptDue(int id) const {
    const EventScript* script = context.tables.scripts.Find(id);
    return script && IsDue(*script);
}

bool Scripts::HasScriptRun(int id) const {
    const EventScript* script = context.tables.scripts.Find(id);
    return !script || script->runCount != 0;
}

void Scripts::WriteRequests(vorel::OutputStream& output) const {
    WriteCount(output, requests.size());
    for (const EventScriptRequest& request : requests) request.Write(output);
}

void Scripts::ReadRequests(vorel::InputStream& input) {
    const auto isSound = [&](const CommandRow& command) { return NamesExistingRecords(command); };
    requests.clear();
    for (int left = ReadCount(input); left > 0; --left) {
        EventScriptRequest request;
        request.Read(input);
        if (!std::ranges::all_of(request.commands, isSound) ||
            (request.overrideCommand && !isSound(*request.overrideCommand)))
            throw vorel::FormatError("a waiting script names a record that doesn't exist");
        requests.push_back(std::move(request));
    }
}

}  // namespace game
