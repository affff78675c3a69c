#include "engine/program/Log.h"

#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <exception>
#include <string>
#include <system_error>

#include "engine/files/Folders.h"
#include "engine/program/Clock.h"

namespace engine {

namespace {

std::atomic<int> logFile = -1;
std::filesystem::path logPath;

// Also called by the crash handler: nothing here may allocate or lock.
void WriteAll(int file, std::string_view text) {
    while (!text.empty()) {
        const ssize_t written = write(file, text.data(), text.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return;
        text.remove_prefix(static_cast<size_t>(written));
    }
}

std::string TimeStamp() {
    const int64_t now = Clock::EpochMilliseconds();
    const std::time_t seconds = now / 1000;
    std::tm parts{};
    gmtime_r(&seconds, &parts);
    char text[64];
    const size_t length = std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", &parts);
    std::snprintf(text + length, sizeof text - length, ".%03dZ ", static_cast<int>(now % 1000));
    return text;
}

constexpr int CrashSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
struct sigaction previousActions[NSIG];

void OnCrash(int signal, siginfo_t* info, void*) {
    void* calls[64];
    const int count = backtrace(calls, 64);
    const char* description = sigdescr_np(signal);
    for (const int file : {STDERR_FILENO, logFile.load()}) {
        if (file < 0) continue;
        WriteAll(file, "The program crashed: ");
        WriteAll(file, description ? description : "unknown signal");
        WriteAll(file, "\n");
        backtrace_symbols_fd(calls, count, file);
    }

    // A fault comes again on return and now ends the program; a signal that was sent does not.
    sigaction(signal, &previousActions[signal], nullptr);
    if (info->si_code <= 0) raise(signal);
}

[[noreturn]] void OnUncaughtException() {
    try {
        if (const std::exception_ptr error = std::current_exception()) std::rethrow_exception(error);
    } catch (const std::exception& error) {
        Log(std::string("Nobody caught this error: ") + error.what());
    } catch (...) {
        Log("Nobody caught an exception that is no error");
    }
    std::abort();
}

void CatchCrashes() {
    static char stack[64 * 1024];  // a stack that has overflowed leaves no room for the handler
    stack_t present{};
    if (sigaltstack(nullptr, &present) == 0 && (present.ss_flags & SS_DISABLE)) {
        stack_t own{};
        own.ss_sp = stack;
        own.ss_size = sizeof stack;
        sigaltstack(&own, nullptr);
    }

    void* call;
    backtrace(&call, 1);  // the first call loads a library, which a crashed program can't

    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    for (const int signal : CrashSignals) sigaction(signal, &action, &previousActions[signal]);
    std::set_terminate(OnUncaughtException);

    std::signal(SIGPIPE, SIG_IGN);  // a terminal that went away must not end the game
}

}  // namespace

void Log(std::string_view line) {
    const int callersError = errno;
    try {
        // One call for each line keeps those of several threads apart.
        const std::string text = std::string(line) + '\n';
        WriteAll(STDERR_FILENO, text);
        if (logFile >= 0) WriteAll(logFile, TimeStamp() + text);
    } catch (const std::exception&) {
        WriteAll(STDERR_FILENO, "A line of the log was lost: no memory\n");
    }
    errno = callersError;
}

std::filesystem::path OpenLogFile() {
    static const bool once = (CatchCrashes(), true);
    static_cast<void>(once);

    std::filesystem::path& file = logPath;
    try {
        file = Folders::State() / "concourse.log";
        std::filesystem::create_directories(file.parent_path());
        std::error_code nothingToKeep;
        std::filesystem::rename(file, file.parent_path() / "concourse.last.log", nothingToKeep);
        const int opened = open(file.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
        if (opened < 0) throw std::system_error(errno, std::generic_category(), file);

        if (logFile < 0) {
            logFile = opened;
        } else {  // other threads may be writing: the number they hold stays valid
            dup3(opened, logFile, O_CLOEXEC);
            close(opened);
        }
    } catch (const std::exception& error) {
        Log(std::string("There is no log file: ") + error.what());
        file.clear();
    }
    return file;
}

std::filesystem::path GetLogFile() {
    return logPath;
}

}  // namespace engine
