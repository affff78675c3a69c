#pragma once

#include <span>
#include <vector>

#include "engine/drawing/Renderer.h"

namespace engine {

/// Keeps the calls of a frame instead of drawing them, so that tests can look at them without a window.
class RecordingRenderer : public Renderer {
public:
    enum class Action { SetTarget, Clear, Draw, DrawLabel };

    /// Only what belongs to the action is filled in.
    struct Call {
        Action action;
        std::shared_ptr<Target> target;  // that is set, or drawn on; null: the window
        Colour colour;                   // of a clearing
        Paint paint;
        std::vector<Vertex> vertices;
        std::vector<uint32_t> indices;
        Label label;                    // its text lies in `letters`
        std::vector<char16_t> letters;  // not a string: those move their letters along with themselves
    };

    explicit RecordingRenderer(Size window = {1280, 720}) : windowSize(window) {}

    /// Forgets the calls of the last frame.
    void BeginFrame(Size window) override;
    std::span<const Call> Calls() const { return std::span(calls).first(count); }

    std::shared_ptr<Target> CreateTarget(Size size, Filter filter) override;
    void SetTarget(const std::shared_ptr<Target>& target) override;
    const std::shared_ptr<Target>& GetTarget() const override { return target; }
    Size GetTargetSize() const override { return target ? target->GetSize() : windowSize; }
    int GetLargestSide() const override { return 16384; }
    void ReserveAtlas(int) override {}
    void Clear(Colour colour) override;
    void Draw(const Paint& paint, std::span<const Vertex> vertices,
              std::span<const uint32_t> indices) override;
    void DrawLabel(const Label& label) override;
    /// Knows only what the target was last cleared with.
    void ReadPixels(const std::shared_ptr<Target>& target, const Box& area,
                    std::span<uint8_t> pixels) override;
    void Flush() override {}
    bool EndFrame() override { return true; }
    /// As if every call were a draw call of its own.
    Statistics GetStatistics() const override { return statistics; }

private:
    Call& Add(Action action);

    std::vector<Call> calls;  // the first `count` of this frame; the others keep their memory for the next
    size_t count = 0;
    Statistics statistics;

    Size windowSize;
    Colour windowColour;
    std::shared_ptr<Target> target;
};

}  // namespace engine
