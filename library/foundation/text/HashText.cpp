/*
 * Computes an MD5 digest with one call to OpenSSL and spells it out as hexadecimal text.
 */
#include "library/foundation/text/HashText.h"

#include <openssl/evp.h>

#include <string>
#include <string_view>

#include "library/foundation/values/Error.h"

namespace vorel {

Text HashText::Md5Hex(const Bytes& bytes) {
    const std::span<const uint8_t> input = bytes.Span();
    uint8_t digest[EVP_MAX_MD_SIZE];
    unsigned int length = 0;
    // `length` receives the digest's real size, 16, and limits the loop below to the filled part
    // of the larger buffer.
    if (EVP_Digest(input.data(), input.size(), digest, &length, EVP_md5(), nullptr) != 1)
        throw Error("MD5: the system's cryptographic library doesn't offer it");

    constexpr std::u16string_view Digits = u"0123456789abcdef";
    std::u16string result;
    // The high half comes first: 0x3F becomes "3f".
    for (const uint8_t byte : std::span(digest, length)) result += {Digits[byte >> 4], Digits[byte & 0xF]};
    return Text(result);
}

}  // namespace vorel
