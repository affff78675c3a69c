/*
 * Reads the input through a versioned stream with a data stream on top, then takes an event from
 * where the numbers ended and formats its time. An Error at any step skips the rest and is
 * accepted.
 */
#include <cstddef>
#include <cstdint>

#include "library/foundation/values/Error.h"
#include "library/services/notices/ClientEventRecord.h"
#include "library/storage/records/DataInputStream.h"
#include "library/storage/records/SerialRecord.h"

using namespace vorel;

/// Behind a version: a short text, numbers, and an event.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    SerialRecord record(3);
    try {
        VersionedInputStream versioned = SerialRecord::OpenReader(&record, Bytes::Of({data, size}));
        DataInputStream input(versioned);
        input.ReadUtf();
        // The count comes from the input itself, so it can be negative or reach far beyond the
        // end.
        input.SkipBytes(input.ReadLong());
        input.ReadDouble();

        ClientEventRecord event;
        event.Read(input);
        event.FormatTime(ClientEventRecord::TimeForm::DateAndTime);
    } catch (const Error&) {
    }
    return 0;
}
