/*
 * Hands the input to the import of all saves and then to the installation of test data, each with
 * its own try. The file fault and the data folder are set once, before the default storage is
 * initialised and the first input arrives.
 */
#include <stdlib.h>

#include <cstdint>

#include "engine/files/Files.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/SaveDataFile.h"

using namespace vorel;

/// Nothing reaches the disk: the import ends where it would begin to write.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    GameConfig::LoggingEnabled = false;
    engine::SetFileFault([](auto, auto&) { throw IoError("full"); });
    // The final 1 replaces a value that the environment already has.
    const int failure = setenv("XDG_DATA_HOME", "/nowhere", 1);
    SaveDataFile::InitDefaultStorage();
    return failure;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    for (const auto read : {SaveDataFile::ImportAll, SaveDataFile::InstallTestData}) {
        try {
            read(Bytes::Of({data, size}));
        } catch (const Error&) {
        }
    }
    return 0;
}
