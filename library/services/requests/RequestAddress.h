#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// How the parameters of a request are written into its address, and read from there. The whole address is
/// made by `WebResourceClient::ComposeUrl`.
class RequestAddress {
public:
    /// "&name=value" to be joined to a path; empty for a null or empty value. The name may be written with or
    /// without its "&" and "=".
    static Text EscapeParam(const Text& name, const Text& value);
    static Text EscapeIntParam(const Text& name, int64_t value);

    /// "?" and the parameters as they travel: scrambled, and signed.
    static Text ScrambleQuery(const Text& query);
    /// What is asked for by an address of `ComposeUrl`, readable, without what changes from run to run.
    static Text CanonicalRequestUrl(const Text& address);

    // Nothing asks for these now

    // Texts that tests of the server keep from being read at a glance
    /// As numbers with commas between them; empty in the builds that players get.
    static Text ScrambleTestText(const Text& text);
    static Text UnscrambleTestText(const Array<int32_t>& numbers);
};

}  // namespace vorel
