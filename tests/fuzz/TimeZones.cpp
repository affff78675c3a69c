/*
 * Reads the input as time zones, with no try: an exception isn't accepted here.
 */
#include "library/foundation/time/TimeZoneTable.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    vorel::TimeZoneTable::ReadZones({reinterpret_cast<const char*>(data), size});
    return 0;
}
