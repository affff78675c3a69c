#include "tools/Command.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <system_error>

#include "library/foundation/values/Error.h"

std::vector<uint8_t> RunCommand(std::vector<std::string> command) {
    int pipe[2];
    if (pipe2(pipe, O_CLOEXEC) != 0)
        throw vorel::Error("no pipe to " + command[0] + ": " + std::system_category().message(errno));

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, pipe[1], STDOUT_FILENO);
    std::vector<char*> arguments;
    for (std::string& argument : command) arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    const int fault = posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(pipe[1]);

    std::vector<uint8_t> output;
    std::array<uint8_t, 65536> block;
    for (ssize_t count; fault == 0 && (count = read(pipe[0], block.data(), block.size())) > 0;)
        output.insert(output.end(), block.begin(), block.begin() + count);
    close(pipe[0]);
    if (fault != 0) throw vorel::Error(command[0] + ": " + std::system_category().message(fault));

    int status = 0;
    waitpid(process, &status, 0);
    if (status != 0) throw vorel::Error(command[0] + " failed");
    return output;
}
