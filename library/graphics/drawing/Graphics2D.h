#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "library/foundation/maths/Anchor.h"
#include "library/foundation/maths/Matrix3x3.h"
#include "library/foundation/maths/Rect.h"
#include "library/foundation/text/Text.h"
#include "library/foundation/values/ColorArgb.h"
#include "library/foundation/values/Numbers.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/drawing/MeshBatch.h"
#include "library/graphics/drawing/PrimitiveColorState.h"
#include "library/graphics/drawing/StencilMask.h"
#include "library/graphics/drawing/TransformStack.h"
#include "library/graphics/drawing/VertexBuilder.h"
#include "library/graphics/letters/TextStyle.h"

namespace vorel {

class Graphics2D;
class ImageTexture;
struct ImagePart;
class RenderLayer;
struct TextPlace;
class TextPlacementOverride;

using engine::Quality;

/// Takes back one change of the drawing state when it goes, the last change first.
class [[nodiscard]] DrawingGuard {
public:
    using Undo = void (Graphics2D::*)();

    DrawingGuard() = default;  // nothing to take back
    DrawingGuard(Graphics2D& g, Undo undo) : g(&g), undo(undo) {}
    DrawingGuard(DrawingGuard&& other) noexcept : g(std::exchange(other.g, nullptr)), undo(other.undo) {}
    DrawingGuard& operator=(DrawingGuard&&) = delete;
    ~DrawingGuard() {
        if (g) (g->*undo)();
    }

private:
    Graphics2D* g = nullptr;
    Undo undo = nullptr;
};

/// The drawing context that every draw routine gets: shapes, pictures and text in units of the device, with a
/// state (colour, blending, clip, transform, letters, ...) whose every `Push` lasts as long as its guard.
///
/// What is drawn appears in the order of the calls. Inside a batch, depth groups and depths come first. Main
/// thread only.
class Graphics2D {
public:
    // Contexts. The device makes the one for the screen and hands it out for each frame.
    explicit Graphics2D(engine::Renderer& renderer);
    Graphics2D(engine::Renderer& renderer, RenderLayer& layer);
    ~Graphics2D();
    Graphics2D(const Graphics2D&) = delete;
    Graphics2D& operator=(const Graphics2D&) = delete;

    /// The context that the device handed out last; null outside drawing.
    static Graphics2D* GetCurrent();
    static void SetCurrent(Graphics2D* g);  // for the device
    /// The state in which every drawing pass begins. What a pass has left pushed, or waiting in an open
    /// batch, is dropped.
    void ResetState();
    bool IsScreenLayer() const { return !layer; }

    // View: a part of the target, its own origin, and a zoom in percent
    void SetViewport(int32_t x, int32_t y, int32_t width, int32_t height);
    void ResetView();
    void SetZoom(float percent);
    float GetZoom() const;
    void SetOrigin(float x, float y);
    FloatVector2 GetOrigin() const;
    int32_t GetOriginX() const { return TruncateToInt(origin.value.x); }
    int32_t GetOriginY() const { return TruncateToInt(origin.value.y); }
    DrawingGuard PushOrigin(float x, float y);
    /// Relative to the present origin.
    DrawingGuard PushOriginBy(float dx, float dy);

    // Transforms: the innermost is applied first. What is drawn turns and grows about its own upper left
    // corner, which stays where it would be without them.
    DrawingGuard PushTransform(const Matrix3x3& matrix);
    // The innermost; when none is pushed, the one that places the view
    bool HasTransform() const { return transforms.Count() > 0 || HasLocalGroup(); }
    // Levels count from the outermost, 0. The guard of a transform that is removed has nothing left to do
    /// For things made of several parts that are to turn together: moves the place beneath the transforms and
    /// sets it to 0. Without a transform nothing happens.
    DrawingGuard PushLocalTransform(float& x, float& y);
    bool HasLocalGroup() const { return transforms.HasPlace(); }
    FloatVector2 TransformPoint(float x, float y) const;  // to pixels of the target
    FloatRect TransformRect(float x, float y, float width, float height) const;

