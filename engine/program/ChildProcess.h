#pragma once

#include <filesystem>
#include <mutex>
#include <optional>
#include <span>
#include <string>

namespace engine {

/// Another program, started by this one, whose output can be read. It is ended with this object, and with
/// this program, however that ends. Nothing here makes its caller wait. Any thread, once it is made.
class ChildProcess {
public:
    /// The arguments reach it as they are: no shell reads them. An `IoError` when it can't be started. Main
    /// thread only: it doesn't outlive the thread that started it.
    ChildProcess(const std::filesystem::path& program, std::span<const std::string> arguments);
    ~ChildProcess();
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    /// The next piece of its output: empty when there is none now, nothing when none will come any more.
    std::optional<std::string> Read();
    bool HasExited();
    void Kill();

private:
    int output = -1;  // the end of a pipe
    std::mutex mutex;
    int id = 0;  // guarded by the mutex; 0 once it has ended, when the system may give it to another
};

}  // namespace engine
