#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// One application that the server's table lists, as it is offered to speakers of one language.
struct LocalTableRow {
    int32_t applicationNumber = 0;
    Text language;  // null or empty: for all
    Text title;

    // Where it is offered: the host of each place, and the application's number there
    Text firstIdentifier, secondIdentifier;
    int32_t firstNumber = 0, secondNumber = 0;
    int32_t kind2Id = -1;  // -1: there is no build of this kind
    int32_t kind3Id = -1;
    Text link;

    bool HasKind2Id() const { return kind2Id != -1; }
    bool HasKind3Id() const { return kind3Id != -1; }
};

/// All rows, and the version of the table.
struct LocalTable {
    int32_t counter = 0;
    Array<LocalTableRow> rows = Array<LocalTableRow>(0);
};

}  // namespace vorel