    // Clip: nothing is drawn outside. It is always upright, around a rectangle that is turned; one of a
    // negative size is empty
    DrawingGuard PushClip();                                             // keeps it as it is
    DrawingGuard ClipRect(float x, float y, float width, float height);  // narrows it
    // These replace it until the guard of an earlier one goes
    void SetClipRaw(const FloatRect& pixels);
    void ResetClip();
    FloatRect GetClipRect() const;  // pixels of the target

    // Mask: a clip of any shape, on top of the other. One at a time
    /// What is drawn from now on only writes the mask, which starts as the clip, or empty with `skipClip`.
    DrawingGuard BeginStencilMask(bool skipClip);
    /// False: what is drawn cuts holes into the mask instead.
    void SetStencilWriteMode(bool normal);
    /// What is drawn from now on shows only inside the mask, until its guard goes.
    void EndStencilMask();
    /// Whether masks may be used. They may on the screen; a layer has to ask for it.
    void SetStencilClipping(bool on) { stencilClipping.value = on; }
    bool IsStencilClipping() const { return stencilClipping.value; }

    // Pictures only: they are cut to the draw area, and left out when they lie outside the region. Null: no
    // limit; nor has an axis of the draw area whose place or size is not a number
    DrawingGuard PushDrawArea(const FloatRect& area);
    /// How much larger than asked for pictures are drawn, so that no seam shows between neighbours.
    void SetLineOffset(float units);

    // A number for the caller's own use; it changes neither look nor order
    int32_t GetDrawTag() const { return drawTag.value; }

    // Colour, blending and colour filter
    void SetColor(ColorArgb color);
    ColorArgb GetColor() const;
    /// 0: opacity darkens instead of showing what lies beneath; 1: target x extra + source x alpha; 2: the
    /// same, but taken away from the target. Both factors go up to 255.
    void SetBlend(int32_t mode, int32_t alpha, int32_t extra);
    void ResetBlend();
    const BlendState& GetBlend() const { return blend.value; }
    DrawingGuard PushBlend(int32_t mode, int32_t alpha, int32_t extra);
    /// Ordinary opacity, up to 255.
    DrawingGuard PushOpacity(int32_t alpha) { return PushBlend(1, alpha, 255 - alpha); }
    /// 0: none; 1: tint towards the colour by its alpha; 2: multiply; 3: pictures in grey.
    void SetColorFilter(int32_t type, ColorArgb color);
    DrawingGuard PushColorFilter(int32_t type, ColorArgb color);

    // Letters
    void SetTextStyle(const TextStyle& style);
    const TextStyle& GetTextStyle() const;
    DrawingGuard PushFont();
    DrawingGuard PushTextStyle(const TextStyle& style);
    DrawingGuard PushFontSize(int32_t size);
    int32_t StringWidth(const Text& text, const TextPlacementOverride* placement = nullptr) const;
    float StringWidthFloat(const Text& text, const TextPlacementOverride* placement = nullptr) const;
    // Whether "<...>" in texts is markup; for all contexts. What is pushed counts for this thread only
    static void SetMarkupFlag(bool on);
    static bool PeekMarkupFlag();  // the one pushed last, else the general one
    // How texts are outlined, in all contexts
    static void SetOutlineWidth(float width) { outlineWidth = width; }
    // Units between the lines of a text, in all contexts and in new text boxes. With any but 0 each line is
    // anchored by itself
    static int32_t GetLineSpacing() { return lineSpacing; }
    // Draws texts as pictures that the platform paints, and `TextImageCache` keeps
    bool IsTextImageMode() const { return textImageMode.value; }

    /// The upper left corner of what is anchored at this place. Half a size is cut to a whole number.
    static FloatVector2 AnchorOffset(float x, float y, float width, float height, int32_t anchor);
    static IntPair AnchorOffsetInt(int32_t x, int32_t y, int32_t width, int32_t height, int32_t anchor);

