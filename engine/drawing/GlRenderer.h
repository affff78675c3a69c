#pragma once

#include <array>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/drawing/GlPictures.h"
#include "engine/drawing/GlPrograms.h"
#include "engine/drawing/QuickPicture.h"
#include "engine/drawing/Renderer.h"

namespace engine {

/// Draws with OpenGL 3.3. Triangles and letters wait in one buffer, and pictures up to the size of an atlas
/// page share one texture, so that few draw calls are needed.
class GlRenderer : public Renderer {
public:
    /// Needs a current context, and the same one for as long as it lives.
    GlRenderer();
    ~GlRenderer() override;

    void BeginFrame(Size window) override;
    bool EndFrame() override;
    /// The window has lost its picture, or may have: the next frame is drawn in any case.
    void ForgetShownFrame() { shown.background.reset(); }

    std::shared_ptr<Target> CreateTarget(Size size, Filter filter) override;
    void SetTarget(const std::shared_ptr<Target>& target) override;
    const std::shared_ptr<Target>& GetTarget() const override { return target; }
    Size GetTargetSize() const override { return target ? target->GetSize() : windowSize; }
    int GetLargestSide() const override { return pictures.GetLargestSide(); }
    void ReserveAtlas(int pages) override { pictures.ReserveAtlas(pages); }
    void Clear(Colour colour) override;
    void Draw(const Paint& paint, std::span<const Vertex> vertices,
              std::span<const uint32_t> indices) override;
    void DrawLabel(const Label& label) override;
    void ReadPixels(const std::shared_ptr<Target>& target, const Box& area,
                    std::span<uint8_t> pixels) override;
    void Flush() override;
    Statistics GetStatistics() const override { return statistics; }

    /// Spreads a frame that was drawn on fewer pixels over the whole window.
    void Enlarge(Size window);

private:
    /// A vertex as the graphics card reads it.
    struct Corner {
        float x, y, u, v;
        Colour colour, tint;
        std::array<int16_t, 4> clip, source;
        std::array<int16_t, 2> origin;  // of the picture in its texture
        uint8_t isPointFiltered, isGrey, fadesOut, unused;
    };

    /// What a program must be able to do. Each can also do what those before it can, but takes longer.
    enum class Shading { Bare, Coloured, General };

    /// Consecutive triangles that one call can draw.
    struct Run {
        unsigned texture;  // 0: the atlas
        Size textureSize;
        Blend blend;
        size_t firstIndex;
        std::shared_ptr<const Material> material;
        unsigned mask;  // 0: none
        Shading shading;
        float pixels;  // about so many are drawn
        friend bool operator==(const Run&, const Run&) = default;
    };

    /// What was drawn to make the picture in the window.
    struct Frame {
        std::optional<Colour> background;  // none: the picture is unknown, or pictures in it have changed
        std::vector<Corner> corners;
        std::vector<uint32_t> indices;
        std::vector<Run> runs;
    };

    struct Glyph {
        std::shared_ptr<CardPicture> picture;  // null: nothing to see, as of a space
        int left, top;
        uint64_t lastFrame;
    };

    /// What a paint reads.
    struct Sampled {
        CardPicture* picture;  // null: it has no pixels
        Box area;
        Filter filter;
    };

    void BeforeWriting(const CardPicture& picture);
    const Glyph& FindGlyph(const Font& font, uint32_t index, int size, int quarter);
    Sampled FindSampled(const Paint& paint);
    void DrawQuickly(const Paint& paint, std::span<const Vertex> vertices,
                     std::span<const uint32_t> triangles);
    static bool ReadsBeyond(const Sampled& sampled, std::span<const Vertex> vertices,
                            std::span<const uint32_t> triangles);
    Shading ChooseShading(const CardPicture& picture, Colour colour) const;
    void StartRun(CardPicture& picture, const Paint& paint, Shading shading, float pixels);
    void AddTriangles(const Paint& paint, const Sampled& sampled, std::span<const Vertex> vertices,
                      std::span<const uint32_t> triangles);
    void AddIndices(uint32_t first, std::span<const uint32_t> triangles);
    void UseProgram(const GlPrograms::Program& wanted);
    void PrepareMaterial(const Material& material, bool isMasked);
    void UseShading(const Run& run);
    void SetProperties(const Material& material);
    void BindTarget();
    bool IsShown() const;
    void DrawWaiting();
    void DropWaiting();

    // What waits to be drawn
    std::optional<Colour> background;  // to fill the target with first
    std::vector<Corner> corners;
    std::vector<uint32_t> indices;
    std::vector<Run> runs;
    Frame shown;
    uint64_t batch = 1;  // counts what was handed to the graphics card
    uint64_t frame = 0;
    Statistics statistics;

    Size windowSize;
    std::shared_ptr<Target> target;   // null: the window
    std::shared_ptr<Target> smaller;  // a frame on its way to being enlarged

    GlPictures pictures;
    std::unordered_map<uint64_t, Glyph> glyphs;
    size_t glyphLimit;
    std::shared_ptr<CardPicture> white;  // for plain shapes
    QuickPicture quick;

    GlPrograms programs;
    const GlPrograms::Program* program = nullptr;  // in use
    uint64_t lastMaterialBatch = 0;                // that draws with a material, which may read any picture

    unsigned vertexArray = 0, cornerBuffer = 0, indexBuffer = 0;
    size_t cornerRoom = 0, indexRoom = 0;  // of the buffers, in bytes
};

}  // namespace engine
