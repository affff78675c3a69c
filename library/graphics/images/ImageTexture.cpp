/*
 * Manages an image from its making to its end. Most images start with only a source; the first
 * draw or EnsureLoaded decodes it into a texture, and BecomeResident then lists the image among
 * those that may be let go. SweepExpired and MakeRoom take pixels from images that went undrawn,
 * and those with a source load again at the next draw. Once an image belongs to the main thread,
 * Run carries its changes there, while the set of all images is guarded by a mutex because images
 * are made and freed on other threads too.
 */
#include "library/graphics/images/ImageTexture.h"

#include <algorithm>
#include <limits>
#include <mutex>
#include <unordered_set>
#include <utility>

#include "engine/drawing/Renderer.h"
#include "engine/pictures/ImageFile.h"
#include "library/device/pointer/InputEvents.h"
#include "library/foundation/program/DebugLog.h"
#include "library/foundation/program/GameConfig.h"
#include "library/foundation/streams/ByteArrayInputStream.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/threads/ThreadWrapper.h"
#include "library/foundation/values/Numbers.h"
#include "library/graphics/drawing/RenderLayer.h"
#include "library/graphics/images/EncodedImage.h"
#include "library/graphics/images/ImagePack.h"
#include "library/graphics/images/TextureAtlas.h"
#include "library/graphics/images/TexturePixels.h"
#include "library/storage/files/StoragePaths.h"
#include "library/storage/records/BinarySerializer.h"

