#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/drawing/Geometry.h"
#include "engine/pictures/Texture.h"
#include "library/foundation/lists/Array.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/images/ImageCells.h"
#include "library/graphics/letters/TextStyle.h"
#include "library/storage/files/FilePart.h"

namespace engine {
class Target;
}

namespace vorel {

class BalloonLabel;
class Graphics2D;
class InputEvents;
struct AtlasEntry;
struct InputEventRecord;

using engine::Filter;

/// What an image promises about its pixels: those of an opaque one are, whatever its source says.
enum class ImageFormat { Translucent, Opaque };

struct ImageOptions {
    ImageFormat format = ImageFormat::Translucent;
    Filter filter = Filter::Linear;
    int64_t mostPixels = std::numeric_limits<int64_t>::max();  // of a file; one with more raises an error
};

/// For pictures that come from others: they are shown small.
inline constexpr ImageOptions ForeignPicture = {.mostPixels = 1024 * 1024};

enum class AlphaClass {
    Opaque,
    CutOut,       // every pixel is there or it isn't
    Translucent,  // no pixel is opaque
    Mixed,
};

/// A text that was drawn into an image. It rides on the image, and is drawn wherever the image is.
struct QueuedLabel {
    Text text;   // letters as they stand, already translated
    float x, y;  // in units of the image
    int32_t anchor;
    ColorArgb color;
    TextStyle style;
    float scale = 1;  // of the letters
};

/// A label in a balloon that rides on an image, and covers its texts.
struct QueuedNode {
    Ref<BalloonLabel> node;
    float x, y;      // of the place that it points at
    float scale;     // of the balloon
    FloatRect clip;  // nothing is drawn outside
};

/// A touch region that rides on an image: its view gets it wherever the screen shows the image.
struct ImageTouchRegion {
    Weak<InputEvents> view;
    Ref<const InputEventRecord> region;
};

/// Everything that is drawn as a picture: loaded when it is first drawn, let go when it hasn't been drawn for
/// some frames, and then loaded again.
///
/// Any thread may make and load images. One image belongs to one thread at a time, and to the main thread
/// from when it is first drawn or put on an atlas page.
class ImageTexture : public std::enable_shared_from_this<ImageTexture> {
    struct Private {};

public:
    // Images with a source: it is read when the image is needed

    /// PNG, JPEG or GIF.
    static Ref<ImageTexture> FromEncodedBytes(const Bytes& bytes, const ImageOptions& options = {});
    /// Doesn't keep the bytes, since they can be read from the disk again.
    static Ref<ImageTexture> FromFilePart(const FilePart& part, const Bytes& bytes,
                                          const ImageOptions& options = {});
    /// The palette replaces that of the GIF file.
    static Ref<ImageTexture> FromFileWithPalette(const Text& name, const Text& paletteName,
                                                 const ImageOptions& options = {});
    /// An entry of the pack in a save file or data file. The palette's name may be null.
    static Ref<ImageTexture> FromPackEntry(int32_t fileKind, int32_t fileIndex, const Text& name,
                                           const Text& paletteName, const ImageOptions& options = {});

    // Images without one: they last until they are disposed

    static Ref<ImageTexture> CreateEmpty();
    /// Transparent, or black when it is opaque.
    static Ref<ImageTexture> Create(int32_t width, int32_t height, const ImageOptions& options = {});
    static Ref<ImageTexture> FromTexture(const std::shared_ptr<engine::Texture>& texture);
    /// What the renderer has drawn, and may draw anew.
    static Ref<ImageTexture> FromTarget(const std::shared_ptr<engine::Target>& target);
    static Ref<ImageTexture> LoadFromBytes(const Bytes& bytes, const ImageOptions& options = {});

    explicit ImageTexture(Private);
    ~ImageTexture();
    ImageTexture(const ImageTexture&) = delete;
    ImageTexture& operator=(const ImageTexture&) = delete;

    // Drawing

    /// Loads the pixels if they aren't there. False: there is nothing to draw; a damaged source is logged.
    bool PrepareForDraw();
    /// Keeps the image for the next frames. True when the frame had not drawn it before.
    bool MarkDrawn();
    /// The image of its atlas page when it lies on one, else itself.
    const ImageTexture& GetPixelHolder() const;
    /// Null when a target holds the pixels, or nothing.
    const std::shared_ptr<engine::Texture>& GetTexture() const { return GetPixelHolder().texture; }
    const std::shared_ptr<engine::Target>& GetTarget() const { return target; }
    /// The image's part of that texture or target.
    engine::Box GetArea() const;
    AlphaClass GetAlphaClass();
    /// Saves looking at all pixels; holds until they change.
    void SetAlphaClass(AlphaClass known) { alphaClass = known; }
    const ImageOptions& GetOptions() const { return options; }