    // Text. Translated first; with markup it is laid out by a text box. `placement` may be null.
    void DrawString(const Text& text, float x, float y, int32_t anchor = Anchor::LeftTop,
                    const TextPlacementOverride* placement = nullptr);
    void DrawStringColored(const Text& text, float x, float y, int32_t anchor, ColorArgb color,
                           const TextPlacementOverride* placement = nullptr);
    // By a text box, whatever the markup flag says
    void DrawMarkupString(const Text& text, float x, float y, int32_t anchor = Anchor::LeftTop,
                          const TextPlacementOverride* placement = nullptr);
    /// One line, made smaller until it fits into the width.
    void DrawStringInBox(const Text& text, float x, float y, float width, int32_t anchor,
                         const TextPlacementOverride* placement = nullptr);
    // With an outline or a shadow in the given colour
    void DrawStringOutlined(const Text& text, float x, float y, ColorArgb outline,
                            int32_t anchor = Anchor::LeftTop,
                            const TextPlacementOverride* placement = nullptr);
    void DrawStringShadowed(const Text& text, float x, float y, ColorArgb shadow,
                            int32_t anchor = Anchor::LeftTop,
                            const TextPlacementOverride* placement = nullptr);
    void DrawStringOutlinedInBox(const Text& text, float x, float y, float width, ColorArgb outline,
                                 int32_t anchor, const TextPlacementOverride* placement = nullptr);

    // Letters as they stand: not translated, without markup, in the size of the style
    void DrawLetters(std::u16string_view letters, float x, float y, int32_t anchor = Anchor::LeftTop);
    void DrawLettersOutlined(std::u16string_view letters, float x, float y, ColorArgb outline);
    /// For layers: texts ride on this image instead of being drawn, and so stay sharp at any size. Null: none
    /// do.
    ImageTexture* textCarrier = nullptr;
    /// What rides can't take a mask along: under one it is drawn in place.
    bool CanRide() const { return textCarrier && !mask.IsBeingWritten() && !mask.GetPicture(); }

    // Shapes in the current colour. A stroked frame lies inside the rectangle with `DrawRect`, and one unit
    // beyond its right and lower edges with `StrokeRect`.
    void FillRect(float x, float y, float width, float height);
    void FillRectColored(float x, float y, float width, float height, ColorArgb color);
    void FillRectRaw(const FloatRect& pixels);  // of the target, whatever the view and the transforms
    void DrawRect(float x, float y, float width, float height);
    void DrawRectColored(float x, float y, float width, float height, ColorArgb color);
    void StrokeRect(float x, float y, float width, float height);
    void StrokeRectColored(float x, float y, float width, float height, ColorArgb color);
    // From the first corner up to, not including, the second
    void DrawLine(float x1, float y1, float x2, float y2, float width);
    void DrawLineColored(float x1, float y1, float x2, float y2, float width, ColorArgb color);
    void FillTriangle(float x1, float y1, float x2, float y2, float x3, float y3);
    void FillTriangleColored(float x1, float y1, float x2, float y2, float x3, float y3, ColorArgb color);
    // Degrees, counted from the right, against the clock
    void FillArc(float x, float y, float width, float height, float start, float arc);
    void FillArcColored(float x, float y, float width, float height, float start, float arc, ColorArgb color);
    void DrawArc(float x, float y, float width, float height, float start, float arc, float lineWidth);
    void FillRoundRect(float x, float y, float width, float height, float radius);
    void FillRoundRect(float x, float y, float width, float height, float radius, ColorArgb color);

    // Pictures; a null one draws nothing. Sources count the picture's logical units.
    void DrawImage(const Ref<ImageTexture>& image, float x, float y);
    void DrawRegion(const Ref<ImageTexture>& image, float x, float y, const IntRect& source);
    void DrawRegionScaled(const Ref<ImageTexture>& image, const FloatRect& target, const IntRect& source);
    /// The source need not lie on whole units.
    void DrawImageCore(ImageTexture& image, FloatRect target, FloatRect source);
    /// A rectangle of the image's own pixels, whatever its cells, the draw area and `imageTransform` say.
    void DrawImageQuad(ImageTexture& image, const FloatRect& target, const FloatRect& source);
    /// Turns or mirrors the pictures drawn while it is set, each about its own middle. 1: mirrored across, 2:
    /// down, 3: both; 4: a quarter turn against the clock.
    int32_t imageTransform = 0;
    /// Of the pictures that are drawn while it is set.
    Quality quality = Quality::Exact;

