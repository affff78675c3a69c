/*
 * Turns the input into text and unpacks it as packed data; the result is dropped, and an Error is
 * accepted.
 */
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/values/Error.h"
#include "library/storage/packing/PackedData.h"

using namespace vorel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    GameConfig::LoggingEnabled = false;
    try {
        PackedData::Unpack(Text::FromUtf8({reinterpret_cast<const char*>(data), size}));
    } catch (const Error&) {
    }
    return 0;
}
