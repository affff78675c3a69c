#pragma once

#include <cstdint>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace vorel {

/// Files that players hand over by a code. On workers; errors are those of `WebResourceClient`.
class StoredFiles {
public:
    static Text UploadStoredFile(const Bytes& bytes);     // the code; null: offline
    static Bytes DownloadStoredFile(const Text& code);    // null: offline
    static int32_t WithdrawStoredFile(const Text& code);  // -1: offline
    static int32_t GetStoredFileState(const Text& code);
    /// A plain request there marks the file as used, in the name of the present user. Any thread.
    static Text GetUsedAddress(const Text& code);

    /// Packs the bytes, and marks that it did, when that makes them shorter.
    static Bytes PackIfSmaller(const Bytes& data);
    static Bytes UnpackTagged(const Bytes& data);

    // Nothing asks for these now

    static int32_t MarkStoredFileUsed(const Text& code);                 // -1: offline
    static int64_t GetStoredFileLong(const Text& code, int32_t number);  // -1: there is none
};

}  // namespace vorel
