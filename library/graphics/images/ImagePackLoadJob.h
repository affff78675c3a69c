#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "library/graphics/images/ImagePack.h"

namespace vorel {

/// One loading of an image pack. The calling thread reads and decodes; after each slice of time, the main
/// thread takes over what is finished.
class ImagePackLoadJob {
public:
    /// With a data file, images are left to be read from there.
    ImagePackLoadJob(ImagePack& pack, const ResourcePack& source,
                     std::optional<ImagePack::DataFile> dataFile = {})
        : pack(pack), source(source), dataFile(dataFile) {}

    void Run();
    /// Of a loaded pack: the images that the source has in several variants, in that of the present language.
    void ReloadVariants();
    /// Divides the pack's images into the cells that the source has for them.
    void AttachCells();

private:
    /// Items with their numbers, on their way into the pack.
    template <typename T>
    using Finished = std::vector<std::pair<size_t, Ref<T>>>;

    /// What this loading has to do for the line; null: nothing.
    Text GetItem(const Text& line) const;
    void FindPrebuiltImages();
    void LoadItem(ImagePack::List list, size_t number);
    void LoadImage(size_t number, const Array<Text>& words);
    void LoadAnimation(size_t number, const Array<Text>& words);
    void LoadSound(size_t number, const Text& line);
    void HandOver();
    void PlaceOnAtlas();

    bool Has(const Text& entry) const { return source.GetEntrySize(entry) >= 0; }
    /// Of what was put off, the source need not have all.
    bool IsStillToCome(const Text& entry) const { return pack.loaded && !Has(entry); }
    Bytes Read(const Text& entry) const;
    /// What fails is logged, and the rest goes on.
    template <typename Work>
    void Try(const Text& what, Work work) const;

    ImagePack& pack;
    const ResourcePack& source;
    const std::optional<ImagePack::DataFile> dataFile;

    Finished<ImageTexture> images;
    Finished<KeyframeSpriteAnimation> animations;
    Finished<SoundPlayer> sounds;
    int32_t finishedLines = 0;

    std::unordered_map<size_t, Ref<ImageTexture>> prebuilt;  // by number
    std::unordered_map<Text, Ref<KeyframeSpriteAnimation>> animationsByFile;
    std::map<int32_t, std::vector<Ref<ImageTexture>>> atlasGroups;  // by the page that they begin on
};

}  // namespace vorel
