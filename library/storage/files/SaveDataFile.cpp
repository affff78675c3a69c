/*
 * Keeps numbered payloads as scrambled files behind a checksum, and replaces several saves as one.
 * A payload passes `ToStored` on its way out and `Read` on its way back, which throws when the
 * checksum doesn't match. `SaveTogether` first puts a whole set into one file; until
 * `WriteNumbered` has spread it over the numbered files and deleted it, `ReadUnfinished` lays it
 * over them for `Load` and `GetCount`. Saving, appending and copying therefore go through
 * `StorageToChange`, which finishes such a set first. `InitDefaultStorage` must run before an
 * object without a sub folder is made, since the constructor copies the storage.
 */
#include "library/storage/files/SaveDataFile.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <charconv>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "library/device/dialogs/LibraryMessageWindow.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/PlatformFacade.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/streams/EndianBytes.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/TextTools.h"
#include "library/storage/packing/Crc64.h"
#include "library/storage/packing/HuffmanCodec.h"
#include "library/storage/packing/PackedData.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {

namespace {

// File names have three digits for the index, and `FindIndex` takes the number modulo this. Index
// 1000 of kind 0 would be named "01000" and be read back as index 0.
constexpr int32_t MaxCount = 1000;
// The checksum lies before the payload, so a file that isn't empty but is shorter than this can't
// be whole.
constexpr int32_t SaveChecksumBytes = 8;
constexpr Text ShippedEnding = u".pack";
constexpr Text TestDataName = u"test-data.bin";
constexpr std::string_view TestDataMark = "TEST";

// The whole text must be a number: "0012" gives 12, while an empty text, "12a", a negative number
// or one too large for 32 bits gives nothing.
std::optional<int32_t> ParseNumber(const std::string& digits) {
    int32_t number = 0;
    const char* const end = digits.data() + digits.size();
    const auto parsed = std::from_chars(digits.data(), end, number);
    if (parsed.ec != std::errc() || parsed.ptr != end || number < 0) return std::nullopt;
    return number;
}

struct SavedRecord {
    int32_t index;
    Bytes payload;
};

// The first byte tells the form and is never compressed itself. After it come pairs of index and
// payload up to the end of the data, with no count before them. The bundle must have at least that
// first byte.
std::vector<SavedRecord> ReadBundle(const Bytes& bundle) {
    const auto form = BundleForm(bundle[0]);
    Bytes body = Bytes::Of(bundle.Span().subspan(1));
    if (form == BundleForm::Packed) body = HuffmanCodec::Decompress(body);

    std::vector<SavedRecord> records;
    ByteArrayInputStream input(body);
    while (input.Available() > 0) {
        const int32_t index = BinarySerializer::ReadInt32(input);
        const Bytes payload = BinarySerializer::ReadByteArray(input);
        // One bad record refuses the whole bundle, before `ImportAll` has written anything.
        if (index < 0 || index >= MaxCount || payload.IsNull())
            throw FormatError("exported saves: there can be no save " + std::to_string(index));
        records.push_back({index, payload});
    }
    return records;
}

struct TestFile {
    Text name;
    Bytes bytes;
};

// The size is compared first because `first` may not be asked for more bytes than there are. Only
// the mark is checked here; damage further on shows up in `ReadTestData`.
bool IsTestData(const Bytes& bundle) {
    return !bundle.IsNull() && bundle.Span().size() >= TestDataMark.size() &&
           std::ranges::equal(bundle.Span().first(TestDataMark.size()), TestDataMark);
}

// After the mark come a 32-bit count and then that many pairs of name and bytes. All are gathered
// before any is returned, so an error leaves the caller with no files at all.
std::vector<TestFile> ReadTestData(const Bytes& bundle) {
    if (!IsTestData(bundle)) throw FormatError("test data: it doesn't begin with its mark");
    const PlainTextScope plain;
    ByteArrayInputStream input(bundle);
    input.Skip(TestDataMark.size());

    std::vector<TestFile> files;
    for (int32_t rest = BinarySerializer::ReadInt32(input); rest > 0; --rest) {
        const Text name = BinarySerializer::ReadString(input);
        const Bytes bytes = BinarySerializer::ReadByteArray(input);
        // Skipped only after its bytes have been read, so that the stream stands at the next name.
        if (name.IsNullOrEmpty()) continue;
        if (!StoragePaths::IsPlainFileName(name))
            throw FormatError("test data: " + name.ToUtf8() + " is no plain file name");
        files.push_back({name, bytes});
    }
    return files;
}

}  // namespace

