/*
 * Parses the input as a local table and checks its size; an Error is a normal outcome.
 */
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "library/foundation/values/Error.h"
#include "library/services/questions/ApplicationTable.h"

using namespace vorel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    try {
        const LocalTable table = ApplicationTable::ParseTable(Bytes::Of({data, size}));
        // Each row has to be paid for with at least one byte of input.
        if (static_cast<size_t>(table.rows.Length()) > size) std::abort();
    } catch (const Error&) {
    }
    return 0;
}
