#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/streams/InputStream.h"
#include "library/foundation/streams/OutputStream.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"

namespace vorel {

/// The kinds of values in a `TypedRecord`, by their stored codes.
struct TypedRecordFieldType {
    enum : int32_t { Records, Ints, Longs, Texts, ByteArrays, Count };

    static Text GetName(int32_t code);  // null for other codes
};

/// Five arrays with a stored form that outlives changes of the game: what is read fills the arrays that are
/// there, so older data leaves newer elements at their defaults.
///
/// The setters copy what they are given; the getters give the record's own arrays, to read and to change. An
/// array can be null, but a null text or record inside one cannot be written.
class TypedRecord {
public:
    TypedRecord() = default;
    TypedRecord(const Array<Ref<TypedRecord>>& records, const Array<int32_t>& ints,
                const Array<int64_t>& longs, const Array<Text>& texts, const Array<Bytes>& byteArrays);
    TypedRecord(const TypedRecord&) = delete;
    TypedRecord& operator=(const TypedRecord&) = delete;
    virtual ~TypedRecord() = default;

    const Array<Ref<TypedRecord>>& Records() const { return records; }
    const Array<int32_t>& Ints() const { return ints; }
    const Array<int64_t>& Longs() const { return longs; }
    const Array<Text>& Texts() const { return texts; }
    const Array<Bytes>& ByteArrays() const { return byteArrays; }
    int32_t GetCount(int32_t fieldType) const;

    void SetRecords(const Array<Ref<TypedRecord>>& values);  // null records become empty ones
    void SetInts(const Array<int32_t>& values);
    void SetLongs(const Array<int64_t>& values);
    void SetTexts(const Array<Text>& values);
    void SetByteArrays(const Array<Bytes>& values);  // none of them null

    void CopyFrom(const TypedRecord* source);
    virtual Ref<TypedRecord> Clone() const;

    virtual Bytes ToBytes() const;
    void WriteTo(OutputStream& output) const;

    /// Stored elements beyond an array's length are dropped, but a record there raises an error.
    void ReadFromBytes(const Bytes& bytes);
    void ReadFrom(InputStream& input);

    // Nothing asks for these now

    void ClearByteArrays();
    /// What is stored beyond an array's length is dropped, records too, and the data may end after any array.
    void ReadFromBytesLenient(const Bytes& bytes);
    void ReadFromLenient(InputStream& input);

private:
    enum class Reading { Strict, Lenient };

    void ReadFields(InputStream& input, Reading reading, int32_t depth);
    void ReadRecords(InputStream& input, int32_t count, Reading reading, int32_t depth);

    Array<Ref<TypedRecord>> records;
    Array<int32_t> ints;
    Array<int64_t> longs;
    Array<Text> texts;
    Array<Bytes> byteArrays;
};

}  // namespace vorel
