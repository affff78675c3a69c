#pragma once

#include "library/foundation/Array.h"
#include "library/foundation/Text.h"

namespace vorel {

/// What the first lines of a translation file tell; null where they tell nothing.
struct LanguageFileInfo {
    Text name;
    Text code;
    Text displayName;
    Text extra;         // whom the translation is by
    Text extraCapture;  // the number of its revision
    Text scale;
};

}  // namespace vorel
