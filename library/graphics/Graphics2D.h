#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "library/foundation/ColorArgb.h"
#include "library/foundation/Rect.h"
#include "library/foundation/Ref.h"
#include "library/foundation/Text.h"
#include "library/graphics/Anchor.h"
#include "library/graphics/Matrix3x3.h"
#include "library/graphics/TextStyle.h"

namespace engine {
class Renderer;
}

namespace vorel {

class Graphics2D;
class ImageTexture;
class MeshBatch;
class RenderLayer;
class TextPlacementOverride;

/// Takes back one change of the drawing state when it goes, the last change first.
class [[nodiscard]] DrawingGuard {
public:
    using Undo = void (Graphics2D::*)();

    DrawingGuard(Graphics2D& g, Undo undo) : g(&g), undo(undo) {}
    DrawingGuard(DrawingGuard&& other) noexcept : g(std::exchange(other.g, nullptr)), undo(other.undo) {}
    DrawingGuard& operator=(DrawingGuard&&) = delete;
    ~DrawingGuard() {
        if (g) (g->*undo)();
    }

private:
    Graphics2D* g;
    Undo undo;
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
    /// The state in which every drawing pass begins; what a pass has left pushed is dropped.
    void ResetState();

    // View: a part of the target, its own origin, and a zoom in percent
    void SetViewport(int32_t x, int32_t y, int32_t width, int32_t height);
    void ResetView();
    void SetZoom(float percent);
    float GetZoom() const;
    void SetOrigin(float x, float y);
    FloatVector2 GetOrigin() const;
    DrawingGuard PushOrigin(float x, float y);
    /// Relative to the present origin.
    DrawingGuard PushOriginBy(float dx, float dy);

    // Transforms: the innermost is applied first
    DrawingGuard PushTransform(const Matrix3x3& matrix);
    void SetTransform(const Matrix3x3& matrix);  // in place of the innermost
    bool HasTransform() const;
    const Matrix3x3& GetFinalTransform() const;
    FloatVector2 TransformPoint(float x, float y) const;  // to pixels of the target
    FloatRect TransformRect(float x, float y, float width, float height) const;

    // Clip: nothing is drawn outside
    DrawingGuard PushClip();                                             // keeps it as it is
    DrawingGuard SetClip(float x, float y, float width, float height);   // replaces it
    DrawingGuard ClipRect(float x, float y, float width, float height);  // narrows it
    void ResetClip();
    FloatRect GetClipRect() const;  // pixels of the target

    // Colour, blending and colour filter
    void SetColor(ColorArgb color);
    ColorArgb GetColor() const;
    /// 0: opacity darkens instead of showing what lies beneath; 1: target x extra + source x alpha; 2: the
    /// same, but taken away from the target. Both factors go up to 255.
    void SetBlend(int32_t mode, int32_t alpha, int32_t extra);
    /// `extra` so chosen that mode 1 is ordinary opacity.
    void SetBlendMode(int32_t mode, int32_t alpha);
    void ResetBlend();
    DrawingGuard PushBlend(int32_t mode, int32_t alpha, int32_t extra);
    /// 0: none; 1: tint towards the colour by its alpha; 2: multiply; 3: pictures in grey.
    void SetColorFilter(int32_t type, ColorArgb color);
    DrawingGuard PushColorFilter(int32_t type, ColorArgb color);

    // Letters
    void SetTextStyle(const TextStyle& style);
    const TextStyle& GetTextStyle() const;
    DrawingGuard PushFont();
    DrawingGuard PushTextStyle(const TextStyle& style);
    DrawingGuard PushFontSize(int32_t size);
    float StringWidth(const Text& text) const;

    // Text. Translated first; with markup or line breaks it is laid out by a text box. `placement` may be
    // null.
    void DrawString(const Text& text, float x, float y, int32_t anchor = Anchor::LeftTop,
                    const TextPlacementOverride* placement = nullptr);
    void DrawStringColored(const Text& text, float x, float y, int32_t anchor, ColorArgb color,
                           const TextPlacementOverride* placement = nullptr);
    /// "{0}" in the format stands for the argument.
    void DrawStringFormat(const Text& format, const Text& argument, float x, float y,
                          int32_t anchor = Anchor::LeftTop, const TextPlacementOverride* placement = nullptr);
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
    void DrawStringShadowedInBox(const Text& text, float x, float y, float width, ColorArgb shadow,
                                 int32_t anchor, const TextPlacementOverride* placement = nullptr);

    // Shapes in the current colour. A stroked frame lies inside the rectangle with `DrawRect`, and one unit
    // beyond its right and lower edges with `StrokeRect`.
    void FillRect(float x, float y, float width, float height);
    void FillRectColored(float x, float y, float width, float height, ColorArgb color);
    void DrawRect(float x, float y, float width, float height);
    void DrawRectColored(float x, float y, float width, float height, ColorArgb color);
    void StrokeRect(float x, float y, float width, float height);
    void DrawLine(float x1, float y1, float x2, float y2, float width);
    void DrawLineColored(float x1, float y1, float x2, float y2, float width, ColorArgb color);
    void FillTriangle(float x1, float y1, float x2, float y2, float x3, float y3);
    // Degrees, counted from the right, against the clock
    void FillArc(float x, float y, float width, float height, float start, float arc);
    void DrawArc(float x, float y, float width, float height, float start, float arc, float lineWidth);
    void FillRoundRect(float x, float y, float width, float height, float radius, ColorArgb color);

    // Pictures; a null one draws nothing. Sources count the picture's logical units.
    void DrawImage(const Ref<ImageTexture>& image, float x, float y);
    void DrawRegion(const Ref<ImageTexture>& image, float x, float y, const IntRect& source);
    void DrawRegionScaled(const Ref<ImageTexture>& image, const FloatRect& target, const IntRect& source);
    /// Turns or mirrors the pictures drawn while it is set. 1: mirrored across, 2: down, 4: a quarter turn.
    int32_t imageTransform = 0;

    // Batch: collects what is drawn until it ends, so that depth groups and depths can order it
    /// False when the target takes no batch.
    bool BeginBatch();
    void EndBatch();
    bool IsInBatch() const;
    bool IsImmediate() const;
    void FlushBatch();
    void SelectMeshBatch(int32_t index);
    MeshBatch& GetCurrentMeshBatch();
    void SetDepthOffset(float depth);
    void SetExtraDepth(float depth);
    DrawingGuard PushDepthOffset(float depth);

    /// Fills the whole target.
    void ClearTarget(ColorArgb color);
    /// The target's size in pixels.
    IntPair GetTargetSize() const;
};

}  // namespace vorel