    /// A corner of a mesh: where it goes, which place of the picture lies there, in the picture's units, and
    /// the colour that the picture is multiplied with. Without one that is white; without a picture too, the
    /// current colour.
    struct MeshCorner {
        FloatVector2 place, source;
        std::optional<ColorArgb> color = {};
    };
    /// The slanted edges of a mesh fade out over a pixel, unless others cover them anyway.
    enum class Rim { Smooth, Hard };
    /// Triangles with a picture on them, or plain ones without. The corners count from x, y, about which the
    /// mesh turns and grows. A triangle that names no corner raises an `IndexError`.
    void DrawTexturedMesh(const Ref<ImageTexture>& image, float x, float y,
                          std::span<const MeshCorner> corners, std::span<const uint32_t> triangles,
                          Rim rim = Rim::Smooth);
    /// Covers the area with a picture over and over. From then on the picture repeats.
    void DrawRegionMesh(const Ref<ImageTexture>& image, float x, float y, const IntRect& source);
    // The part of a picture between two rays from its middle. Degrees as for arcs
    void DrawImageSector(const Ref<ImageTexture>& image, float x, float y, float start, float arc);
    void DrawRegionSector(const Ref<ImageTexture>& image, float x, float y, const IntRect& source,
                          float start, float arc);

    // Batch: collects what is drawn until it ends, so that depth groups and depths can order it
    /// False for a layer, which always collects and draws its batches itself. `stencil`: whether masks may be
    /// used in it.
    bool BeginBatch(bool stencil = true);
    /// Draws what was collected when it ends the outermost batch; `all` ends every open one.
    void EndBatch(bool all = false);
    bool IsInBatch() const { return openBatches > 0; }
    bool IsImmediate() const { return !layer && !IsInBatch(); }
    /// Draws what an open batch has collected so far.
    void FlushBatch();
    void SelectMeshBatch(int32_t index);
    MeshBatch& GetCurrentMeshBatch() { return *batches[currentBatch]; }
    std::span<const std::unique_ptr<MeshBatch>> GetMeshBatches() const { return batches; }

    // Depth inside a batch: the greater, the nearer
    void SetDepthOffset(float depth);
    void SetExtraDepth(float depth);  // on top of the offset

    /// Fills the whole target.
    void ClearTarget(ColorArgb color = ColorArgb(0, 0, 0));
    /// The target's size in pixels.
    IntPair GetTargetSize() const;

    // Nothing asks for these now

    // View

    /// Darkens what is there and goes on in a view of this size in the middle.
    void SetLetterboxViewport(int32_t width, int32_t height);

    // The innermost transform
    void SetTransform(const Matrix3x3& matrix);
    Matrix3x3 GetTransform() const;

    // Levels of transforms count from the outermost, 0
    DrawingGuard InsertTransform(int32_t level, const Matrix3x3& matrix);
    void RemoveTransform(int32_t level);
    void ClearTransforms();
    Matrix3x3 GetStackTransform() const;  // all that is pushed, without the view
    const Matrix3x3& GetFinalTransform() const;

    // Clip
    DrawingGuard SetClip(float x, float y, float width, float height);  // replaces it

    // Replaces the clip until the guard of an earlier one goes
    void SetClipRect(float x, float y, float width, float height);

    // Mask
    DrawingGuard PushStencilClipping(bool on);

    // Pictures only
    void SetDrawArea(const FloatRect& area) { drawArea.value = area; }
    const FloatRect& GetDrawArea() const { return drawArea.value; }
    void SetRegion(const FloatRect& area) { region.value = area; }
    DrawingGuard PushRegion(const FloatRect& area);
    const FloatRect& GetRegion() const { return region.value; }
    DrawingGuard PushLineOffset(float units);

    // A number for the caller's own use
    void SetDrawTag(int32_t tag) { drawTag.value = tag; }
    DrawingGuard PushDrawTag(int32_t tag);

    // Colour, blending and colour filter

    /// `extra` so chosen that mode 1 is ordinary opacity.
    void SetBlendMode(int32_t mode, int32_t alpha);

    // Whether "<...>" in texts is markup
    static bool GetMarkupFlag();
    DrawingGuard PushMarkupFlag(bool on);

    // How texts are outlined, in all contexts
    static void SetOutlineRings(int32_t count) { outlineRings = count; }  // beside the outermost
    static int32_t GetOutlineRings() { return outlineRings; }

