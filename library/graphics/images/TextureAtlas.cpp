/*
 * Keeps the numbered atlas pages and brings images onto them. Whatever changes a page is handed to
 * `MainThreadInvoker`, while `AddImages` loads the images on the thread that called it. A page
 * number is a slot in `pages`, and a slot may be empty; `EnsurePage` fills it before an image is
 * added. Finding a place within a page is left to the page itself.
 */
#include "library/graphics/images/TextureAtlas.h"

#include <algorithm>
#include <string>
#include <utility>

#include "library/foundation/program/DebugLog.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/Error.h"
#include "library/storage/files/StoragePaths.h"

namespace vorel {
namespace {

constexpr int32_t UsualSize = 512;
constexpr size_t ImagesAtOnce = 32;

// One damaged image doesn't keep the rest of its batch from being loaded. Exceptions other than
// `Error` still come through.
void LoadQuietly(ImageTexture& image) {
    try {
        image.EnsureLoaded();
    } catch (const Error&) {  // will be logged where the image is needed
    }
}

}  // namespace

TextureAtlas& TextureAtlas::Instance() {
    static TextureAtlas atlas;
    return atlas;
}

TextureAtlasPage* TextureAtlas::GetPage(int32_t index) const {
    if (index < 0 || index >= PageCount())
        throw IndexError("texture atlas: page " + std::to_string(index) + " of " +
                         std::to_string(PageCount()));
    return pages[static_cast<size_t>(index)].get();
}

// Any negative index stands for all pages: with four slots, -1 runs from 0 to 3, while 2 is slot 2
// alone. A number past the last slot raises the `IndexError` of `GetPage`.
std::vector<TextureAtlasPage*> TextureAtlas::SelectPages(int32_t index) const {
    std::vector<TextureAtlasPage*> selected;
    for (int32_t i = index < 0 ? 0 : index; i < (index < 0 ? PageCount() : index + 1); ++i)
        if (TextureAtlasPage* page = GetPage(i)) selected.push_back(page);
    return selected;
}

void TextureAtlas::CreatePage(int32_t index, int32_t width, int32_t height, Filter filter) {
    if (!enabled) return;
    MainThreadInvoker::Run([&] {
        if (index < 0 || index >= MaxPages)
            throw IndexError("texture atlas: there can't be a page " + std::to_string(index));
        // Slots in between stay null: page 5 on an atlas of two leaves 2 to 4 empty, which
        // `GetPage` accepts.
        if (index >= PageCount()) pages.resize(static_cast<size_t>(index) + 1);
        std::unique_ptr<TextureAtlasPage>& page = pages[static_cast<size_t>(index)];
        // The old page goes first, and its destructor gives its images their pixels back. With the
        // assignment alone, both page textures would exist for a while.
        page.reset();
        page = std::make_unique<TextureAtlasPage>(index, IntPair{width, height}, filter);
    });
}

void TextureAtlas::EnsurePage(int32_t index, int32_t size) {
    MainThreadInvoker::Run([&] {
        // Compares the size that was asked for, since the page makes its picture `Side` pixels
        // wide and high whatever that was.
        const TextureAtlasPage* page = index < PageCount() ? GetPage(index) : nullptr;
        const bool fits =
            page && (size < 1 || IntPair::Components(page->GetAskedSize()) == std::tie(size, size));
        if (!fits) CreatePage(index, size < 1 ? UsualSize : size, size < 1 ? UsualSize : size);
    });
}

void TextureAtlas::ClearPage(int32_t index) {
    MainThreadInvoker::Run([&] {
        if (index >= 0 && index < PageCount()) pages[static_cast<size_t>(index)].reset();
    });
}

void TextureAtlas::Clear() {
    MainThreadInvoker::Run([&] {
        for (std::unique_ptr<TextureAtlasPage>& page : pages) page.reset();
    });
}

void TextureAtlas::RepackPages(int32_t index) {
    if (!enabled) return;
    MainThreadInvoker::Run([&] {
        for (TextureAtlasPage* page : SelectPages(index)) page->Repack();
    });
}

ImageTexture::Placement TextureAtlas::AddImage(int32_t index, ImageTexture& image) {
    return MainThreadInvoker::RunWithResult([&] {
        try {
            EnsurePage(index, 0);
            if (TextureAtlasPage* page = GetPage(index)) return page->Add(image);
        } catch (const Error& error) {
            DebugLog::LogObject(error);
        }
        // Reached after an error, and also when the slot is still null because the atlas is off.
        return ImageTexture::Placement::NotPossible;
    });
}

void TextureAtlas::TakeOutImage(ImageTexture& image) {
    MainThreadInvoker::Run([&] {
        if (const Ref<AtlasEntry>& entry = image.GetAtlasEntry()) entry->page->Detach(image);
    });
}

void TextureAtlas::RemoveImage(ImageTexture& image) {
    if (!image.GetAtlasEntry()) return;  // a worker's own image needn't wait for the main thread
    MainThreadInvoker::Run([&] {
        // Asked again, for the image may have left its page while this thread waited.
        if (const Ref<AtlasEntry>& entry = image.GetAtlasEntry()) entry->page->Remove(image);
    });
}

void TextureAtlas::AddImages(int32_t first, int32_t count, int32_t size,
                             std::vector<Ref<ImageTexture>> images, const Text& index) {
    if (!enabled || count < 1) return;
    EnsurePage(first, size);
    if (!index.IsNull()) MainThreadInvoker::Run([&] { GetPage(first)->LoadIndex(index); });

    // Sorting reads the size of each image, so null ones must go first.
    std::erase(images, nullptr);
    TextureAtlasPage::SortForPacking(images);
    // Goes on to the next page only when one is full; an image that is done, or can't lie on a
    // page, ends the search.
    const auto place = [&](const Ref<ImageTexture>& image) {
        for (int32_t page = first; page < first + count; ++page) {
            EnsurePage(page, size);
            if (image->SetAtlasPage(page) != ImageTexture::Placement::PageFull) return;
        }
    };
    // A worker leaves the main thread only the placing, and time for its frames in between. Besides, few
    // images at once take little memory beside the pages.
    for (std::span rest(images); !rest.empty();) {
        // 70 images make batches of 32, 32 and 6. The list was sorted as a whole, so its order
        // runs on across them.
        const std::span next = rest.first(std::min(rest.size(), ImagesAtOnce));
        rest = rest.subspan(next.size());
        for (const Ref<ImageTexture>& image : next) LoadQuietly(*image);
        MainThreadInvoker::Run([&] { std::ranges::for_each(next, place); });
    }
}

void TextureAtlas::SetPrebuiltPage(int32_t index, const Ref<ImageTexture>& image, const Text& indexText,
                                   std::span<const Text> excluded) {
    if (!enabled) return;
    MainThreadInvoker::Run([&] {
        // Loaded first, because the size isn't certain before that, and the page is asked for in
        // that size.
        image->EnsureLoaded();
        CreatePage(index, image->GetWidth(), image->GetHeight());
        GetPage(index)->SetPrebuilt(image, indexText, excluded);
    });
}

bool TextureAtlas::HasPrebuiltPages() const {
    return std::ranges::any_of(SelectPages(AllPages),
                               [](const TextureAtlasPage* page) { return page->IsPrebuilt(); });
}

Ref<ImageTexture> TextureAtlas::FindPrebuiltImage(const Text& name, const Bytes& encoded) {
    return MainThreadInvoker::RunWithResult([&]() -> Ref<ImageTexture> {
        for (TextureAtlasPage* page : SelectPages(AllPages))
            if (Ref<ImageTexture> image = page->FindPrebuiltImage(name, encoded)) return image;
        return nullptr;
    });
}

void TextureAtlas::ExportPage(int32_t index) {
    const Text folder = u"atlas/";
    MainThreadInvoker::Run([&] {
        StoragePaths::DeleteFile(DataKind::UserFiles, folder);
        // `count` takes in images that found no room, so a page with nothing but those is written
        // too.
        for (const TextureAtlasPage* page : SelectPages(index))
            if (page->GetUsage().count > 0) page->WritePageFiles(folder);
    });
}

}  // namespace vorel
