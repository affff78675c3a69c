/*
 * Loads the image packs of all groups, picks the images that suit an atlas and places them on its
 * pages. Build runs the steps in order: packs are loaded and images decoded in parallel, while
 * choosing and placing happen on the main thread. A stored index saves working out the layout; if
 * it is missing or doesn't fit, the images are placed anew. Either way Build returns an index, to
 * be passed in as `storedIndex` another time. Results are matched by position, so `packs[i]` and
 * `chosen[i]` belong to `groups[i]` throughout.
 */
#include "game/screens/start/AtlasBuildJob.h"

#include <algorithm>
#include <bit>
#include <set>
#include <string>
#include <unordered_map>

#include "game/context/values/Formatting.h"
#include "library/foundation/program/RunAndLogErrors.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/services/requests/ParallelLoadBatch.h"

using vorel::Bytes;
using vorel::ImagePack;
using vorel::ImageTexture;
using vorel::MainThreadInvoker;
using vorel::Ref;
using vorel::Text;
using vorel::TextureAtlas;

namespace game {
namespace {

constexpr int32_t SmallestSide = 256;
using Images = std::vector<Ref<ImageTexture>>;

/// On all processors. The work may outlast a caller that is told to give up, so it owns all that it uses.
void RunSideBySide(size_t count, const std::function<void(size_t)>& work) {
    vorel::ParallelLoadBatch batch;
    for (size_t i = 0; i < count; ++i)
        batch.AddCallback([work, i](const Text&) { work(i); }, FormatNumber(static_cast<int64_t>(i)));
    batch.RunAll();
}

void Decode(const std::vector<Images>& groups) {
    // One list for all groups, so that a group with many images is spread over the processors too.
    // The tasks share its ownership.
    const auto all = vorel::MakeRef<Images>();
    for (const Images& images : groups) all->insert(all->end(), images.begin(), images.end());
    RunSideBySide(all->size(), [all](size_t i) { (*all)[i]->EnsureLoaded(); });
}

/// False: the layout doesn't fit these images.
bool PlaceAsStored(const StoredAtlas& stored, const std::vector<Images>& groups) {
    // A group without images needs no page, so it can't make the layout unfit.
    const auto fits = [&](const Images& images) { return images.empty() || stored.HasStoredPageFor(images); };
    if (!std::ranges::all_of(groups, fits)) return false;

    std::set<int32_t> used;  // a page takes much memory, and the index may name any number of them
    for (const Images& images : groups)
        for (const Ref<ImageTexture>& image : images)
            used.insert(stored.FindStoredPageOf(image->GetFullName()));
    // -1 stands for an image without a stored page. This is checked before anything is restored.
    if (used.contains(-1)) return false;

    // An error while restoring is logged and reported as a layout that doesn't fit, so Build
    // places the images anew.
    if (!vorel::RunAndLogErrors<vorel::Error>([&] { stored.RestoreStoredPages(used); })) return false;
    for (const Images& images : groups)
        for (const Ref<ImageTexture>& image : images)
            image->SetAtlasPage(stored.FindStoredPageOf(image->GetFullName()));
    return true;
}

/// The largest first, from a new page on. Returns the next page that is free.
int32_t PlaceAnew(Images images, int32_t page) {
    if (images.empty()) return page;
    // Sorted by area: 64 by 64 comes before 100 by 20. Being stable, the sort keeps equal areas in
    // their order, so the same images are tried in the same sequence.
    std::ranges::stable_sort(images, std::greater(), [](const Ref<ImageTexture>& image) {
        return image->GetWidth() * image->GetHeight();
    });
    // Once a page is full, later images go on from the next one, and earlier pages aren't tried
    // again.
    for (const Ref<ImageTexture>& image : images)
        if (image->SetAtlasPage(page) == ImageTexture::Placement::PageFull) image->SetAtlasPage(++page);
    // The next group starts on a page of its own: if this one ended on page 4, it gets 5.
    return page + 1;
}

}  // namespace

int32_t Progress::GetPercent() const {
    // Read once, so that the value tested is also the divisor, even if `total` changes meanwhile.
    // 3 done of 8 gives 37; a total of 0 gives 0.
    const int32_t all = total;
    return all > 0 ? std::clamp(done * 100 / all, 0, 100) : 0;
}

AtlasBuildJob::AtlasBuildJob(std::vector<AtlasGroup> table, PackLoader loader, PackSetter setter)
    : groups(std::move(table)), loader(std::move(loader)), setter(std::move(setter)) {
    // A faulty table throws here, before any pack is loaded.
    for (AtlasGroup& group : groups) {
        const std::string name = "atlas: sheet " + std::to_string(static_cast<int32_t>(group.sheet));
        if (std::ranges::count(groups, group.sheet, &AtlasGroup::sheet) > 1)
            throw vorel::Error(name + " is listed twice");
        // A negative side keeps the group out of the atlas: ChooseImages finds every image too
        // large for it, but the pack is still loaded and passed to `setter`.
        if (group.side < 0) continue;
        if (group.side < SmallestSide) throw vorel::Error(name + " has pages that are too small");
        // Rounded up to a power of two: 300 becomes 512, and 256 stays.
        group.side = static_cast<int32_t>(std::bit_ceil(static_cast<uint32_t>(group.side)));
    }
}

Bytes AtlasBuildJob::Build(const Bytes& storedIndex, const Ref<Progress>& progress) {
    const std::vector<Ref<ImagePack>> packs = LoadPacks(progress);
    const std::vector<Images> chosen = MainThreadInvoker::RunWithResult([&] { return ChooseImages(packs); });
    Decode(chosen);
    const std::optional<StoredAtlas> stored = StoredAtlas::LoadAtlasIndex(storedIndex, groups);

    return MainThreadInvoker::RunWithResult([&] {
        for (size_t i = 0; i < packs.size(); ++i) setter(groups[i].sheet, packs[i]);
        TextureAtlas::Instance().Clear();
        if (!stored || !PlaceAsStored(*stored, chosen)) {
            // A failed attempt may have restored some pages already, so the new layout starts from
            // an empty atlas.
            TextureAtlas::Instance().Clear();
            int32_t page = 0;
            for (const Images& images : chosen) page = PlaceAnew(images, page);
        }
        return StoredAtlas::SaveAtlasIndex(groups);
    });
}

std::vector<Ref<ImagePack>> AtlasBuildJob::LoadPacks(const Ref<Progress>& progress) const {
    const auto packs = vorel::MakeRef<std::vector<Ref<ImagePack>>>(groups.size());
    // The vector has its full size beforehand and each task writes only its own slot, so no lock
    // is needed. The tasks hold a copy of the job, not `this`.
    RunSideBySide(groups.size(), [packs, progress, job = *this](size_t i) {
        (*packs)[i] = job.loader(job.groups[i].sheet);
        ++progress->done;
    });
    return *packs;
}

/// For each group those that are small enough, and that can be told by their names.
std::vector<Images> AtlasBuildJob::ChooseImages(const std::vector<Ref<ImagePack>>& packs) const {
    std::vector<Images> chosen(groups.size());
    std::unordered_map<Text, int> uses;
    for (size_t i = 0; i < groups.size(); ++i) {
        for (const Ref<ImageTexture>& image : packs[i]->GetImages()) {
            // An image must be smaller than the page on both sides: with a side of 512, 511 fits
            // and 512 doesn't.
            if (!image || std::max(image->GetWidth(), image->GetHeight()) >= groups[i].side) continue;
            ++uses[image->GetFullName()];
            chosen[i].push_back(image);
        }
    }
    // A second pass, since a name may recur in a later group. All images that share a name are
    // dropped, not just the repeats, because the stored index finds pages by name.
    for (Images& images : chosen)
        std::erase_if(images, [&](const Ref<ImageTexture>& image) { return uses[image->GetFullName()] > 1; });
    return chosen;
}

}  // namespace game
