#include <stdlib.h>

#include <cstdint>
#include <fstream>

#include "engine/files/Preferences.h"
#include "tests/TemporaryFolder.h"

/// In memory: the disk would allow a hundred runs a second.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    return setenv("TMPDIR", "/dev/shm", 0);
}

/// Whatever the file held, the settings can be used and saved again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const TemporaryFolder folder;
    const auto file = folder / "preferences";
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(size));

    engine::Preferences preferences(file);
    preferences.SetInt("fuzz", static_cast<int32_t>(size));
    preferences.Save();
    if (engine::Preferences(file).GetInt("fuzz", -1) != static_cast<int32_t>(size)) abort();
    return 0;
}
