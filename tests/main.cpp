#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/TemporaryFolder.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0);

    const TemporaryFolder home;  // no test reads or writes a player's files
    for (const char* name : {"XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"})
        setenv(name, (home / name).c_str(), 1);
    return RUN_ALL_TESTS();
}
