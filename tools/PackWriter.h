#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/text/Text.h"
#include "tools/SourceFile.h"

/// Writes what `vorel::ResourcePack` reads. Every entry of every pack comes through `Add`, which refuses what
/// the game could not find or read.
class PackWriter {
public:
    void Add(const SourceFile& source, const std::string& name, std::span<const uint8_t> content);
    vorel::Bytes ToBytes() const;

private:
    struct Entry {
        vorel::Text name;
        int32_t offset;  // in the data, where its size stands before it
        std::vector<uint8_t> content;
    };

    std::vector<Entry> entries;
    std::map<vorel::Text, std::filesystem::path> sources;  // by the name in lower case
    size_t dataSize = 0;
};
