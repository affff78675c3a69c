/*
 * Turns bytes into Base64 text and back in fixed stages. Packing compresses, puts a CRC-64 in
 * front, XORs checksum and body with the configured key, then encodes; unpacking undoes this in
 * reverse order. The checksum covers the compressed bytes, so it is compared before the Huffman
 * decoder sees them.
 */
#include "library/storage/packing/PackedData.h"

#include <algorithm>
#include <span>

#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/EndianBytes.h"
#include "library/foundation/text/Base64Util.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/storage/packing/Crc64.h"
#include "library/storage/packing/HuffmanCodec.h"
#include "library/storage/packing/XorScrambler.h"

namespace vorel {

namespace {

constexpr int32_t ChecksumBytes = 8;

Bytes GetKey() {
    return StringUtil::ToUtf8Bytes(GameConfig::PackedDataKey);
}

}  // namespace

Text PackedData::Pack(const Bytes& data) {
    return KeyedScramble(PrefixCrc(HuffmanCodec::Compress(data)));
}

Bytes PackedData::Unpack(const Text& text) {
    return HuffmanCodec::Decompress(CheckCrc(KeyedUnscramble(text)));
}

Bytes PackedData::PrefixCrc(const Bytes& data) {
    const Bytes result = Bytes::Uninitialized(ChecksumBytes + data.Length());
    // Big-endian here has to match what CheckCrc reads.
    EndianBytes::FromInt64Into(Crc64::Compute(data), std::endian::big, result);
    std::ranges::copy(data, result.begin() + ChecksumBytes);
    return result;
}

Bytes PackedData::CheckCrc(const Bytes& data) {
    // Exactly 8 bytes pass this test: the body is then empty, and its checksum still has to match.
    if (data.Length() < ChecksumBytes) throw FormatError("packed data: too short for a checksum");
    const std::span<const uint8_t> body = data.Span().subspan(ChecksumBytes);
    if (Crc64::Compute(body) != EndianBytes::ToInt64(data, std::endian::big))
        throw Error("packed data: the checksum does not match");
    return Bytes::Of(body);
}

Text PackedData::KeyedScramble(const Bytes& data) {
    // This overwrites the caller's array. Pack can afford that because PrefixCrc hands over a
    // fresh one.
    XorScrambler::Apply(data, GetKey());
    return Base64Util::Encode(data);
}

Bytes PackedData::KeyedUnscramble(const Text& text) {
    const Bytes data = Base64Util::Decode(text);
    if (data.IsNull()) throw FormatError("packed data: not Base64");
    XorScrambler::Unapply(data, GetKey());
    return data;
}

}  // namespace vorel
