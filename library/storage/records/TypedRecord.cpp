/*
 * Stores five arrays as a sequence of tagged fields and reads them back over what the record
 * already holds. Writing puts the number of fields first, then for each kind its code, its length
 * and its elements; a nested record goes in as a byte array with a complete stored form of its
 * own. Reading collects a field in a temporary list before it touches the array, and ReadFields
 * and ReadRecords call each other for nested records. CopyFrom goes through the setters and so
 * copies nested records and byte arrays too.
 */
#include "library/storage/records/TypedRecord.h"

#include <algorithm>
#include <string>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/text/StringUtil.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

namespace {

constexpr int32_t DeepestRecord = 32;  // damaged data must not nest without end

// Null stays null. This copies the array itself; SetRecords and SetByteArrays go on to copy what
// its elements refer to.
template <typename T>
Array<T> CopyOf(const Array<T>& values) {
    return values.IsNull() ? nullptr : values.Copy();
}

template <typename T>
int32_t CountOf(const Array<T>& values) {
    return values.IsNull() ? 0 : values.Length();
}

// An array that is there keeps its length: 3 stored values over an array of 5 replace elements 0
// to 2 and leave 3 and 4, while of 7 stored values the last two are lost. A null array has no
// length to keep and takes all that was stored.
template <typename T>
void Store(Array<T>& field, const std::vector<T>& stored) {
    if (field.IsNull())
        field = Array<T>::Of(stored);
    else
        std::copy_n(stored.begin(), std::min<size_t>(stored.size(), field.Span().size()), field.begin());
}

// Reads count elements, even those that Store will drop, so that the input then stands at the next
// field. An error on the way leaves this array as it was.
template <typename T, typename ReadElement>
void ReadField(Array<T>& field, InputStream& input, int32_t count, ReadElement readElement) {
    std::vector<T> stored;  // grows with the data, whatever the count says
    for (int32_t i = 0; i < count; ++i) stored.push_back(readElement(input));
    Store(field, stored);
}

// A stored byte array can be null, and the field of byte arrays accepts that as an element; a text
// or a nested record can't be made from it.
Bytes ReadPresentBytes(InputStream& input) {
    const Bytes bytes = BinarySerializer::ReadByteArray(input);
    if (bytes.IsNull()) throw FormatError("typed record: null where a text or a record must stand");
    return bytes;
}

Text ReadText(InputStream& input) {
    return TextTools::DecodeText(ReadPresentBytes(input));
}

}  // namespace

Text TypedRecordFieldType::GetName(int32_t code) {
    switch (code) {
        case Records:
            return u"records";
        case Ints:
            return u"ints";
        case Longs:
            return u"longs";
        case Texts:
            return u"texts";
        case ByteArrays:
            return u"byteArrays";
        default:
            return nullptr;
    }
}

TypedRecord::TypedRecord(const Array<Ref<TypedRecord>>& records, const Array<int32_t>& ints,
                         const Array<int64_t>& longs, const Array<Text>& texts,
                         const Array<Bytes>& byteArrays) {
    SetInts(ints);
    SetLongs(longs);
    SetTexts(texts);
    SetByteArrays(byteArrays);
    SetRecords(records);
}

// A null array counts as 0, so the stored form can't tell it from an empty one.
int32_t TypedRecord::GetCount(int32_t fieldType) const {
    switch (fieldType) {
        case TypedRecordFieldType::Records:
            return CountOf(records);
        case TypedRecordFieldType::Ints:
            return CountOf(ints);
        case TypedRecordFieldType::Longs:
            return CountOf(longs);
        case TypedRecordFieldType::Texts:
            return CountOf(texts);
        case TypedRecordFieldType::ByteArrays:
            return CountOf(byteArrays);
        default:
            return 0;
    }
}

// Copies the whole tree by way of CopyFrom, so a record must not contain itself. The copies are
// plain TypedRecord objects, whatever class the given ones have. For a null element CopyFrom does
// nothing, which leaves the new record empty.
void TypedRecord::SetRecords(const Array<Ref<TypedRecord>>& values) {
    Array<Ref<TypedRecord>> copies = CopyOf(values);
    if (!copies.IsNull()) {
        for (Ref<TypedRecord>& record : copies) {
            auto copy = MakeRef<TypedRecord>();
            copy->CopyFrom(record.get());
            record = copy;
        }
    }
    records = copies;
}

void TypedRecord::SetInts(const Array<int32_t>& values) {
    ints = CopyOf(values);
}

void TypedRecord::SetLongs(const Array<int64_t>& values) {
    longs = CopyOf(values);
}

void TypedRecord::SetTexts(const Array<Text>& values) {
    texts = CopyOf(values);
}

void TypedRecord::SetByteArrays(const Array<Bytes>& values) {
    Array<Bytes> copies = CopyOf(values);
    if (!copies.IsNull()) {
        for (Bytes& bytes : copies) bytes = bytes.Copy();
    }
    byteArrays = copies;
}

// The length stays, since it decides how many byte arrays a later read can fill.
void TypedRecord::ClearByteArrays() {
    if (!byteArrays.IsNull()) std::fill(byteArrays.begin(), byteArrays.end(), Bytes(0));
}

// A null source changes nothing, but a null array inside a source replaces the one here.
void TypedRecord::CopyFrom(const TypedRecord* source) {
    if (!source) return;
    SetInts(source->ints);
    SetLongs(source->longs);
    SetTexts(source->texts);
    SetByteArrays(source->byteArrays);
    SetRecords(source->records);
}

Ref<TypedRecord> TypedRecord::Clone() const {
    auto clone = MakeRef<TypedRecord>();
    clone->CopyFrom(this);
    return clone;
}

