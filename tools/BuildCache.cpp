/*
 * Keeps the results of build steps in files, so that a step runs again only when its inputs have
 * changed or its file is missing or damaged. A caller gathers the inputs in a digest, with
 * DigestOfCode covering the tools' own code, and asks FindOrMake for the result. Each file holds
 * the result followed by a seal computed from inputs and result together. Find computes the seal
 * again and treats any difference as nothing found.
 */
#include "tools/BuildCache.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <bit>
#include <string>

#include "engine/files/Files.h"
#include "library/foundation/text/Lines.h"

namespace {

/// Stands behind a result, and vouches both for it and for what it was made from.
using Seal = std::array<uint8_t, sizeof(uint64_t)>;

// The digest comes by value, so adding the result changes a copy and leaves the caller's inputs as
// they were.
Seal SealOf(Digest inputs, std::span<const uint8_t> result) {
    return std::bit_cast<Seal>(inputs.Add(result).value);
}

/// In the form `game/data/station/ObjectKind.h`.
std::vector<std::filesystem::path> FindGameHeaders(std::string_view code) {
    constexpr std::string_view Include = "#include \"";
    std::vector<std::filesystem::path> headers;
    while (!code.empty()) {
        const std::string_view line = vorel::TakeLine(code);
        // For `#include "game/a.h"` the path starts at 10 and the last quote is at 18, which
        // leaves 8 characters. Other includes are passed over, so changes in those headers don't
        // show in the digest by this way.
        if (line.starts_with("#include \"game/"))
            headers.emplace_back(line.substr(Include.size(), line.rfind('"') - Include.size()));
    }
    return headers;
}

}  // namespace

Digest& Digest::Add(std::string_view text) {
    return Add(Digest{std::hash<std::string_view>()(text)});
}

Digest& Digest::Add(std::span<const uint8_t> bytes) {
    return Add(std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

Digest& Digest::Add(const Digest& other) {
    // The rotation makes the order of additions count, and the 1 lets even a zero added to a zero
    // change the value.
    value = (std::rotl(value, 27) + other.value + 1) * 0x9e3779b97f4a7c15;
    return *this;
}

Digest DigestOfCode(const std::filesystem::path& sources, std::initializer_list<std::string_view> prefixes) {
    const std::filesystem::path project = sources / "..", tools = "tools";
    std::vector<std::filesystem::path> files;
    // The prefixes are compared with paths inside the tools folder. The files are then stored
    // relative to the project, the form in which included headers are written, so that both can be
    // compared.
    for (const std::filesystem::path& file : engine::Files::List(project / tools)) {
        const auto begins = [&](std::string_view prefix) { return file.string().starts_with(prefix); };
        if (std::ranges::any_of(prefixes, begins)) files.push_back(tools / file);
    }
    Digest digest;
    // Goes by index because the list grows inside the loop, which would invalidate iterators.
    // Headers included by headers are thus followed too, and the search before adding keeps
    // circular includes from running on forever.
    for (size_t i = 0; i < files.size(); ++i) {  // the headers join the list
        // A file that can't be read counts as empty instead of stopping the digest.
        const BuildCache::Bytes code = engine::Files::Read(project / files[i]).value_or(BuildCache::Bytes());
        digest.Add(code);
        for (const std::filesystem::path& header :
             FindGameHeaders({reinterpret_cast<const char*>(code.data()), code.size()}))
            if (std::ranges::find(files, header) == files.end()) files.push_back(header);
    }
    return digest;
}

std::optional<BuildCache::Bytes> BuildCache::Find(std::string_view name, const Digest& inputs) const {
    std::optional<Bytes> bytes = engine::Files::Read(FileOf(name));
    if (!bytes || bytes->size() < sizeof(Seal)) return std::nullopt;

    const size_t size = bytes->size() - sizeof(Seal);
    // Of a file of 108 bytes, the first 100 are the result and the last 8 the seal. The seal is
    // cut off before the result is returned.
    if (!std::ranges::equal(std::span(*bytes).subspan(size), SealOf(inputs, std::span(*bytes).first(size))))
        return std::nullopt;
    bytes->resize(size);
    return bytes;
}

void BuildCache::Keep(std::string_view name, const Digest& inputs, std::span<const uint8_t> result) const {
    Bytes bytes(result.begin(), result.end());
    for (const uint8_t byte : SealOf(inputs, result)) bytes.push_back(byte);
    engine::Files::Write(FileOf(name), bytes);
}

BuildCache::Bytes BuildCache::FindOrMake(std::string_view name, const Digest& inputs,
                                         const std::function<Bytes()>& make) const {
    // A kept result is moved out and `make` isn't called. Otherwise the new result is written
    // before it is returned.
    if (std::optional<Bytes> kept = Find(name, inputs)) return std::move(*kept);
    Bytes result = make();
    Keep(name, inputs, result);
    return result;
}

std::filesystem::path BuildCache::ScratchFile(std::string_view name) const {
    // The process number keeps builds that run at the same time from sharing a scratch file.
    return FileOf(name).concat("-" + std::to_string(getpid()));
}

std::filesystem::path BuildCache::FileOf(std::string_view name) const {
    // The name is turned into a number, so it may contain characters that a file name can't.
    return folder / std::to_string(Digest().Add(name).value);
}
