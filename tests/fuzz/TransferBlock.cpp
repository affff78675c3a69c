#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "game/context/saving/Records.h"
#include "game/online/transfer/SaveTransferBlock.h"

using namespace game;

namespace {

constexpr int32_t FileCount = 3;  // the profile and two stations

}  // namespace

/// A block is refused with an error, or all that it would write can be read again.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    SaveTransferBlock block;
    try {
        block = SaveTransferBlock::Read(vorel::Bytes::Of({data, size}), FileCount);
    } catch (const vorel::Error&) {
        return 0;
    }
    const bool holdsAll = block.mode == TransferMode::AllFiles;
    if (holdsAll && block.files.size() != FileCount) std::abort();
    for (size_t file = 0; file < block.files.size(); ++file) {
        if (holdsAll && file == 0)
            Profile::Parse(block.files[file]);
        else if (!holdsAll || block.files[file].Length() > 0)
            GameRecord::Parse(block.files[file]);
    }
    return 0;
}
