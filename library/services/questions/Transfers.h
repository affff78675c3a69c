#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// A piece of a report on its way to the server.
struct TransferChunk {
    bool isHeader = false;
    Bytes bytes;
};

/// What is too large for one request travels in pieces. On workers. The progress is in percent.
class Transfers {
public:
    /// Returns what was sent. The error is told in the report's head.
    static std::vector<TransferChunk> TransferUpload(const Bytes& data, const Text& subject,
                                                     const std::exception* error,
                                                     std::atomic<int32_t>* progress = nullptr);
    static std::vector<TransferChunk> SplitForTransfer(const Bytes& data, const Text& header,
                                                       const std::exception* error);
    /// Empty: nothing is stored under the name.
    static Bytes TransferDownload(const Text& name, std::atomic<int32_t>* progress = nullptr);
};

}  // namespace vorel
