#pragma once

#include <cstdint>

#include "library/foundation/text/Text.h"
#include "library/storage/records/BinarySerializable.h"

namespace vorel {

/// A number that knows where it was declared, for logs and stored data. Only the number counts when compared.
class NamedKey : public BinarySerializable {
public:
    static const NamedKey None;

    NamedKey() : NamedKey(-1) {}
    /// The names of the constant that holds the key, and of the class that declares it.
    explicit NamedKey(int32_t code, const Text& typeName = u"", const Text& fieldName = u"unnamed");

    void Write(OutputStream& output) const override;
    void Read(InputStream& input) override;

    friend bool operator==(const NamedKey& a, const NamedKey& b) { return a.code == b.code; }
    friend bool operator==(const NamedKey& key, int32_t code) { return key.code == code; }

    // Nothing asks for these now

    int32_t GetCode() const { return code; }
    const Text& GetFieldName() const { return fieldName; }
    const Text& GetKeyText() const { return keyText; }  // type and code; empty without a key
    Text ToText() const;

private:
    int32_t code;
    Text fieldName, typeName, keyText;
};

}  // namespace vorel
