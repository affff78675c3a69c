#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

#include "engine/drawing/Geometry.h"
#include "engine/pictures/Texture.h"

namespace engine {

class Font;
class Material;

/// A picture that is drawn into. It keeps its content until it is cleared.
class Target {
public:
    virtual ~Target() = default;
    virtual Size GetSize() const = 0;
};

struct Vertex {
    float x, y;  // pixels of the target
    float u, v;  // texels of the picture; of no meaning without one
    /// What the picture is multiplied with: red, green and blue with the opacity already in them, and in
    /// alpha how much of what lies beneath is covered. So {r, g, b, 0} adds light, and {0, 0, 0, a} only
    /// darkens.
    Colour colour;
};

enum class Blend {
    Over,
    Subtract,
    Add,  // also what covers the target: for sums of pictures
};

enum class Quality : uint8_t {
    Exact,  // a pixel is the mean of all texels beneath it
    /// For thousands of pictures that seldom change: one sample a pixel, from a smaller copy where they are
    /// drawn small, and nothing of their clear corners. Fine detail is a little softer.
    Quick,
};

/// All that the triangles of one call have in common. Neither another picture nor another clip box costs a
/// draw call of its own, unless the picture is larger than a page of the atlas.
struct Paint {
    std::shared_ptr<Texture> texture = nullptr;  // null: plain colour, unless there is a target
    std::shared_ptr<Target> target = nullptr;    // drawn as a picture
    Box source = {};                             // texels that may be read; empty: all
    Box clip = {};                               // pixels of the target; `Renderer::NoClip` for all
    Colour tint = {};                            // moves all colours towards this one, by its alpha
    Blend blend = Blend::Over;
    bool isGrey = false;  // a picture's colours are drained first
    /// A picture fades out over the first pixel outside its source, instead of ending where its triangles do.
    bool fadesOut = false;
    std::shared_ptr<const Material> material = nullptr;  // null: the usual one; another costs a draw call
    /// As large as the target: each pixel is drawn as far as the mask is red there. Null: all are.
    std::shared_ptr<Target> mask = nullptr;
    Quality quality = Quality::Exact;
};

/// One line or several of text, its upper left corner at x, y.
struct Label {
    std::u16string_view text;
    const Font* font;
    int size;  // pixels from the top of a line to the top of the next
    float x, y;
    Colour colour;  // not multiplied
    Box clip;
    std::shared_ptr<Target> mask = nullptr;  // as that of a `Paint`
};

/// Draws triangles and text, strictly in the order of the calls. Main thread only.
class Renderer {
public:
    static constexpr Box NoClip = {-32768, -32768, 32767, 32767};

    struct Statistics {
        int drawCalls = 0;
        int triangles = 0;
    };

    virtual ~Renderer() = default;

    virtual std::shared_ptr<Target> CreateTarget(Size size, Filter filter) = 0;
    /// Null: the window. What waits for the last target is drawn first.
    virtual void SetTarget(const std::shared_ptr<Target>& target) = 0;
    virtual const std::shared_ptr<Target>& GetTarget() const = 0;
    /// Of the one that is set.
    virtual Size GetTargetSize() const = 0;
    /// No side of a target may be longer.
    virtual int GetLargestSide() const = 0;
    /// Makes room for so many pages of pictures now. When the atlas has to grow by itself, that frame is
    /// late.
    virtual void ReserveAtlas(int pages) = 0;
    /// Fills the whole target; the colour is not multiplied.
    virtual void Clear(Colour colour) = 0;

    /// Raises an `Error` when a target is to be drawn into itself, or a material's shader is faulty.
    virtual void Draw(const Paint& paint, std::span<const Vertex> vertices,
                      std::span<const uint32_t> indices) = 0;
    virtual void DrawLabel(const Label& label) = 0;

    /// Copies pixels of a target (null: the window) in the form of `Texture::Pixels`. Those outside it are
    /// transparent.
    virtual void ReadPixels(const std::shared_ptr<Target>& target, const Box& area,
                            std::span<uint8_t> pixels) = 0;

    /// Hands everything that waits to the graphics card.
    virtual void Flush() = 0;
    /// Counted since the last frame began.
    virtual Statistics GetStatistics() const = 0;

    // For the frame loop
    /// To be called before anything else is drawn in a frame. What still waits for the window is dropped.
    virtual void BeginFrame(Size window) = 0;
    /// Draws what waits. False: the window shows that already, and nothing was drawn.
    virtual bool EndFrame() = 0;
};

}  // namespace engine
