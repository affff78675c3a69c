#include <benchmark/benchmark.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <string>

namespace {

/// From the call of the program until it has shown a frame and ended again.
void StartToFirstFrame(benchmark::State& state) {
    std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "concourse";
    std::string option = "--frames", count = "1";
    char* const arguments[] = {program.data(), option.data(), count.data(), nullptr};
    const auto run = [&] {
        pid_t process = 0;
        int status = -1;
        const bool started =
            posix_spawn(&process, program.c_str(), nullptr, nullptr, arguments, environ) == 0;
        if (!started || waitpid(process, &status, 0) != process || status != 0)
            state.SkipWithError("concourse doesn't run: is it built?");
    };
    run();  // brings the files into the cache
    for (auto _ : state) run();
}
BENCHMARK(StartToFirstFrame)->Unit(benchmark::kMillisecond)->Iterations(10)->UseRealTime();

}  // namespace
