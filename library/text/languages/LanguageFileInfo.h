#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// What the first lines of a translation file tell; null where they tell nothing.
struct LanguageFileInfo {
    Text name;
    Text code;
    Text displayName;
    Text extra;         // the number of the title that it's for
    Text extraCapture;  // the version of its texts
    Text scale;
};

}  // namespace vorel
