/*
 * Puts a big-endian 32-bit version in front of stored data and keeps a stack of the versions being
 * read. A reader pushes the version it finds and pops it when closed. Pop removes whatever is
 * last, so readers that share a record must close in the reverse order of their opening.
 */
#include "library/storage/records/SerialRecord.h"

#include <string>
#include <utility>

#include "library/foundation/streams/BigEndian.h"
#include "library/storage/files/ResourcePack.h"

namespace vorel {

SerialRecord& SerialRecord::Push(int32_t version) {
    versions.push_back(version);
    return *this;
}

void SerialRecord::Pop() {
    if (!versions.empty()) versions.pop_back();
}

VersionedOutputStream SerialRecord::OpenWriter() const {
    return VersionedOutputStream(*this);
}

VersionedInputStream SerialRecord::OpenReader(SerialRecord* record, const Bytes& bytes) {
    return VersionedInputStream(record, bytes);
}

std::unique_ptr<VersionedInputStream> SerialRecord::OpenResource(SerialRecord* record, ResourcePack& pack,
                                                                 const Text& name) {
    const Bytes bytes = pack.ReadBytes(name);
    return bytes.IsNull() ? nullptr : std::make_unique<VersionedInputStream>(record, bytes);
}

VersionedOutputStream::VersionedOutputStream(const SerialRecord& record) {
    // While a reader is open on the record, this is that reader's version, not the newest.
    WriteBigEndian<int32_t>(*this, record.CurrentVersion());
}

VersionedInputStream::VersionedInputStream(SerialRecord* record, const Bytes& bytes)
    : ByteArrayInputStream(bytes), record(record) {
    const auto version = ReadBigEndian<int32_t>(*this);
    if (!record) return;
    if (version > record->BaseVersion())
        throw FormatError("stored data: version " + std::to_string(version) + " is newer than " +
                          std::to_string(record->BaseVersion()));
    // Comes after the check: a constructor that throws doesn't run its own class's destructor, so
    // nothing would pop the version again.
    record->Push(version);
}

void VersionedInputStream::Close() {
    // Clearing the pointer makes a second Close, such as the destructor's, pop nothing.
    if (SerialRecord* open = std::exchange(record, nullptr)) open->Pop();
    ByteArrayInputStream::Close();
}

}  // namespace vorel
