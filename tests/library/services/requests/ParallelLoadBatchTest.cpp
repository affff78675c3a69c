#include <gtest/gtest.h>

#include <atomic>
#include <string>

#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/images/ImagePack.h"
#include "library/services/requests/ParallelLoadBatch.h"
#include "library/storage/files/SaveDataFile.h"
#include "tests/MainThreadGuard.h"

namespace vorel {
namespace {

TEST(ParallelLoadBatch, RunsAgainOnlyWhatFailed) {
    const MainThreadGuard mainThread;
    std::atomic<int> loads = 0, failures = 0;
    const auto load = [&](const Text&) {
        MainThreadInvoker::Run([&] { ++loads; });
    };  // as loading pictures does

    ParallelLoadBatch batch;
    EXPECT_EQ(batch.GetProgressPercent(), 100);
    batch.AddCallback(load, u"a");
    batch.AddCallback(
        [&](const Text& name) {
            ++failures;
            EXPECT_EQ(name, u"b");
            throw IoError("b is missing");
        },
        u"b");
    batch.AddCallback([](const Text&) { throw FormatError("replaced before it ran"); }, u"c");
    batch.AddCallback(load, u"c");

    for (int run = 1; run <= 2; ++run) {
        EXPECT_THROW(batch.RunAll(), IoError);
        EXPECT_EQ(batch.GetProgressPercent(), 66);
        EXPECT_EQ(loads, 2);
        EXPECT_EQ(failures, run);
    }
    batch.AddCallback(load, u"b");
    batch.RunAll();
    EXPECT_EQ(batch.GetProgressPercent(), 100);
}

TEST(ParallelLoadBatch, FillsFieldsWithImagePacks) {
    const MainThreadGuard mainThread;
    SaveDataFile::SetPresetNames({u"common"});
    const auto byName = MakeRef<Ref<ImagePack>>(), byIndex = MakeRef<Ref<ImagePack>>();
    const Ref<ImagePack> prepared = ImagePack::Create();

    ParallelLoadBatch batch;
    batch.AddImagePack(byName, u"replaced-before-it-is-missed.pack");
    batch.AddImagePack(byIndex, 0, prepared);
    batch.AddImagePack(byName, u"common.pack");
    batch.RunAll();
    SaveDataFile::SetPresetNames(nullptr);

    ASSERT_TRUE(*byName);
    EXPECT_TRUE((*byName)->GetAnimation(27));
    EXPECT_EQ(*byIndex, prepared);
    EXPECT_TRUE(prepared->GetImage(0));
    AwaitThreads();
    for (const auto& field : {byName, byIndex}) (*field)->Dispose();
}

}  // namespace
}  // namespace vorel
