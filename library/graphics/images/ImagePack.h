#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <unordered_map>
#include <vector>

#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Vectors.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/animation/AnimationPart.h"
#include "library/graphics/images/ImageSet.h"
#include "library/storage/files/ResourcePack.h"

namespace vorel {

class Graphics2D;
class KeyframeSpriteAnimation;
class SoundPlayer;

/// The pictures, animations and sounds of a resource pack, by the numbers that its lists give them.
///
/// Any thread may load, release and reload a pack, one at a time. The main thread takes over what is
/// finished, and frames go on in between. All else is for the main thread.
class ImagePack : public std::enable_shared_from_this<ImagePack> {
    struct Private {};

public:
    /// No items are made from the lists behind that of the sounds.
    enum List : size_t { Images, Animations, Sounds, FirstOther, ListCount = 7 };
    using OtherListNames = std::array<Text, ListCount - FirstOther>;

    /// The entries with the lists. Null: the usual one; empty: none.
    static Ref<ImagePack> Create(const Text& images = nullptr, const Text& animations = nullptr,
                                 const Text& sounds = nullptr, const OtherListNames& others = {});
    ImagePack(Private, const std::array<Text, ListCount>& listNames);

    // Loading. Items that fail are logged and stay null; anything else that is wrong raises an error.
    //
    // Into a loaded pack, the same calls load what the lists put off, as far as the new source has it: lines
    // such as "later/map.png,64x64".

    void LoadFromResourcePack(const Bytes& bytes);
    /// A shipped pack, or a folder of loose files.
    void LoadFromFile(const Text& fileName);
    /// Pictures are then read from the data file when they are drawn.
    void LoadFromDataFile(int32_t kind, int32_t index);
    void LoadFromOpenPack(const ResourcePack& source);
    // Loading in two steps, between which the lists can be changed
    void ReadLists(const ResourcePack& source);
    void LoadContents(const ResourcePack& source);
    /// After a change of language: loads the images anew that the pack's source has in several variants.
    void ReloadVariants(const ResourcePack& source);

    int32_t GetTotal() const;  // lines of all lists

    // Which items keep the names of their files, for the log
    enum KeepNames : uint8_t { OfImages = 1, OfAnimations = 2, OfSounds = 4, OfAll = 0xFF };
    /// What stands before the names of this pack's images on the texture atlas: the name without its ending.
    void SetAtlasPrefix(const Text& name);

    // Items. Null: no line has the number, or it could not be loaded.

    const std::vector<Ref<ImageTexture>>& GetImages() const { return pictures->images; }
    const std::vector<Ref<KeyframeSpriteAnimation>>& GetAnimations() const { return animations; }
    const std::vector<Ref<SoundPlayer>>& GetSounds() const { return sounds; }
    // These raise an `IndexError` past the end
    const Ref<ImageTexture>& GetImage(int32_t number) const;
    const Ref<KeyframeSpriteAnimation>& GetAnimation(int32_t number) const;

    /// Takes over the other pack's images under all numbers for which it has none of its own.
    void ShareImagesOf(const ImagePack& other);

    // Letting go

    /// Releases all items; the pack can be loaded again.
    void Dispose() { DisposeKeepLists(false); }
    /// With the lists kept, `LoadContentsFromBytes` swaps the items for others of the same names.
    void DisposeKeepLists(bool keepLists);
    /// Lets go of pixels that can be loaded again.
    void ReleaseTextures();

    /// Calls the step with 0, 1, 2, ... on the main thread until it answers false. After each slice of that
    /// many milliseconds, a caller on another thread lets frames go on.
    static void RunSliced(int64_t milliseconds, const std::function<bool(int32_t)>& step);

    /// The resource pack inside a numbered save file or data file; opened once.
    static Ref<const ResourcePack> OpenDataFilePack(int32_t kind, int32_t index);
    static void CloseDataFilePacks();

    // Drawing an animation, in ImagePackDrawing.cpp. Every time is brought into the animation's cycle. An
    // anchor (see `Anchor`) says which point of its box lies at (x, y); without one, that is its origin.
    // What has no frames is logged once, and draws nothing.