namespace vorel {
namespace {

// What an image claims as its size while its bytes haven't been read; SetTexture puts the real
// size in its place.
constexpr engine::Size SizeBeforeLoad = {240, 240};

std::mutex allImagesMutex;
std::unordered_set<ImageTexture*> allImages;

// Main thread only: images whose pixels may be let go. One that has none left stays until the next sweep.
std::vector<Weak<ImageTexture>> residents;
// For images whose own keepFrames is -1. In this and the two limits below, 0 switches the rule
// off.
int32_t defaultKeepFrames = 0;
int32_t maxCachedImages = 0;
int64_t maxCachedPixels = 0;

int32_t CountPixels(const std::shared_ptr<engine::Texture>& texture) {
    return texture ? texture->GetSize().width * texture->GetSize().height : 0;
}

}  // namespace

Bytes ImageTexture::Source::Read(const Text& fileName) const {
    // A negative packKind means a shipped file outside the packs. In a pack, a missing entry gives
    // null, which Load reports and LoadCells ignores.
    if (packKind < 0) return StoragePaths::ReadAllBytes(DataKind::Shipped, fileName);
    const Ref<const ResourcePack> pack = ImagePack::OpenDataFilePack(packKind, packIndex);
    return pack->Exists(fileName) ? pack->ReadBytes(fileName) : nullptr;
}

ImageTexture::ImageTexture(Private) {
    const std::lock_guard lock(allImagesMutex);
    allImages.insert(this);
}

ImageTexture::~ImageTexture() {
    {
        const std::lock_guard lock(allImagesMutex);
        allImages.erase(this);
    }
    // Not left to the member's own destructor, because SetTexture also takes the pixels out of
    // TextureMemoryBytes.
    SetTexture(nullptr);
    ReleaseTarget();
    // Captures the entry and not this, as the image is gone by the time the main thread gets to
    // it.
    if (atlasEntry) MainThreadInvoker::Run([entry = atlasEntry] { TextureAtlasPage::Free(entry); }, Wait::No);
}

Ref<ImageTexture> ImageTexture::FromSource(Source source, const ImageOptions& options) {
    auto image = CreateEmpty();
    // Must be read before the source is moved from in the next line.
    image->size = source.bytes.IsNull() ? SizeBeforeLoad : ReadEncodedSize(source.bytes);
    image->source = std::move(source);
    image->options = options;
    // The pixels can be had again from the source, so they may be let go.
    image->pinned = false;
    return image;
}

Ref<ImageTexture> ImageTexture::FromEncodedBytes(const Bytes& bytes, const ImageOptions& options) {
    if (bytes.IsNull()) throw NullError("image: no bytes to load it from");
    return FromSource({.bytes = bytes}, options);
}

Ref<ImageTexture> ImageTexture::FromFilePart(const FilePart& part, const Bytes& bytes,
                                             const ImageOptions& options) {
    const auto image = FromEncodedBytes(bytes, options);
    // The bytes were needed only for the size. From here on the image remembers where they are
    // instead of holding them.
    image->source->bytes = nullptr;
    image->source->part = part;
    return image;
}

Ref<ImageTexture> ImageTexture::FromFile(const Text& name, const ImageOptions& options) {
    return FromSource({.name = name}, options);
}

Ref<ImageTexture> ImageTexture::FromFileWithPalette(const Text& name, const Text& paletteName,
                                                    const ImageOptions& options) {
    return FromSource({.name = name, .paletteName = paletteName}, options);
}

Ref<ImageTexture> ImageTexture::FromPackEntry(int32_t fileKind, int32_t fileIndex, const Text& name,
                                              const Text& paletteName, const ImageOptions& options) {
    return FromSource(
        {.name = name, .paletteName = paletteName, .packKind = fileKind, .packIndex = fileIndex}, options);
}

Ref<ImageTexture> ImageTexture::CreateEmpty() {
    return MakeRef<ImageTexture>(Private());
}

Ref<ImageTexture> ImageTexture::Create(int32_t width, int32_t height, const ImageOptions& options) {
    auto image = FromTexture(std::make_shared<engine::Texture>(engine::Size{width, height}, options.filter));
    image->options = options;
    // Goes through ChangePixels, which gives an opaque image its alpha of 255.
    if (options.format == ImageFormat::Opaque) image->Fill(ColorArgb());
    return image;
}

Ref<ImageTexture> ImageTexture::FromRgbPixels(const Array<ColorArgb>& colors, int32_t width, int32_t height,
                                              const ImageOptions& options) {
    auto image = Create(width, height, options);
    image->SetPixels(image->WholeArea(), colors);
    // Whatever alpha the given colours carry, the result is fully opaque.
    image->ApplyAlpha(255);
    return image;
}

Ref<ImageTexture> ImageTexture::FromTexture(const std::shared_ptr<engine::Texture>& texture) {
    auto image = CreateEmpty();
    if (texture) image->options.filter = texture->filter;
    image->SetTexture(texture);
    return image;
}

Ref<ImageTexture> ImageTexture::FromTarget(const std::shared_ptr<engine::Target>& target) {
    auto image = CreateEmpty();
    image->target = target;
    // Copied here because SetTexture, which otherwise sets the size, isn't called for a target.
    image->size = target->GetSize();
    return image;
}

// Decodes at once and keeps no source, so the image can't load itself again after its pixels are
// gone.
Ref<ImageTexture> ImageTexture::LoadFromBytes(const Bytes& bytes, const ImageOptions& options) {
    auto image = CreateEmpty();
    image->options = options;
    image->Decode(bytes);
    image->texture->Pack();
    return image;
}

Ref<ImageTexture> ImageTexture::LoadFromStream(InputStream& input, const ImageOptions& options) {
    return LoadFromBytes(BinarySerializer::ReadToEnd(input), options);
}

Ref<ImageTexture> ImageTexture::LoadFromFile(const Text& name, const ImageOptions& options) {
    return LoadFromBytes(StoragePaths::ReadAllBytes(DataKind::Shipped, name), options);
}

// Returns an empty image at once, which is filled when the loader is done. If the loader returns
// null it stays empty.
Ref<ImageTexture> ImageTexture::LoadInBackground(std::function<Ref<ImageTexture>()> loader) {
    auto image = CreateEmpty();
    LoadIntoInBackground(image, std::move(loader));
    return image;
}

void ImageTexture::LoadIntoInBackground(const Ref<ImageTexture>& image,
                                        std::function<Ref<ImageTexture>()> loader) {
    // The weak reference keeps a slow load from holding on to an image that nobody else wants.
    ThreadWrapper([waiting = Weak<ImageTexture>(image), loader = std::move(loader)] {
        const Ref<ImageTexture> loaded = loader();
        if (!loaded) return;
        // Captures loaded by reference, so this call has to wait for its turn; with Wait::No the
        // reference would dangle.
        MainThreadInvoker::Run([&] {
            const Ref<ImageTexture> target = waiting.lock();
            if (target && !target->disposed) target->TakeFrom(*loaded);
        });
    }).Start();
}

void ImageTexture::TakeFrom(ImageTexture& loaded) {
    // Both images have to be off their atlas pages before the texture is passed on, since only the
    // texture is taken over and not a place on a page.
    TextureAtlas::Instance().RemoveImage(*this);
    TextureAtlas::Instance().TakeOutImage(loaded);
    name = loaded.name;
    packName = loaded.packName;
    source = loaded.source;
    options = loaded.options;
    pinned = loaded.pinned;
    displaySize = loaded.displaySize;
    alphaClass = loaded.alphaClass;
    cells = loaded.cells;
    partImages = loaded.partImages;
    drawTagOffset = loaded.drawTagOffset;
    tagNumber = loaded.tagNumber;
    loadFailed = false;
    target = loaded.target;
    SetTexture(loaded.texture);
    // After SetTexture, which leaves the old size when the loaded image has a target or nothing at
    // all.
    size = loaded.size;
    BecomeResident();
}

// An image that a worker is still building runs its work directly on that thread. Once
// BecomeResident or PrepareForDraw has set ofMainThread, the work goes to the main thread.
void ImageTexture::Run(const std::function<void()>& work) {
    if (ofMainThread)
        MainThreadInvoker::Run(work);
    else
        work();
}

// Each change of texture has to come through here to keep the size and the memory count right.
// Going from 256 x 256 to 512 x 512 adds 262144 - 65536 = 196608 pixels' worth of bytes.
void ImageTexture::SetTexture(std::shared_ptr<engine::Texture> newTexture) {
    GameConfig::TextureMemoryBytes +=
        (CountPixels(newTexture) - CountPixels(texture)) * static_cast<int32_t>(BytesPerPixel);
    texture = std::move(newTexture);
    // With null the old size stays, so an unloaded image can still be measured and laid out.
    if (texture) size = texture->GetSize();
}

void ImageTexture::ReleaseTarget() {
    if (!target) return;
    // The task does nothing but own the last reference, so that the target is destroyed on the
    // main thread.
    MainThreadInvoker::Run([last = std::exchange(target, nullptr)] {}, Wait::No);
}

// Loading

std::shared_ptr<engine::Texture> ImageTexture::DecodePixels(const Bytes& bytes, const ImageOptions& options) {
    // Touches no image, only its arguments, which lets the workers of ImagePreload call it.
    const engine::Image image = engine::DecodeImage(bytes.Span(), options.mostPixels);
    const auto decoded = std::make_shared<engine::Texture>(image.size, options.filter);
    std::ranges::copy(image.pixels, decoded->Pixels().begin());
    if (options.format == ImageFormat::Opaque)
        ForEachPixel(
            *decoded, {0, 0, image.size.width, image.size.height}, [](uint8_t* pixel) { pixel[3] = 255; });
    decoded->MarkChanged();
    return decoded;
}

void ImageTexture::Decode(const Bytes& bytes) {
    SetTexture(DecodePixels(bytes, options));

    // Where the encoding settles the alpha class, GetAlphaClass needn't scan the pixels: JPEG has
    // no alpha, and a GIF pixel is either opaque or fully transparent. For the rest it is left to
    // the first question.
    const std::optional<ImageEncoding> encoding = DetectEncoding(bytes);
    if (options.format == ImageFormat::Opaque || encoding == ImageEncoding::Jpeg)
        alphaClass = AlphaClass::Opaque;
    else if (encoding == ImageEncoding::Gif)
        alphaClass = AlphaClass::CutOut;
}

void ImageTexture::Load() {
    const Bytes bytes = source->IsEncoded() ? source->GetEncoded() : source->Read(source->name);
    // A missing picture is logged and not thrown. The image then has no pixels, and PrepareForDraw
    // remembers the failure.
    if (bytes.IsNull()) {
        DebugLog::Log(u"there is no picture " + source->name + u" for " + GetFullName(), *this);
        return;
    }
    // Before Decode, because the palette is exchanged in the encoded bytes.
    if (!source->paletteName.IsNull()) ReplacePalette(bytes, source->Read(source->paletteName));
    Decode(bytes);
    BecomeResident();
    // Unload keeps the cells, so a picture that comes back doesn't read them again. The companion
    // file may be missing.
    if (!cells && !source->name.IsNull()) LoadCells(source->Read(CompanionName(source->name)));
}

// Unlike PrepareForDraw it doesn't catch what Load throws, and it tries again even after a failed
// draw.
void ImageTexture::EnsureLoaded() {
    Run([this] {
        if (source && !HasPixels()) Load();
    });
}

bool ImageTexture::PrepareForDraw() {
    if (!ofMainThread) ofMainThread = true;  // reading is much the cheaper
    if (source && !HasPixels() && !loadFailed) {
        try {
            Load();
        } catch (const Error& error) {
            const Text which = name.IsNullOrEmpty() ? source->name : GetFullName();
            DebugLog::Log(u"can't load " + which + u": " + Text::FromUtf8(error.what()), *this);
        }
        // Keeps a broken picture from being read and logged again in each frame. Unload and
        // TakeFrom clear it.
        loadFailed = !HasPixels();
    }
    // Picks up images whose pixels arrived on a worker, where BecomeResident does nothing.
    if (!resident) BecomeResident();
    return HasPixels();
}

bool ImageTexture::HasPixels() const {
    // Pixels may be in a texture of its own, in a render target or on an atlas page. An entry that
    // isn't placed yet doesn't count.
    return texture || target || (atlasEntry && atlasEntry->placed);
}

// True only for the first call in a frame.
bool ImageTexture::MarkDrawn() {
    const int32_t now = GameConfig::FrameCounter;
    return std::exchange(lastUsedFrame, now) != now;
}

int32_t ImageTexture::GetLastUse() const {
    // The texture may have been used later than this image, so the later frame counts.
    return texture ? std::max(lastUsedFrame, texture->lastUse) : lastUsedFrame;
}

const ImageTexture& ImageTexture::GetPixelHolder() const {
    return atlasEntry && atlasEntry->placed ? *atlasEntry->page->GetImage() : *this;
}

// Where the image lies in its pixel holder. Placed at 64, 32 with 16 x 16 pixels, it gives 64, 32,
// 80, 48; off the atlas it starts at 0, 0.
engine::Box ImageTexture::GetArea() const {
    const bool placed = atlasEntry && atlasEntry->placed;
    const int32_t left = placed ? atlasEntry->x : 0;
    const int32_t top = placed ? atlasEntry->y : 0;
    return {left, top, left + size.width, top + size.height};
}

Text ImageTexture::GetFullName() const {
    return packName.IsNullOrEmpty() ? name : packName + u"/" + name;
}

FloatVector2 ImageTexture::GetTexelsPerUnit() const {
    // A grid is always measured in its own pixels. Otherwise a texture 512 wide that is displayed
    // 256 wide has 2 texels per unit.
    if (cells && cells->IsGrid()) return {1, 1};
    return {static_cast<float>(size.width) / static_cast<float>(GetDisplayWidth()),
            static_cast<float>(size.height) / static_cast<float>(GetDisplayHeight())};
}

Ref<Graphics2D> ImageTexture::CreateGraphics() {
    return PrepareForDraw() ? RenderLayer::CreateGraphics(shared_from_this()) : nullptr;
}

// What rides on the image

void ImageTexture::AddHeldRef(const Ref<InputEvents>& view, const InputEventRecord& region) {
    // The view's scale is in percent.
    const float scale = view->GetScale() / 100;
    // Scaled in a copy, so that the caller's region stays as it is.
    const auto copy = MakeRef<InputEventRecord>(region);
    // The small addition keeps rounding errors from costing a whole pixel: 28.999 is cut to 29,
    // not to 28.
    for (int32_t* length : {&copy->x, &copy->y, &copy->w, &copy->h})
        *length = TruncateToInt(static_cast<float>(*length) * scale + 0.01f);
    touchRegions.push_back({view, copy});
}

void ImageTexture::ClearRiders() {
    queuedLabels.clear();
    queuedNodes.clear();
    touchRegions.clear();
}

// Cells

IntPair ImageTexture::GetPixelSize() const {
    if (!cells || !cells->IsGrid()) return {size.width, size.height};
    // 4 columns of 32 pixels give 128, whatever the width of the texture.
    return {cells->GetColumns() * cells->GetCellWidth(), cells->GetRows() * cells->GetCellHeight()};
}

void ImageTexture::LoadCells(const Bytes& bytes, const Array<Weak<ImageTexture>>& newPartImages) {
    // Null leaves the present cells and part images alone.
    if (bytes.IsNull()) return;
    ByteArrayInputStream input(bytes);
    cells = ImageCells(input);
    partImages = newPartImages;
}

Ref<ImageTexture> ImageTexture::GetPartImage(int32_t number) {
    // -1 stands for the image itself. Numbers out of range and parts that are gone give null.
    if (number == -1) return shared_from_this();
    if (partImages.IsNull() || number < 0 || number >= partImages.Length()) return nullptr;
    return partImages[number].lock();
}

// Cuts at the comma first, so that a dot behind it can't be taken for the file's ending:
// hero.png,2 becomes hero.cells.
Text ImageTexture::CompanionName(const Text& imageName) {
    const int32_t comma = imageName.IndexOf(u',');
    const Text file = comma < 0 ? imageName : imageName.Substring(0, comma);
    const int32_t dot = file.LastIndexOf(u'.');
    return (dot < 0 ? file : file.Substring(0, dot)) + u".cells";
}

// Letting go

void ImageTexture::Unload() {
    Run([this] {
        // Before the early return, so that a picture that failed to load gets another try even
        // though it has no texture.
        loadFailed = false;
        // Without a source the texture holds the only copy of the pixels.
        if (!source || !texture) return;
        SetTexture(nullptr);
        TextureAtlas::Instance().RemoveImage(*this);
    });
}

void ImageTexture::ReleaseTexture() {
    Run([this] {
        SetTexture(nullptr);
        ReleaseTarget();
    });
}

/// For pixels that the source doesn't have: they would be lost if the image were let go of.
void ImageTexture::ForgetSource() {
    // An image that had no source keeps the setting that SetEvictable gave it.
    if (source) pinned = true;
    source.reset();
}

void ImageTexture::Dispose() {
    Run([this] {
        TextureAtlas::Instance().RemoveImage(*this);
        ReleaseTexture();
        source.reset();
        cells.reset();
        partImages = nullptr;
        ClearRiders();
        size = {};
        // From now on GetLive passes over the image, and a background load that finishes late no
        // longer fills it.
        disposed = true;
    });
}

// With a source this is temporary, as the next draw loads the picture again. Without one it is
// final.
void ImageTexture::LetGo() {
    if (source)
        Unload();
    else
        Dispose();
}

void ImageTexture::SetEvictable(bool evictable, int32_t newKeepFrames) {
    Run([&] {
        pinned = !evictable;
        // -1 means the default. With 0 the image never expires in SweepExpired.
        keepFrames = newKeepFrames;
        BecomeResident();
    });
}

void ImageTexture::BecomeResident() {
    // What a worker has loaded is the worker's until it is drawn.
    if (!texture || !CanGo() || !MainThreadInvoker::IsMainThread()) return;
    ofMainThread = true;
    lastUsedFrame = GameConfig::FrameCounter;
    // The flag keeps an image from being listed twice.
    if (!resident) residents.push_back(weak_from_this());
    resident = true;
    // The newest image is exempt, or a tight limit would take the pixels that were just loaded.
    MakeRoom(*this);
}

void ImageTexture::SetDefaultKeepFrames(int32_t frames) {
    defaultKeepFrames = frames;
}
void ImageTexture::SetMaxCachedImages(int32_t count) {
    maxCachedImages = count;
}
void ImageTexture::SetMaxCachedPixels(int64_t count) {
    maxCachedPixels = count;
}

void ImageTexture::SweepExpired() {
    const int32_t now = GameConfig::FrameCounter;
    bool hasPacked = false;  // one a frame: those that were loaded to be drawn at once
    std::erase_if(residents, [&](const Weak<ImageTexture>& resident) {
        const Ref<ImageTexture> image = resident.lock();
        if (!image) return true;
        const int32_t keepFrames = image->keepFrames == -1 ? defaultKeepFrames : image->keepFrames;
        // With keepFrames 60 and a last use in frame 100, the image goes in frame 161. LetGo must
        // not add to the residents, since erase_if is going through them here.
        if (!image->pinned && keepFrames > 0 && now - image->GetLastUse() > keepFrames) image->LetGo();
        if (!hasPacked && image->source && image->texture) hasPacked = image->texture->Pack();
        // Images that lost their texture, here or elsewhere since the last sweep, leave the list;
        // loading lists them again.
        image->resident = image->texture != nullptr;
        return !image->resident;
    });
}

/// Lets go of the longest undrawn images until all limits are kept. A frame weighs as much as 100,000 pixels.
void ImageTexture::MakeRoom(const ImageTexture& newest) {
    const int32_t now = GameConfig::FrameCounter;
    // Lets go of one image per round and then counts afresh, so the limits are judged by what is
    // really left.
    while (maxCachedImages > 0 || maxCachedPixels > 0) {
        int32_t images = 0;
        int64_t pixels = 0;
        Ref<ImageTexture> oldest;
        int64_t highestScore = std::numeric_limits<int64_t>::min();
        for (const Weak<ImageTexture>& resident : residents) {
            const Ref<ImageTexture> image = resident.lock();
            if (!image || !image->texture) continue;
            const int64_t imagePixels = CountPixels(image->texture);
            // Large images are spared a little, as they cost more to load. 3 frames undrawn with
            // 200,000 pixels score 3000 - 2000 = 1000, while 2 frames with 10,000 pixels score
            // 2000 - 100 = 1900 and go first.
            const int64_t score = (int64_t{now} - image->GetLastUse()) * 1000 - imagePixels / 100;
            ++images;
            pixels += imagePixels;
            // Images that can't go still count towards the limits, which is why this comes after
            // the counting.
            if (image.get() == &newest || !image->CanGo() || score <= highestScore) continue;
            highestScore = score;
            oldest = image;
        }
        const bool full = (maxCachedImages > 0 && images > maxCachedImages) ||
                          (maxCachedPixels > 0 && pixels > maxCachedPixels);
        // If nothing more can go, the limits stay exceeded rather than the loop running forever.
        if (!full || !oldest) return;
        if (GameConfig::TextureDiagnostics && now - oldest->GetLastUse() == 1)
            DebugLog::Log(u"let go although just drawn: " + oldest->GetFullName(), newest);
        oldest->LetGo();
    }
}

std::vector<Ref<ImageTexture>> ImageTexture::GetLive() {
    std::vector<Ref<ImageTexture>> images;
    {
        const std::lock_guard lock(allImagesMutex);
        // The set holds bare pointers. An image whose destructor is already waiting for the mutex
        // has no owners left, so lock gives null and it is passed over.
        for (ImageTexture* image : allImages)
            if (auto living = image->weak_from_this().lock()) images.push_back(std::move(living));
    }
    // Outside the lock on purpose: dropping a last reference here runs the destructor, which takes
    // the same mutex.
    std::erase_if(images, [](const Ref<ImageTexture>& image) { return image->disposed; });
    return images;
}

void ImageTexture::DisposeAll() {
    for (const Ref<ImageTexture>& image : GetLive()) image->Dispose();
}

// Atlas

ImageTexture::Placement ImageTexture::SetAtlasPage(int32_t page) {
    TextureAtlas& atlas = TextureAtlas::Instance();
    if (!atlas.enabled) return Placement::NotPossible;
    return MainThreadInvoker::RunWithResult([&] {
        // The atlas needs the pixels, so they are loaded first. The image then leaves its old page
        // before it joins another, and -1 stops there.
        PrepareForDraw();
        atlas.TakeOutImage(*this);
        if (page == -1) return Placement::Done;
        // A target or a picture that failed to load has no texture to place.
        return texture ? atlas.AddImage(page, *this) : Placement::NotPossible;
    });
}

}  // namespace vorel
