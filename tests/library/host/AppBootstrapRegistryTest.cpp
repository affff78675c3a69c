/*
 * Checks a registry that runs several titles in one process, one after another, and moves saves
 * between them. The fixture's titles differ in name and key alone and share one function, play,
 * which a title calls in its first frame; booting from inside it leads to the next title. Saves
 * take another road, through the plugin, with no application running. Prefix, key and settings are
 * static, so the tests also check that they are put back.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <string>
#include <utility>

#include "engine/files/Folders.h"
#include "engine/files/Resources.h"
#include "engine/program/Clock.h"
#include "engine/program/Thread.h"
#include "library/device/screens/ScreenStack.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/host/AppBootstrapRegistry.h"
#include "library/host/AppHost.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/packing/XorScrambler.h"
#include "tests/EnvironmentGuard.h"
#include "tests/TemporaryFolder.h"
#include "tests/TextBytes.h"

namespace vorel {
namespace {

/// Does one thing in its first frame, and ends in its second.
class BriefTitle : public AppHost {
public:
    explicit BriefTitle(std::function<void()> deed) : deed(std::move(deed)) {}
    void OnAppStart() override { stack.Push(MakeRef<LibraryScreen>(1)); }
    // std::exchange empties deed before it runs, so the next frame takes the other branch even if
    // the deed boots another title.
    void OnFrame() override { deed ? std::exchange(deed, nullptr)() : BeginExit(); }
    void ShowMessage(const std::string& message) override { ADD_FAILURE() << message; }

private:
    std::function<void()> deed;
    ScreenStack stack;
};

/// Saves what it is called with.
class SavingPlugin : public TitlePlugin {
public:
    explicit SavingPlugin(uint8_t key) : key(key) {}
    Bytes GetKey() override { return {key}; }
    Answer Call(const std::any& argument) override {
        // The cast throws for an argument that isn't a std::string, before anything is appended.
        return {{Text(u"index"), SaveDataFile(0).Append(ToBytes(std::any_cast<std::string>(argument)))}};
    }

private:
    uint8_t key;
};

class Titles : public testing::Test {
protected:
    Titles() {
        GameConfig::BuildKind = 0;  // no logo
        SaveDataFile::InitDefaultStorage();
    }
    ~Titles() override {
        MainThreadInvoker::Restore();
        engine::Thread::Restore();
    }

    TitleModule MakeTitle(const Text& name, uint8_t key) {
        // play is read when the title runs, not here, so a test may set it after the registry is
        // built; it must be set before Run.
        return {.name = name,
                .makeApplication = [this] { return std::make_unique<BriefTitle>([this] { play(); }); },
                .makePlugin = [key] { return std::make_unique<SavingPlugin>(key); },
                .statics = {StaticField(&visitors), StaticField(&platforms)}};
    }
    static std::vector<uint8_t> ValuesOf(const Bytes& bytes) { return {bytes.begin(), bytes.end()}; }

    // Members are built in this order and destroyed in reverse: the folder must outlive the
    // variable that names it, and the registry comes last because its titles point to this
    // fixture's fields.
    const TitleStorageGuard storageOfOtherTests{u""};
    const TemporaryFolder folder;
    const EnvironmentGuard data{"XDG_DATA_HOME", folder.Path().c_str()};
    std::function<void()> play;
    int visitors = 0;
    Array<Array<int32_t>> platforms = {Array<int32_t>{7}};
    AppBootstrapRegistry registry{{MakeTitle(u"home", 1), MakeTitle(u"tram", 2), MakeTitle(u"ferry", 3)}};
};

TEST_F(Titles, TakeTurnsAndStartAfresh) {
    const TemporaryFolder content;  // a guest's files lie behind its prefix
    std::filesystem::create_directory(content / "tram");
    // Both folders get links to each shipped file: the default title looks in the first, "tram" in
    // the second.
    for (const auto& file : std::filesystem::directory_iterator(engine::Folders::Shipped()))
        for (const std::filesystem::path& place : {content.Path(), content / "tram"})
            std::filesystem::create_symlink(file.path(), place / file.path().filename());
    const EnvironmentGuard shipped("CONCOURSE_CONTENT", content.Path().c_str());
    engine::Resources::Refresh();

    GameConfig::TitlesStartFresh = true;
    GameConfig::VersionCheckEnabled = true;
    EXPECT_THROW(registry.Boot(u"tram", 0), Error) << "nothing runs";
    std::string road;
    int turn = 0;
    // Turn 0 is home, turn 1 tram, turn 2 home again. The last Boot changes nothing, so that title
    // ends in its second frame and Run returns.
    play = [&] {
        road += (registry.GetTitleModule().name + u":" + GameConfig::KeyPrefix + u" ").ToUtf8();
        if (turn == 0) {
            EXPECT_THROW(registry.Boot(u"zeppelin", 0), Error);
            registry.Boot(u"tram", AppBootstrapRegistry::ShowsButtonBar, 42);
        } else if (turn == 1) {
            EXPECT_EQ(std::any_cast<int>(registry.GetBootArgument()), 42);
            EXPECT_TRUE(GameConfig::ButtonBarShown);
            EXPECT_FALSE(GameConfig::VersionCheckEnabled);
            visitors = 5;
            // The change lies inside the nested array, which must also come back to 7.
            platforms[0][0] = 8;
            registry.Boot(nullptr, 0);
        } else {
            EXPECT_EQ(registry.GetBootFlags(), AppBootstrapRegistry::BackToDefault);
            registry.Boot(nullptr, 0);  // it runs already
        }
        ++turn;
    };

    const engine::ManualClock clock(1'000'000);
    engine::Application application({.visible = false});
    registry.Run(application);
    EXPECT_EQ(road, "home: tram:tram/ home: ");
    EXPECT_EQ(visitors, 0);
    EXPECT_EQ(platforms[0][0], 7);
}

TEST_F(Titles, SavesTravelFromOneToAnother) {
    EXPECT_EQ(ValuesOf(registry.ExportSaves(u"tram")), std::vector<uint8_t>(4, 0));
    registry.CallTitle(u"tram", std::string("a"));
    EXPECT_EQ(std::any_cast<int32_t>(registry.CallTitle(u"tram", std::string("bc"))->at(u"index")), 1);
    const Bytes exported = registry.ExportSaves(u"tram");
    // Four bytes with the highest first give the count, then each save follows as its length and
    // its bytes: 4 + 4 + 1 + 4 + 2 = 15.
    EXPECT_EQ(ValuesOf(exported), (std::vector<uint8_t>{0, 0, 0, 2, 0, 0, 0, 1, 'a', 0, 0, 0, 2, 'b', 'c'}));

    // 14 bytes cut off the "c". The "a" before it is complete, yet it may not stay in ferry
    // either.
    EXPECT_THROW(registry.ImportSaves(u"ferry", Bytes::Of(exported.Span().first(14))), Error);
    EXPECT_EQ(registry.ExportSaves(u"ferry").Length(), 4) << "nothing of what is cut off";
    registry.ImportSaves(u"ferry", exported);
    EXPECT_EQ(ValuesOf(registry.ExportSaves(u"ferry")), ValuesOf(exported));
    // The import writes with ferry's key 3, though the saves came from tram with key 2.
    EXPECT_EQ(ValuesOf(SaveDataFile(0, u"ferry", Bytes{3}).Load(0)), std::vector<uint8_t>{'a'});
    EXPECT_EQ(SaveDataFile(0).GetCount(), 0) << "the default title has its own";
    EXPECT_TRUE(registry.ExportSaves(u"zeppelin").IsNull());
}

TEST_F(Titles, AFailedCallLeavesStorageAndKeyAsTheyWere) {
    const Bytes key = XorScrambler::GetKey();
    EXPECT_THROW(registry.CallTitle(u"tram", 5), std::bad_any_cast);
    EXPECT_EQ(GameConfig::KeyPrefix, u"");
    EXPECT_EQ(XorScrambler::GetKey(), key);

    const TitleStorageGuard guest(u"tram/");
    EXPECT_EQ(registry.RunInDefaultContext([](HostService*) { return GameConfig::KeyPrefix; }), u"");
    EXPECT_EQ(GameConfig::KeyPrefix, u"tram/");
}

TEST_F(Titles, KeepTheFirstKeyThatTheyAreGiven) {
    registry.CallTitle(u"tram", std::string("a"));
    // No key has been set for tram so far, although its plugin saved with 2, so 9 is taken and the
    // later 2 ignored. ferry gets 3 from its plugin.
    registry.SetTitleKeyIfAbsent(u"tram", {9});
    registry.SetTitleKeyIfAbsent(u"tram", {2});
    EXPECT_TRUE(registry.EnsureTitleKey(u"tram") && registry.EnsureTitleKey(u"ferry"));
    EXPECT_FALSE(registry.EnsureTitleKey(u"zeppelin"));
    EXPECT_EQ(registry.FindTitleOfKey({9}), u"tram");
    EXPECT_EQ(registry.FindTitleOfKey({3}), u"ferry");
    EXPECT_TRUE(registry.FindTitleOfKey({2}).IsNull());
    EXPECT_THROW(registry.ExportSaves(u"tram"), ChecksumMismatchException) << "it was saved with another";
}

}  // namespace
}  // namespace vorel