    void DrawAnimation(Graphics2D& g, float x, float y, int32_t number) const;  // at its own time
    void DrawAnimationAtTime(Graphics2D& g, float x, float y, int32_t number, int32_t time) const;
    void DrawAnimationTrack(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                            AnimationTrack track) const;
    void DrawAnimationAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t anchor) const;
    void DrawAnimationAtTimeAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                                     int32_t anchor) const;
    void DrawAnimationTrackAnchored(Graphics2D& g, float x, float y, int32_t number, int32_t time,
                                    AnimationTrack track, int32_t anchor) const;
    /// Where the origin lies when the frame's box is anchored at (x, y).
    FloatVector2 GetAnchorOffset(float x, float y, int32_t number, int32_t time, int32_t anchor) const;

    // Nothing asks for these now

    // Loading
    void LoadFromNamedPack(const CodeModule& module, const Text& packName);

    // Loading in two steps, between which the lists can be changed
    void ReadListsFromBytes(const Bytes& bytes);
    void LoadContentsFromBytes(const Bytes& bytes);
    /// Null: an empty list.
    void SetNameList(List list, const Array<Text>& lines);

    // Loading
    int32_t GetLoadedCount() const { return loadedCount; }
    int32_t GetProgressPercent() const;
    /// For how many milliseconds a worker loads before it hands over what it has.
    static int32_t GetSliceBudget() { return sliceBudget; }
    static void SetSliceBudget(int32_t milliseconds) { sliceBudget = milliseconds; }

    // Which items keep the names of their files, for the log
    uint8_t GetKeepNames() const { return keepNames; }
    void SetKeepNames(uint8_t flags) { keepNames = flags; }
    const Text& GetAtlasPrefix() const { return atlasPrefix; }

    // These raise an `IndexError` past the end

    /// Images that the animations show in place of those with these numbers.
    std::unordered_map<int32_t, Ref<ImageTexture>>& GetEntrySubstitutes() { return pictures->replacements; }
    /// The substitute for the number, unless that is disposed; else the image.
    const Ref<ImageTexture>& GetEntry(int32_t number) const;

    // Letting go
    void RestoreTextures();
    /// Lets go of the pixels, and of the data file if there is one: pictures and cells come back as the file
    /// has them by then.
    void UnloadImages();
    void ReloadImages();
    /// All loaded packs.
    static std::vector<Ref<ImagePack>> GetRegistry();

    // Each depth group at its own depth, on top of the given one. The last depth stays set.
    void DrawAnimationLayered(Graphics2D& g, float x, float y, float depth, int32_t number) const;
    void DrawAnimationLayeredAtTime(Graphics2D& g, float x, float y, float depth, int32_t number,
                                    int32_t time) const;
    void DrawAnimationTrackAtDepth(Graphics2D& g, float x, float y, float depth, int32_t number, int32_t time,
                                   AnimationTrack track) const;
    void DrawAnimationLayeredAnchored(Graphics2D& g, float x, float y, float depth, int32_t number,
                                      int32_t anchor) const;
    void DrawAnimationLayeredAtTimeAnchored(Graphics2D& g, float x, float y, float depth, int32_t number,
                                            int32_t time, int32_t anchor) const;
    void DrawAnimationTrackAtDepthAnchored(Graphics2D& g, float x, float y, float depth, int32_t number,
                                           int32_t time, AnimationTrack track, int32_t anchor) const;

private:
    friend class ImagePackLoadJob;

    /// Where the images are read from when they are drawn.
    struct DataFile {
        int32_t kind, index;
    };

    void ResetContents(bool keepLists);
    void Register();
    /// Null when the animation shows nothing at any time.
    KeyframeSpriteAnimation* FindDrawable(int32_t number) const;

    static inline std::atomic<int32_t> sliceBudget = 150;
    static inline std::vector<Weak<ImagePack>> registry;  // main thread only

    const std::array<Text, ListCount> listNames;
    // Once loaded, each line lies at its number, with nulls between them
    std::array<std::vector<Text>, ListCount> lists;
    Ref<ImageSet> pictures = MakeRef<ImageSet>();  // shared with the animations
    Array<Weak<ImageTexture>> partImages;  // the same, shared with images that are put together from cells
    std::vector<Ref<KeyframeSpriteAnimation>> animations;
    std::vector<Ref<SoundPlayer>> sounds;

    std::optional<DataFile> dataFile;
    Text atlasPrefix;
    Text ownSoundFolder;      // null: the lists came from no folder
    int32_t loadedCount = 0;  // lines that the last load has gone through
    bool loaded = false;
    uint8_t keepNames = OfAll;
    mutable std::set<int32_t> logged;  // animations that were asked for in vain
};

}  // namespace vorel
