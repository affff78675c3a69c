/*
 * Checks that numbered saves survive full disks, ended processes, damaged bytes, parallel threads
 * and broken bundles. The tests build a TestStorage, change saves through SaveDataFile, and then
 * look at the outcome through the same class or at the raw files through StoragePaths. Faults come
 * from a hook or from a FaultyDisk that lives in a narrow block, so that most results are read on
 * a working disk. Loops over the failing call go on until a round meets no fault, and so adapt
 * when saving takes more or fewer disk calls. Key, hook, preset names and GameConfig outlive a
 * single test.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <future>
#include <map>
#include <set>

#include "engine/files/Files.h"
#include "engine/files/Resources.h"
#include "library/device/dialogs/MessageDialog.h"
#include "library/device/screens/LibraryScreen.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayOutputStream.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/InputRecordReplay.h"
#include "library/storage/files/PrefsStore.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"
#include "library/storage/records/BinarySerializer.h"
#include "library/storage/records/TypedRecord.h"
#include "tests/EnvironmentGuard.h"
#include "tests/FaultyDisk.h"
#include "tests/SourceFile.h"
#include "tests/TemporaryFolder.h"
#include "tests/TextBytes.h"
#include "tests/UnreadableFiles.h"

namespace vorel {
namespace {

/// A storage of its own for as long as it lives.
class TestStorage {
public:
    // The members are built before this body runs, so InitDefaultStorage already finds the
    // temporary folder. The bytes of the key have to stay as they are: the recorded file in
    // tests/saves/record can be read and reproduced only with the key it was scrambled with.
    TestStorage() {
        XorScrambler::PushKey({7, 1, 200});
        SaveDataFile::InitDefaultStorage();
    }
    // Key and preset names belong to the process and not to this object. Left in place, the key
    // would stay pushed and the names of one test would turn kind 1 into shipped files for the
    // next.
    ~TestStorage() {
        XorScrambler::PopKey();
        SaveDataFile::SetPresetNames(nullptr);
    }

    StoragePaths Files() const { return StoragePaths(DataKind::Saves); }

private:
    // The folder must be declared before the guard, because members are built in this order and
    // the guard takes its path from it.
    const TemporaryFolder folder;
    const EnvironmentGuard home{"XDG_DATA_HOME", folder.Path().c_str()};
};

// Compares the contents; arrays of different lengths are simply unequal.
bool Same(const Bytes& a, const Bytes& b) {
    return std::ranges::equal(a, b);
}

TEST(SaveDataFile, AFullDiskLeavesNoHalfChange) {
    const TestStorage storage;
    const SaveDataFile saves(0);
    saves.Append({1});
    saves.Append({2});
    // The bundle keeps {1} and {2}, while the saves move on to {3} and {4}. So each load below
    // tells whether the import took place.
    const Bytes bundle = SaveDataFile::ExportAll({}, BundleForm::Plain);
    saves.Save(0, {3});
    saves.Save(1, {4});

    const auto failWrite = [](int writesLeft) {
        // Exactly one write fails, the one that finds the counter at 0. With 2, the first two
        // writes pass, the third throws, and later ones pass again because the counter is then
        // negative. The counter sits behind a shared pointer so that copies of the hook count
        // together.
        engine::SetFileFault([writesLeft = std::make_shared<int>(writesLeft)](std::string_view call, auto&) {
            if (call == "write" && (*writesLeft)-- == 0) throw IoError("full");
        });
    };
    failWrite(0);
    EXPECT_THROW(SaveDataFile::ImportAll(bundle), IoError);
    EXPECT_TRUE(Same(saves.Load(0), {3}) && Same(saves.Load(1), {4}));
    // By the third write the import is already decided: the failure is not reported, and the loads
    // give the new contents even while the hook is still set.
    failWrite(2);
    SaveDataFile::ImportAll(bundle);
    EXPECT_TRUE(Same(saves.Load(0), {1}) && Same(saves.Load(1), {2}));
    engine::SetFileFault(nullptr);
    // What the import left open is finished without a fault, so that the counts below cover the
    // writes of Append alone.
    SaveDataFile::FinishSaving();
    failWrite(0);
    EXPECT_THROW(saves.Append({5}), IoError);
    failWrite(1);
    // The second write would fail here, so success shows that Append needs just one. The number 2
    // also shows that the failed attempt before it used up no number.
    EXPECT_EQ(saves.Append({5}), 2) << "it is one write, so nothing can stay half";
    engine::SetFileFault(nullptr);
}

TEST(SaveDataFile, StoresThePayloadScrambledBehindItsChecksum) {
    const TestStorage storage;
    const Bytes payload = {'1', '2', '3', '4', '5', '6', '7', '8', '9'};
    SaveDataFile::SaveData(0, 7, payload);
    EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 7), payload));
    // 17 is the 8 bytes in front plus the 9 bytes of payload.
    EXPECT_EQ(SaveDataFile(0).GetSize(7), 17);

    const Bytes stored = storage.Files().ReadBytes(u"0007");
    // Unscrambles the array in place. After that, the first four bytes are zero and the payload
    // starts at byte 8.
    XorScrambler::UnapplyDefault(stored);
    EXPECT_TRUE(Same(Bytes::Of(stored.Range(0, 4)), {0, 0, 0, 0}));
    EXPECT_TRUE(Same(Bytes::Of(stored.Range(8, 9)), payload));

    // An empty save and a missing one both load as zero bytes. Only the size tells them apart: 8
    // for the bare front part, -1 for no file.
    SaveDataFile::SaveData(0, 8, Bytes(0));
    EXPECT_EQ(SaveDataFile(0).GetSize(8), 8);
    EXPECT_EQ(SaveDataFile::LoadData(0, 8).Length(), 0);
    EXPECT_EQ(SaveDataFile::LoadData(0, 9).Length(), 0);
    EXPECT_EQ(SaveDataFile(0).GetSize(9), -1);
}

/// The file was written by the first version, and is never written anew: players have such files.
TEST(SaveDataFile, ReadsAndWritesTheFormOfTheFirstVersion) {
    const TestStorage storage;
    const Bytes old = Bytes::Of(ReadSourceFile("tests/saves/record"));
    // The bytes go in raw, past SaveDataFile, since they already have their front part and
    // scrambling.
    storage.Files().WriteBytes(u"0000", old);

    TypedRecord record;
    record.ReadFromBytes(SaveDataFile::LoadData(0, 0));
    EXPECT_EQ(record.Records()[0]->Ints()[0], 7);
    EXPECT_EQ(record.Ints()[1], -2);
    EXPECT_EQ(record.Longs()[0], -5'000'000'000);
    EXPECT_EQ(record.Texts()[0], Text(u"\u99C5"));
    EXPECT_TRUE(Same(record.ByteArrays()[0], {1, 2}));

    // Writing the record again must give the old file byte for byte, so the order of the fields,
    // the checksum and the scrambling are all held to the recorded form.
    SaveDataFile::SaveData(0, 1, record.ToBytes());
    EXPECT_TRUE(Same(storage.Files().ReadBytes(u"0001"), old));
}

TEST(SaveDataFile, RefusesDamagedFiles) {
    const TestStorage storage;
    SaveDataFile::SaveData(0, 0, {5, 6, 7});
    const Bytes whole = storage.Files().ReadBytes(u"0000");

    for (int32_t position = 0; position < whole.Length(); ++position) {
        SCOPED_TRACE(position);
        // The array can be changed even through a const Bytes, so a copy is needed to keep the
        // whole file for the next round.
        const Bytes changed = whole.Copy();
        // One flipped bit is enough at each position, the four zero bytes at the front included.
        changed[position] ^= 1;
        storage.Files().WriteBytes(u"0000", changed);
        EXPECT_THROW(SaveDataFile::LoadData(0, 0), ChecksumMismatchException);

        if (position == 0) continue;  // nothing at all is an empty save
        storage.Files().WriteBytes(u"0000", Bytes::Of(whole.Range(0, position)));
        EXPECT_THROW(SaveDataFile::LoadData(0, 0), ChecksumMismatchException);
    }
    // The intact file goes back first, so that only the different key can make the load fail.
    storage.Files().WriteBytes(u"0000", whole);
    EXPECT_THROW(SaveDataFile(0, nullptr, {1}).Load(0), ChecksumMismatchException);  // another key
}

TEST(SaveDataFile, AFailingDiskLeavesTheOldSaveOrTheNewOne) {
    const Bytes none(0), before = {1, 2, 3}, after(100'000);
    for (const Bytes& old : {none, before}) {
        for (const auto fault :
             {FaultyDisk::Fault::Once, FaultyDisk::Fault::FromThenOn, FaultyDisk::Fault::ProcessEnds}) {
            bool hasFailed = true;
            // Moves the fault one disk call further in each round and stops after the first round
            // in which the save ended before the fault was reached.
            for (int failingCall = 0; hasFailed; ++failingCall) {
                SCOPED_TRACE(testing::Message() << "fault " << static_cast<int>(fault) << " at call "
                                                << failingCall << " over " << old.Length() << " bytes");
                const TestStorage storage;
                // For the empty case no file is written at all; a missing file loads as zero
                // bytes, which equals the old contents.
                if (old != none) SaveDataFile::SaveData(0, 1, old);

                bool saved = true;
                {
                    // The block ends the fault before the load, which stands for the next look at
                    // the disk once it works again.
                    const FaultyDisk disk(fault, failingCall);
                    try {
                        SaveDataFile::SaveData(0, 1, after);
                    } catch (const Error&) {
                        saved = false;
                    }
                    hasFailed = disk.HasFailed();
                }
                const Bytes loaded = SaveDataFile::LoadData(0, 1);
                // The old contents are accepted only if the save reported an error. A save that
                // returned normally must have stored the new bytes.
                EXPECT_TRUE(Same(loaded, after) || (!saved && Same(loaded, old)));
                EXPECT_LE(SaveDataFile(0).GetCount(), 2);  // no remains count as saves
                // An error without a fault on the disk would be one that SaveData made up itself.
                EXPECT_TRUE(saved || hasFailed);
            }
        }
    }
}

TEST(SaveDataFile, SavesThatBelongTogetherAreAllOldOrAllNew) {
    // Each record pairs a list of save numbers with the bytes for them. Here 0 and 1 both go from
    // {1} to {2}, so a mixed state shows as two unequal loads.
    const SaveDataFile::Record changes[] = {{{0}, {2}}, {{1}, {2}}};
    bool wasDone = false;
    for (int call = 0; !wasDone; ++call) {
        SCOPED_TRACE(call);
        const TestStorage storage;
        const SaveDataFile saves(0);
        saves.Append({1});
        saves.Append({1});
        bool isSaved = true;
        {
            const FaultyDisk disk(FaultyDisk::Fault::ProcessEnds, call);
            try {
                SaveDataFile::SaveTogether(changes);
            } catch (const IoError&) {
                isSaved = false;
            }
            wasDone = !disk.HasFailed();
        }
        // This load comes before FinishSaving, so it must already see past a change that was
        // decided but not yet carried out.
        const Bytes first = saves.Load(0);
        EXPECT_TRUE(Same(first, saves.Load(1)));
        EXPECT_TRUE(Same(first, {2}) || !isSaved);

        // Save 1 gets newer bytes while the joint save may still be open. Finishing that one later
        // must not put {2} back over {3}, nor touch what save 0 was seen to hold.
        saves.Save(1, {3});
        SaveDataFile::FinishSaving();
        EXPECT_TRUE(Same(saves.Load(0), first) && Same(saves.Load(1), {3})) << "an older save came back";
        // Just the two numbered files may be listed; nothing of the joint save stays behind.
        EXPECT_EQ(storage.Files().ListFiles().Length(), 2);
    }
}

/// Two saves with a copy each: 0 with 2, and 1 with 3.
void SaveBoth(uint8_t mark) {
    // The bytes of a record go to all the numbers in its list, which keeps a save and its copy
    // alike.
    SaveDataFile::SaveTogether(
        std::array{SaveDataFile::Record{{0, 2}, {mark}}, SaveDataFile::Record{{1, 3}, {mark}}});
}

TEST(SaveDataFile, AnUnfinishedSaveGoesOverNothingThatThePlayerHasPutThere) {
    // Leaves the storage with {2} decided for all four saves but not fully written, and returns
    // the raw files as they were with {1}, by name, for the tests to put back.
    const auto leaveUnfinished = [](const TestStorage& storage) {
        SaveBoth(1);
        std::map<Text, Bytes> kept;
        for (const Text& name : storage.Files().ListFiles()) kept[name] = storage.Files().ReadBytes(name);
        // Unlike the hook in the first test, this one keeps failing: three writes pass and each
        // later one throws.
        engine::SetFileFault([writesLeft = std::make_shared<int>(3)](std::string_view call, auto&) {
            if (call == "write" && (*writesLeft)-- <= 0) throw IoError("full");
        });
        // Three writes are enough for the save to count as done, so SaveBoth returns without an
        // error and the loads below give {2}, although the numbered files could not all be
        // replaced.
        SaveBoth(2);
        EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 0), {2}) && Same(SaveDataFile::LoadData(0, 1), {2}));
        engine::SetFileFault(nullptr);
        return kept;
    };
    {
        const TestStorage storage;
        const auto kept = leaveUnfinished(storage);
        // Only save 0 is put back from outside. FinishSaving must leave that file alone and still
        // bring the other three to {2}.
        storage.Files().WriteBytes(u"0000", kept.at(u"0000"));  // the very one that was to be replaced
        SaveDataFile::FinishSaving();
        EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 0), {1}));
        for (const int32_t index : {1, 2, 3})
            EXPECT_TRUE(Same(SaveDataFile::LoadData(0, index), {2})) << index;
    }
    const TestStorage storage;
    // Now all four files are put back, so there is none left that the unfinished save may replace.
    // It stays on the disk instead of being dropped.
    for (const auto& [name, bytes] : leaveUnfinished(storage)) storage.Files().WriteBytes(name, bytes);
    SaveDataFile::FinishSaving();
    for (const int32_t index : {0, 1, 2, 3})
        EXPECT_TRUE(Same(SaveDataFile::LoadData(0, index), {1})) << index;
    EXPECT_TRUE(storage.Files().Exists(SaveDataFile::UnfinishedName)) << "the player may want it";
}

/// The marks of the whole games that the player can find, each in a folder of its own.
std::multiset<uint8_t> ListGames() {
    std::multiset<uint8_t> games;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(StoragePaths::GetDirectory(DataKind::Saves))) {
        const std::string name = entry.path().filename();
        EXPECT_FALSE(name.starts_with('.')) << name << " would stay for ever";
        if (!entry.is_directory()) continue;
        std::set<std::vector<uint8_t>> contents;
        // A missing file counts as empty contents. A folder with one of the two files therefore
        // gives two different entries and fails the check below, while a folder with neither gives
        // one empty entry.
        for (const char* file : {"0000", "0001"})
            contents.insert(engine::Files::Read(entry.path() / file).value_or(std::vector<uint8_t>()));
        EXPECT_EQ(contents.size(), 1u) << name << " holds parts of two games";
        const Bytes stored = Bytes::Of(*contents.begin());
        XorScrambler::UnapplyDefault(stored);
        // The payload is a single byte at the very end, so the last byte is the mark. A folder
        // without saves is entered as 0, which neither game uses.
        games.insert(stored.Length() > 0 ? stored[stored.Length() - 1] : 0);
    }
    return games;
}

TEST(SaveDataFile, AnotherGameTakesThePlaceOfAllOrOfNothing) {
    using enum FaultyDisk::Fault;
    constexpr uint8_t Old = 1, New = 2;
    // Stands for a start without a fault, as long as InitDefaultStorage makes fewer disk calls
    // than this.
    constexpr int NoFault = 1000;
    for (const auto fault : {Once, FromThenOn, ProcessEnds}) {
        bool wasDone = false;
        for (int call = 0; !wasDone; ++call) {
            for (const int callOfStart : {NoFault, 0, 1, 2, 3}) {
                SCOPED_TRACE(testing::Message() << "fault " << static_cast<int>(fault) << " at call " << call
                                                << ", at the next start at call " << callOfStart);
                const TestStorage storage;
                SaveBoth(Old);
                // A file that is no save. It gets new contents after the replacement, to show that
                // this does not disturb the start that follows.
                storage.Files().WriteBytes(u"notes.txt", {7});
                bool isReplaced = true;
                {
                    const FaultyDisk disk(fault, call);
                    try {
                        SaveDataFile::ReplaceAll(std::array<Bytes, 2>{Bytes{New}, Bytes{New}});
                    } catch (const IoError&) {
                        isReplaced = false;
                    }
                    wasDone = !disk.HasFailed();
                }
                const SaveDataFile saves(0);
                {
                    const FaultyDisk disk(FromThenOn, callOfStart);
                    // Plays the next start of the program, on a disk that may fail again while the
                    // replacement is being completed or undone.
                    SaveDataFile::InitDefaultStorage();
                }
                // Whatever this first load gives is settled: the start on a working disk below
                // must come to the same game.
                const Bytes present = saves.Load(0);
                EXPECT_TRUE(Same(present, {New}) || (!isReplaced && Same(present, {Old})));
                storage.Files().WriteBytes(u"notes.txt", {8});  // the program goes on

                SaveDataFile::InitDefaultStorage();
                for (const int32_t index : {0, 1}) EXPECT_TRUE(Same(saves.Load(index), present));
                const std::multiset<uint8_t> games = ListGames();
                // The old game must be found exactly once, either as the present one or set aside
                // in a folder of its own. The new one is required only if it is present.
                EXPECT_EQ(games.count(Old), 1u);
                EXPECT_TRUE(Same(present, {Old}) || games.count(New) == 1);
            }
        }
    }
}

TEST(SaveDataFile, WritesNothingWhileAnUnfinishedSaveCannotBeRead) {
    const TestStorage storage;
    const SaveDataFile saves(0);
    saves.Save(0, {1});
    {
        // The 5 depends on how many disk calls SaveTogether makes before it reaches the numbered
        // file. If that changes, the number has to change here and in the next two tests.
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 5);  // the numbered file gets no room
        SaveDataFile::SaveTogether(std::array{SaveDataFile::Record{{0}, {2}}});
        // If the fault was never reached, no unfinished save exists and the rest would prove
        // nothing.
        ASSERT_TRUE(disk.HasFailed());
    }
    {
        const UnreadableFiles fault(
            {StoragePaths::GetDirectory(DataKind::Saves) / "s_" / SaveDataFile::UnfinishedName.ToUtf8()});
        // The numbered file still holds {1}. Returning it would hide that {2} has been saved, so
        // the load has to raise an error.
        EXPECT_THROW(saves.Load(0), IoError) << "an older save";
        EXPECT_THROW(saves.Save(0, {3}), IoError);
    }
    // Once the file can be read again, {2} is there and the refused {3} has left no trace.
    EXPECT_TRUE(Same(saves.Load(0), {2}));
}

TEST(SaveDataFile, DeletesAnUnfinishedSaveWithTheOthers) {
    const TestStorage storage;
    const SaveDataFile saves(0);
    storage.Files().WriteBytes(u"0000", {});
    {
        const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 5);  // the numbered file gets no room
        SaveDataFile::SaveTogether(std::array{SaveDataFile::Record{{0}, {2}}});
        ASSERT_TRUE(disk.HasFailed());
    }
    ASSERT_TRUE(Same(saves.Load(0), {2}));
    // If the unfinished save outlived this call, the load below would bring back {2}.
    saves.DeleteAll();
    EXPECT_EQ(saves.Load(0).Length(), 0);
}

TEST(SaveDataFile, NoChangeTakesTheNumberOfAnUnfinishedSave) {
    // Each change meets saves 0 and 1 that exist only in the unfinished save. The counts follow
    // from that: appending gives number 2 and a count of 3, and deleting the last removes 1 and
    // leaves a count of 1.
    const struct {
        const char* name;
        std::function<void(const SaveDataFile&)> change;
        int32_t countAfter;
    } cases[] = {
        {"append", [](const SaveDataFile& saves) { EXPECT_EQ(saves.Append({9}), 2); }, 3},
        {"append an empty one", [](const SaveDataFile& saves) { EXPECT_EQ(saves.AppendEmpty(), 2); }, 3},
        {"delete the last", [](const SaveDataFile& saves) { saves.DeleteLast(); }, 1},
        {"import behind a gap",
         [](const SaveDataFile&) {
             // A plain bundle: form 0, then number 3, length 1 and the byte 9, with both numbers
             // as four bytes, highest first. Save 2 stays a gap, so the count is 4.
             SaveDataFile::ImportAll({0, 0, 0, 0, 3, 0, 0, 0, 1, 9});
         },
         4},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const TestStorage storage;
        const SaveDataFile saves(0);
        storage.Files().WriteBytes(u"notes.txt", {});  // makes the folder
        {
            const FaultyDisk disk(FaultyDisk::Fault::FromThenOn, 5);  // the numbered files get no room
            const SaveDataFile::Record records[] = {{{0}, {2}}, {{1}, {3}}};
            SaveDataFile::SaveTogether(records);
            ASSERT_TRUE(disk.HasFailed());
        }
        c.change(saves);
        EXPECT_TRUE(Same(saves.Load(0), {2}));
        EXPECT_EQ(saves.GetCount(), c.countAfter);
    }
}

TEST(SaveDataFile, ThreadsCanSaveAndLoadTheSameFile) {
    const TestStorage storage;
    SaveDataFile::SaveData(0, 0, {1});
    const auto work = [](uint8_t mark) {
        // 1000 bytes for one thread and 20000 for the other, so a mixture of both would differ in
        // length as well as in contents.
        const Bytes own(mark * 1000);
        std::ranges::fill(own, mark);
        for (int round = 0; round < 100; ++round) {
            SaveDataFile::SaveData(0, 0, own);
            SaveDataFile::LoadData(0, 0);  // raises what is neither thread's
        }
    };
    auto first = std::async(std::launch::async, work, uint8_t{1});
    auto second = std::async(std::launch::async, work, uint8_t{20});
    // An error raised in a thread is kept in its future and thrown here, where it fails the test.
    first.get();
    second.get();
    EXPECT_EQ(SaveDataFile(0).GetCount(), 1);
}

TEST(SaveDataFile, CountsAndDeletesOnlyItsOwnKind) {
    const TestStorage storage;
    // A save is named by one digit for its kind and three for its number. The last three names do
    // not fit that and must not be counted.
    for (const Text& name :
         Array<Text>{u"0000", u"0001", u"0005", u"1003", u"0009_bak", u"0x08", u"notes.txt"})
        storage.Files().WriteBytes(name, {1});
    SaveDataFile(0, u"copies").Save(30, {1});
    const SaveDataFile saves(0), packs(1);
    // The count is the highest number plus one, gaps included: 0005 gives 6 and 1003 gives 4.
    EXPECT_EQ(saves.GetCount(), 6);
    EXPECT_EQ(packs.GetCount(), 4);
    // The new save goes behind the highest number and not into the gap at 2; deleting the last one
    // then brings the count back to 6.
    EXPECT_EQ(saves.Append({8}), 6);
    saves.DeleteLast();
    EXPECT_EQ(saves.GetCount(), 6);

    packs.DeleteAll();
    EXPECT_EQ(packs.GetCount(), 0);
    EXPECT_EQ(saves.GetCount(), 6);
    saves.DeleteAll();
    EXPECT_EQ(saves.GetCount(), 0);
    EXPECT_TRUE(storage.Files().Exists(u"notes.txt"));
    EXPECT_EQ(SaveDataFile(0, u"copies").GetCount(), 31);

    // 999 is the last number that three digits can hold, so there is no place behind it.
    saves.Save(999, {1});
    EXPECT_THROW(saves.Append({1}), IndexError);
}

TEST(SaveDataFile, ImportsWhatItExported) {
    const TestStorage storage;
    for (uint8_t index = 0; index < 4; ++index) SaveDataFile::SaveData(0, index, {index, 9});
    for (const BundleForm form : {BundleForm::Plain, BundleForm::Packed}) {
        // The list names the saves to leave out. So 1 and 3 come back, and the count is 4 although
        // 0 and 2 are missing.
        const Bytes bundle = SaveDataFile::ExportAll(std::array{0, 2}, form);
        SaveDataFile(0).DeleteAll();
        SaveDataFile::ImportAll(bundle);
        EXPECT_EQ(SaveDataFile(0).GetCount(), 4);
        EXPECT_EQ(SaveDataFile::LoadData(0, 2).Length(), 0);
        EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 3), {3, 9}));
    }
    // With 0, 1 and 2 left out, the bundle is form 0, number 3, length 2 and the bytes 3 and 9.
    EXPECT_TRUE(Same(SaveDataFile::ExportAll(std::array{0, 1, 2}, BundleForm::Plain),
                     {0, 0, 0, 0, 3, 0, 0, 0, 2, 3, 9}));
}

TEST(SaveDataFile, ADamagedBundleChangesNothing) {
    const TestStorage storage;
    SaveDataFile::SaveData(0, 0, {5});
    // In the middle three bundles the first save is sound and would put 77 at number 0. An import
    // that wrote while it read would therefore lose the {5}. The number too high is 3 * 256 + 232
    // = 1000, and the length of four 255s is -1, which stands for null.
    const struct {
        const char* name;
        Bytes bundle;
    } cases[] = {
        {"nothing", Bytes(0)},
        {"cut off in the second save", {0, 0, 0, 0, 0, 0, 0, 0, 1, 77, 0, 0, 0, 1, 0, 0}},
        {"second index too high", {0, 0, 0, 0, 0, 0, 0, 0, 1, 77, 0, 0, 3, 232, 0, 0, 0, 0}},
        {"second save is null", {0, 0, 0, 0, 0, 0, 0, 0, 1, 77, 0, 0, 0, 1, 255, 255, 255, 255}},
        {"damaged packing", {1, 255, 255, 255, 255}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_THROW(SaveDataFile::ImportAll(c.bundle), Error);
        EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 0), {5}));
    }
}

TEST(SaveDataFile, AnImportEndsWhileNoFilesAreWritten) {
    const TestStorage storage;
    // Both settings are shared by the whole process and are put back at the end, after the last
    // Init, so that later tests find them as before.
    const bool developmentMode = GameConfig::DevelopmentMode, debugOption = GameConfig::DebugLanguageLabel;
    PrefsStore::SetString(u"recorder.record", u"on");
    InputRecordReplay::Init();
    InputRecordReplay::OnScreenPushed(typeid(LibraryScreen));

    // The call has to return although nothing is stored while input is being recorded; the count
    // of 0 shows that save 1 was not written.
    SaveDataFile::ImportAll({0, 0, 0, 0, 2, 0, 0, 0, 1, 77});
    EXPECT_EQ(SaveDataFile(0).GetCount(), 0);

    // The key has to go before Init runs again, or recording would be switched on once more.
    PrefsStore::DeleteKey(u"recorder.record");
    InputRecordReplay::Init();
    GameConfig::DevelopmentMode = developmentMode;
    GameConfig::DebugLanguageLabel = debugOption;
}

/// Each file holds the one byte 7.
Bytes MakeTestData(const std::vector<Text>& names) {
    ByteArrayOutputStream output;
    // The layout is the four letters, the number of files, and then a name and a byte array for
    // each.
    output.WriteBytes(ToBytes("TEST"));
    BinarySerializer::WriteInt32(output, static_cast<int32_t>(names.size()));
    for (const Text& name : names) {
        BinarySerializer::WriteString(output, name);
        BinarySerializer::WriteByteArray(output, {7});
    }
    return output.ToByteArray();
}

TEST(SaveDataFile, InstallsTestDataWholeAndOnlyInItsOwnFolder) {
    const TestStorage storage;
    // The bad name comes second, behind a sound one. The count of 0 further down shows that 0000
    // was not written before the bad name was found.
    for (const Text& name : Array<Text>{u"../0001", u"a/b", u"a\\b", u"c:0001", u"..", u"."})
        EXPECT_THROW(SaveDataFile::InstallTestData(MakeTestData({u"0000", name})), FormatError) << name;
    const Bytes sound = MakeTestData({u"0000", u"", u"0003"});
    // Cuts the data at each possible length, the empty one included.
    for (int32_t length = 0; length < sound.Length(); ++length)
        EXPECT_THROW(SaveDataFile::InstallTestData(Bytes::Of(sound.Range(0, length))), Error) << length;
    EXPECT_EQ(SaveDataFile(0).GetCount(), 0);

    // Three entries give two files, as the one with the empty name is passed over.
    SaveDataFile::InstallTestData(sound);
    EXPECT_EQ(storage.Files().ListFiles().Length(), 2);
    EXPECT_TRUE(Same(storage.Files().ReadBytes(u"0003"), {7}));
}

TEST(SaveDataFile, OffersTestDataOnceAndNeverOnADesktop) {
    const TestStorage storage;
    const TemporaryFolder content;
    engine::Files::Write(content / "test-data.bin", MakeTestData({u"0000"}).Span());
    const EnvironmentGuard folder("CONCOURSE_CONTENT", content.Path().c_str());
    // Has to follow the guard, so that the resources are looked up in the folder that was just
    // filled.
    engine::Resources::Refresh();
    const bool developmentMode = GameConfig::DevelopmentMode.exchange(true);
    const auto isOffered = [](int32_t kind) {
        // The braces matter: with parentheses this line would declare a variable called kind
        // instead of building an object.
        SaveDataFile{kind};
        const bool isShown = MessageDialog::GetCurrent() != nullptr;
        // Removes the dialog, so that the next check does not see the one from this check.
        MessageDialog::Drop();
        return isShown;
    };

    // The refusal on a desktop and the one for kind 1 must not use up the single offer, which kind
    // 0 still gets below.
    EXPECT_FALSE(isOffered(0));
    GameConfig::DesktopMode = false;
    EXPECT_FALSE(isOffered(1));
    EXPECT_TRUE(isOffered(0));
    EXPECT_FALSE(isOffered(0));

    GameConfig::DesktopMode = true;
    GameConfig::DevelopmentMode = developmentMode;
}

TEST(SaveDataFile, ShippedFilesStandForKind1) {
    const TestStorage storage;
    const TemporaryFolder content;
    engine::Files::Write(content / "master.pack", std::vector<uint8_t>{4, 2});
    const EnvironmentGuard folder("CONCOURSE_CONTENT", content.Path().c_str());
    engine::Resources::Refresh();

    // The name is given without its ending and still finds master.pack.
    SaveDataFile::SetPresetNames({u"master"});
    EXPECT_EQ(SaveDataFile::AddPresetName(u"missing.pack"), 1);
    // Shipped files are handed over as they are: these two bytes would be too short for the 8
    // bytes in front of a stored save.
    EXPECT_TRUE(Same(SaveDataFile::LoadData(1, 0), {4, 2}));
    // A listed name without a file loads as null, whereas a number behind the list is an error.
    EXPECT_TRUE(SaveDataFile::LoadData(1, 1).IsNull());
    EXPECT_THROW(SaveDataFile::LoadData(1, 2), IndexError);

    // Saving, appending and deleting leave shipped files alone and raise no error. Only the -1
    // from Append tells the caller, and no numbered file appears in the storage.
    SaveDataFile::SaveData(1, 0, {1});
    EXPECT_EQ(SaveDataFile(1).Append({1}), -1);
    SaveDataFile(1).DeleteAll();
    EXPECT_TRUE(Same(SaveDataFile::LoadData(1, 0), {4, 2}));
    EXPECT_EQ(storage.Files().ListFiles().Length(), 0);
}

TEST(SaveDataFile, RestoresABackupOnce) {
    const TestStorage storage;
    SaveDataFile::SaveData(0, 3, {1});
    // With the build kind in force here no backup is made, and the return value says so.
    EXPECT_FALSE(SaveDataFile::MakeBackup(0, 3));

    GameConfig::BuildKind = 2;
    EXPECT_TRUE(SaveDataFile::MakeBackup(0, 3));
    SaveDataFile::SaveData(0, 3, {2});
    // Restoring brings {1} back over {2} and uses up the backup, so the second attempt finds none
    // and returns false.
    EXPECT_TRUE(SaveDataFile::RestoreBackup(0, 3));
    EXPECT_TRUE(Same(SaveDataFile::LoadData(0, 3), {1}));
    EXPECT_FALSE(SaveDataFile::BackupExists(0, 3));
    EXPECT_FALSE(SaveDataFile::RestoreBackup(0, 3));
}

}  // namespace
}  // namespace vorel