// The storage is copied, so an object that outlives a change of title keeps the storage it was
// made with. A sub folder replaces the copy and needs no default storage.
SaveDataFile::SaveDataFile(int32_t kind, const Text& subFolder, const Bytes& key)
    : kind(kind), storage(defaultStorage), key(key) {
    // This comes after the key that was passed in and overrides it. Files written under one user's
    // number fail the checksum when they are read under another's.
    if (GameConfig::SteamEnabled)
        this->key = EndianBytes::FromUInt64(PlatformFacade::GetUserId(), std::endian::little);
    if (!subFolder.IsNullOrEmpty()) storage.emplace(DataKind::Saves, subFolder);
    if (kind == 0 && GameConfig::DevelopmentMode && !GameConfig::DesktopMode) OfferTestData();
}

void SaveDataFile::OfferTestData() const {
    static std::atomic<bool> wasOffered = false;
    // Existing saves don't use up the offer: it can still come once they are gone. The exchange
    // lets just one of several callers at the same time go on.
    if (wasOffered || GetCount() > 0 || wasOffered.exchange(true)) return;
    const Bytes bundle = StoragePaths::ReadAllBytes(DataKind::Shipped, TestDataName);
    if (!IsTestData(bundle)) return;

    const Ref<MessageDialog> dialog = MessageDialog::Create(LibraryMessageWindow::YesOrNo, u"Test data");
    dialog->SetMessage(u"There are no saves yet. Start from those for testers?");
    dialog->ShowWithListener([bundle](int32_t answer) {
        if (answer == LibraryMessageWindow::Yes) InstallTestData(bundle);
    });
}

void SaveDataFile::InstallTestData(const Bytes& bundle) {
    // Reading everything before the first change is what keeps the present files when the bundle
    // is damaged.
    const std::vector<TestFile> files = ReadTestData(bundle);
    const StoragePaths saves(DataKind::Saves);
    // An unfinished save would otherwise be loaded in place of the installed files, and be written
    // over them at the next change.
    saves.Delete(UnfinishedName);
    for (const TestFile& file : files) saves.WriteBytes(file.name, file.bytes);
}

// Throws for an object that was made without a sub folder before `InitDefaultStorage` ran.
const StoragePaths& SaveDataFile::Storage() const {
    if (!storage) throw Error("saves: their storage has not been opened");
    return *storage;
}

// `FinishRecords` itself writes through `Storage`; going through here would make it call itself.
// For kinds other than 0 there is nothing to finish.
const StoragePaths& SaveDataFile::StorageToChange() const {
    FinishRecords();  // which would later replace what is newer
    return Storage();
}

// Changes the bytes in place. XOR with the same key undoes itself, so `ToStored` and `Read` both
// use this.
void SaveDataFile::Scramble(const Bytes& bytes) const {
    if (key.IsNull())
        XorScrambler::ApplyDefault(bytes);
    else
        XorScrambler::Apply(bytes, key);
}

// The checksum is taken of the plain payload and then scrambled along with it, so `Read` has to
// unscramble before it compares.
Bytes SaveDataFile::ToStored(const Bytes& payload) const {
    const Bytes stored = PackedData::PrefixCrc(payload);
    Scramble(stored);
    return stored;
}

/// An empty save leaves an empty file.
Bytes SaveDataFile::ToFile(const Bytes& payload) const {
    // `Read` takes an empty file for an empty payload and looks for no checksum there.
    return payload.Length() > 0 ? ToStored(payload) : payload;
}

