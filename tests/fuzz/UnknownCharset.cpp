/*
 * Decodes bytes of unknown encoding to text, splits the text, and sends it through URL encoding
 * and back.
 */
#include <cstdlib>
#include <string_view>

#include "library/foundation/text/UrlEncoder.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"

using namespace vorel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const Bytes bytes = Bytes::Of({data, size});
    const Text text = TextTools::DecodeText(bytes);
    const std::string_view original(reinterpret_cast<const char*>(data), size);
    // Only input detected as UTF-8 and without a byte-order mark has to come back byte for byte.
    const bool keepsBytes =
        TextTools::DetectEncoding(bytes) == u"UTF-8" && !original.starts_with("\xEF\xBB\xBF");
    if (keepsBytes && text.ToUtf8() != original) std::abort();

    TextTools::Split(text, u",", {.trim = true, .removeEmpty = true, .escapes = true});
    if (UrlEncoder::Decode(UrlEncoder::Encode(text)) != text) std::abort();
    try {
        // Text that was never encoded may hold broken escapes, so an Error is accepted here,
        // unlike in the round trip above.
        UrlEncoder::Decode(text);
    } catch (const Error&) {
    }
    return 0;
}
