#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/files/Files.h"
#include "engine/program/Error.h"
#include "engine/program/Thread.h"
#include "tests/FaultyDisk.h"
#include "tests/TemporaryFolder.h"

namespace engine {
namespace {

using Path = Files::Path;
using Bytes = std::vector<uint8_t>;

int CountEntries(const Path& folder) {
    return static_cast<int>(std::distance(std::filesystem::directory_iterator(folder), {}));
}

TEST(Files, AFailedWriteLeavesTheOldFileOrTheNew) {
    const Bytes older(100'000, 'o');
    const Bytes newer(70'000, 'n');
    using Fault = FaultyDisk::Fault;
    for (const Fault fault : {Fault::Once, Fault::FromThenOn, Fault::ProcessEnds}) {
        const TemporaryFolder folder;
        const Path file = folder / "save";
        bool gotThrough = false;
        for (int call = 0; !gotThrough; ++call) {
            SCOPED_TRACE("fault " + std::to_string(static_cast<int>(fault)) + ", call " +
                         std::to_string(call));
            ASSERT_LT(call, 100);
            Files::Write(file, older);

            bool reported = false;
            {
                const FaultyDisk disk(fault, call);
                try {
                    Files::Write(file, newer);
                } catch (const IoError&) {
                    reported = true;
                }
                gotThrough = !disk.HasFailed();
            }

            EXPECT_EQ(reported, !gotThrough);
            const auto found = Files::Read(file);
            ASSERT_TRUE(found);
            EXPECT_TRUE(*found == newer || (reported && *found == older));
            EXPECT_EQ(Files::List(folder.Path()), std::vector<Path>{"save"});
        }
        EXPECT_EQ(CountEntries(folder.Path()), 1) << "files of writers that were cut off pile up";
    }
}

TEST(Files, ThreadsThatWriteTheSameFileDoNotMix) {
    const TemporaryFolder folder;
    const Path file = folder / "save";
    Files::Write(file, Bytes(5'000, 0));
    std::vector<Thread> writers;
    std::atomic<int> written = 0;
    for (uint8_t value = 1; value <= 4; ++value) {
        writers.emplace_back([&written, file, value] {
            for (int i = 0; i < 100; ++i, ++written) Files::Write(file, Bytes(5'000 + value, value));
        });
        writers.back().Start();
    }
    const auto oneStillRuns = [&] {
        return std::any_of(
            writers.begin(), writers.end(), [](const Thread& each) { return each.IsRunning(); });
    };
    int broken = 0;
    do {
        const Bytes found = Files::Read(file).value_or(Bytes());
        if (found.empty() || found != Bytes(5'000 + found[0], found[0])) ++broken;
    } while (oneStillRuns());
    for (Thread& each : writers) each.Join();
    EXPECT_EQ(broken, 0);
    EXPECT_EQ(written, 400);
    EXPECT_EQ(CountEntries(folder.Path()), 1);
}

/// Root may write everywhere: it becomes somebody else for as long as this lives.
class OrdinaryUser {
public:
    OrdinaryUser() : before(geteuid()) {
        if (before == 0 && seteuid(65534) != 0) throw std::runtime_error("Can't become an ordinary user");
    }
    ~OrdinaryUser() { EXPECT_EQ(seteuid(before), 0); }

private:
    const uid_t before;
};

TEST(Files, ErrorsNameTheFileAndTellRefusedAccessApart) {
    const TemporaryFolder folder;
    Files::Write(folder / "file", {});
    for (const char* name : {"folder", "locked"}) Files::CreateFolders(folder / name);
    std::filesystem::permissions(folder.Path(), std::filesystem::perms(0755));
    std::filesystem::permissions(folder / "locked", std::filesystem::perms(0555));
    const struct {
        const char* name;
        Path file;
        Path named;
        bool denied;
    } cases[] = {
        {"read-only folder", folder / "locked/save", folder / "locked/save", true},
        {"new folder in a read-only one", folder / "locked/new/save", folder / "locked/new", true},
        {"below a file", folder / "file/save", folder / "file", false},
        {"in place of a folder", folder / "folder", folder / "folder", false},
        {"no name", folder / "folder/", folder / "folder/", false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::optional<OrdinaryUser> user;
        if (c.denied) user.emplace();
        try {
            Files::Write(c.file, Bytes{1});
            ADD_FAILURE() << "written";
        } catch (const IoError& error) {
            EXPECT_EQ(dynamic_cast<const AccessDeniedError*>(&error) != nullptr, c.denied) << error.what();
            EXPECT_NE(std::string(error.what()).find(c.named.string() + ": "), std::string::npos)
                << error.what();
        }
    }
    EXPECT_EQ(CountEntries(folder.Path()), 3);
}

TEST(Files, TellsMissingFromEmpty) {
    const TemporaryFolder folder;
    Files::Write(folder / "empty", {});
    EXPECT_EQ(Files::Read(folder / "empty"), Bytes());
    EXPECT_EQ(Files::Size(folder / "empty"), 0u);
    EXPECT_TRUE(Files::IsFile(folder / "empty"));
    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);  // to wait for its other end would take forever
    for (const Path& missing :
         {folder / "missing", folder / "empty" / "below", folder.Path(), folder / "pipe"}) {
        SCOPED_TRACE(missing);
        EXPECT_EQ(Files::Read(missing), std::nullopt);
        EXPECT_EQ(Files::Size(missing), std::nullopt);
        EXPECT_FALSE(Files::IsFile(missing));
    }
}

TEST(Files, RefusesToReadWhatWouldFillTheMemory) {
    const TemporaryFolder folder;
    Files::Write(folder / "file", {});
    for (const uintmax_t size : {Files::MostBytes + 1, (size_t{1} << 32) + 5}) {
        std::filesystem::resize_file(folder / "file", size);
        EXPECT_THROW(Files::Read(folder / "file"), IoError) << size;
    }
}

TEST(Files, ListsAndDeletesATreeButNothingBehindALink) {
    const TemporaryFolder elsewhere;
    Files::Write(elsewhere / "kept", {});
    const TemporaryFolder folder;
    const Path tree = folder / "tree";
    for (const char* name : {"b", "a/deep/er", "a/c"}) Files::Write(tree / name, {});
    std::filesystem::create_directory_symlink(elsewhere.Path(), tree / "link");
    EXPECT_EQ(Files::List(tree), (std::vector<Path>{"a/c", "a/deep/er", "b"}));

    Files::DeleteFile(tree / "b");
    Files::DeleteFile(tree / "b");
    EXPECT_FALSE(Files::IsFile(tree / "b"));
    Files::DeleteTree(tree);
    EXPECT_FALSE(Files::IsFolder(tree));
    EXPECT_TRUE(Files::List(tree).empty());
    EXPECT_TRUE(Files::IsFile(elsewhere / "kept"));
}

}  // namespace
}  // namespace engine
