/*
 * Turns the bytes of the wrapped stream into numbers and texts, moving its position by the size of
 * the value that is asked for. The caller has to ask for values in the order in which they were
 * written, as the data doesn't say what type comes next.
 */
#include "library/storage/records/DataInputStream.h"

#include <string>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/BigEndian.h"
#include "library/storage/names/StoredTextTable.h"

namespace vorel {

bool DataInputStream::ReadBoolean() {
    return ReadUnsignedByte() != 0;
}

int8_t DataInputStream::ReadByte() {
    return ReadBigEndian<int8_t>(input);
}

uint8_t DataInputStream::ReadUnsignedByte() {
    return ReadBigEndian<uint8_t>(input);
}

int16_t DataInputStream::ReadShort() {
    return ReadBigEndian<int16_t>(input);
}

uint16_t DataInputStream::ReadUnsignedShort() {
    return ReadBigEndian<uint16_t>(input);
}

char16_t DataInputStream::ReadChar() {
    return ReadBigEndian<char16_t>(input);
}

int32_t DataInputStream::ReadInt() {
    return ReadBigEndian<int32_t>(input);
}

int32_t DataInputStream::ReadIntLittleEndian() {
    // The bytes 01 00 00 00 are first read as 0x01000000 and swap to 1.
    return static_cast<int32_t>(__builtin_bswap32(ReadBigEndian<uint32_t>(input)));
}

int64_t DataInputStream::ReadLong() {
    return ReadBigEndian<int64_t>(input);
}

float DataInputStream::ReadFloat() {
    return ReadBigEndian<float>(input);
}

double DataInputStream::ReadDouble() {
    return ReadBigEndian<double>(input);
}

Text DataInputStream::ReadUtf() {
    // The length counts UTF-8 bytes, not characters. The zeros put in here are what stays where
    // the data ends early.
    std::string bytes(ReadUnsignedShort(), '\0');
    input.Fill({reinterpret_cast<uint8_t*>(bytes.data()), bytes.size()});
    const Text text = Text::FromUtf8(bytes);
    return GameConfig::MapStreamText ? StoredTextTable::TranslateStoredText(text) : text;
}

}  // namespace vorel