void SaveDataFile::Save(int32_t index, const Bytes& payload) const {
    if (!IsShipped()) StorageToChange().WriteBytes(GetFileName(kind, index), ToStored(payload));
}

Bytes SaveDataFile::Load(int32_t index) const {
    const Text name = GetFileName(kind, index);
    // Shipped files come back as they are, neither unscrambled nor compared with a checksum.
    if (IsShipped()) return StoragePaths::ReadAllBytes(DataKind::Shipped, name);

    // An unfinished save is newer than the numbered files, whose own content may still be the old
    // one or already emptied.
    for (const auto& [indexes, payload] : ReadUnfinished())
        if (std::ranges::find(indexes, index) != indexes.end()) return payload;
    return Read(name);
}

Bytes SaveDataFile::Read(const Text& name) const {
    const Bytes stored = Storage().ReadBytes(name);
    // A missing file and an empty one look the same to callers; `Exists` and `GetSize` tell them
    // apart.
    if (stored.IsNull() || stored.Length() == 0) return Bytes(0);
    if (stored.Length() < SaveChecksumBytes)
        throw ChecksumMismatchException("save " + name.ToUtf8() + ": the file is cut off");

    Scramble(stored);
    const Bytes payload = Bytes::Of(stored.Span().subspan(SaveChecksumBytes));
    if (Crc64::Compute(payload.Span()) != EndianBytes::ToInt64(stored.Span(), std::endian::big))
        throw ChecksumMismatchException("save " + name.ToUtf8() + ": the file is damaged");
    return payload;
}

// Where each record goes into several files, an unfinished save empties the first of each, and counts as soon
// as that of the last record is empty. So whatever is found there later was put there by the player, even if
// it is the very save that was to be replaced. Until then, the second files hold what was there.

std::vector<SaveDataFile::Record> SaveDataFile::ReadUnfinished() const {
    // Gives the records that still stand in for numbered files, and none when there is no
    // unfinished save. A last record without indexes is the mark `SaveTogether` adds when it has
    // emptied the first files; without that mark the records count as they were read.
    std::vector<Record> records;
    if (kind != 0) return records;
    // Should it be damaged, the numbered files are the best there is. If it can't be read, it may be sound.
    RunAndLogErrors<ChecksumMismatchException>([&] {
        ByteArrayInputStream input(Read(UnfinishedName));
        while (input.Available() > 0) {
            const auto indexes = BinarySerializer::ReadTypedArray<int32_t>(input);
            records.push_back({indexes, BinarySerializer::ReadByteArray(input)});
        }
    });
    if (records.empty() || records.back().indexes.Length() > 0) return records;  // it has emptied nothing

    // The mark holds no save, so it goes before the last true record is looked at.
    records.pop_back();
    const auto wasPutBack = [this](const Record& record) {
        return HoldsAnother(record.indexes[0], record.payload);
    };
    // The last record's first file holding something else means that the set never came to count,
    // or that the player has put a save there since. Either way the numbered files stand.
    if (wasPutBack(records.back())) return {};
    // Just the first place is given up: with indexes 3 and 7 and another save found in 3, the
    // record still stands for 7, while 3 loads from its own file.
    for (Record& record : records)
        if (wasPutBack(record)) record.indexes = Array<int32_t>::Of(record.indexes.Span().subspan(1));
    return records;
}

/// A damaged one doesn't count.
bool SaveDataFile::HoldsAnother(int32_t index, const Bytes& payload) const {
    Bytes present(0);
    RunAndLogErrors<ChecksumMismatchException>([&] { present = Read(GetFileName(kind, index)); });
    return present.Length() > 0 && !std::ranges::equal(present, payload);
}

