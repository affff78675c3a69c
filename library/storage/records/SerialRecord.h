#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"

namespace vorel {

class ResourcePack;
class VersionedInputStream;
class VersionedOutputStream;

/// Knows the newest version of some data, and which version is being read at the moment. It must outlive its
/// readers.
class SerialRecord {
public:
    explicit SerialRecord(int32_t baseVersion) : baseVersion(baseVersion) {}

    int32_t BaseVersion() const { return baseVersion; }
    /// The version of the innermost open reader, else the newest.
    int32_t CurrentVersion() const { return versions.empty() ? baseVersion : versions.back(); }
    SerialRecord& Push(int32_t version);
    void Pop();

    VersionedOutputStream OpenWriter() const;
    /// Without a record the data's version is read and forgotten.
    static VersionedInputStream OpenReader(SerialRecord* record, const Bytes& bytes);
    /// Null when the pack has no such entry.
    static std::unique_ptr<VersionedInputStream> OpenResource(SerialRecord* record, ResourcePack& pack,
                                                              const Text& name);

private:
    int32_t baseVersion;
    std::vector<int32_t> versions;  // of the data being read, the innermost last
};

/// Collects data that begins with its version.
class VersionedOutputStream : public ByteArrayOutputStream {
public:
    explicit VersionedOutputStream(const SerialRecord& record);
};

/// Reads data that begins with its version, which is the record's current one until the stream is closed.
/// Data newer than the record knows raises a `FormatError`.
class VersionedInputStream : public ByteArrayInputStream {
public:
    VersionedInputStream(SerialRecord* record, const Bytes& bytes);
    ~VersionedInputStream() override { VersionedInputStream::Close(); }

    void Close() override;

private:
    SerialRecord* record;  // null: none, or closed
};

}  // namespace vorel
