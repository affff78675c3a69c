#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/foundation/values/Error.h"
#include "library/storage/files/InputRecording.h"

using namespace vorel;

/// No file of a recording leads out of the folder that it is written to.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const InputRecording recording = InputRecording::Read(Bytes::Of({data, size}));
        for (const InputRecording::File& file : recording.files) {
            const std::filesystem::path folder = "/data";
            if (!(folder / file.name).lexically_normal().native().starts_with("/data/")) std::abort();
        }
    } catch (const Error&) {
    }
    return 0;
}
