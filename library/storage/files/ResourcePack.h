#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/streams/InputStream.h"
#include "library/foundation/text/Text.h"
#include "library/storage/files/FilePart.h"

namespace vorel {

/// Files that a module of the program carries inside itself.
class CodeModule {
public:
    virtual ~CodeModule() = default;
    virtual Array<Text> ListResourceNames() const = 0;
    virtual std::unique_ptr<InputStream> OpenResource(const Text& name) const = 0;
};

struct ResourcePackEntry {
    Text name;           // as stored
    int32_t offset = 0;  // of the entry's length and content in the pack's data
    int32_t size = 0;    // as the index states it; what is read follows the length in the data
    uint8_t flags = 0;
};

/// A read-only archive of named entries: shipped texts, pictures and tables are read from packs by name.
/// Neither letter case nor white space around a name matters, and variants for the player's language or
/// display come first.
///
/// A pack opened on a folder of shipped files is a folder pack: a loose file there beats the packed entry of
/// the same name.
class ResourcePack {
public:
    static ResourcePack OpenFromBytes(const Bytes& bytes);
    /// The shipped file of this name; an `IoError` when there is none.
    static ResourcePack OpenShipped(const Text& fileName);
    /// Nothing when no such file is shipped.
    static std::optional<ResourcePack> FindShipped(const Text& fileName);
    /// Reads the pack file of the folder's name too, when there is one beside the folder or in it.
    static ResourcePack OpenFromResourceFolder(const Text& folder);

    /// In a folder pack only loose files count.
    bool Exists(const Text& name) const;
    int32_t GetEntrySize(const Text& name) const;  // -1 when there is none
    /// Null when there is no such entry.
    Bytes ReadBytes(const Text& name) const;
    /// Where the same bytes can be read later, of a pack that was opened as a shipped file.
    std::optional<FilePart> FindOnDisk(const Text& name) const;
    std::unique_ptr<InputStream> OpenEntryStream(const Text& name) const;
    const ResourcePackEntry* FindEntry(const Text& name) const;
    /// In lower case, in the order of the pack; null for a folder pack.
    Array<Text> ListEntryNames() const;

    /// The name as the pack looks it up.
    Text NormalizeName(const Text& name) const;
    bool ExistsInResources(const Text& name) const;
    std::unique_ptr<InputStream> OpenResourceStream(const Text& name) const;
    /// The folder with a '/' at its end; null when this is no folder pack.
    const Text& GetResourcePrefix() const { return resourcePrefix; }

    /// Whether text tables come in the player's language; on at first.
    ResourcePack& SetLocalizeText(bool on);

    /// Replaces all entries, or none when the data is damaged. `whole`: all that the stream reads from, which
    /// is then kept in place of a copy.
    void ReadIndex(InputStream& input, const Bytes& whole = nullptr);

    // Nothing asks for these now

    static ResourcePack OpenFromStream(InputStream& input);  // leaves the stream open
    /// A pack that the module carries, or else the shipped file of that name.
    static ResourcePack OpenFromModuleResource(const CodeModule& module, const Text& packName);
    bool GetLocalizeText() const { return localizeText; }
    void Close();

private:
    struct Contents {
        std::vector<ResourcePackEntry> entries;
        std::unordered_map<Text, size_t> positions;  // in `entries`, by name in lower case
        Bytes data;
        int32_t dataStart = 0;  // what lies before is the index
    };

    ResourcePack() = default;

    void ReadFile(InputStream& input, const Text& fileName, const Bytes& whole = nullptr);
    Text FindResource(const Text& name) const;
    Bytes ReadLooseFile(const Text& normalizedName) const;
    Bytes ReadOverride(const ResourcePackEntry& entry) const;
    Bytes ReadContent(const Text& normalizedName) const;
    std::span<uint8_t> FindPacked(const ResourcePackEntry& entry) const;

    std::unique_ptr<const Contents> contents;      // null without an index
    std::shared_ptr<const engine::KeptFile> file;  // whose bytes `contents` holds; null: another stream's
    Text resourcePrefix;
    Text overrideFolder;  // its files replace packed entries; null for none
    bool localizeText = true;
};

}  // namespace vorel
