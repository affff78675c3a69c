#include "library/storage/packing/Crc64.h"

#include <zlib.h>

#include <algorithm>
#include <array>

namespace vorel {

namespace {

constexpr auto Ones = [] {
    std::array<uint8_t, 4096> ones;
    ones.fill(0xFF);
    return ones;
}();

/// The checksum over the bytes as they are. zlib inverts the state before and after.
uint32_t UpdatePlain(uint32_t state, std::span<const uint8_t> data) {
    return ~static_cast<uint32_t>(crc32(~state, data.data(), static_cast<uInt>(data.size())));
}

}  // namespace

int64_t Crc64::Compute(std::span<const uint8_t> data) {
    constexpr int64_t Inversion = 0xFFFFFFFF;
    return Update(Inversion, data) ^ Inversion;
}

int64_t Crc64::Update(int64_t state, std::span<const uint8_t> data) {
    // Inverting the data changes the result by what as many ones alone give, whatever the data is.
    static const uint32_t changeByBlock = UpdatePlain(0, Ones);

    uint32_t crc = static_cast<uint32_t>(state);
    for (; data.size() >= Ones.size(); data = data.subspan(Ones.size()))
        crc = UpdatePlain(crc, data.first(Ones.size())) ^ changeByBlock;
    if (!data.empty()) crc = UpdatePlain(crc, data) ^ UpdatePlain(0, std::span(Ones).first(data.size()));
    return crc;
}

}  // namespace vorel
