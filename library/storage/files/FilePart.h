#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>

#include "engine/files/Files.h"
#include "library/foundation/lists/Array.h"

namespace vorel {

/// Bytes of a shipped file, which take no memory before they are read. Any thread.
struct FilePart {
    std::shared_ptr<const engine::KeptFile> file;
    size_t offset = 0;
    int32_t length = 0;

    static FilePart All(std::shared_ptr<const engine::KeptFile> file) {
        const auto length = static_cast<int32_t>(file->Size());
        return {std::move(file), 0, length};
    }

    Bytes Read() const {
        const Bytes bytes = Bytes::Uninitialized(length);
        file->Read(offset, bytes.Span());
        return bytes;
    }
};

}  // namespace vorel
