/*
 * Reads packs, single files that hold many named entries behind an index, and lets other files
 * stand in for entries. `ReadIndex` fills `contents`; `FindEntry` looks a name up there, and
 * `FindPacked` finds its bytes. A pack opened from a folder has a `resourcePrefix`, under which
 * loose files go before entries; one from a module has an `overrideFolder`, whose files replace
 * entries. `file` is set only for packs that `FindShipped` opened, and lets `FindOnDisk` point
 * into the shipped file.
 */
#include "library/storage/files/ResourcePack.h"

#include <string>
#include <utility>
#include <vector>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/text/StringCodec.h"
#include "library/foundation/text/StringUtil.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/ResourceLoader.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/text/languages/TextResources.h"

namespace vorel {

namespace {

constexpr Text PackExtension = u".pack";
constexpr Text ResourceSuffix = u".bytes";
constexpr Text OverrideRoot = u"overrides/";

// A bit of `ResourcePackEntry::flags`, tested in `FindPacked`.
constexpr uint8_t ForeignStoredForm = 1;  // flag of entries that only other readers understand

/// Shipped pictures are PNG files, whatever they were drawn as.
bool BecomesPng(const Text& extension) {
    return extension == u".bmp" || extension == u".gif";
}

// Lengths come from the data itself, so a negative one is reported as a fault of the format before
// anything is read.
Bytes ReadBlock(InputStream& input, int32_t length) {
    if (length < 0) throw FormatError("resource pack: a block of " + std::to_string(length) + " bytes");
    return BinarySerializer::ReadBytes(input, length);
}

}  // namespace

ResourcePack ResourcePack::OpenFromBytes(const Bytes& bytes) {
    ByteArrayInputStream input(bytes);
    ResourcePack pack;
    pack.ReadIndex(input, bytes);
    return pack;
}

ResourcePack ResourcePack::OpenFromStream(InputStream& input) {
    ResourcePack pack;
    pack.ReadIndex(input);
    return pack;
}

ResourcePack ResourcePack::OpenShipped(const Text& fileName) {
    std::optional<ResourcePack> pack = FindShipped(fileName);
    if (!pack) throw IoError("resource pack: there is no " + fileName.ToUtf8());
    return std::move(*pack);
}

// No such file gives nothing, but a file that can't be read as a pack raises an error.
std::optional<ResourcePack> ResourcePack::FindShipped(const Text& fileName) {
    const auto file = ResourceLoader::KeepResource(fileName);
    if (!file) return std::nullopt;
    const Bytes bytes = FilePart::All(file).Read();
    ByteArrayInputStream input(bytes);
    ResourcePack pack;
    pack.ReadFile(input, fileName, bytes);
    // This must follow `ReadFile`, because `ReadIndex` clears `file`.
    pack.file = file;
    return pack;
}

ResourcePack ResourcePack::OpenFromResourceFolder(const Text& folder) {
    ResourcePack pack;
    // The prefix must be set before the search below, as `OpenResourceStream` normalizes names by
    // it.
    pack.resourcePrefix = folder.EndsWith(u"/") ? folder : folder + u"/";
    const Text& prefix = pack.resourcePrefix;
    const Text packFile = prefix.Substring(0, prefix.Length() - 1) + PackExtension;
    // For the folder "gui" these are "gui.pack" and "gui/gui.pack". The first that opens is used,
    // and an error in it is not caught here. With neither, the pack has no entries and serves
    // loose files only.
    for (const Text& name : {packFile, prefix + packFile}) {
        const std::unique_ptr<InputStream> input = pack.OpenResourceStream(name);
        if (!input) continue;
        pack.ReadFile(*input, name);
        break;
    }
    return pack;
}

ResourcePack ResourcePack::OpenFromModuleResource(const CodeModule& module, const Text& packName) {
    for (const Text& name : module.ListResourceNames()) {
        if (!name.EndsWith(u"." + packName)) continue;  // the module's own name stands before it
        ResourcePack pack = OpenFromStream(*module.OpenResource(name));
        const int32_t dot = packName.IndexOf(u'.');
        // "icons.pack" takes its replacements from "overrides/icons". The name is cut at its first
        // dot.
        pack.overrideFolder = OverrideRoot + (dot < 0 ? packName : packName.Substring(0, dot));
        return pack;
    }
    // A pack that is not in the module is looked for among the shipped files; it gets no override
    // folder, and an error is raised if it isn't there either.
    return OpenShipped(packName);
}

bool ResourcePack::Exists(const Text& name) const {
    if (resourcePrefix.IsNull()) return FindEntry(name);
    return ExistsInResources(resourcePrefix + NormalizeName(name));
}

// Asks in an order like that of `ReadBytes`: loose file, replacement, entry. The size of an entry
// comes from the index, and -1 means that there is none.
int32_t ResourcePack::GetEntrySize(const Text& name) const {
    const Text normalized = NormalizeName(name);
    if (const Bytes loose = ReadLooseFile(normalized); !loose.IsNull()) return loose.Length();
    const ResourcePackEntry* entry = FindEntry(normalized);
    if (!entry) return -1;
    const Bytes replacement = ReadOverride(*entry);
    return replacement.IsNull() ? entry->size : replacement.Length();
}

// A file on disk wins over what `ReadContent` finds: a loose resource, a replacement, the packed
// entry. A missing name is logged and gives null.
Bytes ResourcePack::ReadBytes(const Text& name) const {
    const Text normalized = NormalizeName(name);
    Bytes bytes = ReadLooseFile(normalized);
    if (bytes.IsNull()) bytes = ReadContent(normalized);
    if (bytes.IsNull()) DebugLog::Log(u"resource pack: no entry " + name);
    return bytes;
}

std::optional<FilePart> ResourcePack::FindOnDisk(const Text& name) const {
    const ResourcePackEntry* entry = file ? FindEntry(NormalizeName(name)) : nullptr;
    if (!entry) return std::nullopt;
    const std::span<const uint8_t> packed = FindPacked(*entry);
    // The position in `data` is also the position in the file, because `FindShipped` handed the
    // whole file to `ReadIndex`, which kept it as `data`. The part begins after the length that
    // precedes the content. Replacements and substituted texts play no role here.
    return FilePart{file,
                    static_cast<size_t>(packed.data() - contents->data.begin()),
                    static_cast<int32_t>(packed.size())};
}

// Unlike `ReadBytes`, this doesn't look for a file on disk first, and a missing entry is not
// logged.
std::unique_ptr<InputStream> ResourcePack::OpenEntryStream(const Text& name) const {
    const Bytes bytes = ReadContent(NormalizeName(name));
    return bytes.IsNull() ? nullptr : std::make_unique<ByteArrayInputStream>(bytes);
}

// The pointer leads into `contents` and is good only until `Close` or another `ReadIndex`.
const ResourcePackEntry* ResourcePack::FindEntry(const Text& name) const {
    if (name.IsNull() || !contents) return nullptr;
    const Text wanted = StringUtil::ToLowerCase(NormalizeName(name.Trim()));
    // Packs can hold variants for display and language too, under the same folder names as shipped
    // files. The variants are put in lower case again because the folders added to them may have
    // capitals, while the keys of `positions` have none.
    for (const Text& variant : ResourceLoader::ResolveLanguagePath(wanted)) {
        const auto found = contents->positions.find(StringUtil::ToLowerCase(variant));
        if (found != contents->positions.end()) return &contents->entries[found->second];
    }
    return nullptr;
}

// Null for a pack from a folder, whose loose files aren't known by name; an error once the pack is
// closed.
Array<Text> ResourcePack::ListEntryNames() const {
    if (!resourcePrefix.IsNull()) return nullptr;
    if (!contents) throw Error("resource pack: closed, so it has no names to list");
    std::vector<Text> names;
    for (const ResourcePackEntry& entry : contents->entries)
        names.push_back(StringUtil::ToLowerCase(entry.name));
    return Array<Text>::Of(names);
}

Text ResourcePack::NormalizeName(const Text& name) const {
    if (name.IsNull()) return name;
    const Text result = GameConfig::SubstituteForBuildKind(name);
    const int32_t dot = result.LastIndexOf(u'.');
    // Only packs from a folder rename pictures: there "star.BMP" becomes "star.png", elsewhere it
    // stays.
    if (resourcePrefix.IsNull() || dot < 0 || !BecomesPng(StringUtil::ToLowerCase(result.Substring(dot))))
        return result;
    return result.Substring(0, dot) + u".png";
}

// A failing lookup counts as a missing file, so that the search for other sources goes on.
bool ResourcePack::ExistsInResources(const Text& name) const {
    try {
        return !FindResource(name).IsNull();
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        return false;
    }
}

std::unique_ptr<InputStream> ResourcePack::OpenResourceStream(const Text& name) const {
    try {
        const Text found = FindResource(name);
        return found.IsNull() ? nullptr : ResourceLoader::OpenResourceStream(found);
    } catch (const Error& error) {
        DebugLog::LogObject(error);
        return nullptr;
    }
}

ResourcePack& ResourcePack::SetLocalizeText(bool on) {
    localizeText = on;
    return *this;
}

// After three numbers come the names, each behind its length, then the offsets, sizes and flags,
// and last the data. `whole`, if given, must be the very bytes that `input` reads from, as the
// start of the data is worked out from its length.
void ResourcePack::ReadIndex(InputStream& input, const Bytes& whole) {
    BinarySerializer::ReadInt32(input);  // says nothing to this reader
    const int32_t dataLength = BinarySerializer::ReadInt32(input);
    const int32_t count = BinarySerializer::ReadInt32(input);
    if (count < 0) throw FormatError("resource pack: " + std::to_string(count) + " entries");

    std::vector<ResourcePackEntry> stored;  // grows with the data, whatever the count says
    for (int32_t i = 0; i < count; ++i) {
        const Bytes name = ReadBlock(input, BinarySerializer::ReadInt32(input));
        stored.push_back({.name = StringCodec::DecodeUtf8(name)});
    }
    // The index is stored by columns, first the offsets of the entries, then their sizes, then
    // their flags, so these loops can't be merged into one.
    for (ResourcePackEntry& entry : stored) entry.offset = BinarySerializer::ReadInt32(input);
    for (ResourcePackEntry& entry : stored) entry.size = BinarySerializer::ReadInt32(input);
    for (ResourcePackEntry& entry : stored) entry.flags = BinarySerializer::ReadUnsignedByte(input);

    // Built apart and put in place at the end: an error on the way leaves the earlier `contents`
    // untouched.
    auto read = std::make_unique<Contents>();
    for (ResourcePackEntry& entry : stored) {
        const auto [place, isNew] =
            read->positions.try_emplace(StringUtil::ToLowerCase(entry.name), read->entries.size());
        if (isNew)
            read->entries.push_back(std::move(entry));
        else
            read->entries[place->second] = std::move(entry);
    }
    // A length that can't be right goes to `ReadBlock` too, which fails on it.
    if (whole.IsNull() || dataLength < 0 || dataLength > input.Available()) {
        read->data = ReadBlock(input, dataLength);
    } else {
        read->data = whole;
        // With 100 bytes in all and 40 still unread, the data starts at 60.
        read->dataStart = whole.Length() - input.Available();
    }
    contents = std::move(read);
    // A file kept from before would no longer match these contents.
    file = nullptr;
}

// Without contents and prefix, lookups find nothing, neither entries nor loose files.
void ResourcePack::Close() {
    contents = nullptr;
    file = nullptr;
    resourcePrefix = nullptr;
}

/// As `ReadIndex`, with errors that name the file.
void ResourcePack::ReadFile(InputStream& input, const Text& fileName, const Bytes& whole) {
    try {
        ReadIndex(input, whole);
    } catch (const EndOfStreamError& error) {
        // The type of the error is kept, so that callers can still tell data that ends too early
        // from data that is wrong.
        throw EndOfStreamError(fileName.ToUtf8() + ": " + error.what());
    } catch (const FormatError& error) {
        throw FormatError(fileName.ToUtf8() + ": " + error.what());
    }
}

/// The name that the engine knows the shipped file by; null when there is none.
Text ResourcePack::FindResource(const Text& name) const {
    const Text normalized = NormalizeName(name);
    // A pack "gui.pack" may be shipped as "gui.pack.bytes"; the plain name is tried first.
    for (const Text& candidate : {normalized, normalized + ResourceSuffix})
        if (ResourceLoader::Exists(candidate)) return candidate;
    return nullptr;
}

Bytes ResourcePack::ReadLooseFile(const Text& normalizedName) const {
    if (resourcePrefix.IsNull()) return nullptr;
    return StoragePaths::ReadAllBytes(DataKind::Shipped, resourcePrefix + normalizedName);
}

Bytes ResourcePack::ReadOverride(const ResourcePackEntry& entry) const {
    return overrideFolder.IsNull() ? nullptr
                                   : ResourceLoader::LoadResourceBytesIn(overrideFolder, entry.name);
}

Bytes ResourcePack::ReadContent(const Text& normalizedName) const {
    if (!resourcePrefix.IsNull())
        if (const auto loose = OpenResourceStream(resourcePrefix + normalizedName))
            return BinarySerializer::ReadToEnd(*loose);

    const ResourcePackEntry* entry = FindEntry(normalizedName);
    if (!entry) return nullptr;
    // Replacements are returned as they are: texts are substituted only in what comes from the
    // pack itself.
    if (const Bytes replacement = ReadOverride(*entry); !replacement.IsNull()) return replacement;
    const Bytes packed = Bytes::Of(FindPacked(*entry));
    return localizeText ? TextResources::SubstituteEntryTexts(normalizedName, packed) : packed;
}

// The result is a view into `contents->data`, not bytes of its own.
std::span<uint8_t> ResourcePack::FindPacked(const ResourcePackEntry& entry) const {
    // An empty entry passes even with the flag set.
    if ((entry.flags & ForeignStoredForm) && entry.size > 0)
        throw FormatError("resource pack: " + entry.name.ToUtf8() +
                          " is stored in a form that can't be read");

    constexpr int32_t LengthBytes = 4;
    const Bytes& data = contents->data;
    try {
        // A negative offset could still land inside `data` when that is the whole file, and would
        // then read the index as content.
        if (entry.offset < 0) throw IndexError("it begins at " + std::to_string(entry.offset));
        // With the data at 60 and an offset of 8, the length stands at 68 and the content begins
        // at 72. That stored length counts here, not the size from the index.
        const int32_t start = contents->dataStart + entry.offset;
        ByteArrayInputStream record(data, start, LengthBytes);
        const int32_t length = BinarySerializer::ReadInt32(record);
        return data.Range(start + LengthBytes, length);
    } catch (const IndexError& error) {
        throw IndexError("resource pack: " + entry.name.ToUtf8() + " lies outside the data: " + error.what());
    }
}

}  // namespace vorel