// The set is written to the unfinished file together with empty first files, if each record has a
// second place that can keep the old content meanwhile. With a record of one index, nothing is
// emptied, as that would lose the old save.
void SaveDataFile::SaveTogether(std::span<const Record> records) {
    const bool haveCopies =
        std::ranges::all_of(records, [](const Record& record) { return record.indexes.Length() > 1; });
    // Place 0 is kept for the unfinished file, which can be filled in only when all records have
    // been serialized.
    std::vector<StoragePaths::NamedBytes> files(1);
    ByteArrayOutputStream output;
    const auto write = [&](const Record& record) {
        BinarySerializer::WriteArray(output, record.indexes);
        BinarySerializer::WriteByteArray(output, record.payload);
    };
    for (const Record& record : records) {
        write(record);
        if (haveCopies) files.push_back({GetFileName(0, record.indexes[0]), Bytes(0)});
    }
    // A record without indexes tells `ReadUnfinished` that the first files were emptied.
    if (haveCopies) write({Array<int32_t>(0), Bytes(0)});
    const SaveDataFile saves(0);
    files.front() = {UnfinishedName, saves.ToStored(output.ToByteArray())};

    // Finishes an earlier set first, so any unfinished save found after a failure below is this
    // one.
    const StoragePaths& storage = saves.StorageToChange();
    try {
        storage.WriteTogether(files);
    } catch (const Error&) {
        // The write may fail after the set has come to count. Then the new saves load already, and
        // reporting a failure would be wrong.
        if (saves.ReadUnfinished().empty()) throw;
    }
    // Now they are saved, and the rest can wait for the next change
    RunAndLogErrors<Error>([&] { saves.WriteNumbered(records); });
}

void SaveDataFile::ReplaceAll(std::span<const Bytes> payloads) {
    const SaveDataFile saves(0);
    std::vector<StoragePaths::NamedBytes> files;
    // The number of files gathered so far is the index: the first payload becomes "0000", the
    // second "0001".
    for (const Bytes& payload : payloads)
        files.push_back({GetFileName(0, static_cast<int32_t>(files.size())), saves.ToFile(payload)});
    saves.Storage().ReplaceAll(files, FormerName);
}

void SaveDataFile::FinishRecords() const {
    if (const std::vector<Record> records = ReadUnfinished(); !records.empty()) WriteNumbered(records);
}

/// With little room, the first file of each record comes before the second of any.
void SaveDataFile::WriteNumbered(std::span<const Record> records) const {
    // Each round writes one place of every record that has it, and a round that writes nothing
    // ends the loop. Records for {1, 5} and {2, 6} are written in the order 1, 2, 5, 6.
    bool isDone = false;
    for (int32_t place = 0; !std::exchange(isDone, true); ++place) {
        for (const auto& [indexes, payload] : records) {
            if (place >= indexes.Length()) continue;
            Storage().WriteBytes(GetFileName(kind, indexes[place]), ToFile(payload));
            isDone = false;
        }
    }
    // Last, because until all numbered files are written this file is what the saves load from.
    // After an interruption the whole work can be repeated from it.
    Storage().Delete(UnfinishedName);
}

bool SaveDataFile::Exists(int32_t index) const {
    return IsShipped() || Storage().Exists(GetFileName(kind, index));
}

int32_t SaveDataFile::GetSize(int32_t index) const {
    return IsShipped() ? 0 : Storage().GetSize(GetFileName(kind, index));
}

/// Nothing for files that are none of this kind's.
std::optional<int32_t> SaveDataFile::FindIndex(const Text& fileName) const {
    if (!fileName.StartsWith(BoxedInt::ToText(kind))) return std::nullopt;
    const auto number = ParseNumber(std::filesystem::path(fileName.ToUtf8()).stem());
    return number ? std::optional(*number % MaxCount) : std::nullopt;
}

// Gaps count too: with just "0000" and "0004" the answer is 5. Indexes of an unfinished save are
// included because their files may not exist yet.
int32_t SaveDataFile::GetCount() const {
    if (IsShipped()) return 0;
    int32_t count = 0;
    for (const Text& name : Storage().ListFiles()) count = std::max(count, FindIndex(name).value_or(-1) + 1);
    for (const auto& [indexes, payload] : ReadUnfinished())
        for (const int32_t index : indexes) count = std::max(count, index + 1);
    return count;
}

