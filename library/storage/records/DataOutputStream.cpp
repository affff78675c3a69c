/*
 * Puts numbers and texts into the wrapped stream as bare bytes, without types or names, so a
 * reader has to take them back in the same order and widths.
 */
#include "library/storage/records/DataOutputStream.h"

#include <limits>
#include <string>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/BigEndian.h"
#include "library/storage/names/StoredTextTable.h"

namespace vorel {

void DataOutputStream::WriteShort(int32_t value) {
    // 70000 goes out as 4464, which is 70000 - 65536.
    WriteBigEndian<int16_t>(output, static_cast<int16_t>(value));
}

void DataOutputStream::WriteInt(int32_t value) {
    WriteBigEndian<int32_t>(output, value);
}

void DataOutputStream::WriteLong(int64_t value) {
    WriteBigEndian<int64_t>(output, value);
}

void DataOutputStream::WriteFloat(float value) {
    WriteBigEndian<float>(output, value);
}

void DataOutputStream::WriteDouble(double value) {
    WriteBigEndian<double>(output, value);
}

void DataOutputStream::WriteUtf(const Text& text) {
    if (GameConfig::MapStreamText) StoredTextTable::RecordStoredText(text);
    const std::string bytes = text.ToUtf8();
    // The limit is on UTF-8 bytes, not characters, and has to be checked before the length goes
    // out, or a failed text would leave half a record behind.
    if (bytes.size() > std::numeric_limits<uint16_t>::max())
        throw FormatError("stream: a text of " + std::to_string(bytes.size()) + " bytes is too long here");
    WriteBigEndian<uint16_t>(output, static_cast<uint16_t>(bytes.size()));
    output.Write({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
}

}  // namespace vorel
