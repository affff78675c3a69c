#include "library/services/client/StartupQueue.h"

#include <algorithm>

#include "library/services/requests/Protocol.h"

namespace vorel {

void StartupQueue::Clear() {
    const std::lock_guard lock(mutex);
    commands.clear();
    nextCommand = 0;
    hasOwnCommands = isFinished = false;
    loginProgress = commandProgress = 0;
}

void StartupQueue::AddUsualCommands(const std::function<void()>& addOwn) {
    AddCommand(StartupCommand::LogIn, 2, 2);
    AddCommand(StartupCommand::LoadTable);
    AddCommand(StartupCommand::Finish);
    const size_t usual = Count();
    addOwn();
    const bool hasMore = Count() != usual;
    AddCommand(StartupCommand::End);
    const std::lock_guard lock(mutex);
    hasOwnCommands = hasMore;
}

void StartupQueue::AddCommand(const Text& name, int32_t steps, int32_t weight) {
    const std::lock_guard lock(mutex);
    commands.push_back({name, steps, weight});
}

size_t StartupQueue::Count() const {
    const std::lock_guard lock(mutex);
    return commands.size();
}

bool StartupQueue::Begin() {
    const std::lock_guard lock(mutex);
    if (isFinished) return false;
    loginProgress = commandProgress = 0;
    return true;
}

std::optional<Text> StartupQueue::GetNext() const {
    const std::lock_guard lock(mutex);
    if (nextCommand >= commands.size()) return std::nullopt;
    return commands[nextCommand].name;
}

void StartupQueue::Advance() {
    const std::lock_guard lock(mutex);
    ++nextCommand;
}

void StartupQueue::MarkStep(const Text& command, int32_t stepsDone) {
    const std::lock_guard lock(mutex);
    if (nextCommand < commands.size() && commands[nextCommand].name == command)
        commands[nextCommand].stepsDone = stepsDone;
}

void StartupQueue::Finish() {
    const std::lock_guard lock(mutex);
    isFinished = true;
}
void StartupQueue::ResetQueueFinished() {
    const std::lock_guard lock(mutex);
    isFinished = false;
}
bool StartupQueue::IsFinished() const {
    const std::lock_guard lock(mutex);
    return isFinished;
}

void StartupQueue::RaiseLoginProgress(int32_t percent) {
    const std::lock_guard lock(mutex);
    loginProgress = std::clamp(percent, loginProgress, 100);
}
void StartupQueue::RaiseCommandProgress(int32_t percent) {
    const std::lock_guard lock(mutex);
    commandProgress = std::clamp(percent, commandProgress, 100);
}

int32_t StartupQueue::GetProgressPercent() const {
    const std::lock_guard lock(mutex);
    if (!hasOwnCommands) return (loginProgress + commandProgress) / 2;
    int64_t done = 0, total = 0;
    for (size_t i = 0; i < commands.size(); ++i) {
        const QueuedCommand& command = commands[i];
        total += command.weight;
        if (i < nextCommand) done += command.weight;
        if (i == nextCommand && command.steps > 0)
            done += int64_t{command.weight} * command.stepsDone / command.steps;
    }
    return total > 0 ? static_cast<int32_t>(done * 100 / total) : 0;
}

}  // namespace vorel