    // Units between the lines of a text, in all contexts and in new text boxes
    static void SetLineSpacing(int32_t units) { lineSpacing = units; }

    // Draws texts as pictures that the platform paints, and `TextImageCache` keeps
    DrawingGuard PushTextImageMode(bool on);
    static void SetTextImageDefault(bool on) { textImageDefault = on; }
    static bool GetTextImageDefault() { return textImageDefault; }

    // Text

    /// "{0}" in the format stands for the argument.
    void DrawStringFormat(const Text& format, const Text& argument, float x, float y,
                          int32_t anchor = Anchor::LeftTop, const TextPlacementOverride* placement = nullptr);

    // By a text box, whatever the markup flag says
    void DrawMarkupStringColored(const Text& text, float x, float y, int32_t anchor, ColorArgb color,
                                 const TextPlacementOverride* placement = nullptr);

    // With an outline or a shadow in the given colour
    void DrawMarkupStringOutlined(const Text& text, float x, float y, ColorArgb outline,
                                  int32_t anchor = Anchor::LeftTop,
                                  const TextPlacementOverride* placement = nullptr);
    void DrawMarkupStringShadowed(const Text& text, float x, float y, ColorArgb shadow,
                                  int32_t anchor = Anchor::LeftTop,
                                  const TextPlacementOverride* placement = nullptr);
    void DrawStringShadowedInBox(const Text& text, float x, float y, float width, ColorArgb shadow,
                                 int32_t anchor, const TextPlacementOverride* placement = nullptr);

    // Shapes in the current colour

    /// In the colour of the device's background.
    void FillBackground(float x, float y, float width, float height);

    // From the first corner up to, not including, the second
    void FillRectBetween(float x1, float y1, float x2, float y2);
    void FillRectBetweenColored(float x1, float y1, float x2, float y2, ColorArgb color);
    void DrawRectBetween(float x1, float y1, float x2, float y2);
    void DrawRectBetweenColored(float x1, float y1, float x2, float y2, ColorArgb color);

    // Degrees, counted from the right, against the clock

    /// One unit wide, in a box that is one unit smaller.
    void DrawArcOutline(float x, float y, float width, float height, float start, float arc);

    // Pictures

    /// Pictures and shapes are drawn with this material, in place of the blending and a picture's tint. Null:
    /// with none.
    void SetEffect(const Ref<MaterialEntry>& material) { effect = material; }

    // Batch

    /// Drops what the batches hold, and gives their memory back.
    void ReleaseMeshes();

    // Depth inside a batch
    float GetDepthOffset() const { return depthOffset.value; }
    float GetExtraDepth() const { return extraDepth; }
    /// How many depths of the batch one of these stands for.
    void SetDepthScale(float scale) { depthScale = scale; }
    /// Adds to the offset. What is drawn after the guard keeps the depth until another is set.
    DrawingGuard PushDepthOffset(float depth);

private:
    /// A part of the state, with what its guards will put back.
    template <typename T>
    struct Stacked {
        T value = {};
        std::vector<T> saved;

        void Save() { saved.push_back(value); }
        void Push(const T& newValue) {
            Save();
            value = newValue;
        }
        /// False when a reset has already dropped what was saved.
        bool Restore() {
            if (saved.empty()) return false;
            value = std::move(saved.back());
            saved.pop_back();
            return true;
        }
        void Reset(T newValue = {}) {
            value = std::move(newValue);
            saved.clear();
        }
    };

    void PopOrigin();
    void PopTransform();
    void PopClip();
    void PopStencilClipping() { stencilClipping.Restore(); }
    void EndStencilTest() { mask.Reset(); }
    void PopDrawArea() { drawArea.Restore(); }
    void PopRegion() { region.Restore(); }
    void PopLineOffset() { lineOffset.Restore(); }
    void PopDrawTag() { drawTag.Restore(); }
    void PopBlend() { blend.Restore(); }
    void PopColorFilter() { filter.Restore(); }
    void PopFont();
    void PopMarkupFlag();
    void PopTextImageMode() { textImageMode.Restore(); }
    void PopDepthOffset() { depthOffset.Restore(); }