int32_t SaveDataFile::GetNextIndex() const {
    const int32_t index = GetCount();
    if (index >= MaxCount) throw IndexError("saves: all " + std::to_string(MaxCount) + " numbers are taken");
    return index;
}

int32_t SaveDataFile::AppendEmpty() const {
    if (IsShipped()) return -1;
    // Found before the unfinished save is completed, which is no danger to it: `GetCount` has
    // already included the indexes that will be written.
    const int32_t index = GetNextIndex();
    StorageToChange().WriteBytes(GetFileName(kind, index), Bytes(0));
    return index;
}

int32_t SaveDataFile::Append(const Bytes& payload) const {
    if (IsShipped()) return -1;
    const int32_t index = GetNextIndex();
    Save(index, payload);
    return index;
}

void SaveDataFile::DeleteLast() const {
    // Finishing first matters here: deleted before that, the last save could come back from the
    // unfinished one. Shipped files have a count of 0 and are left alone.
    if (const int32_t count = GetCount(); count > 0) StorageToChange().Delete(GetFileName(kind, count - 1));
}

void SaveDataFile::DeleteAll() const {
    if (IsShipped()) return;
    // Goes first, or the deleted saves would still load from it. There is no use in finishing it,
    // hence `Storage`.
    if (kind == 0) Storage().Delete(UnfinishedName);
    for (const Text& name : Storage().ListFiles())
        if (FindIndex(name)) Storage().Delete(name);
}

// Kind 0 and index 7 give "0007". With preset names, kind 1 takes the name from the list, and
// ".pack" is added unless it is there.
Text SaveDataFile::GetFileName(int32_t kind, int32_t index) {
    if (kind != 1 || presetNames.IsNull())
        return BoxedInt::ToText(kind) + TextTools::PadNumberLeft(index, 3, u'0');
    const Text& name = presetNames.Get(index);
    return name.EndsWith(ShippedEnding) ? name : name + ShippedEnding;
}

void SaveDataFile::InitDefaultStorage() {
    const StoragePaths& saves = defaultStorage.emplace(DataKind::Saves);
    // The player hears of a failure when nothing can be saved
    RunAndLogErrors<Error>([&] { saves.TidyUp(FormerName); });
}

void SaveDataFile::SetPresetNames(const Array<Text>& names) {
    // With null names it stays so, and kind 1 goes back to its numbered files. The names are
    // copied into a list of its own, which can then grow.
    presetNames = nullptr;
    if (names.IsNull()) return;
    presetNames = GenericList<Text>();
    for (const Text& name : names) presetNames.Add(name);
}

int32_t SaveDataFile::AddPresetName(const Text& name) {
    presetNames.Add(name);
    return presetNames.Size() - 1;
}

void SaveDataFile::SetPresetName(int32_t index, const Text& name) {
    // Once there is a list, `IsShipped` holds for all of kind 1, not just for this index.
    if (presetNames.IsNull()) presetNames = GenericList<Text>();
    if (index >= presetNames.Size()) presetNames.SetSize(index + 1);
    presetNames.SetElementAt(name, index);
}

Text SaveDataFile::GetPresetName(int32_t index) {
    return presetNames.IsNull() || index >= presetNames.Size() ? nullptr : presetNames.Get(index);
}

// Each payload goes in unscrambled and with its index, so leaving some out doesn't renumber the
// rest. Gaps are exported as empty payloads, and a damaged save ends the export with an exception.
Bytes SaveDataFile::ExportAll(std::span<const int32_t> excluded, BundleForm form) {
    const SaveDataFile saves(0);
    ByteArrayOutputStream output;
    const int32_t count = saves.GetCount();
    for (int32_t index = 0; index < count; ++index) {
        if (std::ranges::find(excluded, index) != excluded.end()) continue;
        BinarySerializer::WriteInt32(output, index);
        BinarySerializer::WriteByteArray(output, saves.Load(index));
    }

    const Bytes records = output.ToByteArray();
    ByteArrayOutputStream bundle;
    bundle.WriteByte(static_cast<int32_t>(form));
    bundle.WriteBytes(form == BundleForm::Packed ? HuffmanCodec::Compress(records) : records);
    return bundle.ToByteArray();
}

