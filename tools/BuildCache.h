#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

/// A number that changes when anything changes that went into it.
struct Digest {
    Digest& Add(std::string_view text);
    Digest& Add(std::span<const uint8_t> bytes);
    Digest& Add(const Digest& other);

    friend bool operator==(const Digest&, const Digest&) = default;

    uint64_t value = 0;
};

/// Stands for those of the builder's own files, beside `sources`, whose names begin so, and for the headers
/// of the game that they include: what they made is made again when one of these changes.
Digest DigestOfCode(const std::filesystem::path& sources, std::initializer_list<std::string_view> prefixes);

/// Keeps what takes long to make, for later builds into any folder. A name holds only its newest result, so
/// the cache does not grow with every change. Any thread, and several programs at once.
class BuildCache {
public:
    using Bytes = std::vector<uint8_t>;

    explicit BuildCache(std::filesystem::path folder) : folder(std::move(folder)) {}

    /// Nothing if it was made from other inputs, or is damaged.
    std::optional<Bytes> Find(std::string_view name, const Digest& inputs) const;
    void Keep(std::string_view name, const Digest& inputs, std::span<const uint8_t> result) const;
    Bytes FindOrMake(std::string_view name, const Digest& inputs, const std::function<Bytes()>& make) const;

    /// A place for a file that is needed for a moment; no other program gets the same.
    std::filesystem::path ScratchFile(std::string_view name) const;

private:
    std::filesystem::path FileOf(std::string_view name) const;

    std::filesystem::path folder;
};
