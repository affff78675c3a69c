#include "library/graphics/images/ImagePack.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "engine/program/Clock.h"
#include "library/foundation/threads/MainThreadInvoker.h"
#include "library/foundation/values/BoxedPrimitives.h"
#include "library/foundation/values/Error.h"
#include "library/graphics/animation/KeyframeSpriteAnimation.h"
#include "library/graphics/images/ImagePackLoadJob.h"
#include "library/graphics/images/ImageTexture.h"
#include "library/sound/SoundPlayer.h"
#include "library/storage/files/SaveDataFile.h"
#include "library/storage/files/TextTools.h"
#include "library/text/languages/TextResources.h"

namespace vorel {
namespace {

constexpr Text ListExtension = u".txt";

struct DataFilePacks {
    std::mutex mutex;
    std::map<std::pair<int32_t, int32_t>, Ref<const ResourcePack>> opened;
};

DataFilePacks& GetDataFilePacks() {
    static DataFilePacks packs;
    return packs;
}

Text CutEnding(const Text& name) {
    const int32_t dot = name.LastIndexOf(u'.');
    return dot < 0 ? name : name.Substring(0, dot);
}

/// On the main thread, in slices.
template <typename Item, typename Action>
void ForEach(const std::vector<Ref<Item>>& items, Action action) {
    constexpr int64_t Milliseconds = 200;
    if (items.empty()) return;
    ImagePack::RunSliced(Milliseconds, [&](int32_t index) {
        const auto i = static_cast<size_t>(index);
        if (i >= items.size()) return false;
        if (items[i]) action(*items[i]);
        return true;
    });
}

template <typename Item>
const Ref<Item>& Get(const std::vector<Ref<Item>>& items, int32_t number) {
    if (number < 0 || static_cast<size_t>(number) >= items.size())
        throw IndexError("image pack: number " + std::to_string(number) + " of " +
                         std::to_string(items.size()));
    return items[static_cast<size_t>(number)];
}

std::vector<Text> TrimLines(const Array<Text>& lines) {
    std::vector<Text> list;
    if (!lines.IsNull())
        for (const Text& line : lines) list.push_back(line.Trim());
    return list;
}

/// The numbers that the lines of a list have, or would have if they lay behind the line before. -1: an empty
/// line.
std::vector<int32_t> CountLines(const std::vector<Text>& lines) {
    std::vector<int32_t> numbers;
    int32_t next = 0;
    for (const Text& line : lines) {
        const int32_t tab = line.IndexOf(u'\t');
        if (tab >= 0) next = BoxedInt::Parse(line.Substring(0, tab));
        numbers.push_back(line.IsEmpty() ? -1 : next++);
    }
    return numbers;
}

/// The list in the player's language may be shorter: what it doesn't have comes from the original.
void AddMissingLines(std::vector<Text>& list, const std::vector<Text>& original) {
    const std::vector<int32_t> taken = CountLines(list), numbers = CountLines(original);
    for (size_t i = 0; i < original.size(); ++i)
        if (numbers[i] >= 0 && std::ranges::count(taken, numbers[i]) == 0) list.push_back(original[i]);
}

}  // namespace

Ref<ImagePack> ImagePack::Create(const Text& images, const Text& animations, const Text& sounds,
                                 const OtherListNames& others) {
    std::array<Text, ListCount> names = {
        u"images", u"animations", u"sounds", u"list3", u"list4", u"list5", u"list6"};
    const Text given[] = {images, animations, sounds, others[0], others[1], others[2], others[3]};
    for (size_t i = 0; i < ListCount; ++i) {
        if (!given[i].IsNull()) names[i] = given[i];
        if (!names[i].IsEmpty() && !names[i].Contains(ListExtension)) names[i] += ListExtension;
    }
    return MakeRef<ImagePack>(Private(), names);
}

ImagePack::ImagePack(Private, const std::array<Text, ListCount>& listNames) : listNames(listNames) {}

// Loading

void ImagePack::LoadFromResourcePack(const Bytes& bytes) {
    LoadFromOpenPack(ResourcePack::OpenFromBytes(bytes));
}

void ImagePack::LoadFromFile(const Text& fileName) {
    const ResourcePack source = ResourcePack::OpenFromResourceFolder(CutEnding(fileName));
    ReadLists(source);
    if (GetTotal() == 0) throw IoError("there is no image pack " + fileName.ToUtf8());
    LoadContents(source);
}

void ImagePack::LoadFromDataFile(int32_t kind, int32_t index) {
    const Ref<const ResourcePack> source = OpenDataFilePack(kind, index);
    ReadLists(*source);
    dataFile = DataFile{kind, index};
    ImagePackLoadJob(*this, *source, dataFile).Run();
}

void ImagePack::LoadFromNamedPack(const CodeModule& module, const Text& packName) {
    LoadFromOpenPack(ResourcePack::OpenFromModuleResource(module, packName));
}

void ImagePack::LoadFromOpenPack(const ResourcePack& source) {
    ReadLists(source);
    LoadContents(source);
}

void ImagePack::ReadListsFromBytes(const Bytes& bytes) {
    ReadLists(ResourcePack::OpenFromBytes(bytes));
}

void ImagePack::LoadContentsFromBytes(const Bytes& bytes) {
    LoadContents(ResourcePack::OpenFromBytes(bytes));
}

void ImagePack::LoadContents(const ResourcePack& source) {
    ImagePackLoadJob(*this, source).Run();
}

void ImagePack::ReloadVariants(const ResourcePack& source) {
    ImagePackLoadJob(*this, source).ReloadVariants();
}

void ImagePack::ReadLists(const ResourcePack& source) {
    if (loaded) return;
    Dispose();
    if (atlasPrefix.IsNull()) SetAtlasPrefix(source.GetResourcePrefix());
    ownSoundFolder = source.GetResourcePrefix();

    std::array<std::vector<Text>, ListCount> read;
    for (size_t i = 0; i < ListCount; ++i) {
        if (listNames[i].IsEmpty()) continue;
        const Array<Text> lines = TextTools::ReadLines(source, listNames[i]);
        read[i] = TrimLines(lines);
        if (lines.IsNull() || TextResources::GetFallbackCodes().IsNull()) continue;
        const PlainFilesGuard plain;
        AddMissingLines(read[i], TrimLines(TextTools::ReadLines(source, listNames[i])));
    }
    MainThreadInvoker::Run([&] { lists = std::move(read); });
}

void ImagePack::SetNameList(List list, const Array<Text>& lines) {
    if (list >= ListCount) throw IndexError("image pack: there is no list " + std::to_string(list));
    lists[list] = TrimLines(lines);
}

int32_t ImagePack::GetTotal() const {
    ptrdiff_t total = 0;
    for (const std::vector<Text>& list : lists) total += std::ranges::count(list, false, &Text::IsNull);
    return static_cast<int32_t>(total);
}

int32_t ImagePack::GetProgressPercent() const {
    const int32_t total = GetTotal();
    return total > 0 ? loadedCount * 100 / total : 0;
}

void ImagePack::SetAtlasPrefix(const Text& name) {
    atlasPrefix = name;
    if (name.IsNull()) return;
    const int32_t dot = name.LastIndexOf(u'.');
    const int32_t end = dot < 0 ? name.LastIndexOf(u'/') : dot;
    if (end >= 0) atlasPrefix = name.Substring(0, end);
}

// Items

const Ref<ImageTexture>& ImagePack::GetImage(int32_t number) const {
    return Get(pictures->images, number);
}

const Ref<ImageTexture>& ImagePack::GetEntry(int32_t number) const {
    const auto found = pictures->replacements.find(number);
    const bool isReplaced =
        found != pictures->replacements.end() && found->second && !found->second->IsDisposed();
    return isReplaced ? found->second : GetImage(number);
}

const Ref<KeyframeSpriteAnimation>& ImagePack::GetAnimation(int32_t number) const {
    return Get(animations, number);
}

// Letting go

void ImagePack::DisposeKeepLists(bool keepLists) {
    ForEach(sounds, [](SoundPlayer& sound) { sound.Release(); });
    ForEach(animations, [](KeyframeSpriteAnimation& animation) { animation.Clear(); });
    ForEach(pictures->images, [](ImageTexture& image) { image.Dispose(); });
    MainThreadInvoker::Run([&] {
        std::erase_if(registry, [&](const Weak<ImagePack>& pack) { return pack.lock().get() == this; });
        ResetContents(keepLists);
    });
}

void ImagePack::ResetContents(bool keepLists) {
    pictures = MakeRef<ImageSet>();
    partImages = nullptr;
    animations.clear();
    sounds.clear();
    if (!keepLists) lists = {};
    dataFile.reset();
    loadedCount = 0;
    loaded = false;
    logged.clear();
}

void ImagePack::ShareImagesOf(const ImagePack& other) {
    std::vector<Ref<ImageTexture>>& images = pictures->images;
    images.resize(std::max(images.size(), other.GetImages().size()));
    for (size_t number = 0; number < other.GetImages().size(); ++number)
        if (!images[number]) images[number] = other.GetImages()[number];
}

void ImagePack::ReleaseTextures() {
    ForEach(pictures->images, [](ImageTexture& image) { image.Unload(); });
}

void ImagePack::RestoreTextures() {
    ForEach(pictures->images, [](ImageTexture& image) { image.EnsureLoaded(); });
}

void ImagePack::UnloadImages() {
    ReleaseTextures();
    if (!dataFile) return;
    DataFilePacks& packs = GetDataFilePacks();
    const std::lock_guard lock(packs.mutex);
    packs.opened.erase({dataFile->kind, dataFile->index});
}

void ImagePack::ReloadImages() {
    if (dataFile) ImagePackLoadJob(*this, *OpenDataFilePack(dataFile->kind, dataFile->index)).AttachCells();
    RestoreTextures();
}

void ImagePack::Register() {
    std::erase_if(registry, [&](const Weak<ImagePack>& pack) {
        const Ref<ImagePack> other = pack.lock();
        return !other || other.get() == this;
    });
    registry.push_back(weak_from_this());
}

std::vector<Ref<ImagePack>> ImagePack::GetRegistry() {
    std::vector<Ref<ImagePack>> packs;
    for (const Weak<ImagePack>& pack : registry)
        if (Ref<ImagePack> living = pack.lock()) packs.push_back(std::move(living));
    return packs;
}

void ImagePack::RunSliced(int64_t milliseconds, const std::function<bool(int32_t)>& step) {
    int32_t next = 0;
    const auto runSlice = [&] {
        const int64_t end = engine::Clock::SteadyNanoseconds() + milliseconds * 1'000'000;
        while (step(next)) {
            ++next;
            if (engine::Clock::SteadyNanoseconds() >= end) return true;
        }
        return false;
    };
    while (MainThreadInvoker::RunWithResult(runSlice)) {
    }
}

// Packs in data files

Ref<const ResourcePack> ImagePack::OpenDataFilePack(int32_t kind, int32_t index) {
    DataFilePacks& packs = GetDataFilePacks();
    const std::pair key(kind, index);
    {
        const std::lock_guard lock(packs.mutex);
        const auto found = packs.opened.find(key);
        if (found != packs.opened.end()) return found->second;
    }
    const Bytes bytes = SaveDataFile::LoadData(kind, index);
    if (bytes.IsNull()) throw IoError("there is no " + SaveDataFile::GetFileName(kind, index).ToUtf8());
    const auto pack = MakeRef<const ResourcePack>(ResourcePack::OpenFromBytes(bytes));
    const std::lock_guard lock(packs.mutex);
    return packs.opened.try_emplace(key, pack).first->second;
}

void ImagePack::CloseDataFilePacks() {
    DataFilePacks& packs = GetDataFilePacks();
    const std::lock_guard lock(packs.mutex);
    packs.opened.clear();
}

}  // namespace vorel