void SaveDataFile::ImportAll(const Bytes& bundle) {
    const SaveDataFile saves(0);
    std::map<int32_t, Bytes> payloads;
    int32_t count = saves.GetCount();
    for (const SavedRecord& record : ReadBundle(bundle)) {
        // Fills the gap up to a new index with empty saves. With 2 saves present, a record for 4
        // adds 2, 3 and 4, and the next line then gives 4 its payload. Of two records with the
        // same index the later wins.
        for (; count <= record.index; ++count) payloads[count] = Bytes(0);
        payloads[record.index] = record.payload;
    }
    std::vector<Record> records;
    // One index each, so `SaveTogether` empties no files beforehand.
    for (const auto& [index, payload] : payloads) records.push_back({{index}, payload});
    SaveTogether(records);
}

bool SaveDataFile::BackupsEnabled() {
    return GameConfig::BuildKind == 2 || GameConfig::BuildKind == 3;
}

// The addition goes before the ending: "0007" becomes "0007_bak", and "levels.pack" becomes
// "levels_bak.pack".
Text SaveDataFile::BackupName(int32_t kind, int32_t index) {
    const Text name = GetFileName(kind, index);
    const int32_t dot = name.LastIndexOf(u'.');
    const int32_t stem = dot < 0 ? name.Length() : dot;
    return name.Substring(0, stem) + u"_bak" + name.Substring(stem);
}

// Copies the stored bytes without unscrambling or checking them, so a damaged file is copied with
// its damage. When the source is missing or empty, the target stays untouched.
bool SaveDataFile::Copy(const Text& from, const Text& to) const {
    const Bytes bytes = StorageToChange().ReadBytes(from);
    if (bytes.IsNull() || bytes.Length() == 0) return false;
    Storage().WriteBytes(to, bytes);
    return true;
}

bool SaveDataFile::MakeBackup(int32_t kind, int32_t index) {
    return BackupsEnabled() && SaveDataFile(kind).Copy(GetFileName(kind, index), BackupName(kind, index));
}

bool SaveDataFile::BackupExists(int32_t kind, int32_t index) {
    return BackupsEnabled() && SaveDataFile(kind).Storage().Exists(BackupName(kind, index));
}

bool SaveDataFile::RestoreBackup(int32_t kind, int32_t index) {
    const SaveDataFile file(kind);
    const Text backup = BackupName(kind, index);
    if (!BackupsEnabled() || !file.Copy(backup, GetFileName(kind, index))) return false;
    // Only after the copy has succeeded; if writing throws, the backup is still there.
    file.Storage().Delete(backup);
    return true;
}

void SaveDataFile::MigrateFromPlatform() {
    const SaveDataFile saves(0);
    const StoragePaths& target = saves.Storage();
    for (const Text& name : PlatformFacade::ListPlatformFiles()) {
        // Four characters that make a number are the form `GetFileName` gives, such as "0007";
        // other files stay where they are.
        if (name.Length() != 4 || !ParseNumber(name.ToUtf8())) continue;
        const Bytes bytes = PlatformFacade::ReadPlatformFile(name);
        if (bytes.IsNull() || bytes.Length() == 0) continue;
        // A file that is already here wins. If it differs, the comparison below fails and the
        // platform keeps its own.
        if (!target.Exists(name)) target.WriteBytes(name, bytes);
        // The only copy may go only once there is another.
        const Bytes copy = target.ReadBytes(name);  // null while a recording keeps files as they are
        if (!copy.IsNull() && std::ranges::equal(copy, bytes)) PlatformFacade::DeletePlatformFile(name);
    }
}

}  // namespace vorel