Bytes TypedRecord::ToBytes() const {
    ByteArrayOutputStream output;
    WriteTo(output);
    return output.ToByteArray();
}

// A record with only the ints 7 and 9 is written as 5, then 0 0, 1 2 7 9, 2 0, 3 0 and 4 0. A null
// text or record raises its error after the parts before it have gone out.
void TypedRecord::WriteTo(OutputStream& output) const {
    BinarySerializer::WriteInt32(output, TypedRecordFieldType::Count);
    const auto beginField = [&](int32_t type) {
        BinarySerializer::WriteInt32(output, type);
        BinarySerializer::WriteInt32(output, GetCount(type));
        return GetCount(type);
    };

    // beginField runs once, when the loop starts, so code and length are written even for an array
    // without elements, and a null array is never indexed.
    for (int32_t i = 0, count = beginField(TypedRecordFieldType::Records); i < count; ++i) {
        if (!records[i]) throw NullError("typed record: record " + std::to_string(i) + " is null");
        BinarySerializer::WriteByteArray(output, records[i]->ToBytes());
    }
    for (int32_t i = 0, count = beginField(TypedRecordFieldType::Ints); i < count; ++i)
        BinarySerializer::WriteInt32(output, ints[i]);
    for (int32_t i = 0, count = beginField(TypedRecordFieldType::Longs); i < count; ++i)
        BinarySerializer::WriteInt64(output, longs[i]);
    for (int32_t i = 0, count = beginField(TypedRecordFieldType::Texts); i < count; ++i) {
        if (texts[i].IsNull()) throw NullError("typed record: text " + std::to_string(i) + " is null");
        BinarySerializer::WriteByteArray(output, StringUtil::ToUtf8Bytes(texts[i]));
    }
    for (int32_t i = 0, count = beginField(TypedRecordFieldType::ByteArrays); i < count; ++i)
        BinarySerializer::WriteByteArray(output, byteArrays[i]);
}

void TypedRecord::ReadFromBytes(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    ReadFrom(input);
}

// Fields take effect one by one, so after an error those read before it stay changed.
void TypedRecord::ReadFrom(InputStream& input) {
    ReadFields(input, Reading::Strict, 0);
}

void TypedRecord::ReadFromBytesLenient(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    ReadFromLenient(input);
}

void TypedRecord::ReadFromLenient(InputStream& input) {
    ReadFields(input, Reading::Lenient, 0);
}

void TypedRecord::ReadFields(InputStream& input, Reading reading, int32_t depth) {
    // The outermost record has depth 0, so depth 32 is still read and 33 raises the error.
    if (depth > DeepestRecord) throw FormatError("typed record: nested too deeply");

    const int32_t fieldCount = BinarySerializer::ReadInt32(input);
    bool recordsRead = false;
    for (int32_t field = 0; field < fieldCount; ++field) {
        // Looks only between fields; data that ends inside one is left to the serializer.
        if (reading == Reading::Lenient && input.Available() < 1) return;

        // A field names its own kind, so the order of fields is free, and one that is absent
        // leaves its array alone.
        const int32_t type = BinarySerializer::ReadInt32(input);
        const int32_t count = BinarySerializer::ReadInt32(input);
        if (count < 0) throw FormatError("typed record: an array of length " + std::to_string(count));
        switch (type) {
            case TypedRecordFieldType::Records:
                // Each time copies what is there already, so that small data could keep us busy for long.
                if (recordsRead) throw FormatError("typed record: records stand in it twice");
                recordsRead = true;
                ReadRecords(input, count, reading, depth);
                break;
            case TypedRecordFieldType::Ints:
                ReadField(ints, input, count, BinarySerializer::ReadInt32);
                break;
            case TypedRecordFieldType::Longs:
                ReadField(longs, input, count, BinarySerializer::ReadInt64);
                break;
            case TypedRecordFieldType::Texts:
                ReadField(texts, input, count, ReadText);
                break;
            case TypedRecordFieldType::ByteArrays:
                ReadField(byteArrays, input, count, BinarySerializer::ReadByteArray);
                break;
            default:
                // The size of an unknown kind's elements isn't known, so they can't be skipped;
                // with a count of 0 there is nothing to skip.
                if (count != 0)
                    throw FormatError("typed record: unknown kind of values " + std::to_string(type));
        }
    }
}

void TypedRecord::ReadRecords(InputStream& input, int32_t count, Reading reading, int32_t depth) {
    std::vector<Ref<TypedRecord>> stored;
    for (int32_t i = 0; i < count; ++i) {
        // With 2 records here and 3 stored, the one at index 2 doesn't fit: a strict read raises
        // an error, a lenient one drops it. A null array sets no limit.
        const bool fits = records.IsNull() || i < records.Length();
        if (!fits && reading == Reading::Strict)
            throw IndexError("typed record: record " + std::to_string(i) + " where there are " +
                             std::to_string(records.Length()));
        // Read even if it is then dropped, because the next record starts behind it.
        const Bytes bytes = ReadPresentBytes(input);
        if (!fits) continue;

        auto record = MakeRef<TypedRecord>();
        // Starting from a copy lets the nested read keep this record's defaults too, and leaves
        // the present record untouched if the data turns out bad.
        if (!records.IsNull()) record->CopyFrom(records[i].get());
        ByteArrayInputStream nested(bytes);
        // Nested records are read strictly even within a lenient read, so leniency covers the
        // outermost level only.
        record->ReadFields(nested, Reading::Strict, depth + 1);
        stored.push_back(record);
    }
    Store(records, stored);
}

}  // namespace vorel
