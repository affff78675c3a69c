#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <mutex>
#include <optional>
#include <vector>

#include "library/foundation/text/Text.h"

namespace vorel {

/// One step of the start.
struct QueuedCommand {
    Text name;
    int32_t steps = 1;
    int32_t weight = 1;  // its share of the whole
    int32_t stepsDone = 0;
};

/// What `WebResourceClient::RunCommandQueue` has to do, and how far it is. Any thread.
class StartupQueue {
public:
    void AddCommand(const Text& name, int32_t steps = 1, int32_t weight = 1);
    // The progress of its two halves, in percent, while it has only the usual commands. It never falls.
    void RaiseLoginProgress(int32_t percent);    // the login and the table
    void RaiseCommandProgress(int32_t percent);  // the rest
    /// From now on the queue runs again, if there is anything in it.
    void ResetQueueFinished();

    // For the client

    void Clear();
    /// False: all is done already.
    bool Begin();
    std::optional<Text> GetNext() const;  // nothing: that was the last one
    void Advance();
    /// Notes how far the next command is, if it is this one.
    void MarkStep(const Text& command, int32_t stepsDone);
    void Finish();
    bool IsFinished() const;

    // Nothing asks for these now

    /// Of the queue, in percent.
    int32_t GetProgressPercent() const;
    /// The usual commands, with what `addOwn` adds before the last of them.
    void AddUsualCommands(const std::function<void()>& addOwn);

private:
    size_t Count() const;

    mutable std::mutex mutex;  // guards all that follows
    std::vector<QueuedCommand> commands;
    size_t nextCommand = 0;
    bool hasOwnCommands = false;  // some are not the usual ones
    bool isFinished = false;
    int32_t loginProgress = 0, commandProgress = 0;  // percent
};

}  // namespace vorel