    /// In pixels. Before the first load it is read from the encoded bytes; for other sources it is 240 x 240.
    int32_t GetWidth() const { return size.width; }
    int32_t GetHeight() const { return size.height; }
    /// The size of what is drawn: that of the whole grid for an image that is put together from cells.
    IntPair GetPixelSize() const;
    /// The size in units of the device, in which sources are given too. Unless it was set, a unit is a pixel.
    int32_t GetDisplayWidth() const { return displaySize.x > 0 ? displaySize.x : GetPixelSize().x; }
    int32_t GetDisplayHeight() const { return displaySize.y > 0 ? displaySize.y : GetPixelSize().y; }
    void SetDisplaySize(int32_t width, int32_t height) { displaySize = {width, height}; }
    /// What turns a source into pixels of the image. The parts of cells are given in pixels.
    FloatVector2 GetTexelsPerUnit() const;

    /// The cells or frames that the image is divided into; null when it isn't.
    const ImageCells* GetCells() const { return cells ? &*cells : nullptr; }
    /// The parts may be cut from other images, which they name by their places in the array. Damaged data
    /// raises an error and changes nothing.
    void LoadCells(const Bytes& bytes, const Array<Weak<ImageTexture>>& partImages = nullptr);
    /// Null when there is no such image; -1 is this one.
    Ref<ImageTexture> GetPartImage(int32_t number);
    /// The file beside an image's that holds its cells.
    static Text CompanionName(const Text& imageName);

    // Keeping and letting go

    void EnsureLoaded();
    /// Lets go of pixels that can be loaded again.
    void Unload();
    /// Lets go of its own pixels even if they can't.
    void ReleaseTexture();
    /// Lets go of everything, for good.
    void Dispose();
    bool IsDisposed() const { return disposed; }
    /// An image that may go does so after so many frames without being drawn (-1: the usual number). One
    /// without a source is then disposed.
    void SetEvictable(bool evictable, int32_t keepFrames = -1);
    bool IsEvictable() const { return !pinned; }

    // For all images; 0 sets no limit. Main thread.

    static void SetDefaultKeepFrames(int32_t frames);
    /// Once a frame: lets go of what wasn't drawn for long.
    static void SweepExpired();
    /// All that have not been disposed, in no order.
    static std::vector<Ref<ImageTexture>> GetLive();
    /// At the program's end.
    static void DisposeAll();

    // Atlas

    enum class Placement { Done, NotPossible, PageFull };
    /// Moves the image to a page, or off the atlas with -1.
    Placement SetAtlasPage(int32_t page);
    int32_t GetAtlasPage() const { return atlasPage; }
    const Ref<AtlasEntry>& GetAtlasEntry() const { return atlasEntry; }

    // Pixels, row by row from the top. An area beyond the image raises an `IndexError`, and an image whose
    // pixels a target holds an `Error`. Once they are changed, an image forgets its source and stays.

    /// Null without pixels.
    Array<ColorArgb> GetPixels(const IntRect& area);
    void SetPixels(const IntRect& area, const Array<ColorArgb>& colors, int32_t firstColor = 0);
    // White without pixels
    ColorArgb GetPixelColor(int32_t x, int32_t y);
    void Fill(ColorArgb color);
    void FillRect(const IntRect& area, ColorArgb color);
    /// Takes over a picture of any size, without a change to the display size.
    void ReplacePixels(const std::shared_ptr<engine::Texture>& newTexture);
    /// A context that draws over the picture, in its units. The image shows that once the context has gone;
    /// the pictures that it draws must be kept until then.
    /// Null without pixels or without a window. Main thread; others use `RenderLayer::PostImageTask`.
    Ref<Graphics2D> CreateGraphics();
    void SetFilterMode(Filter filter);
    void SetRepeat(bool repeat);

    // An image on an atlas page can't be resized

    void Resize(int32_t width, int32_t height, Filter filter = Filter::Linear);
    void ResizeRegion(int32_t width, int32_t height, const IntRect& source, Filter filter = Filter::Linear);

    // Names

    const Text& GetName() const { return name; }
    void SetName(const Text& newName) { name = newName; }
    /// The name of the pack that the image belongs to; it precedes the image's own in the full name.
    void SetPackName(const Text& newName) { packName = newName; }
    Text GetFullName() const;

    // What rides on the image

    void ClearRiders();

    std::vector<QueuedLabel> queuedLabels;
    std::vector<QueuedNode> queuedNodes;
    std::vector<ImageTouchRegion> touchRegions;

    int32_t drawTagOffset = 0;  // added to the context's draw tag while the image is drawn
    int32_t tagNumber = 0;      // for its owner

