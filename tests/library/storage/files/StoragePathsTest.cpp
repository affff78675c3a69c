/*
 * Checks how StoragePaths reads, writes, lists and deletes files in its different kinds of
 * storage. The fixture points the data folder at a temporary one, and each test then works through
 * StoragePaths and in places looks at the real folder beside it. File faults and GameConfig flags
 * are shared by the process, so the tests that set them also set them back.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <limits>
#include <vector>

#include "engine/files/Files.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/program/LibraryException.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/StoragePaths.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"

namespace vorel {
namespace {

class StoragePathsTest : public testing::Test {
protected:
    // Copies the names into a vector, which the checks can compare as a whole.
    static std::vector<Text> Names(const StoragePaths& storage) {
        const Array<Text> names = storage.ListFiles();
        return {names.begin(), names.end()};
    }

    // Declared before the guard, which takes its path from it.
    const TemporaryFolder data;
    const EnvironmentGuard home{"XDG_DATA_HOME", data.Path().c_str()};
};

TEST_F(StoragePathsTest, KeepsFilesAndFoldersOnDiskAndInMemory) {
    for (const DataKind kind : {DataKind::UserFiles, DataKind::Memory, DataKind::Saves}) {
        SCOPED_TRACE(static_cast<int32_t>(kind));
        const StoragePaths storage(kind);
        EXPECT_TRUE(storage.ReadBytes(u"a/b/file").IsNull());
        EXPECT_EQ(storage.GetSize(u"a/b/file"), -1);

        storage.WriteBytes(u"a/b/file", {1, 2, 3});
        // The second contents are shorter, so the size of 2 below shows that nothing of the first
        // three bytes remains.
        storage.WriteBytes(u"a/b/file", {4, 5});
        // Null is written as an empty file, which has size 0 and not the -1 of a missing one.
        storage.WriteBytes(u"駅", nullptr);
        EXPECT_EQ(Names(storage), (std::vector<Text>{u"a/b/file", u"駅"}));
        storage.ReadBytes(u"a/b/file")[0] = 9;  // readers unscramble in place
        EXPECT_TRUE(std::ranges::equal(storage.ReadBytes(u"a/b/file"), Bytes{4, 5}));
        EXPECT_EQ(storage.GetSize(u"a/b/file"), 2);
        EXPECT_EQ(storage.GetSize(u"駅"), 0);

        storage.Delete(u"a/b/file");
        // Deleting a file that is already gone must pass without an error.
        storage.Delete(u"a/b/file");
        storage.Delete(u"駅");
        EXPECT_EQ(Names(storage), std::vector<Text>());
    }
}

TEST_F(StoragePathsTest, DeletesAFolderOnlyByItsOwnName) {
    const StoragePaths storage(DataKind::UserFiles);
    // The slash at the end makes this a folder and not a file.
    storage.WriteBytes(u"export/", nullptr);
    EXPECT_TRUE(storage.Exists(u"export/"));
    storage.WriteBytes(u"export/page", {1});
    storage.WriteBytes(u"kept", {1});

    // None of these names may delete anything: the empty name and the slash could mean the whole
    // storage, and the last one lacks the slash that marks a folder.
    for (const Text& name : {Text(u""), Text(u"/"), Text(u"export")}) storage.Delete(name);
    EXPECT_EQ(Names(storage).size(), 2u);
    storage.Delete(u"export/");
    EXPECT_EQ(Names(storage), std::vector<Text>{u"kept"});
    EXPECT_FALSE(storage.Exists(u"export/"));
}

TEST_F(StoragePathsTest, TakesNoHugeFileForASmallOne) {
    const StoragePaths storage(DataKind::Saves);
    storage.WriteBytes(u"file", {1});
    // Cut to 32 bits, this length would be 5 and the file would pass for a tiny one. Instead the
    // size stops at the highest int32_t, and reading is refused.
    std::filesystem::resize_file(data.Path() / engine::Files::List(data.Path()).at(0), (1ull << 32) + 5);
    EXPECT_EQ(storage.GetSize(u"file"), std::numeric_limits<int32_t>::max());
    EXPECT_THROW(storage.ReadBytes(u"file"), IoError);
}

TEST_F(StoragePathsTest, KeepsStoragesApart) {
    // The two dots must not lead out of the saves: the file is found below concourse/saves, yet
    // the main storage does not list it.
    const StoragePaths main(DataKind::Saves), sub(DataKind::Saves, u"../sub/"), user(DataKind::UserFiles);
    sub.WriteBytes(u"file", {1});
    EXPECT_TRUE(Names(main).empty());
    EXPECT_TRUE(Names(user).empty());
    EXPECT_EQ(engine::Files::List(data / "concourse/saves").size(), 1u);

    // While this flag is set, what is written as a save lands among the user files. The check
    // after the reset shows that the saves did not receive it.
    GameConfig::SteamEnabled = true;
    StoragePaths::WriteAllBytes(DataKind::Saves, u"file", {1});
    EXPECT_TRUE(StoragePaths::FileExists(DataKind::UserFiles, u"file"));
    GameConfig::SteamEnabled = false;
    EXPECT_FALSE(main.Exists(u"file"));
}

TEST_F(StoragePathsTest, TellsRefusedAccessFromOtherFailures) {
    const StoragePaths storage(DataKind::Saves);
    // Refused access becomes an error type of its own, whereas the full disk below stays a plain
    // IoError.
    engine::SetFileFault([](auto, auto&) { throw AccessDeniedError("no permission"); });
    EXPECT_THROW(storage.WriteBytes(u"file", {1}), StorageFileError);
    engine::SetFileFault([](auto, auto&) { throw IoError("disk full"); });
    EXPECT_THROW(storage.WriteBytes(u"file", {1}), IoError);
    engine::SetFileFault(nullptr);
}

TEST_F(StoragePathsTest, KnowsShortFileNames) {
    // Eight characters, a dot and three more are the limit. Nothing behind the dot is allowed,
    // nothing in front of it is not.
    for (const Text& name : {Text(u"a"), Text(u"12345678.txt"), Text(u"a.b."), Text(u"a.")})
        EXPECT_TRUE(StoragePaths::IsShortFileName(name)) << name;
    for (const Text& name : {Text(u""), Text(u".txt"), Text(u"123456789"), Text(u"a.text")})
        EXPECT_FALSE(StoragePaths::IsShortFileName(name)) << name;
}

}  // namespace
}  // namespace vorel
