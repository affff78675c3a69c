/*
 * Checks in which order a MeshBatch hands its shapes and labels to the renderer, how a GeometryLog
 * takes shapes out again, and how MaterialCache shares and forgets its entries. A batch is filled
 * with Add and AddLabel, built, and then drawn into a recording renderer. GetOrder turns the
 * recorded calls into a short string, so each expectation reads as the order of drawing. Whatever
 * is added between BeginLog and EndLog can later be removed through the log, which takes effect
 * with BuildWithRemovals.
 */
#include <gtest/gtest.h>

#include <string>

#include "engine/drawing/RecordingRenderer.h"
#include "library/graphics/drawing/MeshBatch.h"
#include "library/graphics/images/ImageTexture.h"

using namespace vorel;

namespace {

/// Triangles that are told apart by their place across.
class MeshBatchTest : public testing::Test {
protected:
    engine::RecordingRenderer renderer;

    // All three corners lie on the same spot, so nothing would be visible, but their x carries the
    // number that GetOrder reads. The arrays end with this call, so the batch has to copy them.
    static void Add(MeshBatch& batch, int number, const std::shared_ptr<engine::Texture>& texture = nullptr) {
        const engine::Vertex corner = {.x = static_cast<float>(number), .y = 0, .u = 0, .v = 0, .colour = {}};
        const engine::Vertex corners[] = {corner, corner, corner};
        const uint32_t indices[] = {0, 1, 2};
        batch.Add({.texture = texture}, corners, indices);
    }
    std::string GetOrder() {
        std::string order;
        for (const auto& call : renderer.Calls()) {
            const bool isLabel = call.action == engine::RecordingRenderer::Action::DrawLabel;
            order += isLabel ? std::string(call.label.text.begin(), call.label.text.end())
                             : std::to_string(static_cast<int>(call.vertices[2].x));
        }
        // Empties the list of calls, so the next string holds just what is drawn from here on.
        renderer.BeginFrame({});
        return order;
    }
};

TEST_F(MeshBatchTest, LabelsKeepTheirPlaceAmongTheShapes) {
    MeshBatch batch;
    Add(batch, 1);
    {
        // The string is gone before the batch is built, so AddLabel must have kept the characters
        // themselves.
        const std::u16string text = u"abc";
        batch.AddLabel({.text = text, .font = nullptr, .size = 9, .x = 0, .y = 0, .colour = {}, .clip = {}});
    }
    Add(batch, 2);
    batch.AddLabel({.text = u"d", .font = nullptr, .size = 9, .x = 0, .y = 0, .colour = {}, .clip = {}});
    batch.Build();
    batch.Draw(renderer);
    EXPECT_EQ(GetOrder(), "1abc2d");
}

TEST_F(MeshBatchTest, WhatALogRemembersCanBeTakenOut) {
    MeshBatch batch;
    Add(batch, 1);
    batch.BeginLog();
    Add(batch, 2);
    Add(batch, 3);
    const Ref<GeometryLog> first = batch.EndLog();
    Add(batch, 4);
    batch.BeginLog();
    Add(batch, 5);
    const Ref<GeometryLog> second = batch.EndLog();
    Add(batch, 6);

    // Takes out 2 and 3, the shapes added between BeginLog and EndLog. 5 then moves from the fifth
    // place to the third, and the second log has to follow it.
    EXPECT_TRUE(first->RemoveAll());
    batch.BuildWithRemovals();
    batch.Draw(renderer);
    EXPECT_EQ(GetOrder(), "1456");

    EXPECT_TRUE(second->RemoveAll());  // although everything has moved up
    batch.BuildWithRemovals();
    batch.Draw(renderer);
    EXPECT_EQ(GetOrder(), "146");
    EXPECT_EQ(batch.TriangleCount(), 3);

    batch.Reset();
    // Reset has emptied the batch, so the log has nothing left to take out and says so by
    // returning false.
    EXPECT_FALSE(second->RemoveAll());
    EXPECT_EQ(GeometryLog::Combine(nullptr, first), first);
}

TEST_F(MeshBatchTest, OneLogCanRememberSeveralBatches) {
    MeshBatch small, large;
    small.BeginLog();
    Add(small, 1);
    const Ref<GeometryLog> first = small.EndLog();
    Add(small, 2);
    large.BeginLog();
    Add(large, 3);
    const Ref<GeometryLog> early = large.EndLog();
    Add(large, 4);
    large.BeginLog();
    Add(large, 5);
    // Combine adds the second log to the first and returns the first, which from now on answers
    // for 1 in the small batch and 5 in the large one.
    EXPECT_EQ(GeometryLog::Combine(first, large.EndLog()), first);
    early->RemoveAll();
    large.BuildWithRemovals();  // moves up what the first log has taken over

    EXPECT_TRUE(first->RemoveAll());
    for (MeshBatch* batch : {&small, &large}) {
        batch->BuildWithRemovals();
        batch->Draw(renderer);
    }
    EXPECT_EQ(GetOrder(), "24");

    large.ReleaseAll();
    // The large batch has been released but the small one has not, so the answer is still true
    // although 1 is already out. Clear then makes the log forget that one too.
    EXPECT_TRUE(first->RemoveAll());
    first->Clear();
    EXPECT_FALSE(first->RemoveAll());
}

TEST_F(MeshBatchTest, LabelsCanBeTakenOutToo) {
    MeshBatch batch;
    const auto addLabel = [&](std::u16string_view text) {
        batch.AddLabel({.text = text, .font = nullptr, .size = 9, .x = 0, .y = 0, .colour = {}, .clip = {}});
    };
    batch.BeginLog();
    Add(batch, 1);
    addLabel(u"abc");
    const Ref<GeometryLog> log = batch.EndLog();
    addLabel(u"de");
    addLabel(u"f");
    // Removes the shape and "abc" from the front. The labels behind it must still find their own
    // characters afterwards.
    EXPECT_TRUE(log->RemoveAll());
    batch.BuildWithRemovals();
    batch.Draw(renderer);
    EXPECT_EQ(GetOrder(), "def");
}

TEST_F(MeshBatchTest, APictureThatHasGoneIsLeftOut) {
    MeshBatch batch;
    auto texture = std::make_shared<engine::Texture>(engine::Size{4, 4});
    Add(batch, 1, texture);
    Add(batch, 2);
    batch.Build();
    EXPECT_FALSE(batch.HasStaleEntries());
    // The test held the last reference, so the batch itself must not keep a texture alive. Draw
    // leaves the shape out without another Build.
    texture = nullptr;
    EXPECT_TRUE(batch.HasStaleEntries());
    batch.Draw(renderer);
    EXPECT_EQ(GetOrder(), "2");
}

TEST_F(MeshBatchTest, SeveralBatchesAreDrawnAsOne) {
    MeshBatch low, high;
    low.SetDepth(100, true);
    Add(low, 1);
    low.SetDepth(300, true);
    Add(low, 2);
    high.SetDepth(200, true);
    Add(high, 3);
    high.SetDepth(300, true);
    Add(high, 4);
    // The group outranks the depth, so 5 comes first although its depth is 300.
    low.depthGroup = -1;
    Add(low, 5);
    low.Build();
    high.Build();

    // Sorting goes across both batches: 1 at depth 100, then 3 at 200, then 2 and 4, which share
    // 300 and keep the order of the list. The second batch is moved by 5, so 3 and 4 show up as 8
    // and 9.
    const MeshBatch::PlacedBatch both[] = {{&low, {}}, {&high, Matrix3x3::Translation(5, 0)}};
    MeshBatch::DrawTogether(renderer, both);
    EXPECT_EQ(GetOrder(), "51829");
}

TEST(MaterialCache, ForgetsWhatIsNoLongerAskedFor) {
    MaterialCache cache;
    const auto texture = std::make_shared<engine::Texture>(engine::Size{4, 4});
    const Ref<MaterialEntry> plain = cache.GetForDrawState({});
    const Ref<MaterialEntry> picture = cache.GetForDrawState({.texture = texture});
    const Ref<MaterialEntry> tinted = cache.GetForDrawState({.texture = texture, .tint = {255, 0, 0, 99}});
    EXPECT_NE(picture, tinted);
    // An entry not asked for survives 50 ticks and goes with the 51st. The picture is asked for in
    // each round and stays; the references the test holds to the other two don't save them.
    for (int i = 0; i < 51; ++i) {
        EXPECT_EQ(cache.GetForDrawState({.texture = texture}), picture);
        EXPECT_EQ(cache.Count(), 3u);
        cache.Tick();
    }
    EXPECT_EQ(cache.Count(), 1u);
}

TEST(MaterialCache, TellsMaterialsOfOnesOwnApartByShaderValuesAndPicture) {
    MaterialCache cache;
    const Shader glow = {"glow", "a"}, shine = {"shine", "b"};
    const auto image = ImageTexture::Create(4, 4);
    const Ref<MaterialEntry> entry = cache.GetForShader(glow, nullptr, {{"amount", 0.5f}});
    cache.Tick();
    EXPECT_EQ(cache.GetForShader(glow, nullptr, {{"amount", 0.5f}}), entry);
    EXPECT_NE(cache.GetForShader(glow, nullptr, {{"amount", 0.6f}}), entry);
    EXPECT_NE(cache.GetForShader(shine, nullptr, {{"amount", 0.5f}}), entry);

    // Without a picture the entry itself comes back. With one, the way over GetForImage and the
    // direct way over GetForShader must lead to the same entry.
    EXPECT_EQ(cache.GetForImage(*entry, nullptr), entry);
    const Ref<MaterialEntry> withImage = cache.GetForImage(*entry, image);
    EXPECT_EQ(withImage->GetPaint().texture, image->GetTexture());
    EXPECT_EQ(cache.GetForShader(glow, image, {{"amount", 0.5f}}), withImage);
}

}  // namespace