    void PlaceView();
    void UpdateFinalTransform();
    /// The transform for something at this place, which becomes 0 when there are transforms to turn it.
    Matrix3x3 GetTransformAt(float& x, float& y) const;
    FloatRect PlaceClip(float x, float y, float width, float height) const;
    bool CheckStencil() const;
    void ApplyDepth(float depth);
    static void ClearMarkupFlags();

    // The one road of all that is drawn: at once to the renderer, or into the batch. Of the paint, only
    // picture and source are taken.
    void DrawPrimitive(const VertexBuilder& primitive, engine::Paint paint = {},
                       const ImageTexture* image = nullptr);
    void DrawLabel(engine::Label label);
    enum class TextImagePart { Letters, Outline };
    void DrawTextImage(const Text& letters, float x, float y, int32_t anchor, TextImagePart part);
    void DrawOutlinedTextImage(const Text& letters, float x, float y, int32_t anchor, ColorArgb outline);
    void QueueLabel(const engine::Label& label);
    void DrawShape(const Text& name);  // what `shape` holds
    // Texts with copies in another colour beneath them, a little off in these directions
    struct Copies {
        std::span<const FloatVector2> directions;
        ColorArgb color;
        int32_t innerRings = outlineRings;
    };
    Copies GetLetterOutline(ColorArgb outline) const;
    template <typename Draw>
    void DrawWithCopies(const Copies& copies, float x, float y, const Draw& draw);
    template <typename Draw>
    void DrawPlacedWithCopies(const Copies& copies, const TextPlace& place, const Draw& draw);
    void DrawStringWithCopies(const Text& text, float x, float y, const Copies& copies, int32_t anchor,
                              const TextPlacementOverride* placement);
    void DrawMarkupWithCopies(const Text& text, float x, float y, const Copies& copies, int32_t anchor,
                              const TextPlacementOverride* placement);
    void DrawInBoxWithCopies(const Text& text, float x, float y, float width, const Copies& copies,
                             int32_t anchor, const TextPlacementOverride* placement);
    DrawingGuard PushImageTransform(const FloatRect& target);
    void DrawParts(ImageTexture& image, std::span<const ImagePart> parts, FloatVector2 origin,
                   const FloatRect& target, const FloatRect& source);
    void DrawPicture(ImageTexture& image, const engine::Box& source, bool fadesOut = false);  // `shape`
    void DrawQueuedLabels(const ImageTexture& image, const FloatRect& target, const FloatRect& source);
    void DrawBatches();
    void ResetBatches();

    static inline float outlineWidth = 1;
    static inline int32_t outlineRings = 0;
    static inline int32_t lineSpacing = 0;
    static inline bool textImageDefault = false;

    engine::Renderer& renderer;
    RenderLayer* const layer = nullptr;  // null: the screen

    IntRect view;  // pixels of the target
    float zoom = 100;
    Stacked<FloatVector2> origin;
    Matrix3x3 base;  // view, zoom and origin
    TransformStack transforms;
    Matrix3x3 outerTransform, finalTransform;  // both follow from the above

    Stacked<FloatRect> clip;  // pixels of the target
    engine::Box clipBox;
    Stacked<bool> stencilClipping;
    StencilMask mask;
    Stacked<FloatRect> drawArea, region;
    Stacked<float> lineOffset;
    Stacked<int32_t> drawTag;

    ColorArgb color;
    Stacked<BlendState> blend;
    Stacked<ColorFilter> filter;
    Ref<MaterialEntry> effect;
    Stacked<TextStyle> textStyle;
    Stacked<bool> textImageMode;

    std::vector<std::unique_ptr<MeshBatch>> batches;
    size_t currentBatch = 0;
    int openBatches = 0;
    Stacked<float> depthOffset;
    float extraDepth = 0, depthScale = 100;

    VertexBuilder shape;
    std::vector<engine::Vertex> painted;
};

/// Puts the present colour of a context back when it goes.
class [[nodiscard]] ColorGuard {
public:
    explicit ColorGuard(Graphics2D& g) : g(g), color(g.GetColor()) {}
    ~ColorGuard() { g.SetColor(color); }
    ColorGuard(const ColorGuard&) = delete;
    ColorGuard& operator=(const ColorGuard&) = delete;

private:
    Graphics2D& g;
    const ColorArgb color;
};

}  // namespace vorel
