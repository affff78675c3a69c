#pragma once

#include <cstdint>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"

namespace game {

/// What a transfer is about. From 0 on it is one station; from 10 on, for the server's people, its backup.
struct TransferMode {
    enum : int32_t { AllFiles = -1, PlatformData = -2, ErrorReport = -3, Fetch = -4 };

    static int GetStage(int32_t mode) { return mode % 10; }
};

/// One request of an upload.
struct TransferPart {
    vorel::Bytes payload;
    vorel::Text name;
    int32_t number;
};

/// The saves in the form in which they travel to the server and back.
struct SaveTransferBlock {
    static constexpr int32_t PartBytes = 51200;

    /// Of the files on the disk; any thread. Raises an error when one of them has no sound copy.
    static vorel::Bytes Write(int32_t mode);
    /// The block in parts, after one with the info. A station that can't be read is sent with all files.
    static std::vector<TransferPart> PrepareUpload(int32_t mode, vorel::Text info);

    /// Takes a bare saved game too. Raises an error unless the block is whole, with so many files where it
    /// holds all, and its profile or its one station can be read. Other files that can't are left empty.
    static SaveTransferBlock Read(const vorel::Bytes& bytes, int32_t fileCount);

    int32_t mode = 0;
    std::vector<vorel::Bytes> files = {};  // all by their numbers, or the one station, or none
};

}  // namespace game
