#include "engine/program/ChildProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <system_error>
#include <utility>
#include <vector>

#include "engine/program/Error.h"

namespace engine {
namespace {

[[noreturn]] void FailToStart(const std::filesystem::path& program, int code) {
    throw IoError("Can't start " + program.string() + ": " + std::generic_category().message(code));
}

/// Closes the ends that nobody has taken.
struct Pipe {
    explicit Pipe(const std::filesystem::path& program) {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0) FailToStart(program, errno);
        reading = ends[0];
        writing = ends[1];
    }
    ~Pipe() {
        if (reading >= 0) close(reading);
        if (writing >= 0) close(writing);
    }
    Pipe(const Pipe&) = delete;
    Pipe& operator=(const Pipe&) = delete;

    int reading, writing;
};

/// In the new process, where only calls of the system are safe. Tells the reason when it can't.
[[noreturn]] void BecomeProgram(char* const* arguments, pid_t parent, int output, int failure) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    close_range(STDERR_FILENO + 1, ~0u, CLOSE_RANGE_CLOEXEC);  // our files and connections
    if (getppid() == parent && dup2(output, STDOUT_FILENO) >= 0) execv(arguments[0], arguments);
    const int code = errno;
    [[maybe_unused]] const ssize_t told = write(failure, &code, sizeof code);
    _exit(EXIT_FAILURE);
}

}  // namespace

ChildProcess::ChildProcess(const std::filesystem::path& program, std::span<const std::string> arguments) {
    std::vector<char*> all = {const_cast<char*>(program.c_str())};
    for (const std::string& argument : arguments) all.push_back(const_cast<char*>(argument.c_str()));
    all.push_back(nullptr);

    Pipe printed(program), failure(program);
    const pid_t parent = getpid();
    id = fork();
    if (id < 0) FailToStart(program, errno);
    if (id == 0) BecomeProgram(all.data(), parent, printed.writing, failure.writing);

    close(std::exchange(failure.writing, -1));  // the other copy closes as the program starts
    if (int code = 0; TEMP_FAILURE_RETRY(read(failure.reading, &code, sizeof code)) > 0) {
        Kill();
        FailToStart(program, code);
    }
    output = std::exchange(printed.reading, -1);
}

ChildProcess::~ChildProcess() {
    Kill();
    close(output);
}

std::optional<std::string> ChildProcess::Read() {
    const bool hasExited = HasExited();  // first: all that it wrote is in the pipe by then
    if (pollfd pipe{output, POLLIN, 0}; TEMP_FAILURE_RETRY(poll(&pipe, 1, 0)) <= 0) {
        if (hasExited) return std::nullopt;  // though a child of its own may keep the pipe open
        return "";
    }
    char block[1 << 16];
    const ssize_t count = read(output, block, sizeof block);
    if (count <= 0) return std::nullopt;
    return std::string(block, static_cast<size_t>(count));
}

bool ChildProcess::HasExited() {
    const std::lock_guard lock(mutex);
    if (id != 0 && waitpid(id, nullptr, WNOHANG) != 0) id = 0;
    return id == 0;
}

void ChildProcess::Kill() {
    const std::lock_guard lock(mutex);
    if (id == 0) return;
    kill(id, SIGKILL);
    TEMP_FAILURE_RETRY(waitpid(id, nullptr, 0));
    id = 0;
}

}  // namespace engine
