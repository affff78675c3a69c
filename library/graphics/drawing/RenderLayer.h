#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/drawing/Renderer.h"
#include "library/foundation/maths/Matrix3x3.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/drawing/BlurEffect.h"
#include "library/graphics/drawing/MeshBatch.h"
#include "library/graphics/images/ImageTexture.h"

namespace vorel {

class Graphics2D;
class RenderLayer;

/// In units of the device.
struct LayerSize {
    int32_t width, height;
    ImageOptions options = {};
};

/// False: nothing has changed since the last frame, and its picture stays.
using LayerDrawCallback = std::function<bool(Graphics2D& g, RenderLayer& layer)>;
using LayerSubLayerCallback = std::function<void(Graphics2D& g, RenderLayer& layer)>;
using LayerSlotCallback = std::function<void(Graphics2D& g, RenderLayer& layer, int32_t slot)>;
using LayerSizeCallback = std::function<LayerSize()>;

/// A picture that is drawn by its owner, and then shown like any other image. It has at least as many pixels
/// as the window has for the same units.
///
/// Its main content is drawn as a whole whenever it has changed. Sub-layers keep what was drawn into them,
/// each in a slot (a mesh batch) of its own, and can be moved without being drawn again. All of it is put in
/// order as if one batch had held it. Texts of the main content ride on the image, above all else.
///
/// The creator owns the layer, so its callbacks must name the creator weakly. Main thread, except `Create`,
/// `EnsureTarget`, `Clear`, `RenderNow`, `Release` and `PostImageTask`, which wait for it.
class RenderLayer : public std::enable_shared_from_this<RenderLayer> {
    struct Private {};

public:
    /// Layers of lower order are drawn first, so that others can show them in the same frame. `scale`: how
    /// many pixels a unit has at least. The sub-layers' callback may be null.
    static Ref<RenderLayer> Create(LayerDrawCallback draw, LayerSubLayerCallback drawSubLayers,
                                   LayerSizeCallback getSize, int32_t order = 0, int32_t scale = 1);
    /// See `ImageTexture::CreateGraphics`.
    static Ref<Graphics2D> CreateGraphics(const Ref<ImageTexture>& image);

    /// Once a frame, before the screens draw: brings all layers up to date. An error of one is logged and
    /// goes to `onError`, once, until that layer has been drawn again.
    static void RenderAll();
    static inline void (*onError)(std::exception_ptr error) = nullptr;
    /// Whether the content of any layer is being drawn right now.
    static bool IsRenderingNow() { return runningPasses > 0; }
    static void ReleaseAll();

    RenderLayer(Private, engine::Renderer* renderer, int32_t order, int32_t scale);
    ~RenderLayer();
    RenderLayer(const RenderLayer&) = delete;
    RenderLayer& operator=(const RenderLayer&) = delete;

    /// Null after `Release`, and where there is no window. It is another one whenever the size has changed.
    const Ref<ImageTexture>& GetImage() const { return image; }
    int32_t GetTargetWidth() const;  // in pixels
    int32_t GetTargetHeight() const;
    /// Whether the content must be drawn even if its owner knows of no change.
    bool IsDirty() const { return dirty; }

    /// Fills the picture before the content of this frame, or of the next one, is drawn.
    void Clear(ColorArgb color);
    void RenderNow();
    /// Gives the layer a new image unless its present one is of this size and kind; true if so. The layer
    /// asks its size callback and does this before each frame. Not while its content is drawn.
    bool EnsureTarget(const LayerSize& size, bool force = false);
    /// Ends the layer and its image.
    void Release();

    // Sub-layers

    void RedrawSubLayers();
    /// Takes out what was removed through logs, and adds what the callback draws, which may be null.
    void RebuildSubLayers(const LayerSubLayerCallback& draw);

    // Where the content is shown: scaled about the upper left corner, then moved by x and y units. The
    // greater z, the nearer it is than the depths in it say.

    /// Shows the picture blurred. Texts are then part of it.
    void SetBlur(bool on);

    /// Pixels that the window has for each unit, rounded up.
    static int32_t GetWindowScale();
    /// The greatest scale up to the wanted one at which no side has more pixels than allowed, but at least 1.
    static int32_t ChooseScale(int32_t width, int32_t height, int32_t wantedScale, int32_t largestSide);

    // Nothing asks for these now

    /// Paints an image anew, in its own units. Can be called while something else is being drawn. When the
    /// callback answers false or fails, the image stays as it is.
    static void PostImageTask(const LayerDrawCallback& draw, const Ref<ImageTexture>& image);
    int32_t GetRequestedScale() const { return requestedScale; }
    /// Draws at once what the current batch of the main content has collected, and begins it anew.
    void FlushNow();

    // Sub-layers
    void DrawSlot(int32_t slot, const LayerSlotCallback& draw);

    // Where the content is shown
    void SetLayerTransform(float x, float y, float z, float scaleX, float scaleY);
    void SetSubLayerTransform(int32_t slot, int32_t x, int32_t y, int32_t z, float scaleX, float scaleY);
    void SetSubLayerMatrix(int32_t slot, const Matrix3x3& matrix);
    void SetAllSubLayerTransforms(float x, float y, float z, float scaleX, float scaleY);
    void SetAllSubLayerMatrices(const Matrix3x3& matrix);
    bool IsBlurOn() const { return blurOn; }

private:
    class Pass;
    class RiderKeeper;

    struct Placement {
        Matrix3x3 matrix;  // in units
        int32_t depth = 0;
    };

    /// A layer that is in no list, with the units of the image. Null when it can't be drawn.
    static Ref<RenderLayer> CreateTemporary(ImageTexture& painted);
    void RenderInto(ImageTexture& painted);

    /// False too when somebody else has disposed of the image.
    bool HasTarget() const { return image && image->GetTarget(); }
    void UpdateSize();
    bool Render();  // false: the picture is still the old one
    void DrawBackground();
    void Present();
    void UpdateSubLayers();
    template <typename Begin, typename Draw>
    void DrawSubLayers(Begin begin, int32_t slot, const Draw& draw);
    void FreeContent();
    Placement& GetSubLayerPlacement(int32_t slot);
    Matrix3x3 ToPixels(const Matrix3x3& matrix) const;

    static inline std::vector<Weak<RenderLayer>> layers;  // by their order
    static inline int32_t runningPasses = 0;
    static inline bool sizeWarningLogged = false;

    engine::Renderer* const renderer;  // null: there is no window
    const int32_t order;
    const int32_t requestedScale;
    int32_t scale = 1;  // pixels for each unit
    LayerDrawCallback drawContent;
    LayerSubLayerCallback drawSubLayers;
    LayerSizeCallback getSize;

    Ref<ImageTexture> image;
    ImageOptions options;  // of the image
    std::unique_ptr<Graphics2D> mainGraphics, subLayerGraphics;
    std::optional<ColorArgb> background;  // not yet drawn
    bool dirty = true;
    bool subLayersValid = false;
    int32_t ownPasses = 0;  // that run, one inside another
    bool released = false;
    bool hasFailed = false;  // in the last frame, which was told

    Placement mainPlacement, usualPlacement;  // the latter for sub-layers that have none of their own
    std::vector<Placement> subLayerPlacements;
    std::vector<MeshBatch::PlacedBatch> placedBatches;  // of this frame

    std::vector<QueuedLabel> oldLabels;  // of the last picture
    std::vector<QueuedNode> oldNodes;
    std::vector<ImageTouchRegion> oldRegions;

    BlurEffect blur;
    bool blurOn = false;
    int32_t unchangedFrames = 0;
};

}  // namespace vorel
