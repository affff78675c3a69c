#include <benchmark/benchmark.h>

#include <cstdlib>

#include "tests/TemporaryFolder.h"

int main(int argc, char** argv) {
    const TemporaryFolder home;  // the player's files stay as they are
    for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        setenv(name, (home / name).c_str(), 1);

    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
