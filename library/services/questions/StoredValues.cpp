/*
 * Picks by table and key how a value is written for the server, and converts it. ClassifyValue
 * decides for both directions, so a packed value can be read back only with the table and key it
 * was encoded with. Quoting happens on the way out alone: decoding undoes the packing and returns
 * other values unchanged.
 */
#include "library/services/questions/StoredValues.h"

#include <algorithm>
#include <iterator>

#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/services/requests/Protocol.h"
#include "library/storage/packing/HuffmanCodec.h"

namespace vorel {
namespace {

// In front of a packed value
constexpr int32_t Unpacked = 0;
// These numbers are part of the stored bytes, so changing them would make values already stored
// unreadable.
constexpr int32_t Packed = 1;

bool IsOneOf(const Text& name, const auto& names) {
    return std::ranges::find(names, name) != std::end(names);
}

/// Such as "t40" for the letter "t".
bool IsLetterWithNumber(const Text& type, const Text& letter) {
    if (!type.StartsWith(letter)) return false;
    try {
        // Only a test, the number is dropped: "t40" leaves "40", while "title" leaves "itle",
        // which raises.
        BoxedInt::Parse(type.Substring(letter.Length()));
        return true;
    } catch (const FormatError&) {
        return false;
    }
}

Text QuoteText(const Bytes& value) {
    const Text text = StringCodec::DecodeUtf8(value);
    const Text trimmed = text.Trim();
    // The mark for no value goes out without quotes, or it would become an ordinary text.
    if (trimmed == RecordKey::NoValue) return text;
    // Doubled, an inner quote can't end the text early: were the mark ', then it's would become
    // 'it''s'.
    return RecordKey::Quote + trimmed.Replace(RecordKey::Quote, RecordKey::Quote + RecordKey::Quote) +
           RecordKey::Quote;
}

Bytes PackValue(const Bytes& value) {
    const Bytes packed = HuffmanCodec::Compress(value);
    // On a tie the value stays unpacked. An empty value becomes the single byte 0.
    const bool isShorter = packed.Length() < value.Length();
    ByteArrayOutputStream output;
    output.WriteByte(isShorter ? Packed : Unpacked);
    output.WriteBytes(isShorter ? packed : value);
    return output.ToByteArray();
}

}  // namespace

StoredValues::ValueKind StoredValues::ClassifyValue(const Text& table, const Text& key) {
    if (table.IsNull() || key.IsNull()) return ValueKind::Unknown;
    const Text name = key.Trim();
    if (table != RecordKey::MainTable) {
        const bool isText = table == RecordKey::TextTable && name == RecordKey::TextTableKey;
        return isText ? ValueKind::TextValue : ValueKind::Unknown;
    }
    // The whole name is tried first, then only its part before the separator.
    if (IsOneOf(name, RecordTexts)) return ValueKind::TextValue;
    const int32_t end = name.IndexOf(RecordKey::TypeSeparator);
    const Text type = end < 0 ? name : name.Substring(0, end);
    if (IsOneOf(type, RecordTextTypes) || IsLetterWithNumber(type, RecordKey::TextLetter))
        return ValueKind::TextValue;
    if (IsOneOf(type, RecordPackedTypes) || IsLetterWithNumber(type, RecordKey::PackedLetter))
        return ValueKind::Packed;
    return ValueKind::Plain;
}

Bytes StoredValues::EncodeValue(const Text& table, const Text& key, const Bytes& value) {
    if (value.IsNull()) return value;
    switch (ClassifyValue(table, key)) {
        case ValueKind::TextValue:
            return StringUtil::ToUtf8Bytes(QuoteText(value));
        case ValueKind::Packed:
            return PackValue(value);
        default:
            return value;
    }
}

Bytes StoredValues::DecodeValue(const Text& table, const Text& key, const Bytes& stored) {
    if (stored.IsNull() || stored.Length() == 0 || ClassifyValue(table, key) != ValueKind::Packed)
        return stored;
    const Bytes value = Bytes::Of(stored.Range(1, stored.Length() - 1));
    // Any first byte other than 1 means that the rest is the value itself.
    return stored[0] == Packed ? HuffmanCodec::Decompress(value) : value;
}

}  // namespace vorel
