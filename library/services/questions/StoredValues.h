#pragma once

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// How the server keeps the values of records: texts quoted, large ones packed.
class StoredValues {
public:
    enum class ValueKind { Unknown, Plain, TextValue, Packed };
    static ValueKind ClassifyValue(const Text& table, const Text& key);
    static Bytes EncodeValue(const Text& table, const Text& key, const Bytes& value);
    static Bytes DecodeValue(const Text& table, const Text& key, const Bytes& stored);
};

}  // namespace vorel