    // Nothing asks for these now

    // Images with a source

    /// A shipped file.
    static Ref<ImageTexture> FromFile(const Text& name, const ImageOptions& options = {});

    // Images without one

    /// Row by row from the top; their alpha doesn't count.
    static Ref<ImageTexture> FromRgbPixels(const Array<ColorArgb>& colors, int32_t width, int32_t height,
                                           const ImageOptions& options = {});
    static Ref<ImageTexture> LoadFromStream(InputStream& input, const ImageOptions& options = {});
    static Ref<ImageTexture> LoadFromFile(const Text& name, const ImageOptions& options = {});
    /// Runs the loader on a thread of its own. Until it is done, the image is empty.
    static Ref<ImageTexture> LoadInBackground(std::function<Ref<ImageTexture>()> loader);
    static void LoadIntoInBackground(const Ref<ImageTexture>& image,
                                     std::function<Ref<ImageTexture>()> loader);

    // For all images
    static void SetMaxCachedImages(int32_t count);
    static void SetMaxCachedPixels(int64_t count);

    // Pixels, row by row from the top
    void GetPixelsInto(const IntRect& area, std::span<ColorArgb> colors);

    // White without pixels

    /// Mixed from the pixels around a place between them. Beyond the edges, the outermost ones go on.
    ColorArgb GetPixelBilinear(float x, float y);
    void SetPixelColor(int32_t x, int32_t y, ColorArgb color);
    /// Gives every pixel the same opacity.
    void ApplyAlpha(int32_t newAlpha);
    /// On: pixels of this colour become transparent. Off: all become opaque.
    void SetColorKeyTransparent(bool on, ColorArgb key);

    // An image on an atlas page can't be resized
    void ResizePercent(float percent);

    // What rides on the image

    /// Takes a copy of the region, in pixels of the view.
    void AddHeldRef(const Ref<InputEvents>& view, const InputEventRecord& region);

private:
    friend class ImagePreload;
    friend class TextureAtlasPage;

    /// Where the encoded picture comes from.
    struct Source {
        Bytes Read(const Text& fileName) const;
        bool IsEncoded() const { return part || !bytes.IsNull(); }
        /// Null when it isn't. Any thread.
        Bytes GetEncoded() const { return part ? part->Read() : bytes; }

        Bytes bytes = nullptr;                        // null: read from a file
        std::optional<FilePart> part = std::nullopt;  // that takes their place
        Text name = nullptr;
        Text paletteName = nullptr;  // null: the picture's own palette
        int32_t packKind = -1;       // of the file with the pack that holds it; -1: a shipped file
        int32_t packIndex = 0;
    };

    static Ref<ImageTexture> FromSource(Source source, const ImageOptions& options);
    static void MakeRoom(const ImageTexture& newest);

    /// Runs the work on the thread that the image belongs to.
    void Run(const std::function<void()>& work);
    bool HasPixels() const;
    int32_t GetLastUse() const;  // the frame
    bool CanGo() const { return source || !pinned; }
    void LetGo();
    void BecomeResident();
    void Load();
    static std::shared_ptr<engine::Texture> DecodePixels(const Bytes& bytes, const ImageOptions& options);
    void Decode(const Bytes& bytes);
    void SetTexture(std::shared_ptr<engine::Texture> newTexture);
    void ReleaseTarget();
    void ForgetSource();
    void TakeFrom(ImageTexture& loaded);

    IntRect WholeArea() const { return {0, 0, size.width, size.height}; }
    using PixelWork = std::function<void(engine::Texture& pixels, const engine::Box& area)>;
    /// Hands over the texture that holds the pixels, and where the area lies there. False: there are none.
    bool WithPixels(const IntRect& area, const PixelWork& work);
    void CheckRoom(const IntRect& area, size_t colors) const;
    template <typename Visit>
    void ChangePixels(const IntRect& area, Visit visit);

    Text name = u"";
    Text packName;
    std::optional<Source> source;
    ImageOptions options;

    std::shared_ptr<engine::Texture> texture;  // null while it isn't loaded, and on an atlas page
    std::shared_ptr<engine::Target> target;
    engine::Size size;
    IntPair displaySize;  // 0: not set
    std::optional<AlphaClass> alphaClass;

    std::optional<ImageCells> cells;
    Array<Weak<ImageTexture>> partImages;

    int32_t atlasPage = -1;
    Ref<AtlasEntry> atlasEntry;

    std::atomic<bool> ofMainThread = false;
    bool pinned = true;
    bool disposed = false;
    bool loadFailed = false;  // drawing doesn't try again
    bool resident = false;    // listed among those that may be let go
    int32_t keepFrames = -1;
    int32_t lastUsedFrame = 0;
};

}  // namespace vorel
